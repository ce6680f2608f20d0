#pragma once

#include "backend/model/Boards.h"
#include "career/RankingDetailContainer.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// A scrolled list of teams in a ranking. Rows are reused, a few new ones are created in each frame,
// and those far from the view are not drawn. The gap between the first fifty teams and the player's
// neighbours is a row, too.
class BoardList : public Component {
public:
    void Show(std::vector<BoardEntry> entries);
    void Wait(); // shows a text while entries are loaded, unless the list has some already
    bool ShowsOwn() const; // the player's team is in view

    using Score = Larkvane::Orbitune::Entities::Score;
    // The team that belongs to a score. `place` is used if the score has none.
    static BoardEntry EntryOf(const Score& score, int place);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnLateUpdate() override;

private:
    Task FillRows(std::vector<BoardEntry> entries);

    Ref<ScrollView> scroll;
    Ref<Object> rowsParent;
    Ref<Text> emptyMessage;
    std::string nobodyText;
    Template rowTemplate;
    std::vector<Ref<RankingDetailContainer>> rows;
    std::size_t shown = 0, own = 0;
    std::optional<std::vector<BoardEntry>> waiting; // shown when the list is next visible
    TaskHandle filling;
};

// The first fifty teams of an event's ranking, then the player's neighbours further down.
std::vector<BoardEntry> FirstAndNeighbours(const std::vector<BoardList::Score>& first,
                                           const std::vector<BoardList::Score>& neighbours);

} // namespace Kwy

#pragma once

#include "backend/model/Boards.h"
#include "career/RankingDetailContainer.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// A scrolled list of teams on a board. Rows are used again, some new ones come with each frame, and
// those far from the view cost nothing. A place of its own in the list, such as the gap between the
// first fifty and the player's neighbours, is an entry without a team.
class BoardList : public Component {
public:
    void Show(std::vector<BoardEntry> entries);
    void Wait();           // says that entries are on their way, unless there are some
    bool ShowsOwn() const; // the player's team is in view

    using Score = Larkvane::Orbitune::Entities::Score;
    // The team behind a score, as the backend joins it; `place` where the score has none.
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
    std::optional<std::vector<BoardEntry>> waiting; // to be shown at the next look
    TaskHandle filling;
};

// The first fifty of an event's board, then the player's neighbours further down.
std::vector<BoardEntry> FirstAndNeighbours(const std::vector<BoardList::Score>& first,
                                           const std::vector<BoardList::Score>& neighbours);

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <cstddef>
#include <vector>

namespace Kwy {

struct RankingRow;

// A team's entry in the ranking of a league or an event.
struct BoardEntry {
    int place = 0; // 0: it has none yet
    std::string team;
    std::string value;
    int jersey = -1; // -1: none
    std::string nationality;
    bool isOwn = false;
    Callback<> scout = {}; // shows the team; without it there is no button
};

// A row of a ranking: the place, the rider or team with the jersey, the value, and the gap to the
// first.
class RankingDetailContainer : public Component {
public:
    void Build(const RankingRow& row, int index, bool isTime);
    void Build(const BoardEntry& entry, int index);
    // For long lists: draws only the rows in or near the view. The others keep their place. `shown`
    // is the number of rows in use.
    static void ShowNearView(const std::vector<Ref<RankingDetailContainer>>& rows,
                             std::size_t shown, const ScrollView& scroll);

    static std::string ValueText(float value, bool isTime); // "12h03m04s"
    static std::string GapText(float gap, bool isTime);     // "+01'15''", "-12"

protected:
    void Wire(Wiring& w) override;

private:
    void ShowGround(bool isOwn, int index);
    void ShowFlag(const std::string& nationality);
    void ScoutButtonTapped() { scout(); }

    Ref<Object> content, black, grey, blue;
    Ref<Image> jerseyImage, flagImage;
    Ref<Text> labelRanking, labelRider, labelTime, labelGap;
    Ref<Object> scoutButton;
    Callback<> scout;
};

} // namespace Kwy

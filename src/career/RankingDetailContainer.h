#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

struct RankingRow;

// A row of a ranking: who is at this place, in which jersey, with what, and how far from the first.
class RankingDetailContainer : public Component {
public:
    void Build(const RankingRow& row, int index, bool isTime);
    // Rows that nobody sees keep their place and cost nothing.
    void ShowContent(bool show);

    static std::string ValueText(float value, bool isTime); // "12h03m04s"
    static std::string GapText(float gap, bool isTime);     // "+01'15''", "-12"

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> content, black, grey, blue;
    Ref<Image> jerseyImage, flagImage;
    Ref<Text> labelRanking, labelRider, labelTime, labelGap;
};

} // namespace Kwy

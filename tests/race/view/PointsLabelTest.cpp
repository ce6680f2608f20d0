#include "race/view/PointsLabel.h"

#include "HeadlessGame.h"
#include "engine/Object.h"

namespace Kwy {
namespace {

// Five riders over one line, each a moment after the other.
TEST(PointsLabel, LeavesRoomForEachOther) {
    HeadlessGame game;
    Object& field = *game.Build("<Scene><World><Panel id='field'/></World></Scene>").ById("field");
    std::vector<PointsLabel*> labels;
    for (int i = 0; i < 5; ++i) {
        Object& rider = field.AddChild("rider");
        rider.SetPosition({-0.7f * float(i), 0});
        labels.push_back(&rider.Add<PointsLabel>());
        labels.back()->Show(EtapeGateType::GATE_TYPE_FINISH_LINE, 20 - i,
                            CompetitionType::VELMARRE_RULES_COMPETITION);
        game.Step(0.2);
    }
    const auto plate = [](const PointsLabel& label) {
        Rect bounds = label.Bounds();
        bounds.x += label.object->Position().x;
        return bounds;
    };
    for (std::size_t a = 0; a < labels.size(); ++a)
        for (std::size_t b = 0; b < a; ++b)
            EXPECT_FALSE(plate(*labels[a]).Touches(plate(*labels[b]))) << a << " and " << b;
    EXPECT_LT(labels.back()->Bounds().y, labels[2]->Bounds().y); // as low as there is room
}

} // namespace
} // namespace Kwy

#include "race/setup/StageGenerator.h"

#include "HeadlessGame.h"
#include "base/Random.h"
#include "race/engine/Map.h"

namespace Kwy {
namespace {

TEST(StageGenerator, MakesStagesThatCanBeRaced) {
    HeadlessGame game;
    struct Case {
        StageWish wish;
        int tiles, gates, finish;
    };
    const Case cases[] = {
        {{RaceLesson::NONE, 160}, 160, 2, 158},
        {{RaceLesson::NONE, 100000}, 1000, 2, 998}, // written by somebody else
        {{RaceLesson::CLIMBING}, 315, 3, 313},      // the second summit is the finish
        {{RaceLesson::SPRINTING}, 350, 4, 348},
        {{RaceLesson::LAST}, 160, 2, 158},
    };
    Random random(3);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.tiles);
        const GeneratedStage stage = GenerateRandomEtapeStaticData(c.wish, random);
        RaceSetup setup;
        setup.Etape = stage.Etape;
        setup.MapText = stage.MapText;
        const Map map(setup);
        EXPECT_EQ(map.LengthInTiles, c.tiles);
        EXPECT_EQ(map.EtapeGatesData.size(), std::size_t(c.gates));
        EXPECT_EQ(map.FinishingLine->Data->StaticData->TilePosition, c.finish);
        EXPECT_EQ(stage.Etape->EtapeGatesStaticData.front()->Name, "Race Circuit");
    }
    const GeneratedStage drawn = GenerateRandomEtapeStaticData({}, random);
    EXPECT_GE(drawn.Etape->RawData.size(), 160u);
    EXPECT_LE(drawn.Etape->RawData.size(), 499u);
}

} // namespace
} // namespace Kwy

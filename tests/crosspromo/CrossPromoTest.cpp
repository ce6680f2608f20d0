#include "crosspromo/CrossPromo.h"

#include "engine/Object.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "team/TeamGame.h"

#include <fmt/format.h>

namespace Kwy::CrossPromo {
namespace {

std::string Row(int id, const std::string& more = "") {
    return fmt::format(
        R"({{"id":{},"active":1,"date_start":"2020-01-01","date_end":"2090-01-01",)"
        R"("safety_blockage":0,"on_launch":1,"on_launch_count_total":2,"after_gameplay":1,)"
        R"("after_gameplay_how_often":3,"after_gameplay_count_per_session":2,)"
        R"("after_gameplay_count_total":9,"ios_store_id":"","android_bundle_id":"com.other",)"
        R"("image":"x"{}}})",
        id, more);
}

std::vector<Promotion> Read(const std::string& json) {
    return ReadPromotions(json).value_or(std::vector<Promotion>());
}

// The menu, with a list of promotions as if from the backend.
struct PromotedGame : TeamGame {
    explicit PromotedGame(const std::string& json) {
        RunScope scope = Scope();
        PromotionTriggers::Instance().StaticDataReady(Read(json));
    }
    bool SeesPopup() { return TheApp().Find<PromotionPopup>() != nullptr; }
    void Close() {
        TheApp().Find<PromotionPopup>()->Close();
        Step(1);
    }
};

TEST(CrossPromo, ReadsTheListUpToItsFirstMistake) {
    EXPECT_FALSE(ReadPromotions("{}"));
    EXPECT_TRUE(ReadPromotions("[]"));
    EXPECT_EQ(Read("[" + Row(1) + ",7," + Row(2) + "]").size(), 2u);
    EXPECT_EQ(Read("[" + Row(1) + ",{\"id\":5}," + Row(2) + "]").size(), 1u);
    const Promotion one =
        Read(
            "[" +
            Row(1,
                R"(,"text_color":"0;128;0","text_anchors":"0;0;1;1;5","German":"b","French":"a")") +
            "]")
            .at(0);
    EXPECT_EQ(one.TextColor.g, 128);
    EXPECT_EQ(one.TextAnchors[2], 1);
    EXPECT_EQ(one.GetPromoLocalizedText("German"), "b");
    EXPECT_EQ(one.GetPromoLocalizedText("Italian"), "a");
}

TEST(CrossPromo, IsSilentWithTheShippedList) {
    TeamGame game;
    game.Step(10);
    EXPECT_FALSE(game.TheApp().Find<PromotionPopup>());
    EXPECT_FALSE(game.TheApp().Find<PromotionBubble>());
    EXPECT_EQ(game.Phone().preferences->Text("LarkvaneCrossPromoConfigContent").substr(0, 2), "[]");
}

TEST(CrossPromo, ShowsALaunchTwiceAndAThirdRace) {
    PromotedGame game("[" + Row(1) + "]");
    const RunScope scope = game.Scope();
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    game.Step(5); // the menu reports the launch
    EXPECT_TRUE(game.SeesPopup());
    game.Close();
    EXPECT_FALSE(game.SeesPopup());
    triggers.GameLaunched();
    EXPECT_TRUE(game.SeesPopup());
    game.Close();
    triggers.GameLaunched();
    EXPECT_FALSE(game.SeesPopup()) << "its cap is reached";
    for (int race = 1; race <= 3; ++race) {
        triggers.GameplayStarted();
        triggers.GameplayFinished();
        EXPECT_EQ(game.SeesPopup(), race == 3);
    }
}

TEST(CrossPromo, TakesTurns) {
    PromotedGame game("[" + Row(1, R"(,"bubble_image":"x")") + "," +
                      Row(2, R"(,"bubble_image":"x")") + "]");
    game.Step(5);
    EXPECT_TRUE(game.SeesPopup());
    EXPECT_TRUE(game.TheApp().Find<PromotionBubble>());
    game.Close();
    const RunScope scope = game.Scope();
    Preferences& saved = *game.Phone().preferences;
    EXPECT_NE(saved.Text("LarkvaneCrossPromoLogicSingleData1").find("\"l\":1"), std::string::npos);
    PromotionTriggers::Instance().GameLaunched();
    EXPECT_NE(saved.Text("LarkvaneCrossPromoLogicSingleData2").find("\"l\":1"), std::string::npos);
}

} // namespace
} // namespace Kwy::CrossPromo

#include "HeadlessGame.h"
#include "career/HistoryIAPCardView.h"
#include "engine/Template.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

TEST(HistoryCard, SellsWhatHasAPrice) {
    struct Case {
        const char* price;
        bool isActive, bought;
        const char* shown; // one of the three states
        const char* tap;
    };
    const Case cases[] = {
        {"", true, true, "playButton", "7 open"},
        {"", false, true, "playButton", "7 open"},
        {"$1", true, false, "buyButton", "7 locked"},
        {"1", true, false, "comingSoonParent", ""},
        {"", true, false, "comingSoonParent", ""},
        {"€ 3.99", false, false, "comingSoonParent", ""},
    };
    HeadlessGame game("Gallery");
    Object& root = game.Build("<Panel at=\"stretch\"/>");
    Object& card = Template::Named("HistoryIAPCard").Make(root);
    const auto race = std::make_shared<CompetitionStaticData>();
    race->CompetitionId = 7;
    race->BoxImageName = "box_coast";
    std::string told;
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.price) + (c.bought ? " bought" : ""));
        race->IsActive = c.isActive;
        told.clear();
        card.Get<HistoryIAPCardView>()->BuildCard(
            std::make_shared<CompetitionStateData>(1, race),
            game.TheApp().Runner().Bind([&told](int id, bool isLocked) {
                told = std::to_string(id) + (isLocked ? " locked" : " open");
            }),
            c.bought, c.price);
        for (const char* part : {"playButton", "buyButton", "comingSoonParent"})
            EXPECT_EQ(card.ById(part)->IsActive(), std::string(part) == c.shown) << part;
        EXPECT_EQ(card.ById("lockedParent")->IsActive(), card.ById("buyButton")->IsActive());
        card.Get<Button>()->Click();
        EXPECT_EQ(told, c.tap);
    }
}

} // namespace
} // namespace Kwy

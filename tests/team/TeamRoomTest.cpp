#include "GiveItems.h"
#include "StartedGame.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "team/ActionCards.h"
#include "team/CyclistCardView.h"
#include "team/TeamController.h"
#include "team/TeamData.h"
#include "team/TeamSelectionWidget.h"
#include "team/UpgradeSlot.h"

#include <algorithm>

namespace Kwy {
namespace {

// A new player on the page of his six riders.
struct TeamRoom : StartedGame {
    explicit TeamRoom(const std::string& scene = "TeamRoom")
        : StartedGame([&scene] {
              Options options;
              options.scene = scene;
              return options;
          }()) {
        if (scene == "TeamRoom")
            WaitFor<CyclistCardView>();
    }
    // A screen takes some frames to appear, so this waits for a part of it.
    template <typename T>
    void WaitFor() {
        WaitUntil([this] {
            const auto all = TheApp().FindAll<T>();
            return std::any_of(all.begin(), all.end(),
                               [](const auto& one) { return one->object->IsActive(); });
        });
        Step(2);
    }
    // The visible cards below this element, from left to right and from top to bottom.
    std::vector<CyclistCardView*> Cards(std::string_view list) {
        std::vector<CyclistCardView*> shown;
        for (CyclistCardView* card : Find(list).FindAll<CyclistCardView>(false))
            if (card->IsActive())
                shown.push_back(card);
        return shown;
    }
    void TapOn(const Object& object) {
        const auto corners = object.Corners();
        TapAt((corners[0] + corners[2]) / 2);
        Step(1);
    }
    std::string Shown(const Object& below, std::string_view id) {
        return below.ById(id)->Get<Text>()->text;
    }
};

TEST(TeamRoom, ShowsANewPlayerHisRidersAndAFreeSlot) {
    TeamRoom game;
    const auto cards = game.Cards("trainingController");
    ASSERT_EQ(cards.size(), 6u);
    for (const CyclistCardView* card : cards) {
        EXPECT_FALSE(game.Shown(*card->object, "nameLabel").empty());
        EXPECT_GT(std::stoi(game.Shown(*card->object, "valueLabel")), 0);
    }
    // A wider window shows more cards, each as large as before.
    const auto step = [&game] {
        const auto shown = game.Cards("trainingController");
        return shown[1]->object->ScreenPosition().x - shown[0]->object->ScreenPosition().x;
    };
    const float before = step();
    game.TheApp().SetPictureSize({2048 + 3 * 340, 1536});
    game.Step(1);
    EXPECT_NEAR(step(), before, 1);
    game.TheApp().SetPictureSize({2048, 1536});
    game.Step(1);
    EXPECT_EQ(game.Cards("trainingController").size(), 6u);
    EXPECT_NEAR(step(), before, 1);
    const auto slots = game.TheApp().FindAll<UpgradeSlot>();
    ASSERT_EQ(slots.size(), 5u);
    EXPECT_TRUE(slots[0]->object->ById("freePanel")->IsSwitchedOn());
    EXPECT_TRUE(slots[1]->object->ById("toUnlockPanel")->IsSwitchedOn());
    EXPECT_TRUE(slots[2]->object->ById("lockedPanel")->IsSwitchedOn());
    game.Tap("bikeTab");
    game.Step(1);
    EXPECT_EQ(game.Cards("bikeList").size(), 6u);
}

TEST(TeamRoom, ImprovesAnActionOnceHoweverOftenItIsTapped) {
    TeamRoom game;
    game.Tap("actionsTab");
    game.WaitFor<ActionCardView>();
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const Ref<ActionCardView> card = game.TheApp().FindAll<ActionCardView>().front();
    game.TapOn(*card->object);
    const int price = std::stoi(game.Shown(game.Find("upgradeWithPrice"), "price"));
    game.Tap("upgradeButton");
    game.Tap("upgradeButton");
    const auto slots = game.TheApp().FindAll<UpgradeSlot>();
    game.WaitUntil([&] {
        return slots[0]->IsSomethingUpgrading() && !game.Find("waitingForServer").IsActive();
    });
    game.TapOn(*card->object); // a moment later this tap would end it for cash
    game.Step(2);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - price);
    EXPECT_TRUE(slots[0]->IsSomethingUpgrading());
    EXPECT_TRUE(slots[0]->object->ById("speedUpButton")->IsSwitchedOn());
    // For another card all slots are busy, and nothing is paid.
    game.TapOn(*game.TheApp().FindAll<ActionCardView>().back()->object);
    EXPECT_TRUE(game.Find("NotEnoughSlotsInfoPopupModal").IsActive());
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - price);
}

TEST(TeamRoom, LeadsFromTheMenuToABikeAndBackStepByStep) {
    TeamRoom game("MainMenu");
    const auto isAt = [](const char* screen) {
        return KWYScreenManager::Instance()->IsCurrent(screen);
    };
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::BIKE));
    game.WaitFor<CyclistCardView>();
    ASSERT_TRUE(isAt(KWYScreenManager::TeamManagment));
    game.TapOn(*game.Cards("bikeList").at(2)->object);
    game.WaitUntil([&] { return isAt(KWYScreenManager::CyclistDetailScreen); });
    game.Step(1);
    game.Back();
    game.Step(2);
    ASSERT_TRUE(isAt(KWYScreenManager::TeamManagment));
    EXPECT_EQ(game.Cards("bikeList").size(), 6u) << "he left from the bikes";
    game.Back();
    game.Step(2);
    EXPECT_TRUE(isAt(KWYScreenManager::MainScreen));
}

TEST(TeamDrawer, BringsAnotherRiderIntoTheTeam) {
    TeamRoom game;
    game.afterFrame = [&game, before = 0.0f]() mutable {
        const TeamController* panel = game.TheApp().Find<TeamController>();
        const float shown = panel ? panel->cardList.back()->object->opacity : 0;
        EXPECT_GE(shown, std::exchange(before, shown)) << "the last card flashes";
    };
    game.Tap("teamButton");
    game.WaitFor<TeamController>();
    game.afterFrame = {};
    const TeamController& panel = *game.TheApp().Find<TeamController>();
    const auto ids = [&panel] { return panel.GetCurrentTeam()->GetCyclistIdsArray(); };
    const std::vector<int> before = ids();
    game.TapOn(*panel.cardList[1]->object);
    game.Step(1);
    const auto all = game.Cards("replacementController");
    ASSERT_EQ(all.size(), 6u);
    const auto newcomer = std::find_if(all.begin(), all.end(), [&](const CyclistCardView* card) {
        return std::find(before.begin(), before.end(), card->cyclistModel->CyclistId()) ==
               before.end();
    });
    ASSERT_NE(newcomer, all.end());
    const int id = (*newcomer)->cyclistModel->CyclistId();
    game.TapOn(*(*newcomer)->object);
    game.Tap("confirmButton");
    game.Step(2);
    std::vector<int> after = before;
    after[1] = id;
    EXPECT_EQ(ids(), after);
    // Two riders of the team change places without a question.
    game.TapOn(*panel.cardList[0]->object);
    game.Step(1);
    for (const CyclistCardView* card : game.Cards("replacementController"))
        if (card->cyclistModel->CyclistId() == after[3]) {
            game.TapOn(*card->object);
            break;
        }
    game.Step(1);
    std::swap(after[0], after[3]);
    EXPECT_EQ(ids(), after);
}

TEST(TeamDrawer, RidesWithTheSecondTeamOnceItIsBought) {
    TeamRoom game;
    game.Tap("teamButton");
    game.WaitFor<TeamController>();
    game.TapOn(game.Find("secondTeam"));
    game.TapOn(*game.Find("hardBuyButton").Find<Button>()->object);
    game.Step(3);
    EXPECT_EQ(game.Find<Text>("selectedTeamNumberLabel").text, "Team 2");
    EXPECT_EQ(PlayerInventory::Instance().LastUnlockedTeamSlot(), 2);
    EXPECT_FALSE(game.Find("unlockPanel").IsActive());
}

TEST(TeamDrawer, BlamesNoLackOfCashForALostNetwork) {
    TeamRoom game("MainMenu");
    TeamSelectionWidget::InScene()->OpenClicked();
    game.WaitFor<TeamController>();
    game.TapOn(game.Find("secondTeam"));
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    game.Backend()->AddFault({LocalBackend::FaultKind::BUSY, 1000, "/inventory/modify"});
    game.TapOn(*game.Find("hardBuyButton").Find<Button>()->object);
    game.WaitUntil([] { return !Helpers::IsShowingWaitingPopup(); });
    game.Step(1);
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    EXPECT_TRUE(menu->ErrorPopupVisible());
    EXPECT_FALSE(menu->NotEnoughCashModal()->IsActive());
    Log::SetPlace(strict);
}

// The level brings the team while the drawer offers it: the same button would now buy the next one.
TEST(TeamDrawer, SellsNoTeamThatALevelHasBrought) {
    TeamRoom game;
    game.Tap("teamButton");
    game.WaitFor<TeamController>();
    game.TapOn(game.Find("secondTeam"));
    GiveItems({{"TeamSlot_2", 1}, {"C_HARD", 500}}, {});
    game.Step(3);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    game.TapOn(*game.Find("hardBuyButton").Find<Button>()->object);
    game.Step(3);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash);
    EXPECT_EQ(PlayerInventory::Instance().LastUnlockedTeamSlot(), 2);
    EXPECT_FALSE(game.Find("unlockPanel").IsActive());
}

TEST(TeamDrawer, ChangesTheFlagAndGoesBackStepByStep) {
    TeamRoom game;
    game.Tap("teamButton");
    game.WaitFor<TeamController>();
    TeamController& panel = *game.TheApp().Find<TeamController>();
    panel.ToFlagSelection();
    game.Step(2);
    const auto& state = PlayerState();
    const std::string before = state.PlayerDefinedTeamNationality();
    game.Tap("actionButton"); // the flag that comes first in the alphabet
    game.Step(1);
    EXPECT_NE(state.PlayerDefinedTeamNationality(), before);
    EXPECT_FALSE(panel.FlagSelectionOpened);
}

} // namespace
} // namespace Kwy

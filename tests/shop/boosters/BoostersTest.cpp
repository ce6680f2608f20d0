#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "race/setup/CareerRace.h"
#include "shop/boosters/BoosterCardView.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "team/TeamGame.h"
#include "ui/GenericPopups.h"
#include "ui/ScreenManager.h"

namespace Kwy {
namespace {

Vector2 MiddleOf(const Object& object) {
    const auto corners = object.Corners();
    return (corners[0] + corners[2]) / 2;
}

constexpr BoosterType CANNONBALL = BoosterType::BOOSTER_TYPE_1_CANNONBALL;

// A booster is bought, dragged into a slot and used in a race.
TEST(Boosters, AreBoughtDraggedAndUsedUp) {
    TeamGame game;
    game.Give({{"C_HARD", 50}});
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    BoostersManager& boosters = BoostersManager::Instance();
    PlayerProfile& player = PlayerProfile::Instance();
    BoosterSelectionWidget::InScene()->OpenClicked();
    game.Step(2.5);
    const BoosterCardView& card = *game.TheApp().Find<BoosterCardView>();

    game.TapAt(MiddleOf(*card.object));
    game.Step(1);
    ScreenManager::Instance()->BuyBoosterPopup()->BuyTapped("2");
    game.Step(0.5);
    ScreenManager::Instance()->ConfirmModal()->CustomConfirm();
    game.WaitUntil([&] { return boosters.HowMany(CANNONBALL) == 5; });
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash - 32);
    game.Step(1.5);

    const auto drag = [&](Vector2 from, Vector2 to) {
        game.PressAt(from);
        for (int i = 0; i < 8; ++i)
            game.Move((to - from) / 8);
        game.Release();
        game.Step(0.1);
    };
    const Vector2 slot1(1660, 152), slot2(1892, 152), nowhere(300, 152); // pixels from below
    drag(MiddleOf(*card.Icon()->object), nowhere);
    EXPECT_FALSE(boosters.IsSelected(CANNONBALL));
    drag(MiddleOf(*card.Icon()->object), slot1);
    EXPECT_EQ(player.GetSelectedBooster(1), CANNONBALL);
    drag(slot1, slot2);
    EXPECT_EQ(player.GetSelectedBooster(1), BoosterType::NONE);
    EXPECT_EQ(player.GetSelectedBooster(2), CANNONBALL);
    RaceSetup setup;
    AddPlayerSettings(setup);
    EXPECT_EQ(setup.Boosters[1], CANNONBALL);
    drag(slot2, nowhere);
    EXPECT_FALSE(boosters.IsSelected(CANNONBALL));
    game.TapAt(MiddleOf(*card.Icon()->object)); // a tap puts it into a free slot
    EXPECT_EQ(player.GetSelectedBooster(1), CANNONBALL);

    for (int left = 4; left >= 0; --left) {
        boosters.RemoveBoosterItem(CANNONBALL); // as the race does
        EXPECT_EQ(boosters.HowMany(CANNONBALL), left);
        EXPECT_EQ(boosters.IsSelected(CANNONBALL), left > 0);
    }
    game.Step(3);
    EXPECT_EQ(boosters.HowMany(CANNONBALL), 0); // also on the backend
}

// Because of another payment, the inventory is read again before the backend has heard of the race.
TEST(Boosters, AreUsedOnceWhileTheirOrderIsOnItsWay) {
    TeamGame game;
    game.Give({{"Booster_1", 1}});
    BoostersManager& boosters = BoostersManager::Instance();
    boosters.RemoveBoosterItem(CANNONBALL);
    ASSERT_TRUE(game.Do([](Callback<> loaded, ErrorCallback failed) {
        PlayerInventory::Instance().LoadPlayerInventory(loaded, failed);
    }));
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems("Booster_1"), 1);
    EXPECT_EQ(boosters.HowMany(CANNONBALL), 0);
    EXPECT_EQ(boosters.GetTotalAmountOfBoosters(), 0);
    game.Step(3);
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems("Booster_1"), 0);
}

TEST(Boosters, SpreadOverTheKinds) {
    TeamGame game;
    const auto count = [](int amount) {
        std::vector<int> quantities;
        for (const BoosterRewardData& booster : BoostersManager::SelectNeededBoosters(amount))
            quantities.push_back(booster.Quantity);
        return quantities;
    };
    EXPECT_EQ(count(3), std::vector<int>({1, 1, 1}));
    EXPECT_EQ(count(20), std::vector<int>({3, 3, 2, 2, 2, 2, 2, 2, 2}));
}

} // namespace
} // namespace Kwy

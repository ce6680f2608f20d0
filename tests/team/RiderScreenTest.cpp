#include "clans/events/ClanEventHistoryData.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/CyclistDetailScreen.h"
#include "team/NotEnoughUpgradeSlotsPopup.h"
#include "team/TeamData.h"
#include "team/TeamGame.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "team/UpgradePopup.h"
#include "team/UpgradeSlot.h"
#include "ui/ModalManager.h"
#include "ui/ScreenManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {
namespace {

using Content = CyclistDetailScreen::Content;

// Opens the page of one of the first riders or of his bike, and taps there.
struct RiderScreen : TeamGame {
    ~RiderScreen() {
        EXPECT_THAT(Warnings(), testing::Not(testing::Contains(testing::HasSubstr("contains key"))))
            << "a text is missing";
    }
    void Show(int riderId, Content content) {
        const Ref<ScreenManager> screens = ScreenManager::Instance();
        const auto screen = screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
        screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(riderId)), nullptr,
                      nullptr, content);
        screens->Change(screen);
        Step(2);
    }
    void TapAndWait(std::string_view id) {
        Tap(id);
        Step(3);
    }
    void Sell() {
        TapAndWait("sellButton");
        const auto button = Find("SellRiderConfirmationPopupModal").ById("sellButton")->Corners();
        TapAt((button[0] + button[2]) / 2);
        Step(3);
    }
    std::string Shown(std::string_view id) { return Find<Text>(id).text; }
};

// The sixth rider, who is not in the team.
int SpareRider() {
    const auto team = PlayerState().TeamDataList[0];
    const std::vector<int> riding = team->GetCyclistIdsArray();
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        if (std::count(riding.begin(), riding.end(), id) < 1)
            return id;
    return 0;
}

int Coins() {
    return PlayerInventory::Instance().SoftCurrencyAmount();
}
int Cash() {
    return PlayerInventory::Instance().HardCurrencyAmount();
}

TEST(RiderScreen, TrainsARiderForCoinsAndEndsItForCash) {
    RiderScreen game;
    game.Show(1, Content::Rider);
    const int coins = Coins(), cash = Cash();
    game.TapAndWait("trainingButton");
    const int price = std::stoi(game.Find("softLabel").ById("price")->Get<Text>()->text);
    game.Tap("buttonParent");
    game.Tap("buttonParent"); // a second tap does not pay again
    game.Step(3);
    EXPECT_EQ(Coins(), coins - price);
    ASSERT_TRUE(TrainingManager::Instance().IsCyclistInTraining(1));
    EXPECT_FALSE(game.Find("sellButton").IsActive());

    const int speedUp = std::stoi(game.Shown("speedUpCostLabel"));
    EXPECT_GT(speedUp, 0);
    game.TapAndWait("speedUpButton");
    EXPECT_EQ(Cash(), cash - speedUp);
    EXPECT_FALSE(TrainingManager::Instance().IsCyclistInTraining(1));
    EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(1)->CardLevel, 2);
    EXPECT_TRUE(game.Find("gains").IsActive()) << "also below a whole point of strength";
    EXPECT_TRUE(game.Find("trainingButton").IsActive()); // the next training can start
}

// All training levels of the first rider.
const TrainingManager::LevelList& Levels() {
    const CyclistPtr rider = FindCyclistStaticData(1);
    return TrainingManager::Instance().TrainingStaticDataList[std::size_t(rider->LeagueLevel) - 1];
}

void TrainTo(RiderScreen& game, int level) {
    ASSERT_TRUE(game.Do([level](auto done, auto failed) {
        TrainingManager::Instance().SetHigherTrainingLevelAsDefaultForCyclist(
            1, level, *Levels()[std::size_t(level) - 1].Item, done, failed);
    }));
}

// A camp gives five levels at once; with fewer levels left, they are trained one by one.
TEST(RiderScreen, OffersACampWhileItsLevelsAreLeft) {
    RiderScreen game;
    for (const int left : {5, 4}) {
        const int level = int(Levels().size()) - left;
        TrainTo(game, level);
        game.Show(1, Content::Rider);
        EXPECT_EQ(game.Find("trainingCampButton").IsActive(), left == 5) << level;
        EXPECT_TRUE(game.Find("trainingButton").IsActive());
    }
}

TEST(RiderScreen, PromisesWhatTheHighestLevelBrings) {
    constexpr float ROUNDED = 0.011f; // one of the two may be rounded up, the other down
    RiderScreen game;
    game.Show(1, Content::Training_General);
    const auto promised = [&game](std::string_view bar) {
        return std::stof(game.Find(bar).ById("valueLabel")->Get<Text>()->text);
    };
    const float flat = promised("flatTrainingStats"), mountain = promised("mountainTrainingStats");
    TrainTo(game, int(Levels().size()));
    game.Show(1, Content::Training_General);
    EXPECT_NEAR(std::stof(game.Shown("generalTrainingSkillsFlat")), flat, ROUNDED);
    EXPECT_NEAR(std::stof(game.Shown("generalTrainingSkillsMountain")), mountain, ROUNDED);
}

// The button that ends a training for cash appears where the training was started a moment ago.
TEST(RiderScreen, EndsNoTrainingByADoubleTap) {
    RiderScreen game;
    game.Show(1, Content::Rider);
    const int cash = Cash();
    game.TapAndWait("trainingButton");
    game.Tap("buttonParent");
    game.WaitUntil([&game] {
        return game.Find("running").IsActive() && !game.Find("waitingForServer").IsActive();
    });
    game.TapAndWait("speedUpButton");
    EXPECT_EQ(Cash(), cash);
    game.TapAndWait("speedUpButton");
    EXPECT_LT(Cash(), cash);
}

// Whatever happens to the request, the player can go on after half a minute, and pays once.
TEST(RiderScreen, GoesOnAfterALostRequest) {
    using LocalBackend::FaultKind;
    for (const FaultKind kind :
         {FaultKind::REQUEST_LOST, FaultKind::ANSWER_LOST, FaultKind::BUSY}) {
        SCOPED_TRACE(int(kind));
        RiderScreen game;
        game.Show(1, Content::Rider);
        game.TapAndWait("trainingButton");
        const int coins = Coins();
        const int price = std::stoi(game.Find("softLabel").ById("price")->Get<Text>()->text);
        game.BreakNetwork(1, kind);
        game.Tap("buttonParent");
        for (int frames = 0; frames < 31 * 4; ++frames)
            game.Frame(0.25);
        EXPECT_FALSE(game.Find("waitingForServer").IsActive());
        game.MendNetwork();
        for (int frames = 0; frames < 31 * 4; ++frames)
            game.Frame(0.25);
        if (kind == FaultKind::BUSY)
            game.TapAndWait("confirmButton"); // of the popup that reports the error
        if (!TrainingManager::Instance().IsCyclistInTraining(1)) {
            game.Show(1, Content::Training_General);
            game.TapAndWait("buttonParent");
        }
        EXPECT_TRUE(game.Find("running").IsActive());
        EXPECT_EQ(Coins(), coins - price);
    }
}

// For some seconds after a pause the game does not know the backend's time yet.
TEST(RiderScreen, DoesWhatItsButtonsSayRightAfterAPause) {
    RiderScreen game;
    game.Give(GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
        BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL)));
    const auto pause = [&game] {
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/utils/time", 3});
        game.Sleep(10);
        game.Step(0.1);
        ASSERT_FALSE(ServerTime::IsUpdated());
    };
    const auto tapAfterAPause = [&](std::string_view button) {
        pause();
        game.Tap(button);
        game.Step(8);
    };
    const auto isTraining = [] { return TrainingManager::Instance().IsCyclistInTraining(1); };
    game.Show(1, Content::Rider);
    game.TapAndWait("trainingButton");
    tapAfterAPause("buttonParent");
    EXPECT_TRUE(isTraining());
    tapAfterAPause("speedUpButton");
    EXPECT_FALSE(isTraining());
    game.Show(1, Content::Bike);
    game.TapAndWait("button");
    tapAfterAPause("purchaseUpgradeButton");
    EXPECT_EQ(BikeManager::Instance().HowManyPlayerRidersBikesUpgrading(), 1);

    KWYScreenManager::Instance()->ToTeam(int(TeamPage::ACTIONS));
    game.Step(2);
    const auto popup = ModalManager::Find<UpgradePopup>();
    pause();
    TeamManagmentScreen::TryToUpgradeAction(CyclistActionType::GROUP_SLIPSTREAM);
    EXPECT_FALSE(popup->IsStillOpen());
    game.Step(8);
    EXPECT_TRUE(popup->IsStillOpen());
}

TEST(RiderScreen, MountsAPartThatIsReadyWhenThePlayerLooks) {
    RiderScreen game;
    const BikeDataPtr bike = BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(1);
    const auto& next = *BikeManager::Instance().GetNextUpgrade(bike, BikePartType::PEDAL);
    game.Show(1, Content::Bike);
    game.TapAndWait("button"); // the panel of the pedals, the first part
    game.TapAndWait("purchaseUpgradeButton");
    EXPECT_FALSE(bike->UpgradeData.IsCurrentlyBeingUpgraded); // he lacks the part that it needs
    EXPECT_EQ(game.Find("NotEnoughCashModal").ById("titleLabel")->Get<Text>()->text,
              "NOT ENOUGH BIKE PARTS");
    game.Back();
    game.Step(1);

    KWYScreenManager::Instance()->GoTo(KWYScreenManager::ShopScreen); // where he can get the part
    game.Step(2);
    game.Give(GetUpgradePriceItemsCollection(next));
    game.Back();
    game.Step(2);
    EXPECT_EQ(game.Find("purchasePartsCount").Find<Text>()->text, "1/1");
    EXPECT_TRUE(game.Find("info_bikeUpgrade").IsActive()); // what the part adds
    const int coins = Coins();
    game.TapAndWait("purchaseUpgradeButton");
    EXPECT_EQ(Coins(), coins - next.Price_SoftCurrency);
    ASSERT_TRUE(bike->UpgradeData.IsCurrentlyBeingUpgraded);
    game.Wait(next.TimeInSeconds);
    game.Step(5);
    EXPECT_FALSE(bike->UpgradeData.IsCurrentlyBeingUpgraded);
    EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::PEDAL), 2);
}

// While the request runs, the player opens the page of a rider without a bike.
TEST(RiderScreen, MayShowAnotherRiderWhenAPartIsMounted) {
    RiderScreen game;
    const BikeDataPtr bike = BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(1);
    const auto& next = *BikeManager::Instance().GetNextUpgrade(bike, BikePartType::FRAME);
    game.Give(GetUpgradePriceItemsCollection(next));
    EXPECT_TRUE(game.Do([&bike](auto done, auto failed) {
        BikeManager::Instance().UpgradeBike(bike, BikePartType::FRAME, done, failed);
    }));
    const auto isAsked = [&bike] { return BikeManager::Instance().HasOngoingRequest(*bike); };
    game.Show(1, Content::Bike);
    game.Wait(next.TimeInSeconds);
    game.WaitUntil(isAsked); // the part is finished, so it is claimed at once
    constexpr int WITHOUT_BIKE = 72;
    game.Show(WITHOUT_BIKE, Content::Rider);
    game.WaitUntil([&] { return !isAsked(); });
    game.Step(1);
    EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::FRAME), 2);
}

TEST(RiderScreen, ChangesTheBikeAndSellsTheRider) {
    RiderScreen game;
    const int spare = SpareRider();
    BikeManager& bikes = BikeManager::Instance();
    const BikeDataPtr before = bikes.GetCurrentBikeForCyclistAllowNull(spare);
    game.Show(spare, Content::Rider);
    game.TapAndWait("assignBikeButton");
    // The second card of the list is another rider's bike; he gets this rider's bike in exchange.
    const auto cards = game.Find("bikeSelection").FindAll<CyclistCardView>();
    const BikeDataPtr picked = cards[1]->BikeData;
    ASSERT_NE(picked, before);
    const int other = picked->PairedCyclistId;
    for (const CyclistCardView* card : cards) {
        const auto& bike = card->BikeData;
        EXPECT_EQ(card->object->ById("matchingSpeciality")->IsActive(),
                  bike && bike->StaticData->Speciality == FindCyclistStaticData(spare)->Type);
    }
    const std::string promised = cards[1]->object->ById("valueLabel")->Get<Text>()->text;
    const auto corners = cards[1]->object->Corners();
    game.TapAt((corners[0] + corners[2]) / 2);
    game.Step(3);
    EXPECT_EQ(bikes.GetCurrentBikeForCyclistAllowNull(spare), picked);
    EXPECT_EQ(bikes.GetCurrentBikeForCyclistAllowNull(other), before);
    EXPECT_FALSE(game.Find("bikeSelection").IsActive());
    EXPECT_EQ("+" + std::to_string(picked->GetOverallValueAsInt(false)), promised);
    EXPECT_EQ(game.Find("assignedCyclistCardParent").ById("valueLabel")->Get<Text>()->text,
              promised);

    const int coins = Coins();
    game.Sell();
    EXPECT_GT(Coins(), coins);
    EXPECT_FALSE(PlayerInventory::Instance().GetOwnedCyclist(spare));
}

// He has no bike to give in exchange.
TEST(RiderScreen, SaysWhatToDoForABikeThatATeamNeeds) {
    RiderScreen game;
    const int spare = SpareRider();
    ASSERT_TRUE(game.Do([spare](auto done, auto failed) {
        BikeManager::Instance().TakeBike(spare, done, failed);
    }));
    game.Show(spare, Content::Rider);
    game.TapAndWait("assignBikeButton");
    for (const CyclistCardView* card : game.Find("bikeSelection").FindAll<CyclistCardView>())
        if (card->BikeCardState == BikeCardState::ASSIGNED_BLOCKED) {
            const CyclistPtr owner = FindCyclistStaticData(card->BikeData->PairedCyclistId);
            const auto corners = card->object->Corners();
            const auto answer = [&] {
                game.TapAt((corners[0] + corners[2]) / 2);
                game.Step(0.5);
                const Object& message = game.Find("DisappearingMessageModal");
                game.WaitUntil([&message] { return !message.IsActive(); });
                return message.ById("Message")->Get<Text>()->text;
            };
            EXPECT_THAT(answer(), testing::StartsWith(owner->Name));
            MultiplayerState().SelectedTeamNumber = 1; // he is not in that team
            EXPECT_EQ(answer(), "This rider is in your team no. 1.");
            ClanEventStaticData event;
            event.EventID = "1";
            event.EndTime = ServerTime::Now() + TimeSpan::FromDays(1);
            GameDataManager::Instance().ClanEventsStaticDataList = {event};
            ClanEventDataPlayer::Current().EventID = event.EventID;
            ClanEventDataPlayer::Current().AssignedCyclistsIds = {owner->CyclistId};
            EXPECT_EQ(answer(), "This rider is with the clan until the event ends.");
            EXPECT_TRUE(game.Find("bikeSelection").IsActive());
            return;
        }
    ADD_FAILURE() << "no bike is blocked";
}

// In a list of bikes to choose from, each card says what a tap does, even while one of its parts is
// being made.
TEST(RiderScreen, OffersABikeWhosePartIsBeingMade) {
    RiderScreen game;
    game.Show(SpareRider(), Content::Rider);
    game.TapAndWait("assignBikeButton");
    const CyclistCardView& card = *game.Find("bikeSelection").FindAll<CyclistCardView>()[1];
    const Text& offer = *card.object->ById("bandLabel")->Get<Text>();
    const std::string before = offer.text;
    const BikeDataPtr bike = card.BikeData;
    game.Give(GetUpgradePriceItemsCollection(
        *BikeManager::Instance().GetNextUpgrade(bike, BikePartType::FRAME)));
    EXPECT_TRUE(game.Do([&bike](auto done, auto failed) {
        BikeManager::Instance().UpgradeBike(bike, BikePartType::FRAME, done, failed);
    }));
    game.Step(3);
    EXPECT_EQ(offer.text, before);
    EXPECT_FALSE(card.object->ById("price")->IsActive());
}

// Else the sold rider could still get a bike, or be sold again.
TEST(RiderScreen, LeavesARiderWhoseSaleIsAnsweredLate) {
    RiderScreen game;
    const int spare = SpareRider();
    game.Show(spare, Content::Rider);
    const auto isShown = [] {
        return KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::CyclistDetailScreen);
    };
    game.BreakNetwork(1'000'000, LocalBackend::FaultKind::ANSWER_LOST); // errors may be logged
    game.Backend()->AddFault({LocalBackend::FaultKind::ANSWER_LOST, 6, "/inventory/modify"});
    game.Sell();
    EXPECT_TRUE(isShown());
    game.WaitUntil([&] { return !PlayerInventory::Instance().GetOwnedCyclist(spare); }, 200);
    game.Step(1);
    EXPECT_FALSE(isShown());
}

TEST(TeamSlots, SellTheNextOneAndShowWhatToClaimFirst) {
    RiderScreen game;
    const auto slots = [&game] { return game.TheApp().FindAll<UpgradeSlot>(); };
    const auto shows = [&](std::size_t slot, std::string_view id) {
        return slots().at(slot)->object->ById(id)->IsSwitchedOn();
    };
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::TRAINING));
    game.WaitUntil([&slots] { return !slots().empty(); });
    game.Step(2);
    // The second slot costs less than a new player has, the third one more than he has left.
    for (const bool isAffordable : {true, false}) {
        const int cash = Cash();
        ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::TRAINING);
        game.Step(1);
        EXPECT_EQ(game.Find<Text>("noMoreSlotsLabel").text, "") << "none is busy";
        game.Tap("unlockButton");
        game.Step(2);
        EXPECT_EQ(Cash() < cash, isAffordable);
    }
    NotEnoughCashModalController* missing = game.TheApp().Find<NotEnoughCashModalController>();
    ASSERT_TRUE(missing && missing->IsStillOpen());
    missing->Close();
    game.Step(1);
    EXPECT_EQ(UpgradeSlotsService::GetAmountOfUnlockedSlots(UpgradeSlotType::TRAINING), 2);

    for (const int id : {1, 3})
        EXPECT_TRUE(game.Do([id](auto done, auto failed) {
            TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(id), false, done,
                                                     failed);
        }));
    game.Wait(3600); // the page refreshes by itself
    game.Step(2);
    EXPECT_TRUE(shows(0, "claimButton"));
    EXPECT_FALSE(shows(0, "laterClaimButton"));
    EXPECT_TRUE(shows(1, "laterClaimButton"));
    EXPECT_FALSE(shows(1, "claimButton"));
}

} // namespace
} // namespace Kwy

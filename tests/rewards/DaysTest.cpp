#include "base/Find.h"
#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "career/SeasonPlayer.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Widgets.h"
#include "engine/phone/PhoneSheet.h"
#include "menu/HubFeatures.h"
#include "player/LevelUpModalController.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/DailyRewards.h"
#include "rewards/DailyTasksScreen.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/SpinTokens.h"
#include "rewards/Wheel.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/ShopGame.h"
#include "shop/purchases/IAPManager.h"
#include "team/TrainingManager.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

using enum DailyTaskType;

constexpr const char *PARTS = "parts", *EXPERIENCE = "experience", *STAMINA = "stamina";

// A player who looks in each morning and takes what there is, by taps. He adds up what the screens
// promise him: each evening he must own exactly that.
class Visitor {
public:
    void SleepFor(int days) {
        game.Wait(days * DAY);
        Restart();
        PlayerState().CheckTourTicketRefill();
        if (promised.empty())
            promised = Owned();
    }

    void TakePresent(int expectedDay, bool dies = false) {
        EXPECT_EQ(DailyRewards::DayShown(), expectedDay);
        game.Tap("rewardButton");
        game.Step(1);
        const DailyRewardData& row = *DailyRewards::GetCurrencyDailyReward();
        const Object& today = *game.Find("activeGround").Parent();
        if (!row.isPack)
            Book(row.isBikeParts                       ? PARTS
                 : row.softCurrency < row.hardCurrency ? Globals::HARD_KEY
                                                       : Globals::SOFT_KEY,
                 NumberOn(today, "RewardValue"));
        if (today.ById("extraRewardParent")->IsActive())
            Book(pickedYesterday, NumberOn(today, "extraRewardLabel"));
        Pick(expectedDay % 3 + 1);
        game.Tap("confirmButton");
        DieIf(dies);
        AnswerPopups();
        EXPECT_FALSE(DailyRewards::AnythingToClaim());
    }

    void SpinWheel() {
        game.Tap("wheelButton");
        game.Step(1);
        game.Tap("SpinButton");
        game.WaitUntil([this] { return game.Find("ClaimRewardButton").IsActive(); });
        game.Step(1);
        const WoFRewardKwy prize = Wheel::PendingPrize()->reward;
        const int shown = SeasonPlayer::NumberIn(game.Find<Text>("Message").text);
        if (!prize.IsPack)
            Book(prize.IsBikeParts      ? PARTS
                 : prize.IsStamina      ? STAMINA
                 : prize.IsHardCurrency ? Globals::HARD_KEY
                 : prize.IsSpinToken    ? Globals::SPIN_TOKEN
                                        : Globals::SOFT_KEY,
                 shown);
        game.Tap("ClaimRewardButton");
        AnswerPopups();
        game.Back();
        game.Step(1);
    }

    // He wins the next stage of his career.
    void Race() {
        CareerStateData& career = Career();
        const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
        career.SelectedSeason = race->SeasonNumber;
        career.SelectedCompetition = race->StaticData->CompetitionId;
        FinishStage(1, race->GetLastUnlockedEtapeData()->StaticData->EtapeNumber);
        game.TheApp().LoadScene("MainMenu");
        game.WaitUntil([] { return IsOpen("CareerResultsPopup"); });
        game.Step(2);
        const Object& popup =
            *ModalManager::Find<AbstractModalController>("CareerResultsPopup")->object;
        if (popup.ById("rankingsPanel")->IsActive()) // the whole race is over
            game.Tap("hideRankings");
        const std::pair<const char*, const char*> tiles[] = {
            {"softReward", Globals::SOFT_KEY},
            {"softFromMerchShopReward", Globals::SOFT_KEY},
            {"softFromTechReward", Globals::SOFT_KEY},
            {"xpReward", EXPERIENCE},
            {"bikePartReward", PARTS}};
        for (const auto& [tile, kind] : tiles)
            if (popup.ById(tile)->IsActive())
                Book(kind, NumberOn(*popup.ById(tile), "rewardAmountLabel"));
        game.Tap("button");
        game.WaitUntil([] { return !IsOpen("CareerResultsPopup"); });
        AnswerPopups();
        KWYScreenManager::Instance()->ToMainHub();
        AnswerPopups();
    }

    // As if he had ridden three races and trained riders.
    void ReachGoals() {
        DailyTasks::Count(PLAY_X_CAREER, 3);
        DailyTasks::Count(SPENT_X_STAMINA, 12);
        DailyTasks::Count(TRAIN_X_CYCLISTS, 3);
    }

    void ClaimTasks(bool dies = false) {
        EXPECT_GT(PlayerDailyTasks::Current().AmountOfDailyTaskRewardToClaim(), 0);
        game.Tap("tasksButton");
        game.Step(1);
        while (game.Find("claimButton").IsActive()) {
            BookTask();
            game.Tap("claimButton");
            if (DieIf(std::exchange(dies, false))) {
                AnswerPopups();
                game.Tap("tasksButton");
                game.Step(1);
            }
            AnswerPopups();
        }
        game.Back();
        game.Step(1);
    }

    void Compare() {
        game.WaitUntil([] { return PlayerState().Owed.entries.empty(); });
        EXPECT_EQ(Owned(), promised);
        promised = Owned();
    }

private:
    using Purse = std::map<std::string, int>;

    static bool IsOpen(const char* name) {
        const auto popup = ModalManager::Find<AbstractModalController>(name);
        return popup && popup->WasShown();
    }
    static int NumberOn(const Object& part, const char* label) {
        return SeasonPlayer::NumberIn(part.ById(label)->Get<Text>()->text);
    }

    static Purse Owned() {
        const PlayerInventory& inventory = PlayerInventory::Instance();
        Purse owned{
            {EXPERIENCE, PlayerState().XP()}, {STAMINA, PlayerState().TourTickets()}, {PARTS, 0}};
        for (const char* label : {Globals::SOFT_KEY, Globals::HARD_KEY, Globals::SPIN_TOKEN})
            owned[label] = inventory.GetAmountOfItems(label);
        for (const auto& booster : ItemDatabase::Instance().GetBoosterItemsList())
            owned[booster->Label()] = inventory.GetAmountOfItems(booster->Label());
        for (int type = 0; type < BIKE_PARTS; ++type)
            for (const auto& part : *inventory.GetBikePartsList(BikePartType(type)))
                owned[PARTS] += inventory.GetAmountOfItems(part->Label());
        return owned;
    }
    void Book(const std::string& kind, int amount) {
        EXPECT_GT(amount, 0) << kind;
        promised[kind] += amount;
    }
    void Book(const ItemsCollection& items) {
        for (const auto& [label, amount] : items)
            if (ItemDatabase::Instance().FindBikePartItemFromLabel(label))
                Book(PARTS, int(amount));
            else if (promised.contains(label)) // he does not count his riders
                Book(label, int(amount));
    }

    void Pick(int slot) {
        const auto& offered = ExtraRewards::Current().Of(DailyRewards::GetCurrentDay());
        const int id = offered.Slots[slot - 1];
        pickedYesterday = id == ExtraReward::CASH       ? Globals::HARD_KEY
                          : id == ExtraReward::COINS    ? Globals::SOFT_KEY
                          : ExtraReward::IsBikePart(id) ? PARTS
                                                        : BoosterLabel(id);
        const auto slots = ModalManager::Find<AbstractModalController>("ClaimDailyRewardModal")
                               ->object->FindAll<Button>();
        int left = slot;
        for (const Button* button : slots)
            if (button->object->id == "extraParents" && --left == 0)
                game.TapAt(button->object->ScreenPosition());
        game.Step(0.5);
        EXPECT_EQ(offered.SelectedSlotId, slot);
    }
    static std::string BoosterLabel(int id) {
        for (const auto& booster : ItemDatabase::Instance().GetBoosterItemsList())
            if (booster->BoosterType == ExtraReward::BoosterOf(id))
                return booster->Label();
        return "";
    }

    // Notes the rewards of the chosen task, as the panel beside the tasks shows them.
    void BookTask() {
        constexpr const char* KINDS[][2] = {{"icons/coin", Globals::SOFT_KEY},
                                            {"icons/cash", Globals::HARD_KEY},
                                            {"icons/bike-parts", PARTS},
                                            {"icons/level-star", EXPERIENCE}};
        const Object& panel = game.Find("rightSideParent");
        for (const Image* picture : panel.FindAll<Image>(false))
            for (const auto& [icon, kind] : KINDS)
                if (picture->object->Parent()->id == "rewards" &&
                    picture->sprite == Picture::Named(icon))
                    Book(kind,
                         SeasonPlayer::NumberIn(picture->object->Parent()->Find<Text>()->text));
    }

    void Restart() {
        game.KillAndStart();
        game.WaitUntil([] { return ServerTime::IsUpdated(); });
        game.Step(1);
    }
    bool DieIf(bool dies) {
        if (!dies)
            return false;
        game.Step(0.05); // until the disk has kept the tap's changes
        Restart();
        return true;
    }

    void AnswerPopups() {
        for (int quiet = 0; quiet < 4; ++quiet) {
            game.Step(0.5);
            if (game.HasOpenPack()) {
                for (const Player::OwedReward& reward : PlayerState().Owed.entries)
                    if (reward.source == "Pack")
                        Book(reward.items);
                game.ClaimPacks();
            } else if (IsOpen("LevelUpModal")) {
                const Object& popup =
                    *ModalManager::Find<AbstractModalController>("LevelUpModal")->object;
                const std::pair<const char*, const char*> labels[] = {
                    {"softReward", Globals::SOFT_KEY},
                    {"hardReward", Globals::HARD_KEY},
                    {"staminaReward", STAMINA}};
                for (const auto& [tile, kind] : labels)
                    if (popup.ById(tile)->IsActive())
                        Book(kind, NumberOn(popup, (std::string(tile) + "Label").c_str()));
                game.Tap("claimButtonReference");
                game.WaitUntil([] { return !IsOpen("LevelUpModal"); });
            } else if (IsOpen("BikePartsReceivedInfoPopupModal")) {
                game.Tap("confirmButton");
            } else if (ModalManager::WasAnyShown()) {
                game.Back(); // closes an offer
            } else {
                continue;
            }
            quiet = 0;
        }
    }

    ShopGame game;
    Purse promised;
    std::string pickedYesterday;
};

// He plays for nine days and misses the second one. Twice the battery dies at a claim.
TEST(Days, GiveWhatTheyShow) {
    Visitor visitor;
    visitor.SleepFor(1);
    visitor.TakePresent(1);
    visitor.Compare();
    for (const int day : {1, 2, 3, 4, 5, 6, 7}) {
        SCOPED_TRACE(day);
        visitor.SleepFor(day == 1 ? 2 : 1);
        visitor.TakePresent(day, day == 4);
        visitor.SpinWheel();
        visitor.Race();
        visitor.ReachGoals();
        visitor.ClaimTasks(day == 5);
        visitor.Compare();
    }
}

// After CLAIM, SPIN appears in the same place, and now costs money.
TEST(Days, SellNothingAfterADoubleTapOnClaim) {
    ShopGame game;
    for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
        for (WoFRewardKwy& reward : wheel.RewardsList) // without packs and further spins
            reward = WoFRewardKwy(reward.Order, Globals::SOFT_KEY, 10, reward.Probability, true);
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WheelOfFortuneScreen);
    game.Step(1);
    game.Tap("SpinButton");
    game.WaitUntil([&] { return game.Find("ClaimRewardButton").IsActive(); });
    game.Tap("ClaimRewardButton");
    game.WaitUntil([&] { return game.Find("SpinButton").IsActive(); });
    game.Tap("SpinButton");
    game.Step(1);
    EXPECT_FALSE(game.TheApp().Find<PhoneSheet>());
    game.Tap("SpinButton");
    game.WaitUntil([&] { return game.TheApp().Find<PhoneSheet>() != nullptr; });
}

TEST(Days, SellAPackOfSpinsAndLeadToTheWheel) {
    TeamGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    const int before = Wheel::SpinTokens(),
              bought = Wheel::GetSpinsAmountForIAP(Wheel::GetTokenPackIAP());
    EXPECT_GT(bought, 1);
    PhoneSheet::AnswerNext({0}); // he pays
    Wheel::BuyTokenPack();
    game.WaitUntil([] {
        return KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::WheelOfFortuneScreen);
    });
    EXPECT_EQ(Wheel::SpinTokens(), before + bought);
}

// For some seconds after a pause the game does not know the backend's time yet.
TEST(Days, ATapRightAfterAPauseDoesWhatTheButtonSays) {
    TeamGame game;
    const auto pause = [&game] {
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/utils/time", 3});
        game.Sleep(10);
        game.Step(0.1);
        ASSERT_FALSE(ServerTime::IsUpdated());
    };
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WheelOfFortuneScreen);
    game.Step(1);
    pause();
    game.Tap("SpinButton");
    game.Step(1);
    EXPECT_FALSE(game.TheApp().Find<PhoneSheet>()); // no purchase has been started
    game.WaitUntil([] { return Wheel::PendingPrize().has_value(); }, 10);
    EXPECT_EQ(Hub::CountBehind(KWYScreenManager::WheelOfFortuneScreen), 1); // the prize waits

    KWYScreenManager::Instance()->GoTo(KWYScreenManager::MainScreen);
    game.Step(1);
    ModalManager::Find<AbstractModalController>("ClaimDailyRewardModal")->Open();
    game.Step(1);
    pause();
    game.Tap("confirmButton");
    game.WaitUntil([] { return ServerTime::IsUpdated() && !DailyRewards::AnythingToClaim(); }, 10);
}

std::vector<std::pair<DailyTaskType, int>> Goals() {
    std::vector<std::pair<DailyTaskType, int>> all;
    for (const DailyTaskData& task : PlayerDailyTasks::Current().CurrentDailyTasks)
        all.emplace_back(task.DailyTaskType, task.Goal);
    return all;
}

// The last day of the year is followed by day 1.
TEST(Days, BringNewTasksAtMidnight) {
    TeamGame game;
    game.Wait(199 * DAY);
    game.KillAndStart();
    ASSERT_EQ(ServerTime::Now().Fields().month, 12);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    game.Step(1);
    const auto yesterday = Goals();
    for (DailyTasksStaticData& day : GameDataManager::Instance().DailyTasksStaticDataList)
        day.WinXOneOnOneInARow = 2; // duels are not open to him yet
    game.Wait((PlayerDailyTasks::GetDailyTasksResetDate() - ServerTime::Now()).TotalSeconds());
    game.Step(2);
    EXPECT_FALSE(Goals().empty());
    EXPECT_NE(Goals(), yesterday);
    for (const DailyTasksListRow* row : game.TheApp().FindAll<DailyTasksListRow>())
        if (row->object->IsActive()) {
            EXPECT_EQ(row->Data().DayWhenAppeared, 1);
        }
    for (const auto& [type, goal] : Goals())
        if (type != FINISH_ALL_ABOVE && type != WIN_X_ONE_ON_ONE_IN_A_ROW)
            DailyTasks::Count(type, goal);
    const DailyTaskData* all = FindBy(PlayerDailyTasks::Current().CurrentDailyTasks,
                                      &DailyTaskData::DailyTaskType, FINISH_ALL_ABOVE);
    EXPECT_TRUE(all && all->IsAchieved());
}

// Such a game reads no new tables.
TEST(Days, BringOtherTasksForAWeekToAGameThatIsNeverClosed) {
    TeamGame game;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    game.Step(1);
    for (int day = 1; day < 7; ++day) {
        const auto yesterday = Goals();
        game.Wait(DAY);
        game.Step(2);
        EXPECT_NE(Goals(), yesterday) << day;
    }
}

// On the same day of two weeks. Each time the tasks are chosen by a start.
TEST(Days, AskForNoTrainingIfNoRiderCanBeTrained) {
    TeamGame game;
    PlayerDailyTasks::Current().CheckIfDailyTasksShouldReset();
    const auto asksForTrainings = [&game] {
        game.Step(5);
        game.Wait(7 * DAY);
        game.KillAndStart();
        game.WaitUntil([] {
            return PlayerDailyTasks::Current().TasksForDayHandled == DayOfYear(ServerTime::Now());
        });
        return FindBy(PlayerDailyTasks::Current().CurrentDailyTasks, &DailyTaskData::DailyTaskType,
                      TRAIN_X_CYCLISTS) != nullptr;
    };
    EXPECT_TRUE(asksForTrainings());
    TrainingManager& trainings = TrainingManager::Instance();
    for (const auto& card : PlayerInventory::Instance().GetOwnedCyclists()) {
        const CyclistPtr rider = FindCyclistStaticData(card->CyclistId);
        const auto& last =
            trainings.TrainingStaticDataList[std::size_t(int(rider->LeagueLevel) - 1)].back();
        game.Do([&](const Callback<>& done, const ErrorCallback& failed) {
            trainings.SetHigherTrainingLevelAsDefaultForCyclist(
                rider->CyclistId, last.TrainingLevel, *last.Item, done, failed);
        });
    }
    EXPECT_FALSE(asksForTrainings());
}

// If he leaves the game open overnight, it shows the new day, though his session is over.
TEST(Days, BeginInAGameThatHasSlept) {
    TeamGame game;
    DailyRewards::Claim({});
    game.WaitUntil([] { return !DailyRewards::AnythingToClaim(); });
    game.Sleep(2 * DAY);
    game.WaitUntil([] { return ServerTime::IsUpdated() && DailyRewards::AnythingToClaim(); });
    game.Step(10);
    const auto menu = KWYScreenManager::Instance();
    ASSERT_TRUE(menu);
    EXPECT_FALSE(menu->ErrorPopupVisible());
    menu->GoTo(KWYScreenManager::DailyTasksScreen);
    game.Step(2);
    EXPECT_FALSE(PlayerDailyTasks::Current().CurrentDailyTasks.empty());
}

// In the morning he rides first, and opens the day's tasks afterwards.
TEST(Days, CountWhatHeDoesBeforeHeLooksAtItsTasks) {
    TeamGame game;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    game.Step(2);
    KWYScreenManager::Instance()->ToMainHub();
    game.Sleep(DAY);
    game.WaitUntil([] { return ServerTime::IsUpdated(); });
    game.Step(0.1);
    for (int type = 1; type <= LAST_DAILY_TASK_TYPE; ++type)
        DailyTasks::Count(DailyTaskType(type));
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyTasksScreen);
    game.Step(2);
    for (const DailyTaskData& task : PlayerDailyTasks::Current().CurrentDailyTasks)
        if (task.DailyTaskType != FINISH_ALL_ABOVE) {
            EXPECT_EQ(task.CurrentAmount, 1) << int(task.DailyTaskType);
        }
}

} // namespace
} // namespace Kwy

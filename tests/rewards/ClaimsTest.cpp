#include "GiveItems.h"
#include "base/Formats.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "player/LevelUpModalController.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "player/StateRecord.h"
#include "rewards/CustomMessageModal.h"
#include "rewards/DailyRewards.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/RewardsService.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/boosters/BoostersManager.h"
#include "team/TeamGame.h"
#include "ui/ModalManager.h"

namespace Kwy {
namespace {

using LocalBackend::FaultKind;

// One kind of claim. `claim` does what the player's tap does, and nothing if the reward has arrived
// already.
struct Kind {
    const char* name;
    int (*prepare)(TeamGame& game); // makes it due, and returns the coins that it pays
    void (*claim)(TeamGame& game);
};

int PrepareDailyReward(TeamGame&) {
    const bool isDue = DailyRewards::AnythingToClaim(); // a missed day restarts the row
    EXPECT_TRUE(isDue);
    const DailyRewardData* row = DailyRewards::GetCurrencyDailyReward();
    ExtraRewards::Current().Of(DailyRewards::GetCurrentDay());
    return row->isCurrency ? row->softCurrency : 0;
}

void ClaimDailyReward(TeamGame&) {
    DailyRewards::Claim({});
}

int PrepareTask(TeamGame&) {
    PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
    tasks.CheckIfDailyTasksShouldReset();
    DailyTaskData& task = tasks.CurrentDailyTasks.front();
    tasks.HandleTask(task.DailyTaskType, task.Goal);
    return task.Reward() ? task.Reward()->SoftAmount : 0;
}

void ClaimTask(TeamGame&) {
    PlayerDailyTasks& tasks = PlayerDailyTasks::Current();
    if (tasks.AmountOfDailyTaskRewardToClaim() > 0)
        tasks.Claim(tasks.CurrentDailyTasks.front(), {});
}

int PrepareWheel(TeamGame& game) {
    for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
        wheel.RewardsList = {WoFRewardKwy(1, "C_SOFT", 250, 100, true)};
    EXPECT_TRUE(game.Do([](const Callback<>& done, const ErrorCallback&) {
        Wheel::Spin(App::Current().Runner().Bind([done](bool hasWon) {
            EXPECT_TRUE(hasWon);
            done();
        }));
    }));
    return 250;
}

void ClaimWheel(TeamGame&) {
    if (const auto prize = Wheel::PendingPrize())
        Wheel::Claim(*prize, {});
}

constexpr Kind KINDS[] = {{"day's reward", PrepareDailyReward, ClaimDailyReward},
                          {"task", PrepareTask, ClaimTask},
                          {"wheel", PrepareWheel, ClaimWheel}};

// A pack stays owed until its cards are turned, and a golden prize until it is claimed.
void Settle(TeamGame& game) {
    game.WaitUntil(
        [] {
            return std::ranges::all_of(PlayerState().Owed.entries, [](const auto& reward) {
                return reward.source == "Pack" || reward.source == "WheelPrize";
            });
        },
        120);
    game.Step(1);
}

int Coins() {
    return PlayerInventory::Instance().SoftCurrencyAmount();
}

class Claims : public testing::TestWithParam<Kind> {};
INSTANTIATE_TEST_SUITE_P(All, Claims, testing::ValuesIn(KINDS),
                         [](const auto& kind) { return std::string(1, "RTW"[kind.index]); });

// Each morning the game dies a little later after the tap, and the player taps again if he still
// can. Then he must own what an undisturbed claim gives.
TEST_P(Claims, ArriveOnceWhereverTheGameDies) {
    TeamGame game;
    for (const int framesToLive : {0, 1, 2, 3, 5, 8, 20, 60}) {
        SCOPED_TRACE(framesToLive);
        game.Wait(2 * DAY);
        game.KillAndStart();
        Settle(game);
        const int pays = GetParam().prepare(game), before = Coins();
        game.Step(1);
        GetParam().claim(game);
        for (int frame = 0; frame < framesToLive; ++frame)
            game.Frame(1.0 / 60);
        game.KillAndStart();
        Settle(game);
        GetParam().claim(game);
        Settle(game);
        EXPECT_EQ(Coins(), before + pays) << GetParam().name;
        GetParam().claim(game);
        Settle(game);
        EXPECT_EQ(Coins(), before + pays) << GetParam().name << " pays twice";
    }
}

TEST_P(Claims, ArriveOnceWhenAnswersAreLost) {
    TeamGame game;
    for (const FaultKind fault : {FaultKind::REQUEST_LOST, FaultKind::ANSWER_LOST}) {
        game.Wait(2 * DAY);
        game.KillAndStart();
        Settle(game);
        const int pays = GetParam().prepare(game), before = Coins();
        game.Backend()->AddFault({fault, 1, "/inventory/modify"});
        GetParam().claim(game);
        GetParam().claim(game);
        Settle(game);
        GetParam().claim(game);
        Settle(game);
        EXPECT_EQ(Coins(), before + pays) << GetParam().name;
    }
}

// A second free spin on a day would show a prize that is never paid.
TEST(FreeSpin, ComesOnceADayWhereverTheGameDies) {
    TeamGame game;
    int prizes = 0;
    for (const int framesToLive : {1, 2, 3, 4, 5, 6, 8, 10, 15, 30}) {
        game.Wait(2 * DAY);
        game.KillAndStart();
        Settle(game);
        Wheel::Spin({});
        for (int frame = 0; frame < framesToLive; ++frame)
            game.Frame(1.0 / 60);
        game.KillAndStart();
        Settle(game);
        const bool hasWon = Wheel::PendingPrize().has_value();
        prizes += hasWon;
        ClaimWheel(game);
        Settle(game);
        EXPECT_NE(Wheel::IsFree(*Wheel::Current()), hasWon) << framesToLive;
    }
    EXPECT_GT(prizes, 0);
}

TEST(FreeSpin, CountsForTheDayOfItsTap) {
    TeamGame game;
    const DateTime midnight = ServerTime::Now().Date() + TimeSpan::FromDays(1);
    game.Wait((midnight - ServerTime::Now()).TotalSeconds() - 5);
    game.Backend()->AddFault({FaultKind::DELAY, 1, "/profiles", 10});
    PrepareWheel(game);
    ClaimWheel(game);
    Settle(game);
    EXPECT_GT(ServerTime::Now(), midnight);
    EXPECT_TRUE(Wheel::IsFree(*Wheel::Current()));
}

// The network is lost right after SPIN, for longer than any request waits.
TEST(SpinTokens, BringOnePrizeEachThroughATunnel) {
    TeamGame game;
    PrepareWheel(game); // the free spin
    ClaimWheel(game);
    Settle(game);
    game.Give({{Globals::SPIN_TOKEN, 2}});
    for (const int left : {1, 0}) {
        game.Expect("Can't connect to server!");
        game.Backend()->AddFault({FaultKind::REQUEST_LOST, 1000, "/inventory/modify"});
        const int pays = PrepareWheel(game), before = Coins();
        EXPECT_EQ(Wheel::SpinTokens(), left);
        game.Backend()->ClearFaults();
        game.KillAndStart();
        Settle(game); // until the token has been taken
        ClaimWheel(game);
        Settle(game);
        EXPECT_EQ(Coins(), before + pays);
        EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(Globals::SPIN_TOKEN), left);
    }
}

// He has spent the last token on his other phone while this spin's order was waiting. Then he
// claims its prize, or the game dies.
TEST(SpinTokens, BringNothingIfAnotherPhoneHasSpentThem) {
    for (const bool hasDied : {false, true}) {
        TeamGame game;
        PrepareWheel(game); // the free spin
        ClaimWheel(game);
        Settle(game);
        game.Give({{Globals::SPIN_TOKEN, 1}});
        game.BreakNetwork(0, FaultKind::REQUEST_LOST);
        PrepareWheel(game);
        EXPECT_TRUE(Wheel::PendingPrize());
        EXPECT_TRUE(TeamGame(game).Do([](const Callback<>& done, const ErrorCallback&) {
            GiveItems({}, done, {{Globals::SPIN_TOKEN, 1}});
        }));
        game.MendNetwork();
        const int before = Coins();
        if (hasDied)
            game.KillAndStart(); // it sends the order
        else
            ClaimWheel(game);
        Settle(game);
        EXPECT_FALSE(Wheel::PendingPrize());
        EXPECT_EQ(Coins(), before);
    }
}

// The older game saved the wheel without an id, and the prize was not yet among what is owed.
TEST(SpinTokens, BringThePrizeThatAnOlderGameHasLeft) {
    TeamGame game;
    PrepareWheel(game); // the free spin
    ClaimWheel(game);
    Settle(game);
    game.Give({{Globals::SPIN_TOKEN, 1}});
    const int pays = PrepareWheel(game), before = Coins();
    Settle(game);
    PlayerProfile& profile = PlayerProfile::Instance();
    Value wheel = Player::ReadInnerRecord(profile.GetProperty("WoFPendingConfig"));
    ASSERT_TRUE(wheel.Remove("id"));
    profile.SetProperty("WoFPendingConfig", WriteJson(wheel));
    ASSERT_EQ(std::erase_if(PlayerState().Owed.entries,
                            [](const auto& reward) { return reward.source == "WheelPrize"; }),
              1u);
    ClaimWheel(game);
    Settle(game);
    EXPECT_EQ(Coins(), before + pays);
}

// Whenever the game dies, he has either the prize or the token.
TEST(SpinTokens, GoWithTheirPrizeWhereverTheGameDies) {
    TeamGame game;
    PrepareWheel(game); // the free spin
    ClaimWheel(game);
    Settle(game);
    game.Give({{Globals::SPIN_TOKEN, 10}});
    int left = 10;
    for (const int framesToLive : {0, 1, 2, 3, 4, 5, 8, 20}) {
        SCOPED_TRACE(framesToLive);
        Wheel::Spin({});
        for (int frame = 0; frame < framesToLive; ++frame)
            game.Frame(1.0 / 60);
        game.KillAndStart();
        Settle(game);
        left -= Wheel::PendingPrize().has_value();
        EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(Globals::SPIN_TOKEN), left);
        ClaimWheel(game);
        Settle(game);
        left =
            PlayerInventory::Instance().GetAmountOfItems(Globals::SPIN_TOKEN); // may be the prize
    }
}

// A message counts as seen once it is answered, and its present arrives even if the game dies then.
TEST(Messages, BringTheirPresentsOnce) {
    TeamGame game;
    game.Step(1);
    const std::deque<CustomMessageData> messages = MessagesValidToShow();
    ASSERT_FALSE(messages.empty());
    const int pays = messages.front().softCurrency, before = Coins();
    EXPECT_GT(pays, 0);
    ModalManager::Find<CustomMessageModal>()->Setup({messages.front()});
    game.Step(1);
    game.Tap("confirm");
    game.Frame(1.0 / 60);
    game.KillAndStart();
    Settle(game);
    const bool isSeen = MessagesValidToShow().size() < messages.size();
    EXPECT_EQ(Coins(), before + (isSeen ? pays : 0)) << "seen and paid belong together";
    EXPECT_TRUE(isSeen);
}

// On his first day he has enough to read.
TEST(Messages, OfTheMonthWaitForAWeek) {
    TeamGame game;
    EXPECT_EQ(MessagesValidToShow().size(), 1u);
    game.Wait(7 * DAY);
    game.KillAndStart();
    EXPECT_EQ(MessagesValidToShow().size(), 2u);
}

// Two quick taps close only the first one: he wants to read the second.
TEST(Messages, AreNotTappedAwayUnread) {
    TeamGame game;
    const CustomMessageData message = MessagesValidToShow().front();
    ModalManager::Find<CustomMessageModal>()->Setup({message, message});
    game.Step(1);
    game.Tap("confirm");
    game.Tap("confirm");
    game.Step(1);
    ASSERT_TRUE(game.Find("CustomMessageModal").IsActive());
    game.Tap("confirm");
    game.Step(1);
    EXPECT_FALSE(game.Find("CustomMessageModal").IsActive());
}

// When a mixed reward reports that it has come, all of it is there; the same name pays only once.
TEST(MixedRewards, BringAllOfThemOnce) {
    TeamGame game;
    MixedReward reward;
    reward.softCurrency = 70;
    reward.premiumSpinTokens = 2;
    reward.stamina = 5;
    reward.cyclistId = 57;
    Player::PlayerStateData& player = PlayerState();
    const int coins = Coins(), tickets = player.TourTickets();
    for (int times = 0; times < 2; ++times) {
        EXPECT_TRUE(game.Do([&](const Callback<>& done, const ErrorCallback& failed) {
            ServiceLocator::Instance().Rewards->GrantSpecificRewards(reward, done, failed,
                                                                     "Gift_1");
        }));
        EXPECT_EQ(Coins(), coins + 70);
        EXPECT_EQ(Wheel::SpinTokens(), 2);
        EXPECT_EQ(player.TourTickets(), tickets + 5);
        EXPECT_TRUE(PlayerInventory::Instance().GetOwnedCyclist(57));
    }
}

TEST(MixedRewards, ChooseTheirBoosters) {
    TeamGame game;
    const BoostersManager& boosters = BoostersManager::Instance();
    const int before = boosters.GetTotalAmountOfBoosters();
    EXPECT_TRUE(game.Do([&](const Callback<>& done, const ErrorCallback& failed) {
        ServiceLocator::Instance().Rewards->GrantRewards({}, 0, 2, done, failed);
    }));
    EXPECT_EQ(boosters.GetTotalAmountOfBoosters(), before + 2);
}

// Two frames after the tap his pick for tomorrow is safe, whether or not the request that was sent
// when the slots appeared has an answer yet.
TEST(DailyRewards, KeepThePickOfADeadGame) {
    TeamGame game;
    for (const int framesBefore : {0, 2, 30})
        for (const int framesToLive : {2, 3, 5, 20}) {
            SCOPED_TRACE(framesBefore * 100 + framesToLive);
            game.Wait(DAY);
            game.KillAndStart();
            const int today = DailyRewards::GetCurrentDay();
            ExtraRewards::Current().Of(today);
            for (int frame = 0; frame < framesBefore; ++frame)
                game.Frame(1.0 / 60);
            ExtraRewards::Current().Pick(today, 2);
            for (int frame = 0; frame < framesToLive; ++frame)
                game.Frame(1.0 / 60);
            game.KillAndStart();
            EXPECT_EQ(ExtraRewards::Current().Of(today).SelectedSlotId, 2);
        }
}

// The player claims the same on two phones. Each draws parts of its own, and those of the first one
// come, so the second one must not show its own.
TEST(DrawnParts, AreShownWhereTheyCome) {
    const struct {
        const char* name;
        void (*claim)();
    } CASES[] = {{"day's reward", [] { DailyRewards::Claim({}); }},
                 {"race", [] { Career().GetCompetition(1, 1001)->ClaimCompetitionRewards({}); }}};
    for (const auto& each : CASES) {
        SCOPED_TRACE(each.name);
        TeamGame phone;
        PlayerProfile::Instance().SetDayOfLastDailyReward(DailyRewards::GetCurrentDay() - 1, false);
        PlayerProfile::Instance().SetDaysInRow_DailyReward(2, true); // which pays parts
        phone.Step(10);
        TeamGame tablet(phone);
        std::vector<ItemsCollection> drawn;
        for (TeamGame* game : {&tablet, &phone}) {
            const RunScope scope = game->Scope();
            each.claim();
            drawn.push_back(PlayerState().Owed.entries.back().items);
            bool isShown = false;
            for (int frame = 0; frame < 100; ++frame) {
                game->Frame(0.25);
                if (const auto level = ModalManager::Find<LevelUpModalController>();
                    level && level->IsActive())
                    level->onConfirm(); // he reads of the parts after that
                for (const Text* text : game->TheApp().FindAll<Text>())
                    isShown |= text->text.starts_with(Localized("ID_TEAM_NEW_PARTS"));
            }
            EXPECT_EQ(isShown, drawn.back() == drawn.front()); // both may have drawn the same
        }
    }
}

// The row has seven days and then repeats; a missed day restarts it, a wrong clock costs nothing.
TEST(DailyRewards, FollowTheDays) {
    TeamGame game;
    const auto claim = [&game] {
        const int day = DailyRewards::DayShown();
        EXPECT_TRUE(DailyRewards::AnythingToClaim());
        ExtraRewards::Current().Pick(DailyRewards::GetCurrentDay(), 1);
        DailyRewards::Claim({});
        Settle(game);
        EXPECT_FALSE(DailyRewards::AnythingToClaim());
        return day;
    };
    for (const int day : {1, 2, 3, 4}) {
        EXPECT_EQ(claim(), day);
        game.Wait(DAY);
    }
    game.Wait(DAY);
    EXPECT_EQ(claim(), 1) << "a day was missed";
    PlayerProfile::Instance().SetDayOfLastDailyReward(DailyRewards::GetCurrentDay() + 400, true);
    game.Wait(DAY);
    EXPECT_EQ(claim(), 2) << "the clock was a year ahead for a while";
    EXPECT_EQ(DailyRewards::GetClampedDayInRow(8), 1);
    EXPECT_EQ(DailyRewards::GetClampedDayInRow(14), 7);
}

} // namespace
} // namespace Kwy

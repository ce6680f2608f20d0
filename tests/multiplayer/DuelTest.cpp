#include "GiveItems.h"
#include "StartedGame.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "localbackend/Backend.h"
#include "menu/ContextTutorials.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DuelTabs.h"
#include "multiplayer/DuelsOverModal.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/HeadToHeadScoutingModal.h"
#include "multiplayer/OpponentTeam.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/PaidGames.h"
#include "multiplayer/ResultPopup.h"
#include "online/PlayerSide.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionButton.h"
#include "runtime/Coroutiner.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "team/TeamData.h"
#include "tutorial/TutorialTextBox.h"
#include "ui/AbstractModalController.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <algorithm>
#include <optional>
#include <set>
#include <vector>

namespace Kwy {
namespace {

// A player who has reached the level for duels, on the leagues screen.
class Duellist : public StartedGame {
public:
    explicit Duellist(Options options = {}, bool isTaught = false) : StartedGame(options) {
        *Hub::IS_QUIET = !isTaught;
        PlayerState().GrantXP(600);
        ToLeagues();
    }

    static OrbituneHeadToHeadManager& Duels() { return OrbituneHeadToHeadManager::Current(); }

    template <typename Popup>
    bool IsOpen(const char* name) {
        const Ref<Popup> popup = ModalManager::Find<Popup>(name);
        return popup && popup->object->IsActive();
    }
    void Await(const char* what, const std::function<bool()>& condition) {
        try {
            WaitUntil(condition);
        } catch (const std::exception&) {
            throw std::runtime_error(std::string("never comes: ") + what);
        }
    }
    // Confirms all popups except the result of a duel.
    void Confirm() {
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && !dynamic_cast<ResultPopup*>(popup))
                popup->onConfirm();
    }
    void TapCoach() {
        for (Button* bubble : TheApp().FindAll<Button>())
            if (bubble->object->id == "Bubble" && bubble->object->IsActive())
                bubble->Click();
    }
    void ToLeagues() {
        Await("leagues and duels", [this] {
            Confirm();
            return OrbituneLeaguesManager::Current().AllInitialized && Duels().AllInitialized;
        });
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
        Step(1);
    }
    void StartDuel() {
        Await("a rival", [this] {
            Confirm();
            return Find<Button>("playButton").interactable;
        });
        for (int look = 0; look < 4; ++look) { // popups open one after the other
            Step(0.5);
            Confirm();
        }
        Step(0.5);
        Tap("playButton");
        Await("the race", [] { return GameplayController::Instance() != nullptr; });
    }
    void RideDuel() {
        StartDuel();
        Ride();
    }
    void Ride() {
        Await("the start button", [this] { return Find<Button>("StartButton").interactable; });
        Tap("StartButton");
        SetTimeScale(60);
        Await("the menu", [] { return KWYScreenManager::Instance() != nullptr; });
        SetTimeScale(1);
    }
    // From now on others can meet him, as after any race against others.
    void Publish() {
        MultiplayerState().StartMultiplayerWithCorrectTeam(0, false, false, false);
        MultiplayerState().SaveToProfile(true);
        Step(3);
    }
    RivalPtr NewRival() {
        RivalPtr rival;
        TheApp().Runner().Start(Duels().SelectNewRival(
            TheApp().Runner().Bind([&rival](RivalPtr found) { rival = found; }), "", false, false));
        Await("a rival", [&rival] { return rival != nullptr; });
        return rival;
    }
    // Makes this player the rival of the next duel.
    void Choose(const std::string& profile) {
        const auto found = Larkvane::Orbitune::Services::Registry::ProfileRequestFactory()
                               .PrepareGetProfileRequest(profile);
        const TaskHandle sending = Coroutiner::StartCoroutine(found->Send());
        Await("the rival's profile", [&] { return !sending.IsRunning(); });
        const RivalPtr rival = HeadToHeadRivalData::FromProfile(found->Result());
        ASSERT_TRUE(rival);
        TheApp().Find<HeadToHeadLeaguesScreenPlay>()->OpponentChosen(rival);
    }
    // Taps a duel in which it is his turn.
    void TapHisTurn() {
        TheApp().Find<HeadToHeadLeaguesScreen>()->FocusOnScreen(
            HeadToHeadLeaguesScreen::HeadToHeadScreenType::RIVALS);
        StartDuel();
    }
    HeadToHeadMatchData DuelWith(const std::string& profile) {
        for (const RivalPtr& rival : Duels().HeadToHeadRivals)
            if (rival->ProfileId == profile)
                return rival->MatchData;
        return {};
    }
    void WaitForResult() {
        Await("the result", [this] {
            Confirm();
            return IsOpen<ResultPopup>("ResultPopupModal");
        });
    }
    void CloseResult() {
        Await("the pay", [this] {
            if (IsOpen<ResultPopup>("ResultPopupModal"))
                ModalManager::Find<ResultPopup>()->onConfirm();
            return !IsOpen<ResultPopup>("ResultPopupModal");
        });
    }
};

} // namespace

TEST(Duel, GoesOnAfterEachKillAndPaysOnce) {
    Duellist game;
    const int stamina = PlayerState().TourTickets();
    game.RideDuel();
    EXPECT_EQ(PlayerState().TourTickets(), stamina - 2);

    // The game is killed before he has seen the result, and again right after that.
    game.KillAndStart();
    game.ToLeagues();
    game.WaitForResult();
    ASSERT_EQ(game.Duels().HeadToHeadRivals.size(), 1);
    const HeadToHeadMatchData first = game.Duels().HeadToHeadRivals[0]->MatchData;
    EXPECT_EQ(first.PlayedBy(true), 1);
    EXPECT_FALSE(first.IsPlayerTurn());
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const int pay = game.Duels().ResultsOf(game.Duels().HeadToHeadRivals[0]).RewardSoftCurrency;
    EXPECT_EQ(pay > 0, first.DidPlayerWonLastGame());
    game.CloseResult();
    game.Step(3); // until the backend knows that he has seen it
    const int paid = PlayerInventory::Instance().SoftCurrencyAmount();
    EXPECT_GE(paid, coins + pay); // he may also get the reward of a new league
    game.KillAndStart();
    game.ToLeagues();
    game.Step(5);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), paid);

    // The rival rides within some minutes.
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    game.Duels().Setup();
    game.WaitForResult();
    const HeadToHeadMatchData& second = game.Duels().HeadToHeadRivals[0]->MatchData;
    EXPECT_EQ(second.PlayedBy(false), 1);
    EXPECT_TRUE(second.IsPlayerTurn());
    EXPECT_EQ(second.Key(), first.Key());
    game.CloseResult();
    game.Step(1);
    EXPECT_EQ(game.Duels().GetHeadToHeadMatchesAwaiting(), 1);
}

// Each result opens by itself, and is paid when it closes.
static void ExpectPaidInTurn(Duellist& game, const std::vector<std::string>& payments) {
    for (const std::string& payment : payments) {
        game.WaitForResult();
        EXPECT_FALSE(PlayerState().Owed.Knows(payment));
        game.CloseResult();
        game.Step(1);
        EXPECT_TRUE(PlayerState().Owed.Knows(payment)) << payment;
    }
}

// The battery dies before he has seen his first result, and his rival answers meanwhile.
TEST(Duel, PaysAGameThatIsNoLongerTheLatest) {
    Duellist game;
    game.RideDuel();
    game.KillAndStart();
    const auto gamesPlayed = [&] {
        game.Confirm();
        const auto& rivals = game.Duels().HeadToHeadRivals;
        return game.Duels().AllInitialized && !rivals.empty() ? rivals[0]->MatchData.GamesPlayed()
                                                              : 0;
    };
    game.Await("the own game", [&] { return gamesPlayed() == 1; });
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    game.Await("the answer", [&] { return gamesPlayed() == 2; });

    HeadToHeadMatchData state = game.Duels().HeadToHeadRivals[0]->MatchData;
    EXPECT_EQ(state.GamesPlayed(), 2);
    const std::string second = PaidGames::NameOf(state);
    state.MatchesPlayedByPlayerThatWasChallenged = 0;
    const std::string first = PaidGames::NameOf(state);
    game.ToLeagues();
    ExpectPaidInTurn(game, {first, second});
    game.Step(40);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
}

// The battery dies so soon after the finish that the game may not be on the disk yet. Then the
// rival must not have heard of it either.
TEST(Duel, PaysEachGameThatARivalHasHeardOf) {
    Duellist game;
    for (const int framesToLive : {1, 2, 3}) {
        SCOPED_TRACE(framesToLive);
        KWYScreenManager::Instance()->ToMainHub();
        const RivalPtr rival = game.NewRival();
        game.Duels().PlayRivalFinished(rival, true);
        const std::string won = PaidGames::NameOf(rival->MatchData);
        for (int frame = 0; frame < framesToLive; ++frame)
            game.Frame(1.0 / 60);
        game.KillAndStart();
        game.Await("his duels", [&game] { return game.Duels().AllInitialized; });
        game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(40));
        game.Step(40);
        const HeadToHeadMatchData duel = game.DuelWith(rival->ProfileId);
        if (duel.GamesPlayed() == 0)
            continue;
        EXPECT_EQ(duel.GamesPlayed(), 2);
        game.ToLeagues();
        ExpectPaidInTurn(game, {won, PaidGames::NameOf(duel)});
    }
}

TEST(Duel, OffersNobodyTwice) {
    Duellist game;
    std::set<std::string> names;
    for (int duel = 0; duel < Globals::MAX_HEAD_TO_HEAD_RIVALS; ++duel) {
        const RivalPtr rival = game.NewRival();
        EXPECT_TRUE(names.insert(rival->Name).second) << rival->Name;
        game.Duels().HeadToHeadRivals.push_back(rival);
    }
}

// The rival rides while the player still looks at his own result.
TEST(Duel, GoesOnBehindAnOpenResult) {
    Duellist game;
    game.RideDuel();
    game.WaitForResult();
    const std::string first = PaidGames::NameOf(game.Duels().HeadToHeadRivals[0]->MatchData);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    game.Await("the answer",
               [&] { return game.Duels().HeadToHeadRivals[0]->MatchData.GamesPlayed() == 2; });
    EXPECT_TRUE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    const std::string second = PaidGames::NameOf(game.Duels().HeadToHeadRivals[0]->MatchData);
    ExpectPaidInTurn(game, {first, second});
    game.Step(40);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
}

// He has ridden again before he saw the last result, and his list of duels is still loading.
TEST(Duel, PaysTheResultBeforeTheLastOneToo) {
    Duellist game;
    KWYScreenManager::Instance()->ToMainHub();
    game.Duels().PlayRivalFinished(HeadToHeadRivalData::FromInvented(1), true);
    game.Step(1);
    game.Await("his list", [&] { return game.Duels().AllInitialized; });
    const RivalPtr rival = game.Duels().HeadToHeadRivals[0];
    const std::string first = PaidGames::NameOf(rival->MatchData);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1000, "/messages", 30});
    game.Duels().PlayRivalFinished(rival, true);
    const std::string second = PaidGames::NameOf(rival->MatchData);
    ASSERT_NE(first, second);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    ExpectPaidInTurn(game, {first, second});
}

// His duels could not be read. Before the next try, the game begins anew or another player logs in.
TEST(Duel, AreNotKnownBeforeTheyAreRead) {
    Duellist game;
    game.Backend()->AddFault({LocalBackend::FaultKind::BUSY, 1000, "/messages"});
    game.Duels().Setup();
    game.Await("a failure", [&game] {
        return std::ranges::any_of(game.Warnings(), [](const std::string& warning) {
            return warning.find("FetchAllHeadToHeadMessages") != std::string::npos;
        });
    });
    game.Duels().Reset();
    game.Step(10);
    EXPECT_FALSE(game.Duels().AllInitialized);
}

TEST(Duel, KnowsItsPaidGamesAfterAStart) {
    StartedGame game;
    for (const double seconds : {0.0, 1.2, 2.7}) { // for three duels
        HeadToHeadMatchData state(PlayerSide::ProfileId(), "1_substitute", false, false);
        state.ExpirationDate = state.ExpirationDate.Date() + TimeSpan::FromSeconds(seconds);
        state.MatchesPlayedByPlayerThatStarted = 1;
        EXPECT_TRUE(PaidGames::Note(state));
        HeadToHeadMatchData saved;
        saved.LoadFromJson(state.GetJson());
        EXPECT_FALSE(PaidGames::Note(saved)) << seconds;
    }
}

// Before the game knows his league, it would pay as in the lowest one.
TEST(Duel, PaysByTheLeagueThatHeIsIn) {
    Duellist game;
    game.RideDuel();
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/leagues"});
    game.KillAndStart();
    game.Await("his duels", [&] {
        game.Confirm();
        return game.Duels().AllInitialized;
    });
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    game.Step(5);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    game.Backend()->ClearFaults();
    game.WaitForResult();
}

// His press office brings fans only for victories.
TEST(Duel, PaysWhatItsRowSays) {
    Duellist game;
    bool isThere = false;
    GiveItems({{"benefit_s_fans_mul", 1}}, game.TheApp().Runner().Bind([&] { isThere = true; }));
    OrbituneLeaguesManager::Current().ClaimLeagueLevelUpRewards();
    game.Await("both",
               [&] { return isThere && PlayerProfile::Instance().GetLeagueInternalName(); });
    PlayerProfile::Instance().SetLeagueScore(300, true);
    for (const bool isWon : {true, false}) {
        SCOPED_TRACE(isWon);
        const RivalPtr rival = HeadToHeadRivalData::FromInvented(1);
        rival->MatchData.AfterMatchHandling(isWon, *rival);
        EXPECT_EQ(rival->MatchData.FansOf(true), game.Duels().ResultsOf(rival).RewardFans);
    }
}

// The phone's own clock, which counts until the backend answers, may be half a day ahead.
TEST(Duel, RunsOutByTheBackendsClock) {
    Duellist game;
    KWYScreenManager::Instance()->ToMainHub();
    const RivalPtr rival = HeadToHeadRivalData::FromInvented(1);
    game.Duels().PlayRivalFinished(rival, true);
    game.Step(3);
    game.SetDate(rival->MatchData.ExpirationDate - TimeSpan::FromHours(6));
    const Log::Place strict = Log::SetPlace([](LogLevel, const std::string&) {});
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/utils/time"});
    game.KillAndStart();
    DeviceClock::SetZoneOffset(TimeSpan::FromHours(12));
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    game.Step(15);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    game.Backend()->ClearFaults();
    game.WaitForResult();
    EXPECT_FALSE(game.DuelWith(rival->ProfileId).IsExpired());
    Log::SetPlace(strict);
}

TEST(Duel, TellsInOneListWhatRanOutWhileHeWasAway) {
    Duellist game;
    KWYScreenManager::Instance()->ToMainHub();
    std::vector<std::string> payments;
    for (const int team : {1, 2, 3}) {
        const RivalPtr rival = HeadToHeadRivalData::FromInvented(team);
        game.Duels().PlayRivalFinished(rival, true);
        payments.push_back(PaidGames::NameOf(rival->MatchData));
        game.Step(1);
    }
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(60));
    game.ToLeagues();
    game.Await("the list", [&] { return game.IsOpen<DuelsOverModal>("DuelsOverModal"); });
    game.Step(1);
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    game.Tap("confirmButton");
    game.Step(10);
    for (const std::string& payment : payments)
        EXPECT_TRUE(PlayerState().Owed.Knows(payment)) << payment;
    EXPECT_GT(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
    game.Step(40);
    EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
    EXPECT_FALSE(game.IsOpen<DuelsOverModal>("DuelsOverModal"));
}

// His fans can't fall below the minimum, so he loses less than the sum of three defeats.
TEST(Duel, TellsWhatSeveralDefeatsCostTogether) {
    Duellist game;
    KWYScreenManager::Instance()->ToMainHub();
    for (const int team : {1, 2, 3}) {
        game.Duels().PlayRivalFinished(HeadToHeadRivalData::FromInvented(team), false);
        game.Step(1);
    }
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(60));
    PlayerProfile::Instance().SetLeagueScore(OrbituneLeaguesManager::LEAST_FANS + 5, true);
    game.ToLeagues();
    game.Await("the list", [&] { return game.IsOpen<DuelsOverModal>("DuelsOverModal"); });
    int told = 0;
    for (const DuelOverRow* row : game.TheApp().FindAll<DuelOverRow>())
        told += ParseInt(row->object->ById("fansLabel")->Get<Text>()->text);
    EXPECT_EQ(told, -5);
}

// Also if he comes back after two days.
TEST(Duel, TellsWhoHasWon) {
    Duellist game;
    struct Case {
        int own, others, won; // races that he and his rival have ridden, and those that he has won
        std::string title, description;
        bool isExpired;
    };
    const Case cases[] = {
        {3, 3, 4, "DUEL WON 4 : 2", "{} has ridden the last race of this duel.", false},
        {3, 3, 2, "DUEL LOST 2 : 4", "{} has ridden the last race of this duel.", false},
        {3, 3, 3, "DUEL OVER 3 : 3", "{} has ridden the last race of this duel.", false},
        {2, 1, 3, "TIME IS UP", "{} did not answer in time.", true},
        {2, 2, 3, "TIME IS UP", "You did not answer {} in time.", true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.description);
        const RivalPtr rival = HeadToHeadRivalData::FromInvented(1);
        HeadToHeadMatchData& match = rival->MatchData;
        match.MatchesPlayedByPlayerThatStarted = c.own;
        match.MatchesPlayedByPlayerThatWasChallenged = c.others;
        match.MatchesWonByPlayerThatStarted = c.won;
        match.MatchesWonByPlayerThatWasChallenged = c.own + c.others - c.won;
        match.ExpirationDate = ServerTime::Now() - TimeSpan::FromHours(1);
        const HeadToHeadMatchResultsData told = game.Duels().ResultsOf(rival);
        EXPECT_EQ(told.Title, c.title);
        EXPECT_EQ(told.Description, ReplaceAll(c.description, "{}", rival->Name));
        EXPECT_EQ(told.IsExpired, c.isExpired); // the popup shows neither WON nor LOST
    }
}

// If he chooses another team in the drawer, it is shown beside the rival at once.
TEST(Duel, ShowsTheTeamThatRides) {
    Duellist game;
    std::vector<int> best;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (rider->LeagueLevel == LeagueCategory::MASTER && best.size() < TeamData::CYCLISTS)
            best.push_back(rider->CyclistId);
    const auto shown = [&] {
        game.Step(0.1);
        return game.Find("playerTeam").ById("paramsLabel")->Get<Text>()->text;
    };
    const std::string before = shown();
    MultiplayerState().SelectedTeam = TeamData::OfPlayerAgainstOthers(best);
    EXPECT_EQ(shown(), std::to_string(MultiplayerState().SelectedTeam->GetValueAsInteger()));
    EXPECT_NE(shown(), before);
}

// One account fills his inbox with forged messages.
TEST(Duel, IgnoresForgedMessages) {
    Duellist game;
    const std::string player = PlayerSide::ProfileId();
    StartedGame::Options neighbour;
    neighbour.backend = game.Backend();
    Duellist forger(neighbour);
    forger.Publish();
    for (int number = 1; number <= 55; ++number) {
        HeadToHeadMatchData state(PlayerSide::ProfileId(), player, false, false);
        state.MatchId = number;
        state.MatchesPlayedByPlayerThatStarted = state.MatchesWonByPlayerThatStarted = 1;
        state.LastMatchWonByPlayerThatStarted = true;
        Larkvane::Orbitune::Services::MessageCreation letter;
        letter.SenderProfileId = PlayerSide::ProfileId();
        letter.Destination = player;
        letter.Body = state.GetJson();
        letter.Properties = Value::Object({{"me_type", "head_to_head"}});
        const auto sent = Larkvane::Orbitune::Services::Registry::MessageRequestFactory()
                              .PrepareSendMessageRequest(letter);
        const TaskHandle sending = Coroutiner::StartCoroutine(sent->Send());
        forger.Await("the post", [&] { return !sending.IsRunning(); });
    }
    const DateTime now = ServerTime::UtcNow();

    const RunScope scope(game.TheApp().OwnRun());
    game.SetDate(now + TimeSpan::FromMinutes(1));
    game.Step(40);
    EXPECT_GT(game.Duels().HeadToHeadRivals.size(), 0);
    EXPECT_LE(game.Duels().HeadToHeadRivals.size(), 2);
}

// He need not open the duels: the hub tells him who has ridden against him.
TEST(Duel, IsAnnouncedOnTheHub) {
    Duellist game;
    game.RideDuel();
    game.WaitForResult();
    game.CloseResult();
    game.Step(3);
    KWYScreenManager::Instance()->ToMainHub();
    const auto waitFor = [&](const RivalPtr& rival) {
        game.Await("the message", [&] {
            const auto message = KWYScreenManager::Instance()->DisappearingMessageModal();
            if (message->object->IsActive() &&
                message->object->ById("Message")->Get<Text>()->text.find(rival->Name) !=
                    std::string::npos)
                return true;
            game.Confirm();
            return false;
        });
    };
    const RivalPtr first = game.Duels().HeadToHeadRivals[0];
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    waitFor(first);
    game.Step(3);
    EXPECT_EQ(game.Find<Text>("raceModesBadgeLabel").text,
              std::to_string(Hub::CountBehind(KWYScreenManager::EventsScreen) + 1));

    // The next day another player has begun a duel with him, and rides in it, too.
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(21));
    RivalPtr challenger;
    game.Await("a challenge", [&] {
        game.Confirm();
        for (const RivalPtr& rival : game.Duels().HeadToHeadRivals)
            if (!rival->MatchData.IsPlayerStarter() && rival->MatchData.IsPlayerTurn())
                challenger = rival;
        return challenger != nullptr;
    });
    waitFor(challenger);
    game.ToLeagues();
    for (int result = 0; result < 2; ++result) {
        game.WaitForResult();
        game.CloseResult();
    }
    game.Step(3);
    game.TapHisTurn(); // the duel that ends first
    game.Ride();
    game.WaitForResult();
    game.CloseResult();
    game.Step(3);
    EXPECT_EQ(game.DuelWith(challenger->ProfileId).GamesPlayed(), 2);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(6));
    game.WaitForResult();
    EXPECT_EQ(game.DuelWith(challenger->ProfileId).GamesPlayed(), 3);
    EXPECT_TRUE(game.DuelWith(challenger->ProfileId).IsPlayerTurn());
}

TEST(Duel, CostsNothingWhenItsRaceNeverBegan) {
    for (const bool turnsBack : {true, false}) {
        SCOPED_TRACE(turnsBack ? "from its card" : "the game dies");
        Duellist game;
        const int stamina = PlayerState().TourTickets();
        game.StartDuel();
        EXPECT_EQ(PlayerState().TourTickets(), stamina - 2);
        if (turnsBack) {
            game.Back();
            game.WaitForScene("MainMenu");
            game.Step(1);
            EXPECT_TRUE(game.Find("playButton").IsActive()); // the tab with the next duel
        } else {
            game.KillAndStart();
        }
        game.ToLeagues();
        game.Step(5);
        EXPECT_EQ(PlayerState().TourTickets(), stamina);
        EXPECT_FALSE(game.IsOpen<ResultPopup>("ResultPopupModal"));
        game.StartDuel(); // against the same rival
        EXPECT_EQ(game.Duels().HeadToHeadRivals.size(), 1u);
        EXPECT_EQ(game.Duels().GetHeadToHeadMatchesAwaiting(), 1);
    }
}

TEST(Duel, EndsWithoutAPopupThatWouldSayNothingNew) {
    Duellist game;
    game.StartDuel();
    game.Back(); // he turns back before the start and does not return
    game.WaitForScene("MainMenu");
    game.Step(3);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(49));
    game.KillAndStart();
    bool isSeen = false;
    game.afterFrame = [&] { isSeen |= game.IsOpen<ResultPopup>("ResultPopupModal"); };
    game.ToLeagues();
    game.Await("its end", [&game] { return game.Duels().HeadToHeadRivals.empty(); });
    EXPECT_FALSE(isSeen);
}

TEST(Duel, IsOfferedWithSomebodyElseOnceItsTimeIsUp) {
    Duellist game;
    game.StartDuel();
    game.Back();
    game.WaitForScene("MainMenu");
    game.ToLeagues();
    game.Step(5); // until he sees the same rival
    const std::string before = game.Duels().HeadToHeadRivals.front()->MatchData.Key();
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromHours(49));
    game.Await("its end", [&game] { return game.Duels().HeadToHeadRivals.empty(); });
    game.Step(1);
    game.StartDuel();
    EXPECT_NE(game.Duels().CurrentHeadToHeadRival->MatchData.Key(), before);
}

// Two players use one backend. Its answers get lost or come late, and requests arrive twice. One
// phone dies during a race.
TEST(Duel, IsTheSameForBothPlayersToItsEnd) {
    using LocalBackend::FaultKind;
    Duellist first;
    const std::string firstId = PlayerSide::ProfileId();
    DateTime now = ServerTime::UtcNow();
    StartedGame::Options neighbour;
    neighbour.backend = first.Backend();
    Duellist second(neighbour);
    const std::string secondId = PlayerSide::ProfileId();
    second.Publish();

    const auto finish = [&](Duellist& player, const std::string& rival, int games) {
        player.WaitForResult();
        EXPECT_EQ(player.DuelWith(rival).GamesPlayed(), games);
        player.CloseResult();
        player.Step(3);
        now = std::max(now, ServerTime::UtcNow());
    };
    // Only one of them plays at a time; meanwhile time passes for both.
    const auto wakeUp = [&](Duellist& player) {
        player.SetDate(now + TimeSpan::FromSeconds(1));
        player.Duels().Setup();
    };
    const FaultKind faults[] = {FaultKind::ANSWER_LOST, FaultKind::DELAY, FaultKind::REPEAT};
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        const auto disturb = [&] { first.Backend()->AddFault({faults[round], 3, "/messages"}); };
        {
            const RunScope scope(first.TheApp().OwnRun());
            wakeUp(first);
            if (round == 0) {
                first.Choose(secondId);
                first.StartDuel();
            } else {
                finish(first, secondId, 2 * round);
                first.TapHisTurn();
            }
            disturb();
            first.Ride();
            finish(first, secondId, 2 * round + 1);
        }
        wakeUp(second);
        finish(second, firstId, 2 * round + 1);
        second.TapHisTurn();
        disturb();
        if (round == 1) {
            second.Await("the start",
                         [&] { return second.Find<Button>("StartButton").interactable; });
            second.Tap("StartButton");
            second.Step(2);
            second.KillAndStart();
            second.ToLeagues();
        } else {
            second.Ride();
        }
        second.WaitForResult();
        if (round == 1)
            EXPECT_FALSE(second.DuelWith(firstId).DidPlayerWonLastGame());
        if (round < 2)
            finish(second, firstId, 2 * round + 2);
    }
    const HeadToHeadMatchData seen = second.DuelWith(firstId);
    second.CloseResult();
    second.Step(3);
    now = ServerTime::UtcNow();
    const RunScope scope(first.TheApp().OwnRun());
    wakeUp(first);
    first.WaitForResult();
    const HeadToHeadMatchData same = first.DuelWith(secondId);
    EXPECT_TRUE(same.IsComplete());
    EXPECT_EQ(same.MatchesPlayedByPlayerThatStarted, 3);
    EXPECT_EQ(same.MatchesWonByPlayerThatStarted, seen.MatchesWonByPlayerThatStarted);
    EXPECT_EQ(same.MatchesWonByPlayerThatWasChallenged, seen.MatchesWonByPlayerThatWasChallenged);
    EXPECT_EQ(same.FansWonOrLostByPlayerThatStarted, seen.FansWonOrLostByPlayerThatStarted);
}

// The coach explains the first duel, which costs nothing and is hard to lose.
TEST(Duel, IsExplainedOnce) {
    Duellist game({}, true);
    const int stamina = PlayerState().TourTickets();
    TutorialData& lesson =
        *Tutorial::TutorialStateData::Instance().GetTutorialOfType(TutorialType::ONE_ON_ONE);
    game.StartDuel();
    game.Back(); // before the start
    game.WaitForScene("MainMenu");
    game.Await("the coach again", [&] {
        game.Confirm();
        return game.TheApp().Find<TutorialTextBox>() && lesson.currentTutorialStep < 2;
    });
    *NEXT_RACE_SEED = 1; // a race that he wins, as he would most of them
    game.StartDuel();
    EXPECT_EQ(PlayerState().TourTickets(), stamina);
    game.Await("the start button", [&] { return game.Find<Button>("StartButton").interactable; });
    EXPECT_EQ(lesson.currentTutorialStep, 2);
    game.Tap("StartButton");
    std::set<int> said;
    float dark = 0; // how far the picture had faded when the race was left
    game.Await("the menu", [&] {
        const int step = lesson.currentTutorialStep;
        const bool isNew = said.insert(step).second;
        GameplayController* race = GameplayController::Instance();
        const bool isRiding = race && race->TheRace() && race->IsStarted();
        if (isRiding)
            dark = game.Find("fade").opacity;
        if (isRiding && isNew && step < 6) { // buttons that are not explained yet are locked
            game.Tap("fastForwardButton");
            EXPECT_EQ(race->GetFastForwardingSpeed(), 1);
            EXPECT_FALSE(game.Find("autoplayButton").IsActive());
            EXPECT_FALSE(game.Find("RectPauseButton").IsActive());
        }
        game.TapCoach();
        if (isRiding)
            for (InGameActionButton* card : game.TheApp().FindAll<InGameActionButton>())
                if (card->IsVisible() && lesson.currentTutorialStep == 4 &&
                    card->Action() == CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE)
                    card->OnTap({});
        if (lesson.currentTutorialStep == 6)
            game.Tap("fastForwardButton");
        return KWYScreenManager::Instance() != nullptr;
    });
    EXPECT_TRUE(said.contains(3) && said.contains(4) && said.contains(5));
    EXPECT_EQ(dark, 1);
    game.WaitForResult();
    EXPECT_EQ(lesson.currentTutorialStep, 7);
    EXPECT_TRUE(game.Duels().HeadToHeadRivals[0]->MatchData.DidPlayerWonLastGame());
    game.CloseResult();
    using Tab = HeadToHeadLeaguesScreen::HeadToHeadScreenType;
    const std::pair<int, Tab> tabs[] = {{8, Tab::PLAY},
                                        {10, Tab::LEAGUES_INFO},
                                        {11, Tab::RIVALS},
                                        {12, Tab::LEAGUES_BEST_RANKING}};
    for (const auto& [step, tab] : tabs) {
        game.Await("the next sentence", [&, wanted = step] {
            game.Confirm();
            game.TapCoach();
            return lesson.currentTutorialStep == wanted;
        });
        game.TheApp().Find<HeadToHeadLeaguesScreen>()->FocusOnScreen(tab);
    }
    game.Await("the end", [&] {
        game.TapCoach();
        return lesson.IsFinished();
    });
}

// New results are shown between two of the coach's sentences.
TEST(Duel, IsExplainedWithoutInterruption) {
    constexpr int FANS = 9;
    Duellist game({}, true);
    Player::PlayerProfile::Instance().SetProperty("DuelTut", FANS); // the first duel's race is over
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(1);
    game.ToLeagues();
    const auto isSaid = [&game](int sentence) {
        return game.TheApp().Find<TutorialTextBox>() && Tutorial::TutorialController::Instance()
                                                                .CurrentTutorialData()
                                                                ->currentTutorialStep == sentence;
    };
    game.Await("the coach", [&] { return isSaid(FANS); });
    game.Duels().PlayRivalFinished(HeadToHeadRivalData::FromInvented(1), true);
    PlayerState().GrantXP(PlayerState().XPNeededForNextLevel() - PlayerState().XP());
    game.Step(5);
    EXPECT_TRUE(isSaid(FANS));
    EXPECT_FALSE(ModalManager::WasAnyShown());
    game.TapCoach();
    game.WaitForResult();
    EXPECT_FALSE(isSaid(FANS + 1));
    game.CloseResult();
    game.Await("the coach again", [&] {
        game.Confirm();
        return isSaid(FANS + 1);
    });
    // What comes while he is on another page is shown, even if the coach never finishes.
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(1);
    game.Duels().PlayRivalFinished(HeadToHeadRivalData::FromInvented(2), true);
    game.ToLeagues();
    game.WaitForResult();
}

// A player who follows the coach has energy left for the sprint, even on the long road of another
// player's challenge.
TEST(Duel, SaysSprintOnlyNearTheFinish) {
    Duellist game({}, true);
    RivalPtr rival;
    game.TheApp().Runner().Start(game.Duels().SelectNewRival(
        game.TheApp().Runner().Bind([&rival](RivalPtr found) { rival = found; }), "", true, false));
    game.Await("a rival", [&rival] { return rival != nullptr; });
    game.TheApp().Find<HeadToHeadLeaguesScreenPlay>()->OpponentChosen(rival);
    game.StartDuel();
    game.Await("the start button", [&] { return game.Find<Button>("StartButton").interactable; });
    game.Tap("StartButton");
    const Race& race = *GameplayController::Instance()->TheRace();
    const auto tilesToGo = [&race] {
        return race.Map.LengthInTiles - race.PlayerLeader->GetCurrentTile();
    };
    EXPECT_GT(tilesToGo(), 100);
    game.Step(2); // the race waits while the coach speaks
    game.TapCoach();
    game.Step(1);
    EXPECT_GT(GameplayController::Instance()->GetFastForwardingSpeed(), 1) << "he can only wait";
    SetTimeScale(8);
    game.Await("his sprint", [&] {
        return std::ranges::any_of(
            game.TheApp().FindAll<InGameActionButton>(),
            [](const InGameActionButton* card) { return card->IsVisible(); });
    });
    SetTimeScale(1);
    EXPECT_LE(tilesToGo(), 85);
    EXPECT_EQ(GameplayController::Instance()->GetFastForwardingSpeed(), 1);
}

TEST(Duel, GoesOnWithWhatItExplainsAfterAStart) {
    for (const bool isOnOtherPhone : {false, true}) {
        SCOPED_TRACE(isOnOtherPhone);
        Duellist game({}, true);
        const auto lesson = [] {
            return Tutorial::TutorialStateData::Instance().GetTutorialOfType(
                TutorialType::ONE_ON_ONE);
        };
        Player::PlayerProfile::Instance().SetProperty("DuelTut", 1); // his first race is over
        game.Step(15);                                               // until all has been sent
        while (lesson()->currentTutorialStep < 10)
            lesson()->NextStep();
        std::optional<Duellist> tablet;
        if (isOnOtherPhone) {
            game.Step(15);
            tablet.emplace(StartedGame::Options{.backend = game.Backend()}, true);
            tablet->TakeAccountOf(game);
        } else {
            game.Step(1);
            game.KillAndStart();
        }
        *Hub::IS_QUIET = false;
        (tablet ? *tablet : game).ToLeagues();
        EXPECT_EQ(lesson()->currentTutorialStep, 10);
    }
}

TEST(Duel, IsFreeOnlyOnceEvenIfItIsCutOff) {
    Duellist game({}, true);
    game.StartDuel();
    game.Await("the start button", [&] { return game.Find<Button>("StartButton").interactable; });
    game.Tap("StartButton");
    game.Step(2);
    game.KillAndStart();
    *Hub::IS_QUIET = false;
    EXPECT_GT(game.Duels().StaminaCost(), 0);
}

// The player's bikes have numbers of their own; a rival's bike is included in his rider's number.
TEST(Duel, ComparesRidersByTheNumbersOnTheirCards) {
    Duellist game;
    const auto scouting = ModalManager::Find<HeadToHeadScoutingModal>();
    const auto own = scouting->object->ById("myTeamCardsParent"),
               others = scouting->object->ById("theirTeamCardsParent"),
               arrows = scouting->object->ById("comparisonBetter")->Parent()->Parent();
    HeadToHeadRivalData rival;
    rival.Team = InventedOpponent(GameDataManager::Instance().TournamentsFakePlayerList[0]).Team;
    for (const float skill : {17.0f, 17.8f, 18.0f, 18.2f, 18.4f, 18.6f, 18.8f, 19.0f, 20.0f}) {
        for (const CyclistDataPtr& rider : rival.Team->Cyclists) {
            CyclistStaticData strengths = *rider->StaticData;
            for (CyclistSkillsSetStaticData* each : strengths.All())
                each->FlatMainEffect = each->MountainMainEffect = skill;
            rider->OverrideParameters(strengths);
        }
        scouting->Setup(MultiplayerState().SelectedTeam, rival);
        for (std::size_t i = 0; i < TeamData::CYCLISTS; ++i) {
            const auto shown = [i](const Object& cards) {
                const auto number = [&](const char* id) {
                    return std::atoi(cards.Children()[i]->ById(id)->Get<Text>()->text.c_str());
                };
                return number("valueLabel") + number("bonusLabel");
            };
            const int ahead = shown(*own) - shown(*others);
            const Object& arrow = *arrows->Children()[i];
            EXPECT_EQ(arrow.ById("comparisonBetter")->IsActive(), ahead > 0) << skill;
            EXPECT_EQ(arrow.ById("comparisonWorse")->IsActive(), ahead < 0) << skill;
        }
    }
}

} // namespace Kwy

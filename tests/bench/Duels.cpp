#include "Figure.h"
#include "StartedGame.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "localbackend/Backend.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/PaidGames.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <map>

namespace Kwy {
namespace {

constexpr int DEEDS_OF_A_DAY = 40;

// A day of duels against rivals who strike back, while messages get lost, come late or twice, and
// the phone dies at any moment.
class DayOfDuels : public StartedGame {
public:
    explicit DayOfDuels(std::uint64_t seed) : random(seed) {
        Log::SetPlace([](LogLevel, const std::string&) {}); // until the game ends
        Player().GrantXP(600);
        Step(3);
        const int before = Player().XP();
        for (int deed = 0; deed < DEEDS_OF_A_DAY; ++deed)
            Do(random.Between(0, 9));
        Die();
        ReadResults(200);
        experience = Player().XP() - before;
    }

    // Games that were never paid, or victories that paid twice; empty if there are none.
    std::string Difference() {
        std::string unpaid;
        int won = 0;
        for (auto& [name, duel] : duels) {
            won += duel.WonBy(true);
            const int games = duel.GamesPlayed();
            duel.MatchesPlayedByPlayerThatWasChallenged = 0;
            for (int game = 1; game <= games; ++game) {
                duel.MatchesPlayedByPlayerThatStarted = game;
                if (!Player().Owed.Knows(PaidGames::NameOf(duel)))
                    unpaid += fmt::format("game {} of {} is unpaid\n", game, games);
            }
        }
        const int each =
            OrbituneLeaguesManager::Current().GetPlayerLeagueStaticData()->HeadToHeadMatchXpReward;
        if (unpaid.empty() && experience != won * each)
            return fmt::format("{} victories brought {} of experience\n", won, experience);
        return unpaid;
    }

private:
    static Player::PlayerStateData& Player() { return PlayerState(); }
    static OrbituneHeadToHeadManager& Duels() { return OrbituneHeadToHeadManager::Current(); }

    void Do(int deed) {
        using enum LocalBackend::FaultKind;
        if (deed < 3) {
            Ride();
        } else if (deed < 6) {
            SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(random.Between(1, 40)));
            Play(200);
        } else if (deed < 8) {
            Backend()->AddFault(
                {random.Choice(std::vector{ANSWER_LOST, REQUEST_LOST, DELAY, REPEAT, LATE, BUSY}),
                 random.Between(1, 6),
                 random.Choice(std::vector<std::string>{"/messages", "/inventory", "/profiles"}),
                 random.Between(1.0f, 20.0f)});
        } else {
            ReadResults(random.Between(1, 12));
        }
        if (random.Chance(0.2))
            Die();
    }

    // A restart without a network would wait for a tap, so the network comes back first.
    void Die() {
        Backend()->ClearFaults();
        KillAndStart();
    }

    // Plays at most so many frames. Notes how far each duel has come once others know it, too.
    void Play(int frames) {
        for (int left = random.Between(0, frames); left > 0; --left)
            Frame(1.0 / 30);
        if (Duels().AllInitialized)
            for (const RivalPtr& rival : Duels().HeadToHeadRivals)
                if (HeadToHeadMatchData& known = duels[rival->MatchData.Key()];
                    rival->MatchData.GamesPlayed() >= known.GamesPlayed())
                    known = rival->MatchData;
    }

    // Draws the winner instead of riding the race: how it goes doesn't matter here.
    void Ride() {
        if (ModalManager::WasAnyShown()) // a result covers the page
            return;
        rival = nullptr;
        for (const RivalPtr& one : Duels().GetCurrentRivalsData())
            if (one->MatchData.IsPlayerTurn())
                rival = one;
        if (!rival && Duels().HeadToHeadRivals.size() < 3)
            TheApp().Runner().Start(Duels().SelectNewRival(
                TheApp().Runner().Bind([this](RivalPtr found) { rival = found; }), "", false,
                false));
        for (int seconds = 0; !rival && seconds < 100; ++seconds)
            Step(1);
        if (!rival || !Duels().AllInitialized)
            return;
        MultiplayerStateData& state = MultiplayerState();
        Duels().CurrentHeadToHeadRival = rival;
        state.MultiplayerGameStarted = state.IsPlayingHeadToHeadMode = true;
        Duels().PlayRivalStarted(rival);
        Play(60);
        if (random.Chance(0.15))
            return Die();
        Duels().PlayRivalFinished(rival, random.Chance(0.7));
        state.MultiplayerGameStarted = state.IsPlayingHeadToHeadMode = false;
        Play(random.Chance(0.5) ? 4 : 40);
    }

    void ReadResults(int looks) {
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        for (; looks > 0; --looks) {
            for (AbstractModalController* popup :
                 menu->object->Parent()->FindAll<AbstractModalController>())
                if (popup->object->IsActive())
                    popup->onConfirm();
            if (!menu->IsCurrent(KWYScreenManager::LeaguesScreen))
                menu->GoTo(KWYScreenManager::LeaguesScreen);
            Step(0.5);
            Play(3);
        }
    }

    Random random;
    RivalPtr rival;                                   // of the next race
    std::map<std::string, HeadToHeadMatchData> duels; // by name
    int experience = 0;
};

} // namespace

// `./bench unpaid 17` plays that day, `./bench unpaid 1-100` all of these.
FIGURE("days with unpaid duels", "") {
    const std::vector<std::string> seeds =
        Split(FigureArgument().empty() ? "1" : FigureArgument(), '-');
    int wrong = 0;
    for (int seed = ParseInt(seeds.front()); seed <= ParseInt(seeds.back()); ++seed) {
        const std::string difference = DayOfDuels(std::uint64_t(seed)).Difference();
        if (!difference.empty())
            fmt::print("  day {}: {}", seed, difference);
        wrong += !difference.empty();
    }
    return wrong;
}

} // namespace Kwy

#include "Figure.h"
#include "StartedGame.h"

#include "base/Random.h"
#include "career/CareerStateData.h"
#include "content/ShopWorth.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/OpponentTeam.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"
#include "race/setup/CareerRace.h"
#include "race/setup/SampleRace.h"
#include "race/setup/SetupParts.h"
#include "race/setup/StageGenerator.h"
#include "race/view/RaceAgainstOthers.h"
#include "runtime/Globals.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <stdexcept>

// Are rivals as strong as they look? Duels against equals and against teams a fifth stronger and
// weaker, and the challenge of the day, are ridden with one sprint at a random moment; the race of
// the week with an escape of the leader. `./bench rivals` prints them.
namespace Kwy {
namespace {

constexpr int DUELS = 600; // for each line of PAIRINGS

// A race with one sprint, when this share of the road is left.
struct ShortRace {
    RaceSetup setup;
    float sprintAt;
};

bool Wins(const ShortRace& toRide) {
    Race race(toRide.setup);
    bool hasSprinted = false;
    while (!race.Finished) {
        Cyclist& leader = *race.PlayerLeader;
        const float left = 1 - leader.GetCurrentTile() / float(race.Map.LengthInTiles);
        if (!hasSprinted && !leader.Finished && left <= toRide.sprintAt) {
            const auto offered = GetPossibleActions(leader);
            constexpr auto SPRINT = CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;
            if (std::find(offered.begin(), offered.end(), SPRINT) != offered.end()) {
                race.PlayerTeam().ActionChosenByPlayer(SPRINT, leader, {});
                hasSprinted = true;
            }
        }
        race.Step();
    }
    return race.GetCyclistById(race.Map.LastGateData().Ranking.front()).IsPlayerCyclist;
}

float DrawnMoment(std::uint64_t seed) {
    return Random(seed).Between(0.1f, 0.5f);
}

double ShareOfWins(const std::vector<ShortRace>& races) {
    const auto won = RideAll(races, [](const ShortRace& race) { return int(Wins(race)); });
    return std::accumulate(won.begin(), won.end(), 0) / double(races.size());
}

const MultiplayerPlayerStaticData& Nearest(float rating) {
    const auto& invented = GameDataManager::Instance().TournamentsFakePlayerList;
    return *std::min_element(invented.begin(), invented.end(), [&](auto& a, auto& b) {
        return std::abs(GetTeamValue(a) - rating) < std::abs(GetTeamValue(b) - rating);
    });
}

TeamDataPtr PlayersTeam(float rating) {
    const TeamDataPtr team = InventedOpponent(Nearest(rating)).Team;
    team->IsPlayerTeam = true;
    return team;
}

float RatingOf(int race) {
    return 40 + float(race % 4) * 30;
}

// --- Duels

RaceSetup Duel(int number, float strength) {
    const float rating = RatingOf(number);
    const auto rival = InventedOpponent(Nearest(rating * strength)).Team;
    Random random(std::uint64_t(number) + 1);
    const GeneratedStage road =
        GenerateRandomEtapeStaticData({.length = random.Between(128, 249)}, random);
    RaceSetup setup;
    AddPlayerSettings(setup);
    setup.Seed = std::uint64_t(number) + 1;
    setup.Mode = RaceMode::HEAD_TO_HEAD;
    setup.Etape = road.Etape;
    setup.MapText = road.MapText;
    setup.Teams = {EnterTeam(rival), EnterTeam(PlayersTeam(rating))};
    StrengthenForSprint(setup.Teams.front());
    return setup;
}

void HoldDuels(FigureSheet& sheet) {
    struct Pairing {
        const char* name;
        float strength; // of the rival, compared with the player's
        bool isDrawn;   // the moment of the sprint is random; else a quarter of the road is left
        double least, most;
    };
    constexpr Pairing PAIRINGS[] = {
        {"duels won against a fifth weaker, %", 0.8f, true, 50, 65},
        {"duels won against equals, %", 1, true, 45, 60},
        {"duels won against a fifth stronger, %", 1.2f, true, 40, 55},
        {"duels won against equals with a timed sprint, %", 1, false, 70, 90}};
    for (const Pairing& pairing : PAIRINGS) {
        std::vector<ShortRace> duels;
        for (int i = 0; i < DUELS; ++i)
            duels.push_back({Duel(i, pairing.strength),
                             pairing.isDrawn ? DrawnMoment(std::uint64_t(i) + 1) : 0.25f});
        sheet.Hold(pairing.name, 100 * ShareOfWins(duels), pairing.least, pairing.most);
    }
}

// What a won duel pays for its stamina, compared with stages of the season that its players have
// reached.
void HoldPayOfDuels(FigureSheet& sheet) {
    const GameDataManager& data = GameDataManager::Instance();
    constexpr std::pair<const char*, int> SEASONS[] = {
        {"Bronze-I", 1}, {"Silver-I", 2}, {"Gold-I", 3}, {"Gold-II", 4}, {"Gold-III", 5}};
    for (const auto& [name, season] : SEASONS)
        for (const OrbituneLeagueStaticData& league : data.LeagueStaticDataList)
            if (league.LeagueInternalName == name)
                sheet.Hold(
                    fmt::format("coins of a duel, {}, beside stages", name),
                    league.HeadToHeadMatchSoftReward /
                        CoinsForStamina(data.HeadToHeadStaticData.GameplayPlaypassCost, season),
                    0.8, 1.2);
}

// --- Events, against those whom the game finds

void SeekOpponents(StartedGame& game, const TeamDataPtr& team, bool isDaily) {
    MultiplayerStateData& state = MultiplayerState();
    state.IsPlayingDailyChallengeMode = isDaily;
    state.SelectedTeam = team;
    state.GetOpponents(team->GetValueAsInteger(), false, isDaily);
    game.WaitUntil([&] { return state.HasSoughtOpponents; });
}

// The final place of that total.
int PlaceOf(StartedGame& game, const EventBoard& board, double points) {
    std::vector<Larkvane::Orbitune::Entities::Score> scores;
    bool isRead = false;
    board.GetScores(200, 0, game.TheApp().Runner().Bind([&](auto read) {
        scores = std::move(read);
        isRead = true;
    }));
    game.WaitUntil([&] { return isRead; });
    return 1 + int(std::count_if(scores.begin(), scores.end(), [&](const auto& score) {
               return score.Value.value_or(0) > points;
           }));
}

// The coins for a player past the career's first race, in which events pay less.
double CoinsOf(const ItemsCollection& reward) {
    GameDataManager& data = GameDataManager::Instance();
    const EtapeStaticData& later =
        *data.CareerStaticData.Competitions[1]->EtapeStaticDataList.front();
    return reward.ValueOr(Globals::SOFT_KEY, 0) *
           double(
               later.ObjectivesStaticData.FirstTryRewardsTiers.back()->RewardSoftCurrencyDefault) /
           data.CareerStateData().GetLastCompetitionRewardCoins();
}

template <typename Event>
double CoinsForRaces(const Event& event) {
    double coins = 0;
    for (const ParticipationReward& step : event.ParticipationRewards)
        coins += CoinsOf(step.reward);
    return coins;
}

template <typename Tiers>
double CoinsForPlace(const Tiers& tiers, int place) {
    const PrizeReward* tier = FindTier(tiers, place);
    return tier ? CoinsOf(tier->reward) : 0;
}

void HoldDays(StartedGame& game, FigureSheet& sheet) {
    constexpr int SEARCHES = 1800, RIDDEN_EACH = 3, RACES_A_DAY = 5;
    const auto challenge = MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
    std::vector<ShortRace> drawn, timed;
    for (int i = 0; i < SEARCHES; ++i) {
        challenge->Participations = i; // each race has its own number of opponents
        SeekOpponents(game, PlayersTeam(RatingOf(i)), true);
        RaceSetup setup = RaceAgainstOthers::Setup();
        for (int ride = 0; ride < RIDDEN_EACH; ++ride) {
            setup.Seed = std::uint64_t(i * RIDDEN_EACH + ride) + 1;
            drawn.push_back({setup, DrawnMoment(setup.Seed)});
            timed.push_back({setup, 0.25f});
        }
    }
    challenge->Participations = 0;
    const double wins = RACES_A_DAY * ShareOfWins(drawn);
    sheet.Hold("wins in a challenge of the day", wins, 0.7, 2.5);
    // Whatever the rivals, a sprint with a quarter left wins a third more often than a random one,
    // since half of those are good, too. So both figures rise and fall together.
    sheet.Hold("the same with timed sprints", RACES_A_DAY * ShareOfWins(timed), 1.7, 3.7);
    const DailyChallengeStaticData& event = *challenge->StaticData();
    sheet.Hold("coins of a challenge of the day, beside stages",
               (CoinsForRaces(event) +
                CoinsForPlace(event.Rewards, PlaceOf(game, challenge->Board, wins))) /
                   CoinsForStamina(RACES_A_DAY * event.StaminaCost, 1),
               1, 2.3);
}

// Of one race, or the sum of many.
struct Points {
    double wins = 0, sprint = 0, mountain = 0;
};

Points RideOfTheWeek(const RaceSetup& setup) {
    Race race(setup);
    PlannedRide ride(race, {.byHand = true}); // autoplay would call the leader back
    while (!race.Finished)
        ride.Step();
    Points won;
    won.wins = race.GetCyclistById(race.Map.LastGateData().Ranking.front()).IsPlayerCyclist;
    for (const Cyclist* rider : race.PlayerCyclists) {
        won.sprint += rider->Standings.VirtualSprintPoints;
        won.mountain += rider->Standings.VirtualMountainPoints;
    }
    return won;
}

// So few races say little about one event, but its points must be within reach.
struct Week {
    double wins = 0, place = 0, sprintPlace = 0, climbPlace = 0, pay = 0;
};

Week HoldWeek(StartedGame& game, const std::string& name, FigureSheet& sheet) {
    constexpr int RACES_A_SEASON = 10, RIDDEN_EACH = 12;
    const auto record = MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
    MultiplayerState().SelectedMultiEventData = record;
    const std::int64_t stage = record->StaticData()->StageEtapeId;
    std::vector<RaceSetup> races;
    for (int season = 1; season <= EtapeStaticData::SEASONS; ++season)
        for (int i = 0; i < RACES_A_SEASON; ++i) {
            const std::uint64_t seed = std::uint64_t(i) + 1;
            record->StageParticipations = i;
            const RaceSetup sample = SampleRace(stage, season, seed);
            SeekOpponents(game, PlayersTeam(sample.Teams.front().Value), false);
            RaceSetup setup = RaceAgainstOthers::Setup();
            setup.Season = season;
            setup.Teams.back() = sample.Teams.front();
            for (int ride = 0; ride < RIDDEN_EACH; ++ride) {
                setup.Seed = seed + std::uint64_t(ride * RACES_A_SEASON);
                races.push_back(setup);
            }
        }
    record->StageParticipations = 0;
    Points total;
    for (const Points& won : RideAll(races, RideOfTheWeek)) {
        total.wins += won.wins;
        total.sprint += won.sprint;
        total.mountain += won.mountain;
    }
    constexpr double SEASONS = EtapeStaticData::SEASONS * RIDDEN_EACH;
    const int byWins = PlaceOf(game, record->Yellow, total.wins / SEASONS),
              bySprints = PlaceOf(game, record->Green, total.sprint / SEASONS),
              byClimbs = PlaceOf(game, record->Polka, total.mountain / SEASONS);
    // He may lead a single event; only the mean of all says how hard they are.
    sheet.Hold(name + ": place by sprints", bySprints, 1, 80);
    sheet.Hold(name + ": place by climbs", byClimbs, 1, 80);
    const MultiEventStaticData& event = *record->StaticData();
    const double coins = CoinsForRaces(event) + CoinsForPlace(event.YellowJerseyRewards, byWins) +
                         CoinsForPlace(event.GreenJerseyRewards, bySprints) +
                         CoinsForPlace(event.PolkaDotJerseyRewards, byClimbs);
    return {total.wins / SEASONS, double(byWins), double(bySprints), double(byClimbs),
            coins / CoinsForStamina(RACES_A_SEASON * event.StaminaCost, 1)};
}

void HoldSearch(StartedGame& game, FigureSheet& sheet) {
    constexpr int WEAKEST = 22, STRONGEST = 260, STEP = 14;
    int fewest = 1000;
    for (int rating = WEAKEST; rating <= STRONGEST; rating += STEP) {
        MultiplayerStateData& state = MultiplayerState();
        state.HasSoughtOpponents = false;
        state.GetOpponents(rating, false, false);
        game.WaitUntil([&] { return state.HasSoughtOpponents; });
        const auto [low, high] = state.GetOpponentTeamMinMaxRating(rating);
        const auto& found = state.CurrentMultiplayerOpponents;
        fewest = std::min(fewest, int(std::count_if(found.begin(), found.end(), [&](auto& team) {
                              const int value = team->GetValueAsInteger();
                              return low <= float(value) && float(value) <= high;
                          })));
    }
    sheet.Hold("teams found for a race of the week, at least", fewest, 20, 20);
}

} // namespace

LONG_FIGURE("rivals: figures out of range", "") {
    constexpr int WEEKS = 8; // until the same event comes again
    FigureSheet sheet(FigureWord() == "rivals");
    Week mean;
    for (int week = 0; week < WEEKS; ++week) {
        StartedGame::Options options;
        // The last hours of an event, when its boards are nearly final.
        options.date = DateText(ParseDate("2026-06-21 22:00:00Z") + TimeSpan::FromDays(7 * week));
        StartedGame game(options);
        PlayerState().GrantXP(600);
        if (MultiplayerState().IsPlayerEventOutdated(TournamentType::STANDARD) ||
            MultiplayerState().IsDailyChallengeOutdated())
            throw std::runtime_error("no event runs");
        if (week == 0) {
            HoldDuels(sheet);
            HoldPayOfDuels(sheet);
        }
        const auto record = MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
        const auto challenge = MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
        int isRead = 0;
        const auto read = game.TheApp().Runner().Bind([&] { ++isRead; });
        record->FetchCurrentLeaderboardsAndRanks(read);
        challenge->FetchLeaderboardsAndRanks(false, read);
        game.WaitUntil([&] { return isRead == 2; });
        if (week == 0)
            HoldDays(game, sheet);
        const Week found = HoldWeek(game, Localized(record->StaticData()->EventName), sheet);
        mean.wins += found.wins / WEEKS;
        mean.place += found.place / WEEKS;
        mean.sprintPlace += found.sprintPlace / WEEKS;
        mean.climbPlace += found.climbPlace / WEEKS;
        mean.pay += found.pay / WEEKS;
        if (week == 0)
            HoldSearch(game, sheet);
    }
    sheet.Hold("wins in ten races of a week", mean.wins, 0.5, 6);
    sheet.Hold("place by wins", mean.place, 15, 60);
    sheet.Hold("place by sprints", mean.sprintPlace, 15, 60);
    sheet.Hold("place by climbs", mean.climbPlace, 15, 60);
    sheet.Hold("coins of a week, beside stages", mean.pay, 1, 4);
    return sheet.outOfRange;
}

} // namespace Kwy

#include "Figure.h"

#include "career/CompetitionStateData.h"
#include "career/StageResults.h"
#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "engine/Bundle.h"
#include "race/CareerSample.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"

#include <fmt/format.h>

#include <cstdio>
#include <map>
#include <numeric>

// Is racing good? Compares many seeded races over all stages, in an early, a middle and the last
// season, with the ranges in which it is. `./bench races` prints them, `./bench races 3` only that
// season.
namespace Kwy {
namespace {

constexpr int SEEDS = 72;      // with fewer, luck moves a figure by more than a change of content
constexpr int TEAM_SEEDS = 48; // for each strength of the player's team

// What a team is worth shows with the best plan that never looks at the race, and, for a team that
// is far too weak, on AUTO. The "wish" is the strength that the stage wants.
constexpr RidePlan BEST{.escapeTiles = 150, .byHand = true}, AUTOMATIC{.escapeTiles = 0};
// The same plan, but the escape begins as soon as its card comes up.
constexpr RidePlan ESCAPE_AT_ONCE{.escapeTiles = 1e9f, .byHand = true};

// The kinds of stages, in the order of the table's columns.
enum Kind { FLAT, COBBLES, HILLY, MOUNTAIN, KINDS };
constexpr const char* KIND_NAMES[KINDS] = {"flat", "cobbles", "hilly", "mountain"};

Kind KindOf(const EtapeStaticData& stage) {
    switch (stage.SubType) {
    case EtapeSubType::CLOBBERSTONE:
        return COBBLES;
    case EtapeSubType::NORMAL_BUMPY:
        return HILLY;
    case EtapeSubType::NORMAL_MOUNTAIN:
        return MOUNTAIN;
    default:
        return FLAT;
    }
}

struct Ridden {
    int competition = 0;
    Kind kind = FLAT;
    std::string winningTeam; // empty for the player's
    float behind = 0;        // the middle of the field, in seconds of the race clock
    int withWinner = 0;
    bool hasEscape = false, escapeWins = false;
    float madeForStage = 0; // share of the first ten, compared with the field's
    int stars = 0;
    float seconds = 0; // until the first one is in
    int exhausted = 0; // times that a rider's energy ran out
};

// Times in the order of the finish, without bonuses and the tiny differences that keep places
// apart.
std::vector<float> PlainTimes(Race& race) {
    const EtapeGateData& finish = race.Map.LastGateData();
    const auto& rules = *race.Setup.Tables.EtapeGateTypeStaticDataDictionary;
    const auto found = rules.find(race.Setup.CompetitionRawType);
    std::vector<float> times = finish.CyclistsTime;
    for (std::size_t place = 0; place < times.size(); ++place) {
        times[place] -= float(place + 1) / 1000;
        if (found != rules.end() && place < found->second.BonusTimeOnArrival.size())
            times[place] += float(found->second.BonusTimeOnArrival[place]);
    }
    return times;
}

float MadeForStage(Race& race) {
    const auto& kinds = race.Map.StaticData->RecommendedRiderSpecialities;
    const auto fits = [&](const Cyclist& rider) {
        const auto end = kinds.begin() + std::ptrdiff_t(std::min<std::size_t>(kinds.size(), 3));
        return std::find(kinds.begin(), end, rider.Type()) != end;
    };
    int inField = 0, amongFirst = 0;
    for (const Cyclist* rider : race.Cyclists)
        inField += fits(*rider);
    for (std::size_t place = 0; place < 10; ++place)
        amongFirst += fits(race.GetCyclistById(race.Map.LastGateData().Ranking[place]));
    return inField ? float(amongFirst) / 10 / (float(inField) / float(race.Cyclists.size())) : 1;
}

struct RaceToRide {
    RaceSetup setup;
    RidePlan plan = AUTOMATIC;
};

Ridden Ride(const RaceToRide& toRide) {
    const RaceSetup& setup = toRide.setup;
    Race race(setup);
    PlannedRide ride(race, toRide.plan);
    Ridden ridden;
    ridden.competition = setup.Etape->CompetitionId;
    ridden.kind = KindOf(*setup.Etape);
    const float halfWay = race.Map.FinishingLine->Position.x / 2;
    bool isHalfWay = false;
    std::vector<const Cyclist*> escape;
    std::vector<bool> wasExhausted(race.Cyclists.size());
    while (!race.Finished) {
        ride.Step();
        if (!race.Cyclists.front()->Finished)
            ridden.seconds += Race::STEP_SECONDS;
        if (!isHalfWay && race.Cyclists.front()->Position().x >= halfWay) {
            isHalfWay = true;
            for (const auto& group : race.GroupManager.Groups) {
                if (group.get() == race.Peloton)
                    break;
                escape.insert(escape.end(), group->Cyclists.begin(), group->Cyclists.end());
            }
        }
        for (const Cyclist* rider : race.Cyclists) {
            const bool isExhausted =
                !rider->EnoughEnergyForAction(CyclistActionType::GROUP_MATCH_PACE);
            auto was = wasExhausted[std::size_t(rider->AssignedId)];
            ridden.exhausted += isExhausted && !was;
            was = isExhausted;
        }
    }
    const std::vector<float> times = PlainTimes(race);
    const Cyclist& winner = race.GetCyclistById(race.Map.LastGateData().Ranking.front());
    ridden.winningTeam = winner.IsPlayerCyclist ? "" : winner.Team.Start.Name;
    ridden.behind = times[times.size() / 2] - times.front();
    for (float time : times)
        ridden.withWinner += time - times.front() < 1;
    ridden.hasEscape = !escape.empty();
    ridden.escapeWins = std::find(escape.begin(), escape.end(), &winner) != escape.end();
    ridden.madeForStage = MadeForStage(race);
    ridden.stars = StarsOf(race);
    return ridden;
}

using Races = std::vector<const Ridden*>;

float Mean(const Races& races, auto value) {
    float sum = 0;
    for (const Ridden* race : races)
        sum += float(value(*race));
    return races.empty() ? 0 : sum / float(races.size());
}

// Percent of races won by the computer team that wins most in its competition; the mean of all
// competitions.
float WinsOfMostWinning(const Races& races) {
    std::map<int, std::map<std::string, int>> wins;
    std::map<int, int> ridden;
    for (const Ridden* race : races) {
        ++ridden[race->competition];
        wins[race->competition][race->winningTeam] += !race->winningTeam.empty();
    }
    float sum = 0;
    for (const auto& [competition, teams] : wins) {
        int most = 0;
        for (const auto& [team, count] : teams)
            most = std::max(most, count);
        sum += float(most) / float(ridden[competition]);
    }
    return sum / float(wins.size()) * 100;
}

float WinsOfEscapes(const Races& races) {
    Races escapes;
    std::copy_if(races.begin(), races.end(), std::back_inserter(escapes),
                 [](const Ridden* race) { return race->hasEscape; });
    return Mean(escapes, [](const Ridden& race) { return race.escapeWins; }) * 100;
}

constexpr float ANY = 1e9f;
struct Range {
    float lowest, highest = ANY;
};
struct Line {
    const char* name;
    float (*value)(const Races&);
    Range flat, hilly, mountain; // cobbles have the ranges of flat roads
    int decimals = 0;
    Range mean = {0}; // of the four kinds

    Range Of(Kind kind) const { return kind == HILLY ? hilly : kind == MOUNTAIN ? mountain : flat; }
};

#define MEAN(member)                                                                               \
    [](const Races& races) { return Mean(races, [](const Ridden& r) { return member; }); }
constexpr auto WINS = MEAN(r.winningTeam.empty() * 100);
constexpr auto ANY_STAR = MEAN((r.stars > 0) * 100);
const std::vector<Line> LINES = {
    {"wins of the team that wins most, %", WinsOfMostWinning, {0, 33}, {0, 30}, {0, 27}},
    {"middle of the field behind the winner, s", MEAN(r.behind), {5, 40}, {8, 45}, {75, 180}},
    {"came in with the winner", MEAN(r.withWinner), {25}, {20}, {0, 15}},
    {"somebody ahead at half way, %", MEAN(r.hasEscape * 100), {25, 70}, {20, 60}, {30, 60}},
    {"of these escapes one wins, %", WinsOfEscapes, {2, 15}, {4, 30}, {20, 50}},
    {"made for the stage among the first ten", MEAN(r.madeForStage), {1.05f}, {1.1f}, {1}, 2},
    {"autoplay wins, %", WINS, {1, 15}, {5, 20}, {5, 25}},
    {"stars that autoplay earns", MEAN(r.stars), {1.4f, 2.4f}, {1.4f, 2.4f}, {1.4f, 2.4f}, 1},
    {"length at normal speed, s", MEAN(r.seconds), {60, 140}, {70, 150}, {100, 280}},
    {"times that energy runs out", MEAN(r.exhausted), {0}, {0}, {0}},
};

enum class Cards { NEW, OF_SEASON, COMPLETE };

// A team of the player, and the line of the table with its results.
struct TeamLine {
    float strength; // a share of the wish
    RidePlan plan;
    Line line;
    Cards cards = Cards::NEW;
};
const TeamLine TEAM_LINES[] = {
    {1, BEST, {"wins of the best plan, team as wished, %", WINS, {25, 45}, {25, 45}, {25, 55}}},
    {1.5f, BEST, {"the same, team half as good again, %", WINS, {40, 82}, {33, 65}, {30, 55}}},
    {1,
     BEST,
     {"team as wished, all cards improved, %", WINS, {35, 80}, {35, 75}, {30, 75}},
     Cards::COMPLETE},
    {1,
     ESCAPE_AT_ONCE,
     {"escape at once, all cards improved, %", WINS, {0, 40}, {0, 40}, {0, 40}},
     Cards::COMPLETE},
    {1,
     SPRINT_AGAIN,
     {"escape and sprints, cards by then, %", WINS, {20, 80}, {10, 75}, {25, 65}, 0, {0, 55}},
     Cards::OF_SEASON},
    {0.3f, AUTOMATIC, {"a star with 0.3 of the wish, %", ANY_STAR, {30, 91}, {30, 88}, {30, 88}}},
};
#undef MEAN

std::string RangeText(Range range, int decimals) {
    if (range.highest == ANY)
        return range.lowest > 0 ? fmt::format("{:.{}f}+", range.lowest, decimals) : "";
    return fmt::format("{:.{}f}-{:.{}f}", range.lowest, decimals, range.highest, decimals);
}

// Prints the table if it was asked for, and counts the figures that are out of range.
int HoldAgainstRanges(int season, const std::vector<Ridden>& ridden, const std::vector<Line>& lines,
                      bool print) {
    Races byKind[KINDS];
    for (const Ridden& race : ridden)
        byKind[race.kind].push_back(&race);
    int outside = 0;
    for (const Line& line : lines) {
        if (print)
            fmt::print("{:<42}", line.name);
        float mean = 0;
        for (int kind = 0; kind < KINDS; ++kind) {
            const Range range = line.Of(Kind(kind));
            const float value = line.value(byKind[kind]);
            mean += value / float(KINDS);
            const bool isFine =
                IsInRange(fmt::format("season {}, {}, {}", season, KIND_NAMES[kind], line.name),
                          value, range.lowest, range.highest);
            outside += !isFine;
            if (print)
                fmt::print("{:>20}", fmt::format("{}{:.{}f} ({})", isFine ? "" : "! ", value,
                                                 line.decimals, RangeText(range, line.decimals)));
        }
        const bool isMeanFine =
            IsInRange(fmt::format("season {}, all roads, {}", season, line.name), mean,
                      line.mean.lowest, line.mean.highest);
        outside += !isMeanFine;
        if (print && line.mean.highest < ANY)
            fmt::print("  on all {}{:.0f} ({})", isMeanFine ? "" : "! ", mean,
                       RangeText(line.mean, line.decimals));
        if (print)
            fmt::print("\n");
    }
    return outside;
}

std::vector<RaceToRide> RacesOf(int season, int seeds, float strength, RidePlan plan,
                                const PlayerRaceEffects& effects = {}) {
    std::vector<RaceToRide> races;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            // So few stages have cobbles that luck would decide their figures.
            for (int seed = 1; seed <= seeds * (KindOf(*stage) == COBBLES ? 3 : 1); ++seed)
                if (stage->Type == EtapeType::ETAPE_NORMAL) {
                    races.push_back(
                        {SampleRace(stage->EtapeId, season, std::uint64_t(seed), strength), plan});
                    races.back().setup.Effects = effects;
                    RideInHarmony(races.back().setup, strength);
                }
    return races;
}

PlayerRaceEffects EffectsOf(Cards cards, int season) {
    constexpr int HIGHEST = 10;
    return EffectsOfCards(cards == Cards::NEW        ? 0
                          : cards == Cards::COMPLETE ? HIGHEST
                                                     : LevelOfCards(season));
}

int HoldSeason(int season, bool print) {
    if (print) {
        fmt::print("{:<42}", fmt::format("season {}", season));
        for (const char* name : KIND_NAMES)
            fmt::print("{:>20}", name);
        fmt::print("\n");
    }
    int outside = HoldAgainstRanges(season, RideAll(RacesOf(season, SEEDS, 1, AUTOMATIC), Ride),
                                    LINES, print);
    for (const auto& [strength, plan, line, cards] : TEAM_LINES) {
        const std::vector<RaceToRide> races =
            RacesOf(season, TEAM_SEEDS, strength, plan, EffectsOf(cards, season));
        outside += HoldAgainstRanges(season, RideAll(races, Ride), {line}, print);
    }
    if (print)
        std::fflush(stdout);
    return outside;
}

// Makes the same riders as good as the value says: others would not belong to the tour.
void FitTo(TeamData& team, float value) {
    for (const CyclistDataPtr& rider : team.Cyclists) {
        const auto row = std::make_shared<CyclistStaticData>(*rider->StaticData);
        for (CyclistSkillsSetStaticData* skill : row->All()) {
            skill->FlatMainEffect *= value / rider->GetOverallValue();
            skill->MountainMainEffect *= value / rider->GetOverallValue();
        }
        rider->InitializeParameters(row, team.shared_from_this());
    }
}

// The mean place in a season's time trials, for a team as strong as they want.
float PlaceInTimeTrials(int season) {
    const GameDataManager& data = GameDataManager::Instance();
    float sum = 0;
    int count = 0;
    for (const CompetitionPtr& row : data.CareerStaticData.Competitions) {
        for (const EtapePtr& stage : row->EtapeStaticDataList)
            if (stage->EtapeGatesStaticData.empty())
                SaveHelper::LoadStaticEtapeGatesAndMessages(
                    stage, BuiltIn::Read("maps/" + stage->MapFileName + ".xml"));
        const auto competition = std::make_shared<CompetitionStateData>(season, row);
        competition->Init();
        competition->PlayerTeam = TeamData::OfPlayer(std::vector{2, 11, 15, 30, 36});
        competition->TourTeams = {competition->PlayerTeam};
        for (const TeamPtr& team : data.TeamsStaticDataList)
            if (const auto& ids = competition->GetParticipatingTeams();
                std::find(ids.begin(), ids.end(), team->TeamId) != ids.end())
                competition->TourTeams.push_back(TeamData::OfComputer(team));
        for (const EtapeDataPtr& stage : competition->EtapesDataList) {
            const EtapeStaticData& trial = *stage->StaticData;
            if (trial.Type == EtapeType::ETAPE_NORMAL)
                continue;
            FitTo(*competition->PlayerTeam, trial.GetRecommendedGearscore(season));
            for (std::uint64_t seed = 1; seed <= SEEDS; ++seed, ++count) {
                stage->Reset();
                Random random(seed);
                sum += float(DrawStageResults(*competition, *stage,
                                              trial.Type == EtapeType::ETAPE_TEAM_TIME_TRIAL,
                                              data.EtapeGateTypeStaticDataDictionary, random)
                                 .BestPlace);
            }
        }
    }
    return sum / float(count);
}

} // namespace

LONG_FIGURE("races", "figures out of range") {
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const bool isAskedFor = FigureWord() == "races";
    const int only = isAskedFor && !FigureArgument().empty() ? FigureArgument()[0] - '0' : 0;
    int outside = 0;
    for (const int season : only ? std::vector{only} : std::vector{1, 3, 5})
        outside += HoldSeason(season, isAskedFor);

    constexpr Range PLACES{8, 30};
    if (isAskedFor)
        fmt::print("{:<42}", "places in time trials, by season");
    for (int each = 1; each <= EtapeStaticData::SEASONS; ++each) {
        const float place = PlaceInTimeTrials(each);
        const bool isFine = IsInRange(fmt::format("places in time trials, season {}", each), place,
                                      PLACES.lowest, PLACES.highest);
        outside += !isFine;
        if (isAskedFor)
            fmt::print("{:>16}", fmt::format("{}{:.0f} (8-30)", isFine ? "" : "! ", place));
    }
    if (isAskedFor)
        fmt::print("\n");
    return outside;
}

} // namespace Kwy

#include "Figure.h"
#include "StartedGame.h"

#include "content/ShippedGame.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "events/CompetitionEventData.h"
#include "online/OrbituneLeaderboardsRequests.h"
#include "player/MultiplayerStateData.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

// How many races does a reward of an event take? Rides the stages of all events in each season with
// the team that the season expects, both on AUTO and by the best plan that never looks at the race.
// A player soon knows what suits a stage, so the better of both counts.
namespace Kwy {
namespace {

constexpr int SEEDS = 24;
constexpr RidePlan AUTOMATIC{.escapeTiles = 0}, BEST_PLAN{.escapeTiles = 150, .byHand = true};

struct Result {
    int place = 0, sprintPoints = 0, mountainPoints = 0;
};

Result Ride(const std::pair<RaceSetup, RidePlan>& toRide) {
    Race race(toRide.first);
    PlannedRide ride(race, toRide.second);
    while (!race.Finished)
        ride.Step();
    Result result;
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    for (int place = int(ranking.size()); place > 0; --place)
        if (race.GetCyclistById(ranking[std::size_t(place - 1)]).IsPlayerCyclist)
            result.place = place;
    for (const Cyclist* rider : race.PlayerCyclists) {
        result.sprintPoints += rider->Standings.VirtualSprintPoints;
        result.mountainPoints += rider->Standings.VirtualMountainPoints;
    }
    return result;
}

// All races of a season by stage.
class Season {
public:
    Season(int season, const std::set<std::int64_t>& stages) {
        std::vector<std::pair<RaceSetup, RidePlan>> races;
        for (const std::int64_t stage : stages)
            for (const RidePlan& plan : {AUTOMATIC, BEST_PLAN})
                for (int seed = 1; seed <= SEEDS; ++seed)
                    races.push_back({SampleRace(stage, season, std::uint64_t(seed)), plan});
        const std::vector<Result> results = RideAll(races, Ride);
        auto next = results.begin();
        for (const std::int64_t stage : stages)
            for (auto* ridden : {&automatic[stage], &planned[stage]})
                for (int seed = 0; seed < SEEDS; ++seed)
                    ridden->push_back(*next++);
    }

    double Mean(std::int64_t stage, auto value) const {
        return std::max(Mean(automatic, stage, value), Mean(planned, stage, value));
    }
    double MeanAutomatically(std::int64_t stage, auto value) const {
        return Mean(automatic, stage, value);
    }
    double Wins(std::int64_t stage) const {
        return Mean(stage, [](const Result& result) { return result.place == 1; });
    }

private:
    using Results = std::map<std::int64_t, std::vector<Result>>;
    static double Mean(const Results& results, std::int64_t stage, auto value) {
        double sum = 0;
        for (const Result& result : results.at(stage))
            sum += double(value(result));
        return sum / SEEDS;
    }

    Results automatic, planned;
};

void HoldHunts(const Season& season, const std::string& when, FigureSheet& sheet) {
    // AUTO alone must reach each pack, too. The ranges are wide, since luck still moves the mean of
    // SEEDS races.
    constexpr double FASTEST[] = {1.5, 4, 10, 18}, SLOWEST[] = {6, 16, 39, 72};
    std::set<std::string> known;
    for (const PackEventStaticData& hunt : GameDataManager::Instance().PackEventsStaticDataList) {
        if (!known.insert(hunt.EventName).second)
            continue;
        const auto points = [&hunt](const Result& result) {
            const auto share = [](int all, int by) { return by < 1 ? 0 : (all + by - 1) / by; };
            return hunt.GetPointsForRank(result.place) +
                   share(result.sprintPoints, hunt.SprintPointsModificator) +
                   share(result.mountainPoints, hunt.MountainPointsModificator);
        };
        const std::string name = when + hunt.EventNameLocalized();
        const double watched = season.MeanAutomatically(hunt.StageEtapeId, points);
        for (int tier = 0; tier < 4; ++tier)
            sheet.Hold(fmt::format("{}: races until pack {}, automatically", name, tier + 1),
                       hunt.GetPackReward(tier)->PointsNeededToGetReward / std::max(0.1, watched),
                       FASTEST[tier], SLOWEST[tier]);
        sheet.Hold(name + ": points with a plan, times those",
                   season.Mean(hunt.StageEtapeId, points) / std::max(0.1, watched), 1, 3);
    }
}

// What the career pays for the stage when all three stars are won once more.
int PartsOfCareer(std::int64_t stage) {
    const EtapePtr etape = GameDataManager::Instance().CareerStaticData.FindEtapeStaticData(stage);
    int parts = 0;
    for (const auto& star : etape->ObjectivesStaticData.RepeatTryRewardsTiers)
        parts += star ? star->RewardBikeCount : 0;
    return parts;
}

void HoldWorkshops(const Season& season, const std::string& when, FigureSheet& sheet) {
    constexpr double FASTEST[] = {3, 6, 10, 16, 21}, SLOWEST[] = {6, 11, 18, 27, 38};
    std::set<std::string> known;
    for (const BikePartsEventStaticData& workshop :
         GameDataManager::Instance().BikePartsEventsStaticDataList) {
        if (!known.insert(workshop.OriginalEventID).second)
            continue;
        // After a victory the next stage follows.
        double score = 0, wins = 0, careerParts = 0;
        int tier = 0;
        for (int race = 1; race < 200 && tier < 5; ++race) {
            const auto& stage =
                *workshop.StagesEtapeId[std::size_t(wins) % workshop.StagesEtapeId.size()];
            const double chance = season.Wins(stage.StageId);
            score += chance * workshop.PointsForWinning + (1 - chance) * workshop.PointsForLosing;
            wins += chance;
            careerParts += PartsOfCareer(stage.StageId);
            for (; tier < 5 && score >= workshop.GetPackReward(tier)->PointsNeededToGetReward;
                 ++tier) {
                const double parts = workshop.GetPackReward(tier)->RewardPack->BikePartsAmount;
                sheet.Hold(fmt::format("{}{}: parts in pack {}, times the career's", when,
                                       workshop.EventNameLocalized(), tier + 1),
                           parts / std::max(1.0, careerParts), 1.4, 2.1);
                sheet.Hold(fmt::format("{}{}: races until pack {}", when,
                                       workshop.EventNameLocalized(), tier + 1),
                           race, FASTEST[tier], SLOWEST[tier]);
            }
        }
    }
}

// How many races each other team of a cup has won when it closes. Each cup draws other teams.
constexpr int CUPS = 12;
std::vector<int> FinalVictories() {
    StartedGame game;
    MultiplayerStateData& state = MultiplayerState();
    const bool isSecond = !state.CompetitionEventIsOngoing(false);
    state.UpdateCompetitionEventData(isSecond);
    const auto cup = state.CurrentCompetitionEventData<CompetitionEventData>(isSecond);
    const DateTime end = cup->EndOfCompetition();
    const auto read = [&] {
        cup->FetchCurrentLeaderboardsAndRanks({});
        game.WaitUntil([&cup] { return cup->WereAllRead(); });
    };
    read();
    game.SetDate(end + TimeSpan::FromMinutes(20));
    read();
    Larkvane::Orbitune::Services::ScoreFilteringParameters all;
    all.LeaderboardId = cup->Yellow.leaderboard->Id;
    all.Limit = 200;
    std::vector<int> victories;
    OrbituneLeaderboardsRequests::GetLeaderboardScores(
        std::move(all),
        game.TheApp().Runner().Bind([&victories](std::vector<EventBoard::Score> scores) {
            for (const EventBoard::Score& score : scores)
                victories.push_back(int(score.Value.value_or(0)));
        }));
    game.WaitUntil([&victories] { return !victories.empty(); });
    return victories;
}

// A few races say little about one stage, so only the means of cups and rider events have ranges.
void HoldCups(const Season& season, const std::string& when, const std::vector<int>& others,
              FigureSheet& sheet) {
    const GameDataManager& data = GameDataManager::Instance();
    std::map<std::int64_t, double> wins;
    for (const auto* cups :
         {&data.CompetitionEventStaticDataList, &data.CompetitionEventStaticDataListSecondSlot})
        for (const CompetitionEventStaticData& cup : *cups)
            wins[cup.StageEtapeId] = season.Wins(cup.StageEtapeId);
    double sum = 0;
    for (const auto& [stage, share] : wins)
        sum += share;
    const double share = sum / double(wins.size());
    sheet.Hold(when + "cups: victories in ten races", 10 * share, 1.5, 5);
    constexpr struct {
        int races;
        double best, worst;
    } PLACES[] = {{7, 35, 70}, {14, 12, 42}, {28, 1, 25}};
    for (const auto& [races, best, worst] : PLACES)
        sheet.Hold(fmt::format("{}cups: place after {} races", when, races),
                   1 + double(std::count_if(others.begin(), others.end(),
                                            [&, races = races](int victories) {
                                                return victories > races * share;
                                            })) /
                           CUPS,
                   best, worst);
}

void HoldRiderEvents(const Season& season, const std::string& when, FigureSheet& sheet) {
    std::map<int, std::pair<double, double>> passed; // first and last stage, by event
    for (const CyclistEventStaticData& event :
         GameDataManager::Instance().CyclistEventsStaticDataList) {
        const auto share = [&season](const CyclistEventEtapeStaticData& stage) {
            const EtapeObjectiveTierStaticData& wish = stage.Objective;
            return season.Mean(stage.CareerEtapeId, [&wish](const Result& result) {
                return (wish.BeTopX > 0 && result.place <= wish.BeTopX) ||
                       (wish.SprintPointsToGather > 0 &&
                        result.sprintPoints >= wish.SprintPointsToGather) ||
                       (wish.MountainPointsToGather > 0 &&
                        result.mountainPoints >= wish.MountainPointsToGather);
            });
        };
        const CyclistEventStages& stages = *event.EtapesList;
        passed[stages.front()->EventId] = {share(*stages.front()), share(*stages.back())};
    }
    double first = 0, last = 0;
    for (const auto& [event, shares] : passed)
        first += shares.first, last += shares.second;
    sheet.Hold(when + "rider events: first stage passed at once, %",
               100 * first / double(passed.size()), 80, 100);
    sheet.Hold(when + "rider events: last stage passed at once, %",
               100 * last / double(passed.size()), 10, 50);
}

std::set<std::int64_t> AllStages() {
    const GameDataManager& data = GameDataManager::Instance();
    std::set<std::int64_t> stages;
    for (const PackEventStaticData& hunt : data.PackEventsStaticDataList)
        stages.insert(hunt.StageEtapeId);
    for (const BikePartsEventStaticData& workshop : data.BikePartsEventsStaticDataList)
        for (const auto& stage : workshop.StagesEtapeId)
            stages.insert(stage->StageId);
    for (const auto* cups :
         {&data.CompetitionEventStaticDataList, &data.CompetitionEventStaticDataListSecondSlot})
        for (const CompetitionEventStaticData& cup : *cups)
            stages.insert(cup.StageEtapeId);
    for (const CyclistEventStaticData& event : data.CyclistEventsStaticDataList)
        for (const auto& stage : *event.EtapesList)
            stages.insert(stage->CareerEtapeId);
    return stages;
}

} // namespace

// `./bench events` prints all figures, `./bench events 3` only those of that season.
LONG_FIGURE("events", "figures out of range") {
    std::vector<int> others;
    for (int cup = 0; cup < CUPS; ++cup)
        for (const int victories : FinalVictories())
            others.push_back(victories);
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const bool isAskedFor = FigureWord() == "events";
    const int only = isAskedFor && !FigureArgument().empty() ? FigureArgument()[0] - '0' : 0;
    FigureSheet sheet(isAskedFor);
    for (int number = 1; number <= EtapeStaticData::SEASONS; ++number) {
        if (only && only != number)
            continue;
        const Season season(number, AllStages());
        const std::string when = fmt::format("season {}, ", number);
        HoldHunts(season, when, sheet);
        HoldWorkshops(season, when, sheet);
        HoldCups(season, when, others, sheet);
        HoldRiderEvents(season, when, sheet);
    }
    return sheet.outOfRange;
}

} // namespace Kwy

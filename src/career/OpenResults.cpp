#include "career/OpenResults.h"

#include "base/Find.h"
#include "menu/Neighbours.h"

#include "base/Errors.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "career/CareerStateData.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/DailyTasks.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"

#include <algorithm>

namespace Kwy::OpenResults {

namespace {

constexpr const char* COST = "Cost";      // stamina that may come back; a result lacks this key
constexpr const char* COUNTED = "Raised"; // the counters that a race against others has raised
constexpr const char* BEGUN = "Begun";
constexpr const char* AGAIN = "Again"; // it can be ridden once more

std::vector<Value> Entries() {
    const Value& saved = PlayerState().CareerResults;
    return saved.IsList() ? saved.Items() : std::vector<Value>();
}

void SetEntries(std::vector<Value> entries) {
    Player::PlayerStateData& player = PlayerState();
    player.CareerResults = entries.empty() ? Value() : Value::List(std::move(entries));
    player.ShouldBeSaved = true;
}

void Save() {
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NONE);
}

Value Write(const OpenResult& result) {
    const CareerStateData& career = Career();
    Value entry = Value::Object({{"Name", result.Name},
                                 {"Season", result.Season},
                                 {"Race", result.CompetitionId},
                                 {"Stage", result.EtapeId},
                                 {"Rank", result.Rank},
                                 {"Sprint", result.SprintPoints},
                                 {"Mountain", result.MountainPoints},
                                 {"Before", result.StarsBefore},
                                 {"Won", career.PlayerWonLastStage},
                                 {"AlmostLost", career.PlayerAlmostLostLastStage},
                                 {"AlmostWon", career.PlayerAlmostWonLastStage},
                                 {"Flat", career.LastStageWasFlat},
                                 {"Rival", career.ClosestEnemyTeam}});
    if (!result.Advice.empty())
        entry.Set("Advice", result.Advice);
    if (result.IsAutowin)
        entry.Set("Autowin", true);
    if (result.Parts) {
        Value parts = Value::List();
        for (const BikePartItemReward& part : *result.Parts)
            parts.Add(part.SaveToJsonObject());
        entry.Set("Parts", parts);
    }
    if (result.Factor != 1)
        entry.Set("Factor", result.Factor);
    return entry;
}

OpenResult Read(const Value& entry) {
    OpenResult result;
    result.Name = entry["Name"].TextOr("");
    result.Season = entry["Season"].IntOr(1);
    result.CompetitionId = entry["Race"].IntOr(0);
    result.EtapeId = entry["Stage"].LongOr(0);
    result.Rank = entry["Rank"].IntOr(0);
    result.SprintPoints = entry["Sprint"].IntOr(0);
    result.MountainPoints = entry["Mountain"].IntOr(0);
    result.StarsBefore = entry["Before"].IntOr(0);
    result.Advice = entry["Advice"].TextOr("");
    result.IsAutowin = entry["Autowin"].BoolOr(false);
    if (entry["Parts"].IsList()) {
        result.Parts.emplace();
        for (const Value& part : entry["Parts"].Items())
            result.Parts->emplace_back().LoadFromJsonObject(part);
    }
    result.Factor = entry["Factor"].IntOr(1);
    return result;
}

bool IsResult(const Value& entry) {
    return entry["Name"].IsText();
}

void SetBack(const Value& entry, CareerStateData& career) {
    const OpenResult result = Read(entry);
    career.SelectedSeason = result.Season;
    career.SelectedCompetition = result.CompetitionId;
    career.SelectedEtapeId = career.LastPlayedGameplayStage = result.EtapeId;
    career.PlayerWonLastStage = entry["Won"].BoolOr(false);
    career.PlayerAlmostLostLastStage = entry["AlmostLost"].BoolOr(false);
    career.PlayerAlmostWonLastStage = entry["AlmostWon"].BoolOr(false);
    career.LastStageWasFlat = entry["Flat"].BoolOr(false);
    career.ClosestEnemyTeam = entry["Rival"].TextOr(career.ClosestEnemyTeam);
}

void Add(const OpenResult& result) {
    std::vector<Value> entries = Entries();
    entries.push_back(Write(result));
    SetEntries(std::move(entries));
}

} // namespace

void RaceLaunched(int staminaCost, const Value& counted) {
    if (staminaCost <= 0 && counted.IsNone())
        return;
    std::vector<Value> entries = Entries();
    Value entry = Value::Object({{COST, staminaCost}});
    if (!counted.IsNone())
        entry.Set(COUNTED, counted);
    entries.push_back(std::move(entry));
    SetEntries(std::move(entries));
}

static bool ForgetLaunches() {
    std::vector<Value> entries = Entries();
    if (std::erase_if(entries, [](const Value& entry) { return entry.Has(COST); }) == 0)
        return false;
    SetEntries(std::move(entries));
    return true;
}

void RaceBegan() {
    std::vector<Value> entries = Entries();
    const auto isLaunch = [](const Value& entry) { return entry.Has(COST); };
    if (std::ranges::none_of(entries, isLaunch))
        return;
    for (Value& entry : entries)
        if (isLaunch(entry)) { // a race against others gives nothing back from here on
            const MultiplayerMode* mode = FindMultiplayerMode(entry[COUNTED]["Mode"].TextOr(""));
            entry = Value::Object({{COST, entry.Has(COUNTED) ? 0 : entry[COST].IntOr(0)},
                                   {BEGUN, true},
                                   {AGAIN, mode && mode->canBeRiddenAgain &&
                                               mode->canBeRiddenAgain(MultiplayerState())}});
        }
    SetEntries(std::move(entries));
    Save();
}

void StageLeft() {
    if (ForgetLaunches())
        Save();
}

std::string GiveBackStamina() {
    int tickets = 0;
    std::string news;
    const std::vector<Value> entries = Entries();
    StageLeft();
    for (const Value& entry : entries) {
        const int cost = std::max(0, entry[COST].IntOr(0));
        tickets += cost;
        if (entry[BEGUN].BoolOr(false))
            news = cost > 0                     ? "ID_STAGE_CUT_OFF_DESC"
                   : entry[AGAIN].BoolOr(false) ? "ID_RACE_CUT_OFF_AGAIN"
                                                : "ID_RACE_CUT_OFF_DESC";
        if (entry.Has(COUNTED))
            TakeBackLaunch(entry[COUNTED]);
    }
    if (tickets > 0) {
        PlayerState().RefillTourTickets(tickets);
        DailyTasks::Count(DailyTaskType::SPENT_X_STAMINA, -tickets);
    }
    return news;
}

void StageEnded(const CompetitionStateData& competition, std::int64_t etapeId) {
    const EtapeObjectivesPtr stage = competition.FindObjectives(etapeId);
    if (!stage || RunningLesson::IsMandatoryTutorialInProgress())
        return; // the lessons of the first start leave no record
    ForgetLaunches();
    Add({NewId(), competition.SeasonNumber, competition.StaticData->CompetitionId, etapeId,
         stage->BeTopXRank_LastRun, stage->SprintPointsGathered_LastRun,
         stage->MountainPointsGathered_LastRun, stage->AchievedEarlier});
    Save();
}

void Advise(const std::string& advice) {
    std::vector<Value> entries = Entries();
    if (advice.empty() || entries.empty())
        return; // the lessons leave no record
    entries.back().Set("Advice", advice);
    SetEntries(std::move(entries));
}

void StageWonAgain(const EtapeObjectivesData& stage) {
    const EtapeData& etape = *stage.EtapeDataReference;
    const CompetitionStatePtr competition = etape.CompetitionStateDataReference.lock();
    Add({NewId(), competition->SeasonNumber, competition->StaticData->CompetitionId,
         etape.StaticData->EtapeId, stage.BeTopXRank, stage.SprintPointsGathered,
         stage.MountainPointsGathered, stage.GetAchievedStarsAllTime(), true});
}

std::optional<OpenResult> Next() {
    for (const Value& entry : Entries())
        if (IsResult(entry))
            return Read(entry);
    return {};
}

EtapeObjectivesPtr RecordOf(const OpenResult& result) {
    const CompetitionStatePtr race = Career().GetCompetition(result.Season, result.CompetitionId);
    return race ? race->FindObjectives(result.EtapeId) : nullptr;
}

void Keep(const OpenResult& result) {
    std::vector<Value> entries = Entries();
    for (Value& entry : entries)
        if (entry["Name"].TextOr("") == result.Name)
            entry = Write(result);
    SetEntries(std::move(entries));
    Save();
}

void Raise(OpenResult& result, int factor) {
    result.Factor = factor;
    for (BikePartItemReward& part : *result.Parts)
        part.Quantity *= factor;
    Keep(result);
}

void Remove(const std::string& name) {
    std::vector<Value> entries = Entries();
    std::erase_if(entries,
                  [&name](const Value& entry) { return entry["Name"].TextOr("") == name; });
    SetEntries(std::move(entries));
}

void Restore() {
    std::vector<Value> entries = Entries();
    // Results of races or stages that the tables no longer have could never be shown.
    std::erase_if(entries,
                  [](const Value& entry) { return IsResult(entry) && !RecordOf(Read(entry)); });
    for (const Value& entry : entries) {
        if (!IsResult(entry))
            continue;
        const OpenResult result = Read(entry);
        const EtapeObjectivesPtr stage = RecordOf(result);
        stage->UpdateObjectives(result.Rank, result.SprintPoints, result.MountainPoints);
        stage->AchievedEarlier = result.StarsBefore;
        stage->EtapeDataReference->CompetitionStateDataReference.lock()->SaveDynamicData({}, false);
    }
    if (const Value* next = FindWhere(entries, IsResult))
        SetBack(*next, Career());
    if (entries.size() != Entries().size())
        SetEntries(std::move(entries));
}

} // namespace Kwy::OpenResults

namespace Kwy {

EtapeObjectivesData OpenResult::RunOn(const EtapeDataPtr& stage) const {
    EtapeObjectivesData run(stage);
    run.BeTopXRank_LastRun = Rank;
    run.SprintPointsGathered_LastRun = SprintPoints;
    run.MountainPointsGathered_LastRun = MountainPoints;
    return run;
}

bool Neighbours::WaitsForResult() {
    return OpenResults::Next().has_value();
}

std::string Neighbours::GiveBackStamina() {
    return OpenResults::GiveBackStamina();
}

} // namespace Kwy

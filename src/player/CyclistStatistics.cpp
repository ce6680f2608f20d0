#include "backend/model/Relation.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "data/DynamicData.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/CyclistStatisticData.h"
#include "player/LocalRecords.h"
#include "player/PlayerInventory.h"
#include "runtime/Globals.h"
#include "team/CyclistData.h"

#include <fmt/format.h>

#include <set>

// The statistics of all riders. The phone keeps them; players of earlier versions have theirs on
// the backend, from where they are read once.
namespace Kwy {

std::string MapText(const std::map<int, int>& numbers) {
    std::string text;
    for (const auto& [key, value] : numbers)
        text += fmt::format("{}:{},", key, value);
    return text;
}

std::map<int, int> ReadMapText(const std::string& text) {
    std::map<int, int> numbers;
    for (const std::string& entry : SplitNonEmpty(text, ',')) {
        if (entry.size() < 2)
            continue;
        const std::vector<std::string> halves = Split(entry, ':');
        const auto key = TryParseInt(halves.front());
        const auto value = halves.size() > 1 ? TryParseInt(halves[1]) : std::nullopt;
        if (!key || !value)
            throw FormatError("\"" + entry + "\" is no pair of numbers");
        if (!numbers.emplace(*key, *value).second)
            Log::Error("OrbituneCyclistStatisticsManager::ConvertStringToDictionary - key already "
                       "in dictionary! key: " +
                       std::to_string(*key));
    }
    return numbers;
}

namespace {

constexpr const char* SAVED_LOCALLY = "STATISTICS_SAVED_LOCALLY";
constexpr const char* PREFIX = "CyclistStats_";

struct Statistics {
    std::map<int, std::shared_ptr<CyclistStatisticData>> riders;
    std::set<int> changed;          // newer here than on the backend
    bool isBackendReadOver = false; // until then the phone's records may lack those of the backend
    bool isSaving = false;          // at the end of this frame
};
const PerRun<Statistics> statistics;

std::string KeyOf(int cyclistId, const char* what) {
    return PREFIX + std::to_string(cyclistId) + what;
}

Task SaveAll() {
    co_await EndOfFrame();
    statistics->isSaving = false;
    const Statistics& all = *statistics;
    for (const auto& [id, rider] : all.riders) {
        SaveHelper::SaveData(KeyOf(id, "-cyclistId"), std::to_string(id));
        SaveHelper::SaveData(KeyOf(id, "-victories"), std::to_string(rider->VictoriesCount));
        SaveHelper::SaveData(KeyOf(id, "-podiums"), std::to_string(rider->PodiumsCount));
        SaveHelper::SaveData(KeyOf(id, "-participations"),
                             MapText(rider->CompetitionsParticipationCounts));
        SaveHelper::SaveData(KeyOf(id, "-bestRanks"), MapText(rider->BestCompetitionsRanks));
    }
    if (all.isBackendReadOver)
        SaveHelper::SaveData(SAVED_LOCALLY, "1");
}

// Saves once for all riders of a frame, since a stage changes many of them.
void Save() {
    if (!statistics->riders.empty() && !std::exchange(statistics->isSaving, true))
        App::Current().Runner().Start(SaveAll());
}

// The same five values, wherever they come from; none when one is missing.
template <typename Read>
std::shared_ptr<CyclistStatisticData> ReadRider(int cyclistId, const Read& read) {
    const std::optional<std::string> victories = read("victories"), podiums = read("podiums"),
                                     participations = read("participations"),
                                     ranks = read("bestRanks");
    if (!read("cyclistId") || !victories || !podiums || !participations || !ranks)
        return nullptr;
    auto rider = std::make_shared<CyclistStatisticData>();
    rider->CyclistId = cyclistId;
    try {
        rider->VictoriesCount = Value(*victories).ToInt();
        rider->PodiumsCount = Value(*podiums).ToInt();
        rider->CompetitionsParticipationCounts = ReadMapText(*participations);
        rider->BestCompetitionsRanks = ReadMapText(*ranks);
    } catch (const Error&) {
        Log::Error("Error loading cyclist statistics data for cyclist with Id: " +
                   std::to_string(cyclistId));
        return nullptr;
    }
    return rider;
}

void ReadFromPhone() {
    for (const auto& card : PlayerInventory::Instance().GetOwnedCyclists())
        if (auto rider = ReadRider(card->CyclistId, [&card](const char* what) {
                return SaveHelper::LoadData(KeyOf(card->CyclistId, "-") + what);
            }))
            statistics->riders[card->CyclistId] = std::move(rider);
}

void ReadFromBackend(const Value& properties) {
    for (const auto& [key, saved] : properties.Pairs()) {
        const int id = saved["cyclistId"].IntOr(0);
        if (id == 0 || statistics->changed.contains(id))
            continue;
        if (auto rider = ReadRider(id, [&saved = saved](const char* what) {
                const Value& value = saved[what];
                // A map without entries is not saved.
                return std::optional(value.IsNone() ? "" : value.ToText());
            }))
            statistics->riders[id] = std::move(rider);
    }
}

} // namespace

void OrbituneManager::LoadCyclistStatisticsData() {
    *statistics = {};
    if (SaveHelper::HasSavedData(SAVED_LOCALLY)) {
        statistics->isBackendReadOver = true;
        ReadFromPhone();
        return;
    }
    // The phone may have results since a start in which the backend did not answer.
    ReadFromPhone();
    for (const auto& [id, rider] : statistics->riders)
        statistics->changed.insert(id);
    GetSingleElementRelation(
        Globals::CYCLIST_STATISTICS_ORBITUNE_RELATION_TYPE_NAME,
        Bind([player = PlayerSide::ProfileId()](std::shared_ptr<Entities::Relation> element) {
            if (PlayerSide::ProfileId() != player)
                return; // another one has logged in
            if (element && element->Properties && element->Properties->IsObject())
                ReadFromBackend(*element->Properties);
            statistics->isBackendReadOver = true;
            if (!statistics->changed.empty())
                Save();
        }),
        {}, true);
}

std::shared_ptr<CyclistStatisticData> OrbituneManager::GetCyclistStatisticsData(int cyclistId) {
    auto& rider = statistics->riders[cyclistId];
    if (!rider) {
        rider = std::make_shared<CyclistStatisticData>();
        rider->CyclistId = cyclistId;
    }
    return rider;
}

void OrbituneManager::UpdateCyclistStatisticsData(std::shared_ptr<CyclistStatisticData> data,
                                                  bool) {
    statistics->changed.insert(data->CyclistId);
    statistics->riders[data->CyclistId] = std::move(data);
    Save();
}

void OrbituneManager::SendToServerDataAboutCyclistsStatistics(
    const std::vector<std::shared_ptr<CyclistData>>& cyclists) {
    if (statistics->riders.empty())
        return;
    for (const auto& cyclist : cyclists)
        GetCyclistStatisticsData(cyclist->CyclistId());
    Save();
}

void OrbituneManager::ClearCyclistStatistics(int cyclistId) {
    const auto rider = statistics->riders.find(cyclistId);
    if (rider == statistics->riders.end())
        return;
    rider->second = std::make_shared<CyclistStatisticData>();
    rider->second->CyclistId = cyclistId;
    statistics->changed.insert(cyclistId);
    Save();
}

void CyclistStatisticData::StageFinishedUpdate(int stageRank, bool update) {
    VictoriesCount += stageRank == 1;
    OrbituneManager::Instance().UpdateCyclistStatisticsData(shared_from_this(), update);
}

void CyclistStatisticData::CompetitionFinishedUpdate(int competitionId, int timeRankingRank,
                                                     int sprintRankingRank, int mountainRankingRank,
                                                     bool update) {
    ++CompetitionsParticipationCounts[competitionId];
    const auto [best, isFirst] = BestCompetitionsRanks.emplace(competitionId, timeRankingRank);
    best->second = std::min(best->second, timeRankingRank);
    for (const int rank : {timeRankingRank, sprintRankingRank, mountainRankingRank})
        PodiumsCount += rank <= 3;
    OrbituneManager::Instance().UpdateCyclistStatisticsData(shared_from_this(), update);
}

DYNAMIC_DATA(CYCLIST_STATISTICS) {
    OrbituneManager::Instance().LoadCyclistStatisticsData();
}

} // namespace Kwy

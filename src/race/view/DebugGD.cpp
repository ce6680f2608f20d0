#include "race/view/DebugGD.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "engine/Wiring.h"
#include "race/engine/Cyclist.h"
#include "race/engine/CyclistState.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "runtime/Globals.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>

namespace Kwy {

REGISTER_COMPONENT(DebugGD);

constexpr float ENERGY_OF_THE_NIGHT = 2400, FASTEST = 10;

// From one race to the next.
struct KeptSettings {
    int roadType;
    bool isDefaultRoad, isTest;
    float timeScale;
    bool operator==(const KeptSettings&) const = default;
};
static PerRun<std::optional<KeptSettings>> keptSettings;
static PerRun<std::map<int, float>> keptEnergy; // by AssignedId

void DebugGD::Wire(Wiring& w) {
    WIRE_OPTIONAL(DefaultRoadTypeEnabled, ForcedRoadType, TimeScale, TestModeEnabled, ForcedAction,
                  CyclistsIds, TeamsIds);
}

void DebugGD::OnCreate() {
    if (const auto& kept = *keptSettings) {
        ForcedRoadType = kept->roadType;
        DefaultRoadTypeEnabled = kept->isDefaultRoad;
        TestModeEnabled = kept->isTest;
        TimeScale = kept->timeScale;
    }
    KeepSettings();
}

void DebugGD::OnStart() {
    if (TestModeEnabled && TeamsIds.empty() && CyclistsIds.size() <= 1)
        Log::Error("DebugGD - Teams or cyclists are not setup!");
}

void DebugGD::KeepSettings() {
    *keptSettings = {ForcedRoadType, DefaultRoadTypeEnabled, TestModeEnabled, TimeScale};
}

// Those of the race who have this rider's id.
static std::vector<Cyclist*> Observed(const Race& race, int cyclistId) {
    std::vector<Cyclist*> found;
    std::ranges::copy_if(race.Cyclists, std::back_inserter(found),
                         [cyclistId](const Cyclist* cyclist) {
                             return cyclist->StaticData().CyclistId == cyclistId;
                         });
    return found;
}

static const Race* RunningRace() {
    const GameplayController* game = GameplayController::Instance();
    return game ? game->TheRace() : nullptr;
}

// Each starts with what he had left in the last race, and a night's rest.
void DebugGD::AssignEnergy() {
    const Race* race = RunningRace();
    for (const int id : CyclistsIds) {
        const std::vector<Cyclist*> found = race ? Observed(*race, id) : std::vector<Cyclist*>{};
        if (found.empty())
            return;
        if (found.size() > 1)
            Log::Error(fmt::format("DebugGD - there are more than 1 cyclist with ID: {}", id));
        const auto left =
            keptEnergy->emplace(found.front()->AssignedId, Globals::CYCLIST_MAX_ENERGY).first;
        found.front()->SetVirtualEnergy(left->second + ENERGY_OF_THE_NIGHT);
        energyAssigned = true;
    }
    if (energyAssigned && !TestModeEnabled)
        Log::Error("DebugGD - in normal mode only observed cyclists have auto assigned energy, "
                   "others have full energy at the begining!");
}

void DebugGD::OnUpdate() {
    if (!energyAssigned)
        AssignEnergy();
    TimeScale = std::clamp(TimeScale, 0.0f, FASTEST);
    SetTimeScale(TimeScale);
    const KeptSettings before = **keptSettings;
    KeepSettings();
    KeptSettings now = **keptSettings;
    now.timeScale = before.timeScale; // needs no other race
    shouldRestart |= now != before;
    const Race* race = RunningRace();
    if (!race)
        return;
    for (const int id : CyclistsIds)
        for (const Cyclist* cyclist : Observed(*race, id))
            HandleLog(*cyclist);
    if (!race->Finished && !shouldRestart)
        return;
    if (race->Finished)
        SaveLogs();
    SetEnabled(false);
    GameplayController::Enter(race->Setup, true);
}

void DebugGD::HandleLog(const Cyclist& cyclist) {
    TileLog& log = logs[cyclist.AssignedId];
    const int tile = cyclist.GetCurrentTile();
    if (tile <= log.untilTile)
        return;
    log.untilTile = tile;
    (*keptEnergy)[cyclist.AssignedId] = cyclist.VirtualEnergy();
    const int action = int(cyclist.State()->GetActionType());
    log.lines.push_back(fmt::format(
        "{}, {}, {}, {}, {}", tile, FixedText(cyclist.VirtualEnergy(), 0),
        FixedText(cyclist.ForceCurrentlyBeingApplied(), 0),
        TestModeEnabled ? int(action == ForcedAction) : action, int(cyclist.GetCurrentRoadType())));
}

void DebugGD::SaveLogs() const {
    const Race* race = RunningRace();
    if (shouldRestart || !race)
        return;
    const DateFields now = DeviceClock::LocalNow().Fields();
    const std::string time = fmt::format("{}-{:02}-{:02} - {:02}-{:02}-{:02}", now.year, now.month,
                                         now.day, now.hour, now.minute, now.second);
    std::filesystem::create_directories("DebugGD");
    for (std::size_t place = 0; place < CyclistsIds.size(); ++place)
        for (const Cyclist* cyclist : Observed(*race, CyclistsIds[place])) {
            const auto log = logs.find(cyclist->AssignedId);
            if (log == logs.end())
                continue;
            const std::string path =
                fmt::format("DebugGD/{} - {:02} - {}.csv", time, place, cyclist->StaticData().Name);
            Log::Info("Creating file: " + path);
            std::ofstream(path) << fmt::format("{}\n", fmt::join(log->second.lines, "\n"));
        }
}

} // namespace Kwy

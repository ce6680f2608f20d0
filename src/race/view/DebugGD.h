#pragma once

#include "engine/Component.h"

#include <map>
#include <string>
#include <vector>

namespace Kwy {

class Cyclist;

// A tool for balancing races, to be put beside the race in its scene file: it restarts the same
// race as soon as it is over or a setting has changed, and notes tile by tile how some riders do.
// No scene of the game has it.
//
//     <DebugGD CyclistsIds="2, 7" TeamsIds="1" ForcedAction="9" TimeScale="8"/>
class DebugGD : public Component {
public:
    bool DefaultRoadTypeEnabled = true;
    int ForcedRoadType = 0;
    float TimeScale = 1; // 0 to 10
    // Then a line tells whether a rider does the forced action, else which one he does.
    bool TestModeEnabled = true;
    int ForcedAction = 0;
    std::vector<int> CyclistsIds, TeamsIds;

    bool ShouldRestart() const { return shouldRestart; }
    void HandleLog(const Cyclist& cyclist); // once a tile
    void SaveLogs() const;                  // a table for each rider, in the folder DebugGD

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void AssignEnergy();
    void KeepSettings();

    struct TileLog {
        int untilTile = 0;
        std::vector<std::string> lines;
    };
    std::map<int, TileLog> logs; // by AssignedId
    bool energyAssigned = false, shouldRestart = false;
};

} // namespace Kwy

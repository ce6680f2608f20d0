#pragma once

namespace Kwy {

class Cyclist;
struct EtapeGateData;

// Follows a rider over the gates of the stage, and keeps what he has won there.
class CyclistRankingDataHandler {
public:
    explicit CyclistRankingDataHandler(Cyclist& cyclist) : cyclist(cyclist) {}

    void Reset();
    void Update();

    // Seconds of the race clock: an estimate until he has finished.
    float VirtualTime = 0;
    int VirtualSprintPoints = 0, VirtualMountainPoints = 0;
    int VirtualOstranaCombinedRankingPoints = 0;
    // Places in the live rankings, from 0. -1: not in it.
    int VirtualTimeRankingPosition = 0, VirtualMountainRankingPosition = 0,
        VirtualSprintRankingPosition = 0, VirtualAdditionalRankingPosition = -1;

    const EtapeGateData* GetApproachingGate() const { return approachingGate; }
    bool IsApproachingAGate() const;
    bool IsApproachingAGateAndReallyClose() const;
    bool ApproachingAGateIsAFinishLine() const;

private:
    void PassGate(EtapeGateData& gate);
    int HandleGate(EtapeGateData& gate, float time);

    Cyclist& cyclist;
    int previousTileForGates = 0, previousTileForGatesAhead = 0;
    const EtapeGateData* approachingGate = nullptr;
};

} // namespace Kwy

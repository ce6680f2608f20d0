#pragma once

#include "content/ShippedGame.h"
#include "race/ai/Objectives.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace Kwy {

// A race on a flat stage, under way. Riders decide nothing themselves, and do only what the test
// orders.
class QuietRace : public testing::Test {
protected:
    QuietRace() {
        game.Load();
        Begin(SampleRace(100101, 1, 7));
    }

    void Begin(RaceSetup setup, float seconds = 15) {
        setup.Tables.AIObjectiveStaticDataList = &noObjectives;
        race = std::make_unique<Race>(std::move(setup));
        Run(seconds);
    }
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += Race::STEP_SECONDS)
            race->Step();
    }
    Team& Rivals() { return race->Teams[1]; }
    float TileWidth() const { return race->Map.RoadElementWidthInSceneValues; }
    // Puts a team this many tiles before the peloton, where it becomes a group of its own.
    void SendAhead(Team& team, float tiles) {
        const float front = race->Cyclists.front()->Position().x;
        for (Cyclist* rider : team.Cyclists)
            rider->SetPosition({front + tiles++ * TileWidth(), 1});
        Run(1.1f);
    }

    ShippedGame game{"2026-06-15 12:00:00Z"};
    std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> noObjectives;
    std::unique_ptr<Race> race;
};

} // namespace Kwy

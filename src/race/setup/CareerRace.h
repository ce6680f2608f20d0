#pragma once

#include "race/engine/RaceSetup.h"

namespace Kwy {

class CompetitionStateData;
class EtapeData;

// What the player brings to a race: his upgrades, his boosters and how he likes to ride; with the
// tables and a seed.
void AddPlayerSettings(RaceSetup& setup);

// A stage of the player's career, with the teams that ride it. An Error for a time trial.
RaceSetup CareerRace(const std::shared_ptr<CompetitionStateData>& competition,
                     const std::shared_ptr<EtapeData>& stage);
// The one that he has selected. An Error if there is none.
RaceSetup SelectedCareerRace();

} // namespace Kwy

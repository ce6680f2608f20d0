#pragma once

#include <memory>

namespace Kwy {
struct EtapeStaticData;
}

// What the menu asks of features that stand on it.
namespace Kwy::Neighbours {

bool WaitsForResult(); // the player has not seen yet how his last stage ended
// What a race has raised that never began, or was cut off. True: a stage was cut off under way.
bool GiveBackStamina();
// While a lesson of the menu leads to a race: that race's stage, with its goal and what it pays.
// None otherwise.
std::shared_ptr<EtapeStaticData> StageOfNextRace();

} // namespace Kwy::Neighbours

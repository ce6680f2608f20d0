#pragma once

#include "data/RaceTables.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {
struct CompetitionStaticData;
struct EtapeStaticData;
} // namespace Kwy

// How the career's screens colour and mark things.
namespace Kwy::CareerLook {

Color HeadColor(CompetitionType type); // of cards that belong to a race
Color HeadColor(const CompetitionStaticData& race);
std::string KindIcon(EtapeSubType type);
std::string KindName(EtapeSubType type);              // "MOUNTAIN"
std::string StageTitle(const EtapeStaticData& stage); // "STAGE 3"
std::string WeatherIcon(WeatherType type);
void ShowWeather(Image& icon, const WeatherPtr& weather); // without a weather the icon stays

} // namespace Kwy::CareerLook

#pragma once

#include "data/Kinds.h"
#include "engine/Names.h"

#include <string>
#include <string_view>

// How riders, their jerseys, the weather and the days are called and shown.
namespace Kwy::Helpers {

bool ShouldDisplayMilesNotKilometers();
float KilometersInMilesIfNecessary(float kilometers);

std::string GetRankSuffix(int rank);
std::string GetRankText(int rank); // "22nd"
std::string GetLocalizedNationality(std::string_view nationality);
std::string GetSpecialityName(CyclistType type);
std::string GetParamName(SkillSetType type, bool forBike);
std::string GetWeatherName(WeatherType type);
std::string GetFlagNameFromLanguage(std::string_view language); // of the device, "German"

Color GetJerseyColor(JerseyType type, CompetitionType competitionType);
// The jersey of a ranking as this rule set draws it; the image hides where there is none.
void SetCorrectIngameJersey(Image& jerseyImage, CompetitionType competitionType,
                            JerseyType jerseyType, bool disableImageIfNeeded,
                            bool useRankingsBundle);
void SetSpecialityImage(CyclistType type, Image& image);

} // namespace Kwy::Helpers

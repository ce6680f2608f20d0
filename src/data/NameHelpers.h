#pragma once

#include "base/Dates.h"
#include "data/Kinds.h"
#include "engine/Names.h"

#include <string>
#include <string_view>

// How riders, their jerseys, places, times and distances are called and shown.
namespace Kwy::Helpers {

bool ShouldDisplayMilesNotKilometers();
float KilometersInMilesIfNecessary(float kilometers);

std::string GetRankSuffix(int rank);
std::string GetRankText(int rank);            // "22nd"
std::string GetLocalizedDayOfWeek(int day);   // 1 is Monday, 7 Sunday
std::string GetLocalizedMonth(int month);     // 1 is January
std::string GetTimeLeftString(TimeSpan left); // "1D 2:03:04", the one way to write a time left
inline std::string GetTimeLeftString(int totalSeconds) {
    return GetTimeLeftString(TimeSpan::FromSeconds(totalSeconds));
}
std::string GetTimeAgoString(TimeSpan since);  // "5 min ago"
std::string GetDistanceText(float kilometers); // "8,5 km", for English readers "5.3 mi"
// "Duration: 7 days", with the blank that French puts before a colon.
std::string WithValue(const std::string& title, const std::string& value);
// "300 coins", as written within a sentence: there only German writes things with a capital.
std::string WithAmount(int amount, const std::string& thing);
std::string GetLocalizedNationality(std::string_view nationality);
std::string GetSpecialityName(CyclistType type);
std::string GetParamName(SkillSetType type, bool forBike);
std::string GetWeatherName(WeatherType type);
std::string GetFlagNameFromLanguage(std::string_view language); // of the device, "German"

// The pictures of a ranking's jersey: in a race, and in the weekly events.
std::string GetJerseyImageName(JerseyType type);
std::string GetMultiJerseyImageName(JerseyType type);
Color GetJerseyColor(JerseyType type, CompetitionType competitionType);
// The jersey of a ranking as this rule set draws it. Where there is none, the image stays as it is
// or, if wanted, hides.
void SetCorrectIngameJersey(Image& jerseyImage, CompetitionType competitionType,
                            JerseyType jerseyType, bool disableImageIfNeeded = false,
                            bool useRankingsBundle = true);
void SetSpecialityImage(CyclistType type, Image& image);

} // namespace Kwy::Helpers

#pragma once

#include "base/Dates.h"
#include "base/Errors.h"
#include "base/Numbers.h"
#include "engine/Names.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Small helpers that nearly every feature calls. What names riders, jerseys or days is in
// data/NameHelpers.h.
namespace Kwy::Helpers {

// --- Numbers in texts, whatever the device's language

inline std::string FloatToString(float value) {
    return NumberText(value);
}
inline float StringToFloat(std::string_view value) {
    return ParseFloat(value);
}
std::vector<int>
ParseStringToIntArray(std::string_view text); // a FormatError for what is no number
// What does not read as a number counts as 0. None for an empty text or a single character that is
// no digit.
std::optional<std::vector<int>> TryParseStringToIntArray(std::string_view text);
// None for a text without a comma: a single value is no list.
std::optional<std::vector<std::string>> ReadStringAsListOfStrings(std::string_view sourceValue);

std::string FormatFileSize(std::uint64_t size);                      // "3 MB"
std::uint64_t FormatFileSize(std::uint64_t size, std::string& unit); // 3 and "MB"

// --- Dates

// The form in which records keep them, or "dd-MM-yyyy".
std::string DateTimeToString(DateTime value, bool dayOnly);
inline DateTime StringToDateTime(std::string_view value) {
    return ParseDate(value);
}

// --- Colours

Color GetColorFromHex(std::string_view hexColor); // "FF8000"; a short one is filled with zeros
int HexToInt(char hexChar);                       // capitals only; -1 for anything else
// Green at 0, yellow in the middle, red at 1; or the other way round.
Color GetColorForPercentage(float percentage, bool opposite);

// --- Screens

void ShowWaitingPopup(bool show); // around everything that the player waits for
bool IsShowingWaitingPopup();
void ShowNotEnoughFundsPopup(const std::string& itemLabel); // a currency or BIKE_PARTS
// Shows the first ones of a list, or hides the element that holds them all.
void EnableElements(const std::vector<Ref<Object>>& elements, int amount,
                    bool hideEverything = false);

// Hands on why something has failed, as a text.
void DefaultOrbituneErrorHandling(const ErrorPtr& error,
                                  const Callback<void(std::string)>& errorCallback);

} // namespace Kwy::Helpers

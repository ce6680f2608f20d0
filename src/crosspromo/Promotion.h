#pragma once

#include "base/Dates.h"
#include "engine/Geometry.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy::CrossPromo {

// Another game of the maker, as the list of the backend advertises it. All dates are the phone's
// own.
struct Promotion {
    int Id = 0;
    bool IsActive = false;
    DateTime StartDate, EndDate;
    bool SafetyBlockageEnabled = false; // not before the game has called the player experienced
    bool ShouldPopupAppearOnLaunch = false;
    int OnLaunchCount = 0; // most popups on launches, ever
    bool ShouldPopupAppearAfterGameplay = false;
    int AfterGameplayHowOften = 0; // races from one popup to the next
    int AfterGameplayCountPerSession = 0, AfterGameplayCountTotal = 0;
    std::string AndroidStoreId, ImageLink;
    std::string BubbleImageLink;                                     // "": it has no bubble
    Color TextColor{1, 1, 1, 1};                                     // parts of 1 and more are full
    std::array<float, 4> TextAnchors = {0.1f, 0.1f, 0.9f, 0.9f};     // left, bottom, right, top
    std::vector<std::pair<std::string, std::string>> LocalizedTexts; // by the phone's languages

    bool IsLive(DateTime now) const { return IsActive && StartDate < now && EndDate > now; }
    // In that language, else in English, else in the first that there is.
    std::string GetPromoLocalizedText(std::string_view language) const;
    std::string GetImageFileName() const; // in the phone's cache
    std::string GetBubbleImageFileName() const;
};

// None if the text is no list. An entry that cannot be read ends the list, as it always has, with a
// line in the log.
std::optional<std::vector<Promotion>> ReadPromotions(std::string_view json);

} // namespace Kwy::CrossPromo

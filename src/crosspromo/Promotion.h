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

// Another game of the same maker that is advertised here. The backend sends a list of them. All
// dates are in the phone's local time.
struct Promotion {
    int Id = 0;
    bool IsActive = false;
    DateTime StartDate, EndDate;
    bool SafetyBlockageEnabled = false; // not shown until SetSafetyBlockage(false)
    bool ShouldPopupAppearOnLaunch = false;
    int OnLaunchCount = 0; // how many popups it may show after launches in total
    bool ShouldPopupAppearAfterGameplay = false;
    int AfterGameplayHowOften = 0; // the number of races between two popups
    int AfterGameplayCountPerSession = 0, AfterGameplayCountTotal = 0;
    std::string AndroidStoreId, ImageLink;
    std::string BubbleImageLink;                                 // "" if it has no bubble
    Color TextColor{1, 1, 1, 1};                                 // a component of 1 or more is full
    std::array<float, 4> TextAnchors = {0.1f, 0.1f, 0.9f, 0.9f}; // left, bottom, right, top
    std::vector<std::pair<std::string, std::string>> LocalizedTexts; // by the phone's languages

    bool IsLive(DateTime now) const { return IsActive && StartDate < now && EndDate > now; }
    // The text in that language. If there is none: in English, or else the first one.
    std::string GetPromoLocalizedText(std::string_view language) const;
    std::string GetImageFileName() const; // the picture's name in the phone's cache
    std::string GetBubbleImageFileName() const;
};

// None if the text is no list. The list ends before an entry that can't be read, which is also
// logged.
std::optional<std::vector<Promotion>> ReadPromotions(std::string_view json);

} // namespace Kwy::CrossPromo

#pragma once

#include "base/Dates.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Kwy {

class Value;

// The videos that one type of players sees, as the backend's settings describe it.
struct AdsPlayerTypeConfiguration {
    std::string configurationName; // for players who pay it contains PAYER
    static constexpr const char* PAYER = "Ads_Config_Payer";

    int condition_ActiveDaysPlayed = 0;
    // The money that a player of this type has spent. From 0 to 0 stands for players who have not
    // paid.
    float leastSpent = 0, mostSpent = 0;
    bool IsFree() const { return leastSpent == 0 && mostSpent == 0; }
    int condition_PeriodOfIAPsActivity = 0; // days of purchases; not used for the choice
    int condition_StartedCompetitionID = 0, condition_StartedEtapeID = 0; // in the first season
    std::optional<int> competitionOrder; // in the first season; none for an unknown one

    int spanBetweenAdsAfterDefaultStages = 0, spanBetweenAdsAfterShortStages = 0;
    // Above 0: videos of this kind may be offered.
    int staminaRefillMultiplier = 0, increaseRewardMultiplier = 0, speedupsUpgradeMultiplier = 0;

    // None if a key is missing, which is also logged.
    static std::optional<AdsPlayerTypeConfiguration> Read(const std::string& name,
                                                          const Value& settings);
};

// The player's data that decides about his type.
struct AdsPlayer {
    std::string predefinedType; // the type that he must get; mostly empty
    int activeDays = 0;
    float moneySpent = 0;
    struct Place {
        int competitionOrder = 0;
        std::int64_t etapeId = 0;
    };
    std::optional<Place> firstSeason; // his place in the first season; none once that is over
};

// What a video adds to rewards, and how many races there must be between two videos.
struct AdsRewardsConfiguration {
    float softCurrencyMultiplier = 1.5f;
    int additionalBikeParts = 1;
    int amountOfGameplaysBetweenRewards = 3, amountOfGameplaysBetweenRefill = 1;

    static AdsRewardsConfiguration FromSimpleData();
};

// The money that was spent in the last `daysOfHistory` days.
float GetIAPsValueFromSpecificPeriod(int daysOfHistory,
                                     const std::vector<std::pair<float, DateTime>>& iapsHistory);

using AdsTypes = std::vector<AdsPlayerTypeConfiguration>; // in the order of the days they require

// None if no type fits.
const AdsPlayerTypeConfiguration* FindCorrectPlayerConfiguration(const AdsTypes& types,
                                                                 const AdsPlayer& player);
// The type for a player who has spent this much.
const AdsPlayerTypeConfiguration* FindPayerConfiguration(const AdsTypes& types, float spent);

} // namespace Kwy

#pragma once

#include "base/Dates.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Kwy {

class Value;

// How one type of players sees videos, as the backend's settings describe it.
struct AdsPlayerTypeConfiguration {
    std::string configurationName; // that of payers contains PAYER
    static constexpr const char* PAYER = "Ads_Config_Payer";

    int condition_ActiveDaysPlayed = 0;
    // Money that he has spent on purchases. From 0 to 0 stands for players who have not paid.
    float leastSpent = 0, mostSpent = 0;
    bool IsFree() const { return leastSpent == 0 && mostSpent == 0; }
    int condition_PeriodOfIAPsActivity = 0; // days of purchases; the choice does not ask for it
    int condition_StartedCompetitionID = 0, condition_StartedEtapeID = 0; // of the first season
    std::optional<int> competitionOrder; // in that season; none for an unknown one

    int spanBetweenAdsAfterDefaultStages = 0, spanBetweenAdsAfterShortStages = 0;
    // Above 0: videos of that kind may be offered.
    int staminaRefillMultiplier = 0, increaseRewardMultiplier = 0, speedupsUpgradeMultiplier = 0;

    // None, and a log line, where a key is missing.
    static std::optional<AdsPlayerTypeConfiguration> Read(const std::string& name,
                                                          const Value& settings);
};

// What the choice goes by.
struct AdsPlayer {
    std::string predefinedType; // the name that he must get; mostly empty
    int activeDays = 0;
    float moneySpent = 0;
    struct Place {
        int competitionOrder = 0;
        std::int64_t etapeId = 0;
    };
    std::optional<Place> firstSeason; // how far he is; none once he has passed it
};

// What videos for rewards are worth, and how many races are between two of them.
struct AdsRewardsConfiguration {
    float softCurrencyMultiplier = 1.5f;
    int additionalBikeParts = 1;
    int amountOfGameplaysBetweenRewards = 3, amountOfGameplaysBetweenRefill = 1;

    static AdsRewardsConfiguration FromSimpleData();
};

// Money that was spent on so many days until now.
float GetIAPsValueFromSpecificPeriod(int daysOfHistory,
                                     const std::vector<std::pair<float, DateTime>>& iapsHistory);

using AdsTypes = std::vector<AdsPlayerTypeConfiguration>; // by the days that they want

// None where no type fits.
const AdsPlayerTypeConfiguration* FindCorrectPlayerConfiguration(const AdsTypes& types,
                                                                 const AdsPlayer& player);
// The type that he gets by having spent so much.
const AdsPlayerTypeConfiguration* FindPayerConfiguration(const AdsTypes& types, float spent);

} // namespace Kwy

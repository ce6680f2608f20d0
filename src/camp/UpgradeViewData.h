#pragma once

#include "camp/CampDataHandler.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// A thing that a level brings: how it is now, and what the next level adds to it.
struct UpgradeCustomBenefitData {
    std::string Name, NormalBenefit, ExtraBenefit;
    bool ExtraReplacesNormal = false;                // such as a better rarity
    Modules::BundledDataConfig VisualData = {};      // of what is made
    Modules::BundledDataConfig ExtraVisualData = {}; // of what is made instead then
};

// What a player reads about one house or technology and its next level.
struct UpgradeViewData {
    explicit UpgradeViewData(const UpgradableEntityHandler& entity);

    std::string EntityName, Description;
    Modules::BundledDataConfig Visuals; // of the level that is shown
    int Level, UpgradedLevel;           // the second is 0 at the highest
    std::vector<UpgradeCustomBenefitData> Benefits;
    std::vector<InventoryItemPtr> UpgradeRequirements;
    bool AllRequirementsAreMet;
};

std::string CampText(const std::string& id); // in the player's language

// A thing with its name and level, and whether the player lacks it; none for an unknown label.
InventoryItemPtr GetRequirementItem(const std::string& label);
bool AreRequirementsMet(const UpgradableEntityConfig& level);

} // namespace Kwy::CampBuilder

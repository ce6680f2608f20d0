#pragma once

#include "camp/CampDataHandler.h"

#include <string>
#include <vector>

namespace Kwy::CampBuilder {

// One effect of a level: its present value, and what the next level adds to it.
struct UpgradeCustomBenefitData {
    std::string Name, NormalBenefit, ExtraBenefit;
    bool ExtraReplacesNormal = false; // instead of being added to it, such as a better rarity
    Modules::BundledDataConfig VisualData = {};      // the picture of its goods
    Modules::BundledDataConfig ExtraVisualData = {}; // the picture of the goods that replace them
};

// The texts and pictures for a building or a technology and its next level.
struct UpgradeViewData {
    explicit UpgradeViewData(const UpgradableEntityHandler& entity);

    std::string EntityName, Description;
    Modules::BundledDataConfig Visuals; // of the shown level
    int Level, UpgradedLevel;           // the second one is 0 if there is no higher level
    std::vector<UpgradeCustomBenefitData> Benefits;
    std::vector<InventoryItemPtr> UpgradeRequirements;
    bool AllRequirementsAreMet;
};

std::string CampText(const std::string& id); // the text with this id in the player's language

// An item with its name and level, and whether the player lacks it. None for an unknown label.
InventoryItemPtr GetRequirementItem(const std::string& label);
bool AreRequirementsMet(const UpgradableEntityConfig& level);

} // namespace Kwy::CampBuilder

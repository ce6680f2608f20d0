#pragma once

#include "engine/Ref.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {
class Image;
}

namespace Kwy::Modules {
struct InventoryItem; // a thing of the catalogue
}

namespace Kwy::CampBuilder {

class UpgradableEntityHandler; // one building or line of technologies, with the work on it
struct UpgradableEntityConfig; // one level of it
using UpgradableEntityConfigPtr = std::shared_ptr<const UpgradableEntityConfig>;

} // namespace Kwy::CampBuilder

namespace Kwy {

// What the rest of the game asks of the camp: ServiceLocator::Instance().Camp, which is none until
// the player's data has loaded.
//
// A label names one level of a building or a technology ("camp_b_hall_lvl3"), a type all levels of
// it: "training_ground" (training hall), "hangar" (workshop), "garage" (strategy room), "barracks"
// (academy), "march_shop" (fan shop), "club_lounge" (clubhouse), "utilities" (scouting office) and
// "hall" (bike hall).
class ICampHandlerService {
public:
    virtual ~ICampHandlerService() = default;

    virtual bool IsBuilding(const std::string& label) const = 0;
    virtual bool IsTech(const std::string& label) const = 0;
    virtual CampBuilder::UpgradableEntityConfigPtr
    GetBuildingConfig(const std::string& label) const = 0;
    virtual std::shared_ptr<Modules::InventoryItem>
    GetBuildingAsRequirement(const std::string& label) const = 0;
    virtual bool HasBuildingLevelOrHigher(const std::string& label) const = 0;
    virtual bool PlayerOwnEntityAtLevelOrHigher(const std::string& type, int level) const = 0;
    virtual bool HasTechnologyLevelOrHigher(const std::string& label) const = 0;
    virtual int GetAmountOfTechnologiesToClaim() const = 0;
    virtual std::string GetNameLocId(const std::string& label) const = 0;
    virtual int GetLevel(const std::string& label) const = 0;
    // `label` may also be the type of a building: then this shows its lowest level.
    virtual void LoadImage(Ref<Image> image, const std::string& label, bool setNativeSize) = 0;
    virtual std::string UnlocksTechTierId(const std::string& label) const = 0; // "" for none

    using Handlers = std::vector<std::shared_ptr<CampBuilder::UpgradableEntityHandler>>;
    virtual Handlers GetOngoingBuildingsUpgrades() const = 0;
    virtual Handlers GetOngoingTechUpgrades() const = 0;
    virtual void ReloadCamp(Callback<> callback) = 0;

    // The effect of a building's current level: the skill up to which riders train, the highest
    // level of bike parts, places on a market, the factor on a race's coins.
    virtual float GetCustomInfluenceOfCurrentBuildingLevel(const std::string& type,
                                                           float otherwise) const = 0;
    virtual float GetCustomInfluenceOfMaxBuildingLevel(const std::string& type) const = 0;
    // The label of the lowest level that is enough; "" when none is.
    virtual std::string GetBuildingIdWhereCustomInfluenceIsEqualOrAbove(const std::string& type,
                                                                        float value) const = 0;

    virtual bool IsBuildingUnlocked(const std::string& type) const = 0;
    virtual int PlayerOwnedBuildingLevel(const std::string& type) const = 0; // 0: none
    virtual int GetBuildingRequiredXPLevel(const std::string& type) const = 0;
    virtual void UnlockBuilding(const std::string& type, Callback<> callback,
                                ErrorCallback errorCallback) = 0;
};

} // namespace Kwy

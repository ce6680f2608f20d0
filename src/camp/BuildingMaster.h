#pragma once

#include "camp/CampDataHandler.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {
class GenericParticleFillEffect;
}

namespace Kwy::CampBuilder {

class CampMaster;

Rect OnScreen(const Object& object); // in pixels; for objects that are not rotated

// A building in the street. Its name is on the roof. Above it the player sees one thing at a time:
// goods to collect, builders at work, or a finished level.
class BuildingMaster : public Component {
public:
    static constexpr float FEET = -224; // of all buildings, from the middle of the picture

    void Setup(CampMaster& camp, const std::string& type);
    const std::string& GetType() const { return handler->GetType(); }
    const CampDataHandler::HandlerPtr& GetDataHandler() const { return handler; }

    void RefreshView_Full();
    void RefreshView_UpgradeOnly(); // updates what changes by itself: times, goods and badges

    bool HasGoods() const;   // that the player may collect
    bool ShowsGoods() const; // and they are in view now
    bool CanBeOpened() const;

    float RoofHeight() const { return roofHeight; }
    // Lowers or hides the sign on its roof, so that none of these covers it.
    void HideSignBehind(const std::vector<Rect>& covers);
    bool IsLockedByLevel() const;
    bool IsUnlocked() const;
    int GetAmountOfNotificationsOnBuilding() const; // that can be claimed on its screen
    int GetAmountOfNotificationsOnBuildingUnusedSlots() const;
    const char* FunctionIcon() const;
    const char* FunctionCaption() const;

    void Upgrade(); // opens its popup, or that of the building on which the builders work
    void DetailsOpen();
    void BuildingRedirection(); // opens the building's screen
    bool BuildingHasRedirection() const;

    void Tutorial_Upgrade();
    void Tutorial_ShowSelectedState();

protected:
    void Wire(Wiring& w) override;

private:
    void BuildingTapped();
    void ClaimProducedItems();
    void UpgradeTriggered();
    void ShowPicture();
    void PlaceAboveRoof(Vector2 pictureSize, int level);
    void PlaceSign();
    void FlyGoods();

    Ref<Button> mainImage;
    Ref<Text> buildingNameLabel, levelLabel, upgradeProgressLabel, notificationAmountLabel;
    Ref<Object> buildingNameParent, sign, lockIcon, canOpenBadge, scaffold;
    Ref<Object> upgradeProgressParent, upgradeTimeParent, upgradeClaimParent, upgradeProgressBar;
    Ref<Object> claimProductionParent;
    Ref<Image> producedImage, functionImage, builderImage;
    Ref<Object> notificationParent, freeSlotsNotification, somethingToClaimNotification;
    Ref<GenericParticleFillEffect> coinsParticleEffectOverlay, cashParticleEffectOverlay,
        bikePartsParticleEffectOverlay;

    Ref<CampMaster> camp;
    CampDataHandler::HandlerPtr handler;
    Modules::BundledDataConfig loadedBundledDataConfig;
    int shownLevel = 0;
    float roofHeight = 250; // above the ground
    bool isSignCovered = false;
    bool hangsLower = false;
};

} // namespace Kwy::CampBuilder

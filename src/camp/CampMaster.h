#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "menu/HubFeatures.h"

#include <deque>
#include <string>
#include <vector>

namespace Kwy::CampBuilder {

class BuildingInfo;
class BuildingMaster;

// The street with the buildings of the player's camp, behind the hub. He can drag it. The world's
// camera moves with it, so that the road and the hills do, too.
class CampMaster : public Component, public Hub::Unfolding {
public:
    void InitializeCamp();
    Ref<BuildingMaster> Find(const std::string& type); // none for an unknown type

    // Closes the open building, and moves the street until this one is in the middle.
    void BuildingTapped(BuildingMaster& tapped);
    // After a moment the street moves to the nearest building with goods to collect, unless one is
    // in view already. If there are no goods, it moves to the nearest building that he can open.
    void ShowGoodsSoon();
    void HideInfo();
    void ShowInfo(BuildingMaster& house);
    bool IsShowing(const BuildingMaster& house) const;
    void Tapped() { HideInfo(); } // beside all buildings
    bool Fold() override;

    // The widgets to which collected goods fly.
    Ref<Object> coinsParticleEffectTarget, cashParticleEffectTarget, bikePartsParticleEffectTarget;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void CreateBuildings();
    void CreateNextBuilding();
    void CreateBuilding(const std::string& type);
    void RefreshView();
    void FitStreet();
    float FromMiddle(const BuildingMaster& house) const; // its distance from the middle of the view
    void LeaveHouse();
    bool IsAnyOpen() const;
    void ShowGoods();
    void MoveTo(const BuildingMaster& house);

    Ref<Object> buildingsParent; // the street, which moves when it is dragged
    Ref<Object> tiles;
    std::vector<Ref<Object>> covers; // parts of the hub that cover the street
    Template buildingMainTemplate;
    Ref<BuildingInfo> info;
    Ref<Object> scrollBlockage;
    float focusOnBuildingSpeed = 0.5f; // seconds
    float streetWidth = 0;             // from the first building to the last one
    float middle = -212;               // of the part of the street that the hub leaves free
    Vector2 cameraAtHome;

    std::vector<Ref<BuildingMaster>> buildingsElements;
    std::deque<std::string> housesToMake;
    float updateTimer = 0;
    int shownLevel = 0; // the player's, at the last ShowGoodsSoon()
};

} // namespace Kwy::CampBuilder

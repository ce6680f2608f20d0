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

// The street of the player's camp behind the hub: a house beside the other, which he drags along.
// The world's camera goes with it, so that road and hills stay where they belong.
class CampMaster : public Component, public Hub::Unfolding {
public:
    void InitializeCamp();
    Ref<BuildingMaster> Find(const std::string& type); // none for an unknown type

    // The other one closes, and the street moves until this one stands in the middle.
    void BuildingTapped(BuildingMaster& tapped);
    // In a moment the street moves on to the nearest house whose goods wait, unless some are seen,
    // and without any to the nearest one that he can open.
    void ShowGoodsSoon();
    void HideInfo();
    void ShowInfo(BuildingMaster& house);
    bool IsShowing(const BuildingMaster& house) const;
    void Tapped() { HideInfo(); } // beside all houses
    bool Fold() override;

    // What collected goods fly to.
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
    float FromMiddle(const BuildingMaster& house) const; // of the view
    void LeaveHouse();
    bool IsAnyOpen() const;
    void ShowGoods();
    void MoveTo(const BuildingMaster& house);

    Ref<Object> buildingsParent; // what is dragged
    Ref<Object> tiles;
    std::vector<Ref<Object>> covers; // of the hub, above the street
    Template buildingMainTemplate;
    Ref<BuildingInfo> info;
    Ref<Object> scrollBlockage;
    float focusOnBuildingSpeed = 0.5f; // seconds
    float streetWidth = 0;             // from the first house to the last one
    float middle = -212;               // of the land that the hub leaves free
    Vector2 cameraAtHome;

    std::vector<Ref<BuildingMaster>> buildingsElements;
    std::deque<std::string> housesToMake;
    float updateTimer = 0;
    int shownLevel = 0; // the player's, at the last ShowGoodsSoon()
};

} // namespace Kwy::CampBuilder

#include "camp/CampMaster.h"

#include "base/Find.h"
#include "camp/BuildingInfo.h"
#include "camp/BuildingMaster.h"
#include "camp/CampDataHandler.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/World.h"

#include <algorithm>
#include <cmath>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(CampMaster);

constexpr float UNITS_IN_WORLD = 100; // units of the menu for one unit of the world
constexpr float FAR_AWAY = 160;       // distance from the middle at which an open building closes
constexpr float BEGINS_AT = 150;      // units to the right, so that a building is visible at first
constexpr float HALF_HOUSE = 400;     // the width that a building needs to each side, with its sign
constexpr double SECONDS_UNTIL_GOODS = 0.7; // so that he first sees the street, or what he has got
constexpr std::size_t MADE_WITH_THE_HUB = 2;

void CampMaster::Wire(Wiring& w) {
    WIRE(buildingsParent, buildingMainTemplate, info, scrollBlockage, tiles, covers,
         coinsParticleEffectTarget, cashParticleEffectTarget, bikePartsParticleEffectTarget);
    WIRE_OPTIONAL(focusOnBuildingSpeed, middle);
    w.Action("Tapped", &CampMaster::Tapped);
}

void CampMaster::OnStart() {
    if (const Camera* camera = Camera::Main())
        cameraAtHome = camera->object->Position();
}

void CampMaster::InitializeCamp() {
    TheCamp()->StateChanged.Add(Bind([this] { RefreshView(); }));
    for (const auto& house : TheCamp()->GetBuildings())
        streetWidth = std::max(streetWidth, 2 * std::abs(house->GetConfig()->Pos.x));
    FitStreet();
    buildingsParent->SetPosition({BEGINS_AT, buildingsParent->Position().y});
    CreateBuildings();
}

// The buildings in view are created together with the hub, and the others one in each frame while
// the street is visible.
void CampMaster::CreateBuildings() {
    ICampHandlerService::Handlers houses = TheCamp()->GetBuildings();
    std::ranges::stable_sort(houses, [](const auto& a, const auto& b) {
        return std::abs(a->GetConfig()->Pos.x) < std::abs(b->GetConfig()->Pos.x);
    });
    for (const auto& house : houses)
        housesToMake.push_back(house->GetType());
    for (std::size_t i = 0; i < MADE_WITH_THE_HUB; ++i)
        CreateNextBuilding();
}

void CampMaster::CreateNextBuilding() {
    if (housesToMake.empty())
        return;
    CreateBuilding(housesToMake.front());
    housesToMake.pop_front();
    if (housesToMake.empty())
        ShowGoodsSoon();
}

void CampMaster::CreateBuilding(const std::string& type) {
    Object& made = buildingMainTemplate.Make(*buildingsParent);
    made.id = type;
    made.SetPosition(
        {TheCamp()->GetBuilding(type)->GetConfig()->Pos.x + middle, BuildingMaster::FEET});
    BuildingMaster& house = *made.Get<BuildingMaster>();
    buildingsElements.push_back(&house);
    house.Setup(*this, type);
}

// The street is wide enough to bring the outer buildings into the middle of the view, too.
void CampMaster::FitStreet() {
    const float wished = object->Area().width + streetWidth;
    if (buildingsParent->Size().x != wished)
        buildingsParent->SetSize({wished, buildingsParent->Size().y});
}

float CampMaster::FromMiddle(const BuildingMaster& house) const {
    return std::abs(house.object->Position().x + buildingsParent->Position().x - middle);
}

// If the player drags the street far enough, the open building closes.
void CampMaster::LeaveHouse() {
    if (!scrollBlockage->IsSwitchedOn() &&
        std::ranges::any_of(buildingsElements, [&](const auto& house) {
            return IsShowing(*house) && FromMiddle(*house) > FAR_AWAY;
        }))
        HideInfo();
}

void CampMaster::OnUpdate() {
    FitStreet();
    LeaveHouse();
    CreateNextBuilding();
    if (!TimeIsUp(updateTimer, 1))
        return;
    for (const Ref<BuildingMaster>& house : buildingsElements)
        house->RefreshView_UpgradeOnly();
    info->Refresh();
    // If the player has reached a level on another page, there may be a building that he can open
    // now.
    if (!buildingsElements.empty() && shownLevel < Bridge().GetPlayerXPLevel())
        ShowGoodsSoon();
}

void CampMaster::OnLateUpdate() {
    if (Camera* camera = Camera::Main())
        camera->object->SetPosition(cameraAtHome -
                                    Vector2{buildingsParent->Position().x / UNITS_IN_WORLD, 0});
    // While the hub slides in, its parts count where they will rest: names that they pass stay.
    const Vector2 slide = tiles->Parent()->ScreenPosition() - object->ScreenPosition();
    const Rect view = OnScreen(*object);
    std::vector<Rect> shown;
    const auto add = [&](const Object& cover) {
        if (!cover.IsSwitchedOn())
            return;
        Rect area = OnScreen(cover);
        area.x -= slide.x;
        // A name that moves out of the picture behind a cover does not flash beside the edge.
        area.width += view.width;
        if (area.x < view.Middle().x)
            area.x -= view.width;
        shown.push_back(area);
    };
    for (const Ref<Object>& cover : covers)
        add(*cover);
    for (const auto& tile : tiles->Children())
        add(*tile);
    const float seen = object->Area().width / 2 + HALF_HOUSE;
    for (const Ref<BuildingMaster>& house : buildingsElements)
        if (FromMiddle(*house) < seen)
            house->HideSignBehind(shown);
}

void CampMaster::OnDisable() {
    scrollBlockage->SetActive(false);
    info->Hide();
}

void CampMaster::RefreshView() {
    for (const Ref<BuildingMaster>& house : buildingsElements)
        house->RefreshView_Full();
    info->Refresh();
}

// A building that does not exist yet is created when it is asked for.
Ref<BuildingMaster> CampMaster::Find(const std::string& type) {
    if (std::erase(housesToMake, type) > 0)
        CreateBuilding(type);
    return FindBy(buildingsElements, &BuildingMaster::GetType, type);
}

void CampMaster::HideInfo() {
    info->Hide();
    for (const Ref<BuildingMaster>& house : buildingsElements)
        house->RefreshView_UpgradeOnly();
}

bool CampMaster::IsAnyOpen() const {
    return std::ranges::any_of(buildingsElements,
                               [this](const auto& one) { return IsShowing(*one); });
}

bool CampMaster::Fold() {
    const bool wasAnyOpen = IsAnyOpen();
    HideInfo();
    return wasAnyOpen;
}

void CampMaster::ShowInfo(BuildingMaster& house) {
    info->Show(house);
    house.RefreshView_UpgradeOnly();
}

bool CampMaster::IsShowing(const BuildingMaster& house) const {
    return info->IsShowing(house);
}

void CampMaster::BuildingTapped(BuildingMaster& tapped) {
    HideInfo();
    MoveTo(tapped);
}

// Only if the player has not moved the street himself meanwhile.
void CampMaster::ShowGoodsSoon() {
    shownLevel = Bridge().GetPlayerXPLevel();
    After(SECONDS_UNTIL_GOODS, Bind([this, before = buildingsParent->Position()] {
              if (buildingsParent->Position() == before && !IsAnyOpen())
                  ShowGoods();
          }));
}

void CampMaster::ShowGoods() {
    const auto nearest = [this](bool (BuildingMaster::*fits)() const) {
        const BuildingMaster* found = nullptr;
        for (const Ref<BuildingMaster>& house : buildingsElements)
            if ((house.Get()->*fits)() && (!found || FromMiddle(*house) < FromMiddle(*found)))
                found = house.Get();
        return found;
    };
    if (nearest(&BuildingMaster::ShowsGoods) || Bridge().IsMandatoryTutorialOngoing())
        return;
    const BuildingMaster* next = nearest(&BuildingMaster::HasGoods);
    if (!next)
        next = nearest(&BuildingMaster::CanBeOpened);
    if (next)
        MoveTo(*next);
}

void CampMaster::MoveTo(const BuildingMaster& house) {
    const float target = middle - house.object->Position().x;
    scrollBlockage->SetActive(true);
    Tween::Position(*buildingsParent, {target, buildingsParent->Position().y}, focusOnBuildingSpeed)
        .InRealTime()
        .OnEnd(Bind([this] { scrollBlockage->SetActive(false); }));
}

} // namespace Kwy::CampBuilder

#include "camp/BuildingMaster.h"

#include "camp/BuildingInfo.h"
#include "camp/CampMaster.h"
#include "camp/UpgradePopup.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/widgets/GenericParticleFillEffect.h"

#include <algorithm>

namespace Kwy::CampBuilder {

REGISTER_COMPONENT(BuildingMaster);

constexpr float PICTURE_SCALE = 1.25f;
constexpr float BELOW_FEET = 22;    // of a picture: the shadow on the ground
constexpr float FLAG = 135;         // above the roof, from level 4 on
constexpr float SIGN_ON_ROOF = 40;  // the part of the roof that the sign covers
constexpr float HIGHEST_SIGN = 312; // so that what is above the sign stays below the hub's offers
constexpr float SIGN_HEIGHT = 88, BADGE_ABOVE_SIGN = 24;
constexpr float FREE_ABOVE_SIGN = 16; // distance to the hub's widgets, if the sign has no badge
constexpr float BUBBLE_WIDTH = 372, BESIDE_TIME = 200; // the builder's bubble; long times widen it
constexpr float LOWER = 96; // how much lower the sign hangs if the hub's card would cover it

void BuildingMaster::Wire(Wiring& w) {
    WIRE(mainImage, scaffold, buildingNameParent, sign, buildingNameLabel, levelLabel, lockIcon,
         canOpenBadge, upgradeProgressParent, builderImage, upgradeTimeParent, upgradeClaimParent,
         upgradeProgressLabel, upgradeProgressBar, claimProductionParent, producedImage,
         notificationParent, functionImage, freeSlotsNotification, notificationAmountLabel,
         somethingToClaimNotification, coinsParticleEffectOverlay, cashParticleEffectOverlay,
         bikePartsParticleEffectOverlay);
    w.Action("BuildingTapped", &BuildingMaster::BuildingTapped);
    w.Action("ClaimProducedItems", &BuildingMaster::ClaimProducedItems);
    w.Action("Upgrade", &BuildingMaster::Upgrade);
    w.Action("BuildingRedirection", &BuildingMaster::BuildingRedirection);
}

void BuildingMaster::Setup(CampMaster& street, const std::string& type) {
    camp = &street;
    handler = TheCamp()->GetBuilding(type);
    shownLevel = handler->GetLevel();
    RefreshView_Full();
}

bool BuildingMaster::IsLockedByLevel() const {
    return Bridge().GetPlayerXPLevel() < handler->GetConfig()->RequiredXPLevel;
}

bool BuildingMaster::IsUnlocked() const {
    return Bridge().IsBuildingUnlocked(GetType());
}

// --- Appearance

void BuildingMaster::RefreshView_Full() {
    buildingNameLabel->text = Bridge().GetLocalizedString(handler->GetConfig()->NameLocId);
    const int level = handler->GetLevel();
    levelLabel->text = Bridge().GetLocalizedString("ID_LEVEL") + " " + std::to_string(level);
    functionImage->sprite = Picture::Named(FunctionIcon());
    mainImage->look = IsUnlocked() ? Tint::PLAIN : Tint::GREY;
    ShowPicture();
    if (shownLevel > 0 && level > shownLevel) // the building has a new level
        Tween::Scale(*mainImage->object, 1, 0.35f).From(0.9f).With(Ease::OUT_BACK);
    shownLevel = level;
    RefreshView_UpgradeOnly();
}

void BuildingMaster::ShowPicture() {
    const Modules::BundledDataConfig& visual = handler->GetConfig()->Visual;
    if (visual == loadedBundledDataConfig)
        return;
    loadedBundledDataConfig = visual;
    Bridge().LoadPicture(visual, Bind([this, level = handler->GetLevel()](PicturePtr picture) {
                             if (!picture)
                                 return;
                             mainImage->sprite = picture;
                             mainImage->object->SetSize(picture->Size() * PICTURE_SCALE);
                             PlaceAboveRoof(picture->Size() * PICTURE_SCALE, level);
                         }));
}

void BuildingMaster::PlaceAboveRoof(Vector2 pictureSize, int level) {
    roofHeight = pictureSize.y - BELOW_FEET - (level >= 4 ? FLAG : 0);
    PlaceSign();
    const float front = (0.65f + 0.07f * float(std::max(1, level))) * 534 + 36;
    scaffold->SetSize({front, front * 0.64f});
}

Rect OnScreen(const Object& object) {
    const auto corners = object.Corners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
}

void BuildingMaster::PlaceSign() {
    buildingNameParent->SetPosition(
        {0, std::min(roofHeight - SIGN_ON_ROOF, HIGHEST_SIGN) - (hangsLower ? LOWER : 0)});
}

// Without goods and builders above it, the sign may also hang lower on the wall.
void BuildingMaster::HideSignBehind(const std::vector<Rect>& covers) {
    std::vector<Rect> shown;
    for (const Ref<Object>& part : {sign, claimProductionParent, upgradeProgressParent})
        if (part->IsSwitchedOn())
            shown.push_back(OnScreen(*part));
    const float pixels = shown.front().height / SIGN_HEIGHT; // for one unit
    shown.front().height +=
        (notificationParent->IsSwitchedOn() ? BADGE_ABOVE_SIGN : FREE_ABOVE_SIGN) * pixels;
    const auto isCoveredWhen = [&](bool isLower) {
        const float down = (float(isLower) - float(hangsLower)) * LOWER * pixels;
        return std::ranges::any_of(covers, [&](const Rect& cover) {
            return std::ranges::any_of(shown, [&](Rect one) {
                one.y -= down;
                return one.Touches(cover);
            });
        });
    };
    const bool isCovered = isCoveredWhen(false);
    const bool isLower = isCovered && shown.size() == 1 && !isCoveredWhen(true);
    if (std::exchange(hangsLower, isLower) != isLower)
        PlaceSign();
    if (const bool isHidden = isCovered && !isLower;
        std::exchange(isSignCovered, isHidden) != isHidden)
        RefreshView_UpgradeOnly();
}

bool BuildingMaster::HasGoods() const {
    return IsUnlocked() && !IsLockedByLevel() && handler->AreProducedItemsReady();
}

bool BuildingMaster::ShowsGoods() const {
    if (!claimProductionParent->IsActive())
        return false;
    const Rect goods = OnScreen(*claimProductionParent), street = OnScreen(*camp->object);
    return goods.x >= street.x && goods.x + goods.width <= street.x + street.width;
}

bool BuildingMaster::CanBeOpened() const {
    return !IsUnlocked() && !IsLockedByLevel() && !Bridge().IsMandatoryTutorialOngoing() &&
           HasMeansFor(handler->GetConfig()->UnlockPrice);
}

void BuildingMaster::RefreshView_UpgradeOnly() {
    const bool isOpened = camp->IsShowing(*this), isLesson = Bridge().IsMandatoryTutorialOngoing();
    const bool isWork = handler->IsCurrentlyUpgrading(), isDone = handler->IsWaitingForClaim();
    const bool isFree = IsUnlocked() && !IsLockedByLevel();
    buildingNameParent->SetActive(!isOpened && !isSignCovered);
    const bool canOpen = CanBeOpened();
    canOpenBadge->SetActive(canOpen);
    lockIcon->SetActive(!IsUnlocked() && !canOpen);
    levelLabel->object->SetActive(IsUnlocked());
    scaffold->SetActive(isWork && !isDone);
    upgradeProgressParent->SetActive(isWork && !isLesson);
    upgradeTimeParent->SetActive(!isDone);
    upgradeClaimParent->SetActive(isDone);
    if (isWork && !builderImage->sprite)
        Bridge().LoadSprite(builderImage, {"worker_1", handler->GetConfig()->Visual.BundleName});
    if (isWork) {
        upgradeProgressLabel->text = Helpers::GetTimeLeftString(handler->GetTimeLeft());
        upgradeProgressParent->SetSize(
            {std::max(BUBBLE_WIDTH, BESIDE_TIME + upgradeProgressLabel->Width()),
             upgradeProgressParent->Size().y});
        upgradeProgressBar->SetAnchors({0, 0}, {handler->GetProgress(), 1});
    }
    const bool hasGoods = HasGoods();
    if (hasGoods && !claimProductionParent->IsSwitchedOn())
        if (const auto item = Bridge().GetDatabaseItemByName(
                *handler->GetConfig()->item->GetProducerConfig()->ProducedItemLabel))
            Bridge().LoadSprite(producedImage, item->Visual());
    claimProductionParent->SetActive(hasGoods);

    const int toClaim = GetAmountOfNotificationsOnBuilding(),
              unused = GetAmountOfNotificationsOnBuildingUnusedSlots();
    notificationParent->SetActive(isFree && !isLesson && BuildingHasRedirection() &&
                                  toClaim + unused > 0);
    somethingToClaimNotification->SetActive(toClaim > 0);
    freeSlotsNotification->SetActive(toClaim < 1);
    notificationAmountLabel->text = std::to_string(unused);
}

// --- Taps

void BuildingMaster::BuildingTapped() {
    if (claimProductionParent->IsSwitchedOn())
        return ClaimProducedItems();
    camp->BuildingTapped(*this);
    if (IsLockedByLevel() || IsUnlocked())
        camp->ShowInfo(*this);
    else
        ShowUpgradePopup({handler, {}, UpgradePopupRequestMessage::Form::UNLOCK});
}

void BuildingMaster::Tutorial_ShowSelectedState() {
    if (camp->IsShowing(*this))
        return;
    camp->BuildingTapped(*this);
    if (IsLockedByLevel() || IsUnlocked())
        camp->ShowInfo(*this);
}

void BuildingMaster::Upgrade() {
    if (handler->IsWaitingForServerResponse())
        return;
    camp->BuildingTapped(*this);
    if (!IsUnlocked())
        return IsLockedByLevel()
                   ? camp->ShowInfo(*this)
                   : ShowUpgradePopup({handler, {}, UpgradePopupRequestMessage::Form::UNLOCK});
    // The builders work on one building at a time. If that is another one, its popup opens: the
    // player can end the work early, or claim it.
    const auto busy = TheCamp()->GetOngoingBuildingUpgrade();
    const Ref<BuildingMaster> other = busy && busy != handler ? camp->Find(busy->GetType()) : this;
    ShowUpgradePopup({other->handler,
                      other->Bind([other = other.Get()] { other->UpgradeTriggered(); }),
                      UpgradePopupRequestMessage::Form::UPGRADE,
                      other != this && !other->handler->IsWaitingForClaim()});
}

void BuildingMaster::Tutorial_Upgrade() {
    ShowUpgradePopup({handler, Bind([this] { UpgradeTriggered(); }),
                      IsUnlocked() ? UpgradePopupRequestMessage::Form::UPGRADE
                                   : UpgradePopupRequestMessage::Form::UNLOCK,
                      false, true});
}

void BuildingMaster::DetailsOpen() {
    camp->HideInfo();
    ShowUpgradePopup({handler, {}, UpgradePopupRequestMessage::Form::DETAILS});
}

void BuildingMaster::UpgradeTriggered() {
    if (handler->IsCurrentlyUpgrading())
        handler->SpeedupUpgrade();
    else
        handler->StartUpgrade();
    camp->BuildingTapped(*this); // the popup may have been opened from another building
}

void BuildingMaster::ClaimProducedItems() {
    if (!handler->ClaimProducedItems())
        return;
    FlyGoods();
    claimProductionParent->SetActive(false);
    camp->ShowGoodsSoon();
}

void BuildingMaster::FlyGoods() {
    const std::string& label = *handler->GetConfig()->item->GetProducerConfig()->ProducedItemLabel;
    if (label == "C_SOFT")
        coinsParticleEffectOverlay->StartAnimation(camp->coinsParticleEffectTarget, 0);
    else if (label == "C_HARD")
        cashParticleEffectOverlay->StartAnimation(camp->cashParticleEffectTarget, 0);
    else
        bikePartsParticleEffectOverlay->StartAnimation(camp->bikePartsParticleEffectTarget, 0);
}

// --- The building's screen

namespace {

struct Function {
    const char *type, *icon, *caption;
    void (IGameBridge::*open)();
    int (IGameBridge::*toClaim)() const;
    int (IGameBridge::*freeSlots)() const;
};

using Game = IGameBridge;
constexpr Function FUNCTIONS[] = {
    {CAMP_VELODROME_TYPE, "icons/training", "ID_HUB_TRAINING",
     &Game::GoToGameUpgradesScreen_Training, &Game::GetAmountOfTrainingsToClaim,
     &Game::GetAmountOfTrainingsSlotsNotUsed},
    {CAMP_HANGAR_TYPE, "icons/bike", "ID_HUB_BIKES", &Game::GoToGameUpgradesScreen_Bikes,
     &Game::GetAmountOfBikeUpgradesToClaim, &Game::GetAmountOfBikeUpgradesSlotsNotUsed},
    {CAMP_STRATEGY_TYPE, "icons/sprint", "ID_HUB_ACTIONS", &Game::GoToGameUpgradesScreen_Actions,
     &Game::GetAmountOfActionUpgradesToClaim, &Game::GetAmountOfActionUpgradesSlotsNotUsed},
    {CAMP_ACADEMY_TYPE, "icons/tech", "ID_HUB_TECH", &Game::GoToGameUpgradesScreen_Technology,
     &Game::GetAmountOfTechnologiesToClaim, &Game::GetAmountOfTechnologiesSlotsNotUsed},
    {CAMP_MERCH_SHOP_TYPE, "icons/contract", "ID_HUB_SPONSOR", &Game::GoToGameSponsorsScreen,
     nullptr, &Game::GetAmountOfSponsorsToSign},
    {CAMP_CLUB_HOUSE_TYPE, "icons/clan", "ID_HUB_CLAN", &Game::GoToGameClubsScreen, nullptr,
     nullptr},
    {CAMP_SCOUT_TYPE, "icons/helmet", "ID_CAMP_RIDERS", &Game::GoToGameShop_RiderMarket, nullptr,
     nullptr},
    {CAMP_BIKE_MARKET_TYPE, "icons/bike", "ID_HUB_BIKES", &Game::GoToGameShop_BikeMarket, nullptr,
     nullptr}};

const Function* FunctionOf(const std::string& type) {
    const auto found = std::find_if(std::begin(FUNCTIONS), std::end(FUNCTIONS),
                                    [&type](const Function& one) { return type == one.type; });
    return found == std::end(FUNCTIONS) ? nullptr : found;
}

int Count(int (IGameBridge::*counter)() const) {
    return counter ? (Bridge().*counter)() : 0;
}

} // namespace

bool BuildingMaster::BuildingHasRedirection() const {
    return FunctionOf(GetType()) && Bridge().HasScreenBehind(GetType());
}

void BuildingMaster::BuildingRedirection() {
    if (BuildingHasRedirection())
        (Bridge().*FunctionOf(GetType())->open)();
}

int BuildingMaster::GetAmountOfNotificationsOnBuilding() const {
    const Function* function = FunctionOf(GetType());
    return function ? Count(function->toClaim) : 0;
}

int BuildingMaster::GetAmountOfNotificationsOnBuildingUnusedSlots() const {
    const Function* function = FunctionOf(GetType());
    return function ? Count(function->freeSlots) : 0;
}

const char* BuildingMaster::FunctionIcon() const {
    const Function* function = FunctionOf(GetType());
    return function ? function->icon : "icons/home";
}

const char* BuildingMaster::FunctionCaption() const {
    const Function* function = FunctionOf(GetType());
    return function ? function->caption : "";
}

} // namespace Kwy::CampBuilder

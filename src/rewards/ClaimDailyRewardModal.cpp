#include "rewards/ClaimDailyRewardModal.h"

#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/RewardTables.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "rewards/DailyRewards.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "shop/boosters/BoostersManager.h"
#include "team/BikeManager.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(DailyRewardEntry);
REGISTER_COMPONENT(ClaimDailyRewardModal);

namespace {

constexpr float ACTIVE = 1.1f, PULSE = 0.1f, PULSE_SPEED = 2;
constexpr float PICKED = 1.1f, NOT_PICKED = 0.88f;
constexpr const char *PARTS_BUNDLE = "bike-parts-gfx", *ANY_PART = "genericBikePart";

// The first part of the catalogue with the same rarity as the ones that the player gets now.
void LoadPart(const Ref<Image>& image, BikePartType type) {
    const auto drawn = BikeManager::RandomizeBikePartRewards({1, 1});
    const LeagueCategory rarity =
        drawn.empty() || !drawn.front().Item ? LeagueCategory::BRONZE : drawn.front().Item->Rarity;
    if (const auto* parts = ItemDatabase::Instance().GetBikePartList(type))
        for (const auto& part : *parts)
            if (part->Rarity == rarity)
                return SpriteLoader::LoadSprite(image, part->ImageBundle, part->ImageName);
    SpriteLoader::LoadSprite(image, PARTS_BUNDLE, ANY_PART);
}

void LoadExtra(const Ref<Image>& image, int id) {
    if (ExtraReward::IsBikePart(id))
        LoadPart(image, ExtraReward::PartOf(id));
    else if (id >= ExtraReward::BOOSTER)
        LoadCorrectIcon(image, ExtraReward::BoosterOf(id));
    else if (id == ExtraReward::CASH)
        SpriteLoader::LoadSprite(image, "menu-scene-generic-assets", "money_icon");
    else
        SpriteLoader::LoadSprite(image, "small-icons-gfx", "daily_reward_soft_1");
}

std::string RewardText(const DailyRewardData* row) {
    if (!row)
        return "";
    if (row->isBikeParts)
        return Helpers::WithAmount(row->bikePartsAmount, Localized("ID_BIKE_PARTS"));
    if (row->isPack)
        return Localized(row->packName);
    return row->softCurrency < row->hardCurrency
               ? Helpers::WithAmount(row->hardCurrency, Localized("ID_SHOP_HARD_CURRENCY"))
               : Helpers::WithAmount(row->softCurrency, Localized("ID_SHOP_SOFT_CURRENCY"));
}

} // namespace

// --- How it opens

HUB_BADGE(ClaimDailyRewardModal) {
    if (!ServerTime::IsUpdated()) // the offers must not be drawn for a wrong day
        return 0;
    return DailyRewards::AnythingToClaim() ||
           ExtraRewards::Current().Of(DailyRewards::GetCurrentDay()).SelectedSlotId == 0;
}

OPENS_BY_ITSELF(DAILY_REWARD) {
    if (DailyRewards::AnythingToClaim())
        ClaimDailyRewardModal::DailyRewardClicked();
}

void ClaimDailyRewardModal::DailyRewardClicked() {
    const auto menu = KWYScreenManager::Instance();
    if (menu && !RunningLesson::IsMandatoryTutorialInProgress())
        menu->OpenInteractiveElement(menu->DailyRewardModal());
}

// The tile on the hub.
class DailyRewardTile : public Component {
protected:
    void Wire(Wiring& w) override { w.Action("OpenDailyReward", &DailyRewardTile::Open); }
    void OnStart() override { Start(Prepare()); }

private:
    // Creates the popup while the player looks at the hub, and loads its pictures a moment later,
    // so that it opens smoothly.
    Task Prepare() {
        co_await Seconds(1);
        const auto menu = KWYScreenManager::Instance();
        const auto popup = menu ? menu->DailyRewardModal() : nullptr;
        co_await Seconds(0.5);
        if (popup && !popup->IsActive() && ServerTime::IsUpdated())
            popup->ShowDays();
    }
    void Open() { ClaimDailyRewardModal::DailyRewardClicked(); }
};
REGISTER_COMPONENT(DailyRewardTile);

// --- A day

void DailyRewardEntry::Wire(Wiring& w) {
    WIRE(Title, RewardValue, extraRewardLabel, Icon, Glow, extraRewardIcon, extraRewardIconBg,
         plainGround, activeGround, Checkmark, extraRewardParent, activeGlow, plainGlow);
}

void DailyRewardEntry::Setup(const DailyRewardData& row) {
    day = row.DayInRow;
    const int amount =
        row.isBikeParts ? row.bikePartsAmount : std::max(row.softCurrency, row.hardCurrency);
    RewardValue->text = row.isPack ? "" : fmt::format("+ {}", amount);
    if (row.isPack)
        SpriteLoader::LoadSprite(Icon, "iap-packs-gfx", row.packName);
    else if (row.isBikeParts)
        SpriteLoader::LoadSprite(Icon, PARTS_BUNDLE, ANY_PART);
    else if (row.softCurrency < row.hardCurrency)
        SpriteLoader::LoadSprite(Icon, "menu-scene-generic-assets", "money_icon");
    else
        SpriteLoader::LoadSprite(Icon, "small-icons-gfx",
                                 fmt::format("daily_reward_soft_{}", std::min(day / 2 + 1, 3)));
}

void DailyRewardEntry::SetState(bool newIsActiveDay, bool newIsClaimed, bool activeTomorrow) {
    isActiveDay = newIsActiveDay;
    isClaimed = newIsClaimed;
    Title->text =
        isActiveDay ? Localized("ID_TODAY") : fmt::format("{} {}", Localized("ID_DAY"), day);
    object->SetScale(isActiveDay ? ACTIVE : 1);
    if (isActiveDay)
        object->MoveToFront();
    Glow->color = isActiveDay ? activeGlow : plainGlow;
    plainGround->SetActive(!isActiveDay);
    activeGround->SetActive(isActiveDay);
    Checkmark->SetActive(isClaimed);
    Glow->object->SetActive(!isClaimed);
    RewardValue->object->SetActive(!isClaimed);
    RefreshExtraReward(activeTomorrow);
}

// Today's entry shows yesterday's pick, with what it pays now; tomorrow's shows today's.
void DailyRewardEntry::RefreshExtraReward(bool activeTomorrow) {
    const int today = DailyRewards::GetCurrentDay();
    const int id = ExtraRewards::Current().Of(isActiveDay ? today - 1 : today).Picked();
    const DailyRewardData* row = DailyRewards::RewardOf(day);
    const int amount = row ? ExtraReward::AmountOf(*row, id) : 0;
    const bool isShown = amount > 0 && (activeTomorrow || (isActiveDay && !isClaimed));
    extraRewardParent->SetActive(isShown);
    if (!isShown)
        return;
    LoadExtra(extraRewardIcon, id);
    extraRewardIconBg->SetActive(ExtraReward::IsBikePart(id));
    extraRewardLabel->text = fmt::format("+{}", amount);
}

void DailyRewardEntry::OnUpdate() {
    if (isActiveDay && !isClaimed)
        object->SetScale(
            ACTIVE + PULSE * std::abs(std::sin(float(App::Current().RealTime()) * PULSE_SPEED)));
}

// --- The popup

void ClaimDailyRewardModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Message, Inducement, buttonLabel, pickLabel, loader, tutorialGlowing, dailyRewardEntries,
         extraParents, selectedStates, extraQuantities, extraIcons);
    w.Action("Pick", &ClaimDailyRewardModal::SlotSelected);
}

void ClaimDailyRewardModal::Open() {
    isClaiming = false;
    ShowDays();
    AbstractModalController::Open();
}

void ClaimDailyRewardModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        Close(); // a claim that has begun goes on
    // At midnight, or when the time becomes known, the new day is shown. Until then CLAIM stays.
    if (!isClaiming && ServerTime::IsUpdated() && dayShown != DailyRewards::GetCurrentDay())
        ShowDays();
}

void ClaimDailyRewardModal::ShowDays() {
    dayShown = ServerTime::IsUpdated() ? DailyRewards::GetCurrentDay() : 0;
    isDue = DailyRewards::AnythingToClaim();
    const int active = DailyRewards::DayShown();
    for (std::size_t i = 0; i < dailyRewardEntries.size(); ++i) {
        const int day = int(i) + 1;
        const DailyRewardData* row = DailyRewards::RewardOf(day);
        dailyRewardEntries[i]->object->SetActive(row);
        if (!row)
            continue;
        dailyRewardEntries[i]->Setup(*row);
        dailyRewardEntries[i]->SetState(day == active, day == active ? !isDue : day < active,
                                        day == active % DailyRewards::DAYS_IN_ROW + 1);
    }
    Message->text = Localized("ID_DAILY_REWARDS_POPUP_MESSAGE") + " " +
                    RewardText(DailyRewards::RewardOf(active));
    Inducement->text =
        Localized(active < DailyRewards::DAYS_IN_ROW ? "ID_DAILY_REWARDS_POPUP_INDUCEMENT"
                                                     : "ID_DAILY_REWARDS_POPUP_INDUCEMENT_2");
    StopLoadingAndRestoreButton(isDue);
    RefreshSlots();
}

void ClaimDailyRewardModal::StopLoadingAndRestoreButton(bool canClaim) {
    buttonLabel->text = Localized(canClaim ? "ID_CLAIM" : "ID_CLOSE");
    confirmButton->object->SetActive(true);
    tutorialGlowing->SetActive(canClaim && !RunningLesson::IsMandatoryTutorialInProgress() &&
                               PlayerProfile::Instance().ShouldTutorialGlowingBeShown());
    loader->SetActive(false);
}

void ClaimDailyRewardModal::RefreshSlots() {
    const DailyExtraRewardData& offered = ExtraRewards::Current().Of(DailyRewards::GetCurrentDay());
    // Tomorrow's amounts are the same whether today's present is claimed or not.
    const DailyRewardData* tomorrow =
        DailyRewards::RewardOf(DailyRewards::GetClampedDayInRow(DailyRewards::DayShown() + 1));
    for (std::size_t i = 0; i < extraParents.size(); ++i) {
        const bool isPicked = offered.SelectedSlotId == int(i) + 1;
        extraParents[i]->SetScale(isPicked ? PICKED : NOT_PICKED);
        selectedStates[i]->SetActive(isPicked);
        extraQuantities[i]->text =
            fmt::format("+{}", tomorrow ? ExtraReward::AmountOf(*tomorrow, offered.Slots[i]) : 0);
        LoadExtra(extraIcons[i], offered.Slots[i]);
    }
    pickLabel->text = Localized(offered.SelectedSlotId == 0 ? "ID_DAILY_REWARDS_PICK"
                                                            : "ID_DAILY_REWARDS_PICKED");
}

void ClaimDailyRewardModal::SlotSelected(std::string slotId) {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    ExtraRewards::Current().Pick(DailyRewards::GetCurrentDay(), slotId.front() - '0');
    ShowDays();
}

void ClaimDailyRewardModal::onConfirm() {
    if (isClaiming)
        return;
    if (!isDue)
        return AbstractModalController::onConfirm();
    isClaiming = true;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    confirmButton->object->SetActive(false);
    loader->SetActive(true);
    PlayerProfile::Instance().SetStepDone("DailyRewardClaimed");
    Start(Claim());
}

// Right after a pause the game does not know yet which day it is.
Task ClaimDailyRewardModal::Claim() {
    co_await Until([] { return ServerTime::IsUpdated(); });
    if (!DailyRewards::AnythingToClaim()) {
        isClaiming = false;
        ShowDays();
        co_return;
    }
    DailyRewards::Claim(Bind([this](Player::Payment payment) {
        isClaiming = false;
        if (payment != Player::Payment::WAITS)
            return Close();
        StopLoadingAndRestoreButton(true);
    }));
}

} // namespace Kwy

#include "crosspromo/CrossPromo.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "runtime/RunningLesson.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::CrossPromo {

REGISTER_COMPONENT(PromotionStage);
REGISTER_COMPONENT(PromotionPopup);
REGISTER_COMPONENT(PromotionBubble);

constexpr const char *SAVE_KEY_SAFETY_BLOCKAGE = "LarkvaneCrossPromoLogicSafetyBlock",
                     *SAVE_KEY_CROSS_PROMO_DATA = "LarkvaneCrossPromoLogicSingleData";

// --- The state of a promotion

bool PromotionState::AreConditionsMet(Trigger trigger) const {
    const Promotion& one = StaticDataReference;
    if (trigger == Trigger::ON_LAUNCH)
        return one.ShouldPopupAppearOnLaunch && ShownOnLaunchTotalCount < one.OnLaunchCount;
    if (trigger == Trigger::AFTER_GAMEPLAY)
        return one.ShouldPopupAppearAfterGameplay &&
               ShownAfterGameplayTotalCount < one.AfterGameplayCountTotal &&
               ShownAfterGameplayThisSessionCount < one.AfterGameplayCountPerSession &&
               GameplayCounter >= one.AfterGameplayHowOften;
    return true;
}

void PromotionState::CountDisplay(Trigger trigger) {
    LastDisplayDate = DeviceClock::LocalNow();
    if (trigger == Trigger::ON_LAUNCH)
        ++ShownOnLaunchTotalCount;
    if (trigger != Trigger::AFTER_GAMEPLAY)
        return;
    GameplayCounter = 0;
    ++ShownAfterGameplayThisSessionCount;
    ++ShownAfterGameplayTotalCount;
}

static std::string SaveKey(int id) {
    return SAVE_KEY_CROSS_PROMO_DATA + std::to_string(id);
}

void PromotionState::Save() const {
    Phone::Current().preferences->SetText(
        SaveKey(StaticDataReference.Id),
        WriteJson(Value::Object({{"i", StaticDataReference.Id},
                                 {"d", DateText(LastDisplayDate)},
                                 {"l", ShownOnLaunchTotalCount},
                                 {"gc", GameplayCounter},
                                 {"g", ShownAfterGameplayTotalCount}})));
}

void PromotionState::Load() {
    try {
        const Value saved =
            ParseJson(Phone::Current().preferences->Text(SaveKey(StaticDataReference.Id), "{}"));
        ShownOnLaunchTotalCount = saved["l"].IntOr(0);
        GameplayCounter = saved["gc"].IntOr(0);
        ShownAfterGameplayTotalCount = saved["g"].IntOr(0);
        LastDisplayDate = TryParseDate(saved["d"].TextOr("")).value_or(DateTime());
    } catch (const Error&) {
        // If the saved state can't be read, it starts empty.
    }
}

// --- The decision

PromotionTriggers& PromotionTriggers::Instance() {
    static const PerRun<PromotionTriggers> triggers;
    return *triggers;
}

void PromotionTriggers::StaticDataReady(const Promotions& promotions) {
    savedDataList.clear();
    for (const Promotion& one : promotions) {
        savedDataList.push_back({one});
        savedDataList.back().Load();
    }
    initialized = true;
    for (const Trigger trigger : std::exchange(enqueuedTriggers, {}))
        HandleTriggers(trigger);
}

void PromotionTriggers::HandleTriggers(Trigger trigger) {
    if (!initialized)
        return enqueuedTriggers.push_back(trigger);
    for (PromotionState& state : savedDataList)
        if (state.StaticDataReference.IsLive(DeviceClock::LocalNow())) {
            state.GameplayCounter += trigger == Trigger::AFTER_GAMEPLAY;
            state.Save();
        }
    CheckIfPopupShouldAppear(trigger);
    RefreshBubble();
    Phone::Current().preferences->Save();
}

std::vector<PromotionState*> PromotionTriggers::GetOrderedActiveCrossPromos() {
    const bool isSafe = Phone::Current().preferences->Number(SAVE_KEY_SAFETY_BLOCKAGE, 1) == 1;
    std::vector<PromotionState*> live;
    for (PromotionState& state : savedDataList)
        if (state.StaticDataReference.IsLive(DeviceClock::LocalNow()) &&
            !(isSafe && state.StaticDataReference.SafetyBlockageEnabled))
            live.push_back(&state);
    std::ranges::stable_sort(
        live, [](const auto* a, const auto* b) { return a->LastDisplayDate < b->LastDisplayDate; });
    return live;
}

void PromotionTriggers::CheckIfPopupShouldAppear(Trigger trigger) {
    if (blockDisplayingBecauseInGameplay || popupDisplayed || !showPopup)
        return;
    for (PromotionState* state : GetOrderedActiveCrossPromos())
        if (state->AreConditionsMet(trigger)) {
            state->CountDisplay(trigger);
            state->Save();
            popupDisplayed = true;
            Note(fmt::format("DisplayPopupForPromo {} - launch total: {} - after gameplay this "
                             "session: {} - after gameplay total: {}",
                             state->StaticDataReference.Id, state->ShownOnLaunchTotalCount,
                             state->ShownAfterGameplayThisSessionCount,
                             state->ShownAfterGameplayTotalCount));
            return showPopup(state->StaticDataReference);
        }
}

void PromotionTriggers::RefreshBubble() {
    if (removeBubble)
        removeBubble();
    if (blockDisplayingBecauseInGameplay || !showBubble)
        return;
    for (const PromotionState* state : GetOrderedActiveCrossPromos())
        if (!state->StaticDataReference.BubbleImageLink.empty()) {
            Note("EnableBubble True");
            return showBubble(state->StaticDataReference);
        }
}

void PromotionTriggers::Note(const std::string& step) const {
    if (loggingEnabled)
        Log::Info("LarkvaneCrossPromoLogicHandling::" + step);
}

void PromotionTriggers::GameLaunched() {
    Note("GameLaunched");
    HandleTriggers(Trigger::ON_LAUNCH);
}

void PromotionTriggers::GameplayStarted() {
    Note("GameplayStarted");
    blockDisplayingBecauseInGameplay = true;
    RefreshBubble();
}

void PromotionTriggers::GameplayFinished() {
    Note("GameplayFinished");
    blockDisplayingBecauseInGameplay = false;
    HandleTriggers(Trigger::AFTER_GAMEPLAY);
}

void PromotionTriggers::SetSafetyBlockage(bool isOn) {
    Note(isOn ? "SetSafetyBlockageStart" : "SetSafetyBlockageEnd");
    Phone::Current().preferences->SetNumber(SAVE_KEY_SAFETY_BLOCKAGE, isOn);
    Phone::Current().preferences->Save();
    if (isOn && removeBubble)
        removeBubble();
}

void PromotionTriggers::DebugForceShow() {
    if (initialized)
        HandleTriggers(Trigger::DEBUG);
}

// --- The menu

static bool MayAdvertise() {
    return !RunningLesson::IsMandatoryTutorialInProgress() &&
           GameDataManager::Instance().isDynamicDataLoaded;
}

void PromotionStage::Wire(Wiring& w) {
    WIRE(popupParent, bubbleParent, popupTemplate, bubbleTemplate);
    w.Optional("useOrbituneInitFromPlugin", source.useOrbituneInitFromPlugin);
    w.Optional("orbituneServerAddress", source.orbituneServerAddress);
    w.Optional("orbituneAppId", source.orbituneAppId);
    w.Optional("orbituneFileLabelWithCrossPromoConfig",
               source.orbituneFileLabelWithCrossPromoConfig);
    w.Optional("orbituneFileVersion", source.orbituneFileVersion);
    w.Optional("loggingEnabled", source.loggingEnabled);
}

void PromotionStage::OnStart() {
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    triggers.loggingEnabled = source.loggingEnabled;
    triggers.showPopup = [this](const Promotion& one) { ShowPopup(one); };
    triggers.showBubble = [this](const Promotion& one) { ShowBubble(one); };
    triggers.removeBubble = [this] { RemoveBubble(); };
}

// Only once in each run, and so late that it does not slow down the start.
static void AskForList(const PromotionSource& source) {
    static const PerRun<bool> isAsked;
    if (std::exchange(*isAsked, true))
        return;
    Component& runner = App::Current().Runner();
    runner.Start(FetchPromotions(source, runner.Bind([](std::vector<Promotion> promotions) {
        PromotionTriggers::Instance().StaticDataReady(promotions);
    })));
}

void PromotionStage::OnUpdate() {
    if (secondsToLaunch <= 0)
        return;
    secondsToLaunch -= FrameSeconds();
    if (secondsToLaunch > 0 || !MayAdvertise())
        return;
    AskForList(source);
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    triggers.SetSafetyBlockage(false);
    if (triggers.IsGameplayRunning())
        triggers.GameplayFinished(); // the player comes back from a race
    else
        triggers.GameLaunched();
}

void PromotionStage::OnDestroy() {
    PromotionTriggers& triggers = PromotionTriggers::Instance();
    triggers.showPopup = triggers.showBubble = {};
    triggers.removeBubble = {};
    if (MayAdvertise())
        triggers.GameplayStarted();
}

void PromotionStage::ShowPopup(const Promotion& promotion) {
    popupTemplate.Make(*popupParent).Get<PromotionPopup>()->SetupPopup(promotion);
}

void PromotionStage::ShowBubble(const Promotion& promotion) {
    bubble = &bubbleTemplate.Make(*bubbleParent);
    bubble->Get<PromotionBubble>()->SetupBubble(promotion);
}

void PromotionStage::RemoveBubble() {
    if (bubble)
        bubble->Destroy();
    bubble = nullptr;
}

// --- Popup and bubble

static PicturePtr Downloaded(const std::string& name) {
    const auto bytes = Phone::Current().cache->Read(name);
    return bytes ? Picture::Decode(*bytes) : nullptr;
}

void PromotionPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(promoText, promoImage, promoGround);
    w.Action("OpenStore", &PromotionPopup::OpenStore);
}

void PromotionPopup::SetupPopup(const Promotion& promotion) {
    storeId = promotion.AndroidStoreId;
    const std::string& chosen = PromotionTriggers::Instance().Language();
    promoText->text = promotion.GetPromoLocalizedText(
        chosen.empty() ? Phone::Current().device->Language() : chosen);
    promoText->color = promotion.TextColor;
    const auto& [left, bottom, right, top] = promotion.TextAnchors;
    promoText->object->SetAnchors({left, bottom}, {right, top});
    promoImage->sprite = promoGround->sprite = Downloaded(promotion.GetImageFileName());
    for (const Ref<Image>& image : {promoImage, promoGround})
        image->object->SetActive(image->sprite != nullptr);
    Open();
}

void PromotionPopup::OnDisable() {
    AbstractModalController::OnDisable();
    if (!IsStillOpen())
        object->Destroy();
}

void PromotionPopup::OnDestroy() {
    PromotionTriggers::Instance().PopupClosedCallback();
}

void PromotionPopup::OpenStore() {
    Phone::Current().device->OpenStorePage(storeId);
    Close();
}

void PromotionBubble::Wire(Wiring& w) {
    WIRE(promoImage);
    w.Action("Tapped", &PromotionBubble::Tapped);
}

void PromotionBubble::SetupBubble(const Promotion& promotion) {
    storeId = promotion.AndroidStoreId;
    promoImage->sprite = Downloaded(promotion.GetBubbleImageFileName());
}

void PromotionBubble::Tapped() {
    Phone::Current().device->OpenStorePage(storeId);
}

} // namespace Kwy::CrossPromo

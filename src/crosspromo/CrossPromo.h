#pragma once

#include "crosspromo/PromotionList.h"
#include "ui/AbstractModalController.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Kwy::CrossPromo {

enum class Trigger { ON_LAUNCH = 1, AFTER_GAMEPLAY = 2, DEBUG = 100 };

// The history of a promotion on this phone.
struct PromotionState {
    Promotion StaticDataReference;
    DateTime LastDisplayDate;
    int ShownOnLaunchTotalCount = 0;
    int GameplayCounter = 0; // races since the last popup after a race
    int ShownAfterGameplayThisSessionCount = 0, ShownAfterGameplayTotalCount = 0;

    bool AreConditionsMet(Trigger trigger) const;
    void CountDisplay(Trigger trigger);
    void Save() const;
    void Load();
};

// Decides when another game is advertised, and which one: of those that may still be shown, the one
// that was shown longest ago. Events before the list has arrived are kept until then.
//
// The menu reports launches and races: a race begins when the menu closes, and has ended when it is
// open again.
class PromotionTriggers {
public:
    using Promotions = std::vector<Promotion>;
    static PromotionTriggers& Instance(); // one for each run

    // Set by the scene that shows them.
    std::function<void(const Promotion&)> showPopup, showBubble;
    std::function<void()> removeBubble;
    bool loggingEnabled = false; // logs each step
    void SetLanguage(std::string language) { selectedLanguage = std::move(language); }
    const std::string& Language() const { return selectedLanguage; } // "": the phone's language

    void StaticDataReady(const Promotions& promotions);
    void GameLaunched();
    void GameplayStarted();
    void GameplayFinished();
    bool IsGameplayRunning() const { return blockDisplayingBecauseInGameplay; }
    void SetSafetyBlockage(bool isOn);
    void DebugForceShow();
    void PopupClosedCallback() { popupDisplayed = false; }

private:
    void HandleTriggers(Trigger trigger);
    void CheckIfPopupShouldAppear(Trigger trigger);
    void RefreshBubble();
    void Note(const std::string& step) const;
    std::vector<PromotionState*> GetOrderedActiveCrossPromos();

    std::vector<PromotionState> savedDataList;
    std::vector<Trigger> enqueuedTriggers;
    std::string selectedLanguage;
    bool initialized = false, blockDisplayingBecauseInGameplay = false, popupDisplayed = false;
};

// Part of the menu: reports launches and races, and shows the chosen promotion.
class PromotionStage : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void ShowPopup(const Promotion& promotion);
    void ShowBubble(const Promotion& promotion);
    void RemoveBubble();

    Ref<Object> popupParent, bubbleParent, bubble;
    Template popupTemplate, bubbleTemplate;
    PromotionSource source;
    float secondsToLaunch = 2;
};

// Popup and bubble both open the other game's page in the store.
class PromotionPopup : public AbstractModalController {
public:
    void SetupPopup(const Promotion& promotion);

protected:
    void Wire(Wiring& w) override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void OpenStore();
    Ref<Text> promoText;
    Ref<Image> promoImage, promoGround; // the second one fills the rest of a wide screen
    std::string storeId;
};

class PromotionBubble : public Component {
public:
    void SetupBubble(const Promotion& promotion);

protected:
    void Wire(Wiring& w) override;

private:
    void Tapped();
    Ref<Image> promoImage;
    std::string storeId;
};

} // namespace Kwy::CrossPromo

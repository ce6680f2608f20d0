#pragma once

#include "crosspromo/PromotionList.h"
#include "ui/AbstractModalController.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Kwy::CrossPromo {

enum class Trigger { ON_LAUNCH = 1, AFTER_GAMEPLAY = 2, DEBUG = 100 };

// What a promotion has done so far, kept on this phone.
struct PromotionState {
    Promotion StaticDataReference;
    DateTime LastDisplayDate;
    int ShownOnLaunchTotalCount = 0;
    int GameplayCounter = 0; // races since its last popup after one
    int ShownAfterGameplayThisSessionCount = 0, ShownAfterGameplayTotalCount = 0;

    bool AreConditionsMet(Trigger trigger) const;
    void CountDisplay(Trigger trigger);
    void Save() const;
    void Load();
};

// Decides when another game is advertised, and which one: of those within their caps, the one that
// was shown longest ago. What happens before the list has come is kept until then.
//
// The menu tells it of launches and races: a race begins when the menu goes, and has ended when it
// is back.
class PromotionTriggers {
public:
    using Promotions = std::vector<Promotion>;
    static PromotionTriggers& Instance(); // of this run

    // Set by the scene that shows them.
    std::function<void(const Promotion&)> showPopup, showBubble;
    std::function<void()> removeBubble;
    bool loggingEnabled = false; // tells of each step
    void SetLanguage(std::string language) { selectedLanguage = std::move(language); }
    const std::string& Language() const { return selectedLanguage; } // "": the phone's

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

// In the menu: tells of launches and races, and shows what comes of it.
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

// Both open the other game's page in the store.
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
    Ref<Image> promoImage, promoGround; // the second fills what the first leaves of a wide screen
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

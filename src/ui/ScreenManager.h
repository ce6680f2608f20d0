#pragma once

#include "ui/AbstractScreen.h"
#include "ui/ModalManager.h"

#include <string>
#include <vector>

namespace Kwy {

class BikePartsEventClaimPopup;
class BikePartsReceivedInfoPopup;
class BuyBoosterPopup;
class BuyShopPackModalController;
class CareerResultsPopup;
class ChangeCardsModalController;
class ClaimDailyRewardModal;
class ClanEventResultsPopup;
class CombinedPromotionPopup;
class ConsentPopup;
class GenericConfirmationPopup;
class GenericInformationPopup;
class HeadToHeadScoutingModal;
class NewEventStartedInfoModal;
class NotEnoughCashModalController;
class NotEnoughStaminaModalController;
class NotEnoughUpgradeSlotsPopup;
class PackOpenModalController;
class PackProbabilitiesPopupModal;
class ResultPopup;
class SeasonOverModal;
class SellRiderConfirmationPopup;
class SpecialEventCyclistRewardInfoModal;
class StaminaOfferModalController;
class SurveyModalController;
class TutorialResultsPopup;
class UpgradePopup;

// Knows which screen of a scene is the current one, leads from one to the next, and tells whoever
// wants to know. Screens and popups are files of content/templates; each is made when somebody
// first asks for it. There is no pile of screens: "back" leads where the current one says.
class ScreenManager : public Component {
public:
    // That of the current scene; none while scenes change and in scenes without screens.
    static Ref<ScreenManager> Instance();

    using ScreenChangedDelegate = Callback<void(Ref<AbstractScreen>)>;

    virtual void OpenInteractiveElement(Ref<InteractiveElement> element);
    virtual void OpenInteractiveElement(const std::string& label);
    virtual void setPrevScreen(Ref<AbstractScreen> screen) { prevScreen = screen; }
    virtual Ref<AbstractScreen> getPrevScreen() { return prevScreen; }
    virtual void PrevScreen();
    virtual void CustomPrevScreen(); // "back"
    // By the names of their files. None where there is no such file.
    virtual Ref<InteractiveElement> getElement(const std::string& label);
    virtual Ref<AbstractScreen> getScreen(const std::string& label);
    virtual void Change(const std::string& label);
    virtual void Change(Ref<AbstractScreen> screen, ScreenModelPtr parameters);
    virtual void startTransitionIn() {} // a screen begins to appear
    virtual void Change(Ref<AbstractScreen> screen);
    virtual void Change(Ref<AbstractScreen> screen, const Callbacks& callbacks);

    void CloseInteractiveElement() { ElementEnabled = false; }
    void ChangeScreenDetected(Ref<AbstractScreen> left, Ref<AbstractScreen> entered);
    void GoToUILevel(int currentLevel, int targetLevel, const Callback<>& refresh);
    void SubscribeToScreenLeave(const ScreenChangedDelegate& observer, bool unsubscribe = false);
    void SubscribeToScreenEnter(const ScreenChangedDelegate& observer, bool unsubscribe = false);

    // What a tap on `tap="Change SCREEN"` does. Nothing happens where there is no such screen.
    void GoTo(const std::string& label) { Change(getScreen(label)); }

    // The same as getScreen, as its own class: `menu->Screen<StagesScreen>("StageScreen")`.
    template <typename T>
    Ref<T> Screen(const std::string& label) {
        return dynamic_cast<T*>(getScreen(label).Get());
    }
    // Questions that make no screen.
    bool HasScreen(const std::string& label) const;
    bool IsCurrent(const std::string& label) const;

    // The popups that any feature may fill and open; none where they don't exist. To use one,
    // include its own header.
    template <typename T = GenericConfirmationPopup>
    Ref<T> ConfirmModal() {
        return ModalManager::Find<T>("GenericConfirmModal");
    }
    template <typename T = Kwy::SellRiderConfirmationPopup>
    Ref<T> SellRiderConfirmationPopup() {
        return ModalManager::Find<T>("SellRiderConfirmationPopupModal");
    }
    template <typename T = Kwy::PackProbabilitiesPopupModal>
    Ref<T> PackProbabilitiesPopupModal() {
        return ModalManager::Find<T>("PackProbabilitiesPopupModal");
    }
    template <typename T = GenericInformationPopup>
    Ref<T> InfoModal() {
        return ModalManager::Find<T>("GenericInformationPopupModal");
    }
    template <typename T = Kwy::SpecialEventCyclistRewardInfoModal>
    Ref<T> SpecialEventCyclistRewardInfoModal() {
        return ModalManager::Find<T>("SpecialEventCyclistRewardInfoModal");
    }
    template <typename T = TutorialResultsPopup>
    Ref<T> TutorialResults() {
        return ModalManager::Find<T>("TutorialResultsPopupModal");
    }
    template <typename T = Kwy::BikePartsEventClaimPopup>
    Ref<T> BikePartsEventClaimPopup() {
        return ModalManager::Find<T>("BikePartsEventClaimModal");
    }
    template <typename T = PackOpenModalController>
    Ref<T> PackOpenModal() {
        return ModalManager::Find<T>("PackOpenModal");
    }
    template <typename T = Kwy::ConsentPopup>
    Ref<T> ConsentPopup() {
        return ModalManager::Find<T>("FacebookConsentPopupModal");
    }
    template <typename T = ClaimDailyRewardModal>
    Ref<T> DailyRewardModal() {
        return ModalManager::Find<T>("ClaimDailyRewardModal");
    }
    template <typename T = ChangeCardsModalController>
    Ref<T> ChangeCardsModal() {
        return ModalManager::Find<T>("ChangeCardsModal");
    }
    template <typename T = SurveyModalController>
    Ref<T> SurveyModal() {
        return ModalManager::Find<T>("SurveyPopupModal");
    }
    template <typename T = Kwy::SeasonOverModal>
    Ref<T> SeasonOverModal() {
        return ModalManager::Find<T>("SeasonOverModal");
    }
    template <typename T = NotEnoughCashModalController>
    Ref<T> NotEnoughCashModal() {
        return ModalManager::Find<T>("NotEnoughCashModal");
    }
    template <typename T = NotEnoughStaminaModalController>
    Ref<T> NotEnoughStaminaModal() {
        return ModalManager::Find<T>("NotEnoughStaminaModal");
    }
    template <typename T = StaminaOfferModalController>
    Ref<T> StaminaOfferModal() {
        return ModalManager::Find<T>("StaminaOfferModal");
    }
    template <typename T = Kwy::HeadToHeadScoutingModal>
    Ref<T> HeadToHeadScoutingModal() {
        return ModalManager::Find<T>("HeadToHeadScoutingModal");
    }
    template <typename T = Kwy::ResultPopup>
    Ref<T> ResultPopup() {
        return ModalManager::Find<T>("ResultPopupModal");
    }
    template <typename T = Kwy::CareerResultsPopup>
    Ref<T> CareerResultsPopup() {
        return ModalManager::Find<T>("CareerResultsPopupModal");
    }
    template <typename T = Kwy::ClanEventResultsPopup>
    Ref<T> ClanEventResultsPopup() {
        return ModalManager::Find<T>("ClanEventResultsPopupModal");
    }
    template <typename T = Kwy::NewEventStartedInfoModal>
    Ref<T> NewEventStartedInfoModal() {
        return ModalManager::Find<T>("NewEventStartedInfoModal");
    }
    template <typename T = Kwy::NotEnoughUpgradeSlotsPopup>
    Ref<T> NotEnoughUpgradeSlotsPopup() {
        return ModalManager::Find<T>("NotEnoughSlotsInfoPopupModal");
    }
    template <typename T = Kwy::BikePartsReceivedInfoPopup>
    Ref<T> BikePartsReceivedInfoPopup() {
        return ModalManager::Find<T>("BikePartsReceivedInfoPopupModal");
    }
    template <typename T = BuyShopPackModalController>
    Ref<T> BuyShopPackModal() {
        return ModalManager::Find<T>("BuyShopPackModal");
    }
    template <typename T = Kwy::CombinedPromotionPopup>
    Ref<T> CombinedPromotionPopup() {
        return ModalManager::Find<T>("CombinedPromotionPopupModal");
    }
    template <typename T = Kwy::UpgradePopup>
    Ref<T> UpgradePopup() {
        return ModalManager::Find<T>("UpgradePopupModal");
    }
    template <typename T = Kwy::BuyBoosterPopup>
    Ref<T> BuyBoosterPopup() {
        return ModalManager::Find<T>("BuyBoosterPopupModal");
    }

    std::vector<Ref<AbstractScreen>> screenList; // those that have been made
    std::vector<Ref<InteractiveElement>> interactiveElementsList;
    Ref<AbstractScreen> currentScreen, prevScreen;
    Ref<AbstractScreen> nextScreen; // the target of the last change
    Ref<Object> elementsContainer;  // of popups
    Ref<Object> screensContainer;
    Ref<Object> LoadingScreen; // above all screens, for those that wait for their data
    bool ElementEnabled = false;
    Ref<InteractiveElement> CurrentElement;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

    // Lets a manager lead "back" to a screen in a way of its own; gives whether it has done so.
    virtual bool TakesDetour(AbstractScreen& target) { return false; }

    bool startTransition = true; // the first screen makes an entrance

private:
    void Adopt(AbstractScreen& screen);
    void Adopt(InteractiveElement& element);
    void LeaveFor(Ref<AbstractScreen> screen, const Callbacks& callbacks);
    void OpenPopup(std::string label) { OpenInteractiveElement(getElement(label)); }

    std::string firstScreen;
    Event<Ref<AbstractScreen>> screenLeaveObservers, screenEnterObservers;
};

} // namespace Kwy

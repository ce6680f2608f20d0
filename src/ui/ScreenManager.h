#pragma once

#include "ui/AbstractScreen.h"
#include "ui/ModalManager.h"

#include <string>
#include <vector>

namespace Kwy {

// `ConfirmModal()` gives the popup of that class, or none where it doesn't exist. To use it,
// include the popup's own header.
#define POPUP(NAME, CLASS)                                                                         \
    template <typename T = class CLASS>                                                            \
    Ref<T> NAME() {                                                                                \
        return ModalManager::Find<T>();                                                            \
    }

// Knows which screen of a scene is the current one, leads from one to the next, and tells its
// listeners. Screens and popups are files of content/templates; each is made when it is first asked
// for. There is no stack of screens: "back" leads where the current one says.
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
    // These two never make a screen.
    bool HasScreen(const std::string& label) const;
    bool IsCurrent(const std::string& label) const;

    // The popups that any feature may fill and open.
    POPUP(ConfirmModal, GenericConfirmationPopup);
    POPUP(SellRiderConfirmationPopup, SellRiderConfirmationPopup);
    POPUP(PackProbabilitiesPopupModal, PackProbabilitiesPopupModal);
    POPUP(InfoModal, GenericInformationPopup);
    POPUP(SpecialEventCyclistRewardInfoModal, SpecialEventCyclistRewardInfoModal);
    POPUP(TutorialResults, TutorialResultsPopup);
    POPUP(BikePartsEventClaimPopup, BikePartsEventClaimPopup);
    POPUP(PackOpenModal, PackOpenModalController);
    POPUP(ConsentPopup, ConsentPopup);
    POPUP(DailyRewardModal, ClaimDailyRewardModal);
    POPUP(ChangeCardsModal, ChangeCardsModalController);
    POPUP(SurveyModal, SurveyModalController);
    POPUP(SeasonOverModal, SeasonOverModal);
    POPUP(NotEnoughCashModal, NotEnoughCashModalController);
    POPUP(NotEnoughStaminaModal, NotEnoughStaminaModalController);
    POPUP(StaminaOfferModal, StaminaOfferModalController);
    POPUP(HeadToHeadScoutingModal, HeadToHeadScoutingModal);
    POPUP(ResultPopup, ResultPopup);
    POPUP(CareerResultsPopup, CareerResultsPopup);
    POPUP(ClanEventResultsPopup, ClanEventResultsPopup);
    POPUP(NewEventStartedInfoModal, NewEventStartedInfoModal);
    POPUP(NotEnoughUpgradeSlotsPopup, NotEnoughUpgradeSlotsPopup);
    POPUP(BikePartsReceivedInfoPopup, BikePartsReceivedInfoPopup);
    POPUP(BuyShopPackModal, BuyShopPackModalController);
    POPUP(CombinedPromotionPopup, CombinedPromotionPopup);
    POPUP(UpgradePopup, UpgradePopup);
    POPUP(BuyBoosterPopup, BuyBoosterPopup);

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

    // For managers that go back to a screen in their own way. Returns whether it has done so.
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

#include "clans/ClanScreenController.h"

#include "clans/ClanMembership.h"
#include "clans/ClanWidgets.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "data/LocalizationManager.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanScreenController);

namespace {

// Forms and lists have a light background, what the clan does together a dark one.
bool IsLight(ClanView view) {
    return view == ClanView::List || view == ClanView::AdvancedSearch || view == ClanView::Create;
}

bool IsForEverybody(ClanView view) {
    return IsLight(view) || view == ClanView::Chat;
}

} // namespace

void ClanScreenController::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    WIRE(firstLevelRoom, secondLevelRoom, dimming, darkPanel, lightPanel,
         OverlayLockedBecauseXPLevel, OverlayLockedBecauseNotInClan, lockedBecauseXPLevelLabel,
         tabs);
}

void ClanScreenController::TransitionIn() {
    AbstractScreen::TransitionIn();
    lockedBecauseXPLevelLabel->text = Localized(
        "ID_XP_LEVEL_REQUIRED",
        {"<color=sun>" + std::to_string(PlayerInventory::Instance().RequiredXPLevelForClubs()) +
         "</color>"});
    *ClanSystem::ClanScreenControllerInstance = this;
    // The code that opens this screen may have chosen a view.
    ClanSystem::LoadView(ClanSystem::CurrentView() == ClanView::None ? ClanViewToFocusOnEnter()
                                                                     : ClanSystem::CurrentView());
    ShowWaitingClanEventResult();
    // The player may have been removed, or the game may have died right after he had joined.
    ClanMembership::LookUp(
        Bind([wasMember = ClanMembership::IsMember()](const ClanMembership::Clan& clan, bool) {
            if (!wasMember && clan.info && ClanSystem::CurrentView() != ClanView::Chat)
                ClanSystem::LoadView(ClanView::Chat);
        }));
}

void ClanScreenController::TransitionOut(UIManager::IInteractiveElement* next,
                                         const Callbacks& callbacks) {
    AbstractScreen::TransitionOut(next, callbacks);
    if (ClanSystem::PopupOpened())
        (*ClanSystem::CloseAdditionalPopup)();
    CloseClanScreen();
    for (const auto& [view, shown] : views) // each begins again when he comes back
        if (shown)
            shown->SetActive(false);
    if (next != this)
        ClanSystem::ClearCurrentView();
}

// Back to his bike or to his own page, if he came from there.
Ref<AbstractScreen> ClanScreenController::CustomPrevScreen() {
    if (HandleBackButton())
        return this;
    const Ref<AbstractScreen> from = screenManager ? screenManager->prevScreen : nullptr;
    const bool ledHere = from && (from->object->name == KWYScreenManager::CyclistDetailScreen ||
                                  from->object->name == KWYScreenManager::PlayerDetailsScreen);
    return ledHere ? from : AbstractScreen::CustomPrevScreen();
}

bool ClanScreenController::HandleBackButton() {
    const ClanView view = ClanSystem::CurrentView();
    if (ClanSystem::PopupOpened()) {
        (*ClanSystem::CloseAdditionalPopup)();
        return true;
    }
    if (view == ClanView::None)
        return false;
    if (!ClanSystem::IsViewFirstLevel(view)) {
        ClanSystem::CloseView(view);
        return true;
    }
    for (const auto& component : View(view).Components())
        if (auto* taker = dynamic_cast<ClanBackTaker*>(component.get()); taker && taker->TakeBack())
            return true;
    // From a tab the back key leaves the screen. From a view that was opened on a tab it leads back
    // to that tab, unless the player came to the view directly.
    const bool isMember = ClanMembership::IsMember();
    const bool isBehindChat = (view == ClanView::Event || view == ClanView::Market) &&
                              ClanSystem::PreviousView() != ClanView::None;
    const ClanView behind = isBehindChat                                    ? ClanView::Chat
                            : view == ClanView::AdvancedSearch && !isMember ? ClanView::List
                            : view == ClanView::List && isMember ? ClanView::AdvancedSearch
                                                                 : ClanView::None;
    if (behind == ClanView::None)
        return false;
    ClanSystem::LoadView(behind);
    return true;
}

ClanView ClanScreenController::ClanViewToFocusOnEnter() {
    if (!ClanMembership::IsMember())
        return ClanView::List;
    const ClanEventData* event = ClanEventHistoryData::Current().RunningEvent();
    const bool takesPart = event && !event->JoinedClanAfterEventStarted;
    return takesPart || WaitingBehind(ClanView::Event) > 0 ? ClanView::Event : ClanView::Chat;
}

Object& ClanScreenController::View(ClanView view) {
    Ref<Object>& made = views[view];
    if (!made)
        made = &Template::Named(ClanSystem::SceneOf(view))
                    .Make(ClanSystem::IsViewFirstLevel(view) ? *firstLevelRoom : *secondLevelRoom);
    return *made;
}

void ClanScreenController::SetClanScreen(ClanView view) {
    const bool isFirstLevel = ClanSystem::IsViewFirstLevel(view);
    for (const auto& [other, shown] : views)
        if (shown && other != view && ClanSystem::IsViewFirstLevel(other) == isFirstLevel)
            shown->SetActive(false);
    const auto show = [this, view] {
        if (views[view]) // it may have to show another clan now, or new points
            views[view]->SetActive(false);
        View(view).SetActive(true);
    };
    if (!isFirstLevel) {
        dimming->SetActive(true);
        return show();
    }
    const bool isMember = ClanMembership::IsMember();
    const bool isOpen = PlayerInventory::Instance().AreClubsAvailable();
    const bool needsClan = isOpen && !isMember && !IsForEverybody(view);
    OverlayLockedBecauseXPLevel->SetActive(!isOpen);
    OverlayLockedBecauseNotInClan->SetActive(needsClan);
    lightPanel->SetActive(IsLight(view) && isOpen);
    darkPanel->SetActive(!IsLight(view) || !isOpen);
    if (isOpen && !needsClan)
        show();
    ShowTabs(view, isMember);
}

void ClanScreenController::ShowTabs(ClanView view, bool isMember) {
    for (const Ref<ClanLoadSceneButton>& tab : tabs) {
        const bool isShown = tab->view == ClanView::Chat     ? isMember
                             : tab->view == ClanView::Create ? !isMember
                             : tab->view == ClanView::AdvancedSearch
                                 ? isMember && view != ClanView::List
                             : tab->view == ClanView::List ? !isMember || view == ClanView::List
                                                           : true;
        tab->object->SetActive(isShown);
        const bool isFinding = view == ClanView::AdvancedSearch && tab->view == ClanView::List;
        tab->SetChosen(tab->view == view || isFinding);
    }
}

void ClanScreenController::CloseClanScreen() {
    dimming->SetActive(false);
    for (const auto& [view, shown] : views)
        if (shown && !ClanSystem::IsViewFirstLevel(view))
            shown->SetActive(false);
}

} // namespace Kwy

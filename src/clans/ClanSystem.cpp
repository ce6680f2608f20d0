#include "clans/ClanSystem.h"

#include "base/Log.h"
#include "clans/ClanScreenController.h"
#include "data/DynamicData.h"

#include <utility>

namespace Kwy {

namespace {

struct Views {
    ClanView current = ClanView::None, previous = ClanView::None,
             previousFirstLevel = ClanView::None;
    ClanView firstLevel = ClanView::None, secondLevel = ClanView::None; // that are open
    bool isLoading = false, isClosing = false;
    std::string clanId, memberId;
};
const PerRun<Views> views;

} // namespace

bool ClanSystem::IsViewFirstLevel(ClanView view) {
    switch (view) {
    case ClanView::List:
    case ClanView::Chat:
    case ClanView::AdvancedSearch:
    case ClanView::Create:
    case ClanView::Progress:
    case ClanView::Market:
    case ClanView::Event:
        return true;
    default:
        return false;
    }
}

void ClanSystem::LoadView(ClanView view, bool additive) {
    if (view == ClanView::None) {
        Log::Warning("An unassigned clan's scene attempts to load!");
        return;
    }
    if (views->isLoading) {
        Log::Warning(
            "Loading clan's scene in progress, so trying to load another one was skipped!");
        return;
    }
    views->isLoading = true;
    const Ref<ClanScreenController> screen = *ClanScreenControllerInstance;
    if (IsViewFirstLevel(view) && views->secondLevel != ClanView::None) {
        views->current = views->previous;
        CloseView(views->secondLevel);
    }
    if (screen)
        screen->SetClanScreen(view);
    if (IsViewFirstLevel(view) && IsViewFirstLevel(views->current))
        views->previousFirstLevel = views->current;
    views->previous = views->previous != ClanView::None ? views->current : view;
    views->current = view;
    if (additive) {
        views->secondLevel = view;
    } else {
        views->firstLevel = view;
        views->secondLevel = ClanView::None;
    }
    views->isLoading = false;
}

void ClanSystem::LoadClanView(ClanView view, bool additive, const std::string& clanId) {
    views->clanId = clanId;
    LoadView(view, additive);
}

void ClanSystem::LoadMemberAndClanView(ClanView view, bool additive, const std::string& memberId,
                                       const std::string& clanId) {
    views->memberId = memberId;
    LoadClanView(view, additive, clanId);
}

void ClanSystem::CloseView(ClanView view) {
    if (view == ClanView::None) {
        Log::Warning("An unassigned clan's scene attempts to close!!");
        return;
    }
    if (views->isClosing) {
        Log::Warning("Unloading clan's scene in progress, so trying to unload another one was "
                     "skipped!!");
        return;
    }
    if (view == views->firstLevel) {
        Log::Warning("Trying to unload the clan's scene, but is not possible because is not "
                     "additive scene!!");
        return;
    }
    views->isClosing = true;
    if (const Ref<ClanScreenController> screen = *ClanScreenControllerInstance)
        screen->CloseClanScreen(views->secondLevel);
    if (view == views->secondLevel) {
        views->current = views->previous;
        views->secondLevel = ClanView::None;
    }
    views->isClosing = false;
}

void ClanSystem::CloseSecondLevelScene() {
    CloseView(views->secondLevel);
}

void ClanSystem::ClearCurrentView() {
    views->current = views->previous = views->previousFirstLevel = ClanView::None;
}

ClanView ClanSystem::CurrentView() {
    return views->current;
}
ClanView ClanSystem::PreviousView() {
    return views->previous;
}
ClanView ClanSystem::PrevFirstLevelScreen() {
    return views->previousFirstLevel;
}
const std::string& ClanSystem::CurrentClanID() {
    return views->clanId;
}
const std::string& ClanSystem::CurrentMemberID() {
    return views->memberId;
}

void ClanSystem::Reset() {
    *refreshClanCachedData = true;
    *clanOwner = false;
    myID->clear();
    myClansID->clear();
    views->clanId.clear();
    views->memberId.clear();
}

DYNAMIC_DATA(CLAN_SYSTEM) {
    ClanSystem::Reset();
}

} // namespace Kwy

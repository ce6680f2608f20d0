#include "clans/ClanSystem.h"

#include "base/Log.h"
#include "clans/ClanScreenController.h"
#include "clans/ClanWidgets.h"
#include "online/SceneRedirector.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Kwy {

namespace {

struct Views {
    ClanView shown = ClanView::None, before = ClanView::None; // views that fill the screen
    std::vector<ClanView> over; // views above it; the last one is on top
    std::string clanId, memberId;
};
const PerRun<Views> views;

// Loads views from a bundle of scenes, while this component is enabled.
class ClanSceneTransitionHelper : public Component {
protected:
    void OnEnable() override {
        *ClanSystem::OnLoadingNewView = Bind([](std::string scene, Callback<> loaded) {
            SceneRedirector::LoadSceneAdditively(scene, "clans-scenes", loaded);
        });
    }
    void OnDisable() override { *ClanSystem::OnLoadingNewView = {}; }
};
REGISTER_COMPONENT(ClanSceneTransitionHelper);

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

std::string ClanSystem::SceneOf(ClanView view) {
    for (const auto& [name, value] : EnumNames<ClanView>::ALL)
        if (value == view)
            return "Clan" + std::string(name);
    return "";
}

void ClanSystem::LoadView(ClanView view, bool additive) {
    if (view == ClanView::None) {
        Log::Warning("An unassigned clan's scene attempts to load!");
        return;
    }
    const Ref<ClanScreenController> screen = *ClanScreenControllerInstance;
    if (additive && !IsViewFirstLevel(view)) {
        views->over.erase(std::ranges::find(views->over, view),
                          views->over.end()); // returning to an open view closes those above it
        views->over.push_back(view);
    } else {
        if (screen)
            screen->CloseClanScreen();
        views->over.clear();
        if (view != views->shown)
            views->before = std::exchange(views->shown, view);
    }
    if (screen)
        screen->SetClanScreen(view);
    OnSceneOpen->Raise(SceneOf(view), additive);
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
    if (views->over.empty() || views->over.back() != view) {
        Log::Warning("Trying to unload a clan's scene that does not lie on top");
        return;
    }
    views->over.pop_back();
    OnSceneClose->Raise(SceneOf(view), true);
    if (const Ref<ClanScreenController> screen = *ClanScreenControllerInstance) {
        screen->CloseClanScreen();
        if (!views->over.empty())
            screen->SetClanScreen(views->over.back());
    }
}

void ClanSystem::ClearCurrentView() {
    views->shown = views->before = ClanView::None;
    views->over.clear();
}

ClanView ClanSystem::CurrentView() {
    return views->over.empty() ? views->shown : views->over.back();
}
ClanView ClanSystem::PreviousView() {
    return views->over.size() > 1    ? views->over[views->over.size() - 2]
           : views->over.size() == 1 ? views->shown
                                     : views->before;
}
const std::string& ClanSystem::CurrentClanID() {
    return views->clanId;
}
void ClanSystem::Reset() {
    *clanOwner = false;
    myID->clear();
    myClansID->clear();
    views->clanId.clear();
    views->memberId.clear();
}

} // namespace Kwy

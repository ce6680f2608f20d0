#pragma once

#include "base/PerRun.h"
#include "engine/Ref.h"

#include <string>

namespace Kwy {

class ClanScreenController;

enum class ClanView {
    None,
    List,
    Chat,
    AdvancedSearch,
    Detail,
    MemberProfile,
    Create,
    Progress,
    LogoSelection,
    LocationSelection,
    VsClanLeaderboard,
    Market,
    Event
};

// Who the player is among the clans, and which view of theirs he looks at. All ways between the
// views lead through here. Some views fill the clan screen; the others open over one of those and
// close back to it.
class ClanSystem {
public:
    // `additive` opens the view over the one that is there.
    static void LoadView(ClanView view, bool additive = false);
    static void LoadClanView(ClanView view, bool additive, const std::string& clanId);
    static void LoadMemberAndClanView(ClanView view, bool additive, const std::string& memberId,
                                      const std::string& clanId);
    static void CloseView(ClanView view);
    static void ClearCurrentView(); // the clan screen is left
    static bool IsViewFirstLevel(ClanView view);
    static std::string SceneOf(ClanView view); // "ClanDetail"

    static ClanView CurrentView();             // None while the clan screen is not in use
    static ClanView PreviousView();            // below it, or that was there before; or None
    static const std::string& CurrentClanID(); // that a view shows

    // With each load of the player's data: he counts as in no clan until it has been looked up.
    static void Reset();
    static bool IsInClan() { return !myClansID->empty(); }

    static inline const PerRun<std::string> myID, myClansID; // empty: not known, none
    static inline const PerRun<bool> clanOwner{false};

    // The back key first closes whatever question lies over a view.
    static inline const PerRun<Callback<>> CloseAdditionalPopup;
    static bool PopupOpened() { return bool(*CloseAdditionalPopup); }

    static inline const PerRun<Ref<ClanScreenController>> ClanScreenControllerInstance;

    // A view has opened or closed: its scene, and whether it lies over another.
    static inline const PerRun<Event<std::string, bool>> OnSceneOpen, OnSceneClose;
    // Loads a scene of a view where somebody has one; the callback comes when it is there.
    static inline const PerRun<Callback<void(std::string, Callback<>)>> OnLoadingNewView;
};

} // namespace Kwy

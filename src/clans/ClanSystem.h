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

// Knows the player's clan and the open view. All code that opens a view calls this class. Some
// views fill the clan screen; the others open above one of those, and closing them leads back to
// it.
class ClanSystem {
public:
    // `additive` opens the view above the present one, unless it fills the screen.
    static void LoadView(ClanView view, bool additive = false);
    static void LoadClanView(ClanView view, bool additive, const std::string& clanId);
    static void LoadMemberAndClanView(ClanView view, bool additive, const std::string& memberId,
                                      const std::string& clanId);
    static void CloseView(ClanView view);
    static void ClearCurrentView(); // called when the clan screen is left
    static bool IsViewFirstLevel(ClanView view);
    static std::string SceneOf(ClanView view); // "ClanDetail"

    static ClanView CurrentView();  // None only while the clan screen is closed
    static ClanView PreviousView(); // the view below, or the one before; None if there is none
    static const std::string& CurrentClanID(); // the clan that the view shows

    // With each load of the player's data: he counts as in no clan until it has been looked up.
    static void Reset();
    static bool IsInClan() { return !myClansID->empty(); }

    static inline const PerRun<std::string> myID, myClansID; // empty: not known, or no clan
    static inline const PerRun<bool> clanOwner{false};

    // Closes a question that is open above a view. The back key calls it first.
    static inline const PerRun<Callback<>> CloseAdditionalPopup;
    static bool PopupOpened() { return bool(*CloseAdditionalPopup); }

    static inline const PerRun<Ref<ClanScreenController>> ClanScreenControllerInstance;

    // Raised when a view has opened, and when CloseView() has closed one: its scene, and whether it
    // is above another view.
    static inline const PerRun<Event<std::string, bool>> OnSceneOpen, OnSceneClose;
    // Loads the scene of a view, if something is subscribed; the callback runs when it is loaded.
    static inline const PerRun<Callback<void(std::string, Callback<>)>> OnLoadingNewView;
};

} // namespace Kwy

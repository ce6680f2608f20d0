#include "multiplayer/MultiplayerMode.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "online/SceneRedirector.h"
#include "player/DailyTasks.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "runtime/SoundManager.h"
#include "shop/ui/NotEnoughStaminaModalController.h"

#include <algorithm>

namespace Kwy {

static std::vector<const MultiplayerMode*>& Modes() {
    static std::vector<const MultiplayerMode*> modes;
    return modes;
}

bool AddMultiplayerMode(const MultiplayerMode& mode) {
    Modes().push_back(&mode);
    return true;
}

const std::vector<const MultiplayerMode*>& MultiplayerModes() {
    return Modes();
}

const MultiplayerMode* FindMultiplayerMode(std::string_view section) {
    return FindWhere(Modes(), [&](const auto* mode) { return mode->section == section; });
}

bool MultiplayerMode::HasRace(const MultiplayerStateData& state) const {
    if (isThere)
        return isThere(state);
    const auto record = state.FindRecord(section);
    return record && record->EventDates();
}

bool Ride(std::string_view section) {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    if (!mode || !mode->HasRace(state))
        return false;
    SoundManager::Instance().PlaySound("MENU_SELECT");
    if (PlayerState().TourTickets() < mode->launch(state).staminaCost) {
        NotEnoughStaminaModalController::Show();
        return false;
    }
    if (!state.Launch(section))
        return false;
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
    return true;
}

void TakeBackLaunch(const Value& counted) {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = FindMultiplayerMode(counted["Mode"].TextOr(""));
    if (!mode || !mode->count)
        return;
    // The event may have ended since. A new one has not counted this race, so nothing is taken
    // back.
    const auto record = state.FindRecord(mode->section);
    if ((record ? record->EventId() : "") != counted["Event"].TextOr(""))
        return;
    Value note = counted["Note"];
    mode->count(state, -1, note);
    if (mode->played)
        DailyTasks::Count(*mode->played, -1);
    state.SaveToProfile();
}

} // namespace Kwy

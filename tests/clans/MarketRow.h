#pragma once

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "team/TeamGame.h"

#include <string>

namespace Kwy {

// The button that answers this member's request in the market; null if it can't be pressed. Found
// by his name, since computer players may ask for the same part.
inline const Object* ButtonToGive(TeamGame& game, const std::string& asker) {
    for (const Text* name : game.TheApp().FindAll<Text>())
        if (name->object->name == "membersName" && name->text == asker) {
            const Object* button = name->object->Parent()->ById("donateButton");
            return button && button->IsActive() ? button : nullptr;
        }
    return nullptr;
}

inline void GiveTo(TeamGame& game, const std::string& asker) {
    if (const Object* button = ButtonToGive(game, asker)) {
        const auto corners = button->Corners();
        game.TapAt((corners[0] + corners[2]) / 2);
    }
}

inline std::string NameOf(TeamGame& game) {
    const RunScope scope = game.Scope();
    return PlayerProfile::Instance().UniqueTeamName();
}

} // namespace Kwy

#pragma once

#include "career/SeasonPlayer.h"
#include "ui/AbstractModalController.h"

#include <string_view>

namespace Kwy {

// How the player of `./bench season` answers a popup, and what he books of its rewards.
// Each feature has the answers to its popups in a SeasonAnswers.cpp among its tests:
//
//     SEASON_ANSWER(LevelUpModalController) {
//         player.BookCoins(NumberOn(popup, "softRewardLabel"));
//         player.Tap(popup, "claimButtonReference");
//     }
//
// The popup has been open for a second by then. He goes on when it has closed.
struct SeasonAnswer {
    bool (*isFor)(const AbstractModalController& popup);
    void (*give)(SeasonPlayer& player, AbstractModalController& popup);
};
bool AddSeasonAnswer(SeasonAnswer answer);
const SeasonAnswer* AnswerTo(const AbstractModalController& popup); // none: he leaves it open

int NumberOn(const Component& popup, std::string_view label); // 0 where the label is hidden

#define SEASON_ANSWER(Popup)                                                                       \
    static void Answer##Popup(SeasonPlayer& player, Popup& popup);                                 \
    static const bool answers##Popup =                                                             \
        AddSeasonAnswer({[](const AbstractModalController& popup) {                                \
                             return dynamic_cast<const Popup*>(&popup) != nullptr;                 \
                         },                                                                        \
                         [](SeasonPlayer& player, AbstractModalController& popup) {                \
                             Answer##Popup(player, dynamic_cast<Popup&>(popup));                   \
                         }});                                                                      \
    static void Answer##Popup([[maybe_unused]] SeasonPlayer& player, Popup& popup)

} // namespace Kwy

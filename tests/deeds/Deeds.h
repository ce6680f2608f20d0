#pragma once

#include "deeds/DeedGame.h"

#include <vector>

namespace Kwy {

// Everything that pays a player or costs him something, as rows in the file of its feature. A new
// feature adds its own:
//
//     const DeedRows BOOSTERS{
//         {"boosters", GiveMoney, [](DeedGame& game) {
//              ScreenManager::Instance()->BuyBoosterPopup()->Setup(...);
//              game.TapInTurn({"packButton", "confirmButton"});
//          }},
//     };
//
// `./bench deeds boosters` then plays it, and at each moment of it something goes wrong: see
// Sweep.h. The deed is done as its screen does it, from wherever the player is, and ends with the
// tap that counts; what opens after it he takes by himself. It may be done again, also on another
// phone and after a failure. What it changes must show in DeedGame::Owned().
enum class Comes { OFTEN, ONCE, CHEAPER_LATER }; // the last: ending something early
struct DeedRow {
    const char* name;
    void (*prepare)(DeedGame& game); // once, so that he can do it
    void (*act)(DeedGame& game);
    Comes comes = Comes::OFTEN;
};

class DeedRows {
public:
    DeedRows(std::initializer_list<DeedRow> rows);
};
const std::vector<DeedRow>& AllDeedRows();

// Preparations that many share.
inline void BringNothing(DeedGame&) {}
void GiveMoney(DeedGame& game);      // of the game: coins and cash
void GainExperience(DeedGame& game); // that races against others ask for
// Something has begun, and so many hours have passed.
template <void (*PREPARE)(DeedGame&), void (*BEGIN)(DeedGame&), int HOURS = 0>
void After(DeedGame& game) {
    PREPARE(game);
    BEGIN(game);
    game.Settle();
    game.Wait(HOURS * 3600);
}

// Takes what a race has brought, once it shows.
void TakeRacesPay(DeedGame& game, bool withVideo = false);

} // namespace Kwy

#pragma once

#include "data/RewardTables.h"
#include "engine/Ref.h"

#include <optional>
#include <string>

namespace Kwy {
class WheelOfFortune;
}

// The wheel of fortune: one free spin a day, and as many golden ones as the player has tokens for.
// What he has won is in his profile before a token is taken, until it has been paid.
namespace Kwy::Wheel {

// Which wheel applies now: the free one to the first spin of a day of the server's clock, and to
// every blue token. None when the tables lack it.
const WoFConfiguration* Current();
WheelOfFortune& Engine(); // that draws and turns
bool IsFree(const WoFConfiguration& wheel);
bool CanSpin(const WoFConfiguration* wheel);
int SpinTokens();
int BlueSpinTokens();

// Coins follow the player's career until they are won: the table says how many stages' worth.
int QuantityOf(const WoFReward& reward);

struct Prize {
    WoFRewardKwy reward;
    WoFConfiguration wheel; // that it was won on
    std::string payment;    // its name, so that it is paid once
};
std::optional<Prize> PendingPrize(); // won and not claimed yet

// Draws and saves a prize, then takes the token. Answers false when nothing was won and nothing
// taken. It goes on whatever becomes of the screen.
void Spin(Callback<void(bool)> done);
// Answers false while it has to wait: the prize stays.
void Claim(const Prize& prize, Callback<void(bool)> done);

} // namespace Kwy::Wheel

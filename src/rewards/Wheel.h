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

// The wheel that the player can spin now: the free one for the first spin of a day, by the server's
// clock, and for each blue token. None if the tables lack it.
const WoFConfiguration* Current();
WheelOfFortune& Engine(); // draws the prize and turns the wheel
bool IsFree(const WoFConfiguration& wheel);
bool CanSpin(const WoFConfiguration* wheel);
int SpinTokens();
int BlueSpinTokens();

// The table gives coins in stages of the career. The amount follows the career until the prize is
// won.
int QuantityOf(const WoFReward& reward);

struct Prize {
    WoFRewardKwy reward;
    WoFConfiguration wheel; // on which it was won
    std::string payment;    // the name of its order, so that it is paid once
};
std::optional<Prize> PendingPrize(); // won and not claimed yet

// Draws and saves a prize, then takes the token. Answers false if nothing was won and nothing
// taken. It goes on even if the screen is closed.
void Spin(Callback<void(bool)> done);
// Answers false if the payment has to wait: the prize then stays.
void Claim(const Prize& prize, Callback<void(bool)> done);

} // namespace Kwy::Wheel

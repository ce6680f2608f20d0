#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Value.h"
#include "engine/Task.h"

#include <string>
#include <string_view>

// The game itself says what a player has earned, so only the game can see to it that he gets it,
// and once. Whatever is owed is in his record until the backend has granted it: after a lost
// answer, a killed game or weeks without a network the order is sent again, under the same name.
namespace Kwy::Player {

struct OwedReward {
    std::string name; // the order's request id: one name is paid once, for ever
    ItemsCollection items = {}, price = {}; // what one order brings, drawn already, and takes
    std::string source = {};                // names the WHEN_PAID that follows, if one does
    Value note = {};                        // what that needs to know
};

enum class Payment {
    ARRIVED,
    CAME_BEFORE, // show no drawn things: another phone may have drawn others
    REFUSED,     // the backend will never grant it
    WAITS        // no answer: it is tried again by itself
};

// What comes only once is named after itself, so that every phone forms the same name. Without a
// name it joins the order that still waits with the same source, note and price, or gets a new one;
// so another tap joins the try under way, or repeats it. `done` hears once how this try ended, the
// inventory being read again; WHEN_PAID comes after it.
void Owe(OwedReward reward, Callback<void(Payment)> done = {});

// Owe() for tasks: ends once all that follows the payment is there. Throws a FailedAnswer where
// that was refused, or still waits and comes by itself.
Task Settle(OwedReward reward);

// Whether an order still waits: it has been paid for already, or will be.
bool IsOwed(std::string_view name);

// Whatever waits, to be paid or to be seen. It is tried again by itself, and the menu asks for it
// each time it opens or the network is back.
void PayOwed();

// What must follow a payment and is no item, such as the record of a bike:
//
//     WHEN_PAID("Pack") {
//         co_await MakeBikes(reward.items);
//     }
//
// The entry goes with the last frame of this task. A game that dies before runs it again, and so
// does the next PayOwed() after a FailedAnswer; so it sets things, and adds only in that frame.
using WhenPaid = Task (*)(OwedReward reward);
bool AddWhenPaid(std::string_view source, WhenPaid task);

#define WHEN_PAID(source) WHEN_PAID_AT(source, __COUNTER__)
#define WHEN_PAID_AT(source, number) WHEN_PAID_IN(source, number)
#define WHEN_PAID_IN(source, number)                                                               \
    static ::Kwy::Task WhenPaid##number(::Kwy::Player::OwedReward reward);                         \
    static const bool whenPaid##number = ::Kwy::Player::AddWhenPaid(source, WhenPaid##number);     \
    static ::Kwy::Task WhenPaid##number([[maybe_unused]] ::Kwy::Player::OwedReward reward)

} // namespace Kwy::Player

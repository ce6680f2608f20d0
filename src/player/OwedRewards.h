#pragma once

#include "backend/model/ItemsCollection.h"
#include "base/Value.h"
#include "engine/Task.h"

#include <string>
#include <string_view>

// The game decides what a player has earned, so it must also make sure that he gets it exactly
// once. An order stays in the player's record until the backend has granted it: after a lost
// answer, a killed game or weeks without a network it is sent again, under the same name. An order
// with a price also ends if the backend refuses it.
namespace Kwy::Player {

struct OwedReward {
    std::string name; // the order's request id: one name is paid once, for ever
    ItemsCollection items = {}, price = {}; // what one order brings, drawn already, and takes
    std::string source = {};                // names the WHEN_PAID that follows, if there is one
    Value note = {};                        // what that needs to know
};

enum class Payment {
    ARRIVED,
    CAME_BEFORE, // show no drawn things: another phone may have drawn others
    REFUSED,     // nothing was taken; an order without a price is sent again by the next start
    WAITS        // no answer: it is tried again by itself
};

// What comes only once is named after itself, so that every phone forms the same name. Without a
// name it joins the order that still waits with the same source, note and price, or gets a new one;
// so another tap joins the try under way, or repeats it. `done` is called once with the result of
// this attempt, after the inventory was read again. WHEN_PAID may not have run by then.
void Owe(OwedReward reward, Callback<void(Payment)> done = {});

// Owe() for tasks: ends once the reward is paid and its WHEN_PAID has run. Throws a FailedAnswer if
// the backend refuses it, or if it has to wait and comes by itself later.
Task Settle(OwedReward reward);

// Whether an order still waits: it may have been paid for already.
bool IsOwed(std::string_view name);

// Pays all that waits. That happens by itself too, and the menu calls this each time it opens or
// the network is back.
void PayOwed();

// What must follow a payment and is no item, such as a jersey:
//
//     WHEN_PAID("Jersey") {
//         AddToOwned(reward.note.ToInt());
//         co_return;
//     }
//
// `payment` says whether the reward has ARRIVED or CAME_BEFORE. The order is removed in the frame
// in which this task ends. If the game is killed before that, or the task throws a FailedAnswer,
// the task runs again later. So it may set values at any time, but add to them only in its last
// frame.
using WhenPaid = Task (*)(OwedReward reward, Payment payment);
bool AddWhenPaid(std::string_view source, WhenPaid task);

#define WHEN_PAID(source) WHEN_PAID_AT(source, __COUNTER__)
#define WHEN_PAID_AT(source, number) WHEN_PAID_IN(source, number)
#define WHEN_PAID_IN(source, number)                                                               \
    static ::Kwy::Task WhenPaid##number(::Kwy::Player::OwedReward, ::Kwy::Player::Payment);        \
    static const bool whenPaid##number = ::Kwy::Player::AddWhenPaid(source, WhenPaid##number);     \
    static ::Kwy::Task WhenPaid##number([[maybe_unused]] ::Kwy::Player::OwedReward reward,         \
                                        [[maybe_unused]] ::Kwy::Player::Payment payment)

} // namespace Kwy::Player

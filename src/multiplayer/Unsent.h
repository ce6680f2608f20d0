#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "engine/Ref.h"

#include <optional>
#include <string>

// What a race against others has brought and the backend has not heard yet. It is in the player's
// record of such races until it has arrived, so that neither a tunnel nor a killed game costs him a
// point. Everything may be sent twice.
namespace Kwy::Unsent {

// Points on a board, by its dated name. `known` is his total before them, or none when it could not
// be read: then they are added to whatever the board holds. Nothing is sent once the event is over.
void AddPoints(const std::string& board, std::optional<int> known, int points, DateTime end);
std::optional<int> TotalOn(const std::string& board); // that waits, if it is known

// The state of a duel, for somebody's inbox. A later state takes the place of an earlier one.
void AddMatch(const std::string& destination, const std::string& match, const std::string& state);
bool IsAnyMatchWaiting();

// Sends all that waits, one after the other, and calls when nothing is left or something has
// failed. Then it tries again by itself, with growing pauses; also at each start and each look at
// leagues.
void Send(Callback<> done = {});
bool IsWaiting();
Event<>& AllSent(); // so the places on boards may have changed

Value Merge(const Value& own, const Value& other); // of two copies of the record

} // namespace Kwy::Unsent

#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "engine/Ref.h"

#include <optional>
#include <string>

// Results of races against others that the backend has not confirmed yet. The player's record keeps
// them until they have arrived, so that neither a tunnel nor a killed game costs him a point.
// Everything may be sent twice.
namespace Kwy::Unsent {

// Adds points in a ranking, whose name has the event's dates. `known` is the player's total before
// them. If it is none, the points are added to the backend's total. Nothing is sent after the end
// of the event.
void AddPoints(const std::string& board, std::optional<int> known, int points, DateTime end);
std::optional<int> TotalOn(const std::string& board); // the total that waits to be sent, if known

// A duel's state for a player's inbox. A later state replaces an earlier one.
void AddMatch(const std::string& destination, const std::string& match, const std::string& state);
bool IsAnyMatchWaiting();

// Sends everything, one after the other, and calls back when nothing is left or something has
// failed. After a failure it tries again by itself, with growing pauses. Each start and each look
// at the leagues sends, too.
void Send(Callback<> done = {});
bool IsWaiting();
Event<>& AllSent(); // places in rankings may have changed then

Value Merge(const Value& own, const Value& other); // combines two copies of the record

} // namespace Kwy::Unsent

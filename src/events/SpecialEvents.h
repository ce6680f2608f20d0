#pragma once

#include "data/CareerTables.h"
#include "data/InventoryItem.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"
#include "player/OwedRewards.h"

#include <string>
#include <string_view>

// What hunts, workshops, cups and rider events have in common: they use a stage of the career, and
// their rewards wait until the player claims them.
namespace Kwy {
class Image;
class Object;
struct PackEventStaticData;
} // namespace Kwy

namespace Kwy::SpecialEvents {

EtapePtr FindStage(std::int64_t etapeId); // with its gates; none if unknown, which is also logged

std::string EventNameShortLocalized(const PackEventStaticData& event); // the short name

// The logo that an event's row names. Without one it hides, and a sign may be there instead.
void ShowLogo(const Ref<Image>& logo, const std::string& name, const std::string& bundle,
              const Ref<Object>& iconInsteadOfLogo = nullptr);

// For the windows of contests, hunts and workshops: the event to show now, whose record begins if
// need be.
std::string ShownEvent(std::string_view section);

// For START buttons: begins the race. If the event has ended while its page was open, the player
// gets to the running events instead.
void Ride(std::string_view section);

// Removes the record, in the frame that owes its reward. False: it is gone already, and this is
// another try for the same reward.
bool GiveUpRecord(std::string_view section, const EventRecord& record);

// Answers false if the reward waits for the backend: another call joins the same payment. The popup
// for the reward belongs to its WHEN_PAID, so it opens even if the reward arrives in a later run.
void Owe(Player::OwedReward reward, Callback<void(bool)> callback);

// Reports the score and the tier of an event that is over.
void ReportScore(const std::string& event, int score, int tier);

} // namespace Kwy::SpecialEvents

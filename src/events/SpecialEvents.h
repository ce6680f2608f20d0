#pragma once

#include "data/CareerTables.h"
#include "data/InventoryItem.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"
#include "player/OwedRewards.h"

#include <string>
#include <string_view>

// What hunts, workshops, cups and rider events have in common: a stage of the career, and rewards
// that wait for their winner.
namespace Kwy {
class Image;
class Object;
struct PackEventStaticData;
} // namespace Kwy

namespace Kwy::SpecialEvents {

EtapePtr FindStage(std::int64_t etapeId); // with its gates; none, and an error, if it is unknown

std::string EventNameShortLocalized(const PackEventStaticData& event); // where room is short

// The logo that an event's row names. Without one it hides, and a sign may be there instead.
void ShowLogo(const Ref<Image>& logo, const std::string& name, const std::string& bundle,
              const Ref<Object>& iconInsteadOfLogo = nullptr);

// For the windows of events that collect points: the event to show now, whose record begins if need
// be; and whether one is over and has won something.
std::string ShownEvent(std::string_view section);
bool IsClaimable(std::string_view section);

// For START buttons: begins the race, or opens the popup that sells stamina.
void Ride(std::string_view section);

// Removes the record, in the frame that owes its reward. False: it is gone already, and this is
// another try for the same reward.
bool GiveUpRecord(std::string_view section, const EventRecord& record);

// Answers false while the reward waits for the backend: asking again joins the same payment. What
// the player sees of it follows the payment, so he sees it too when it arrives in a later run.
void Owe(Player::OwedReward reward, Callback<void(bool)> callback);
// False: another phone has claimed it too and may have drawn other things.
bool IsWhatArrived(const Player::OwedReward& reward);

// The first three figures of an event that is over.
void ReportScore(const std::string& event, int score, int tier);

} // namespace Kwy::SpecialEvents

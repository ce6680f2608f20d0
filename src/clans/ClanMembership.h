#pragma once

#include "base/Dates.h"
#include "clans/ClanTypes.h"
#include "clans/OrbituneCoroutineHandler.h"

#include <string>

// What being in a clan means for the player's own records: they begin again with each clan.
namespace Kwy::ClanMembership {

// The player's clan, with what its members keep in their profiles.
struct Clan {
    ClanInfoPtr info; // none: the player is in no clan, or it was not read yet
    MemberProfiles members;
    // When the backend was asked, by the server's clock: what members did later is missing. If the
    // time is unknown, this is long ago, so that nothing is settled by it.
    DateTime asked;
};

// Reads it again, and puts goals and events together from what the members have. Without an answer
// `isAnswered` is false, and the clan is the one that was last seen. A player who was removed while
// he was away is told here.
void LookUp(Callback<void(const Clan& clan, bool isAnswered)> received = {});
const Clan& LastSeen();
// Whether a view that opens now can do without another look: the last one was a moment ago, and no
// goal or event has ended since.
bool WasSeenLately();
bool IsMember(); // as far as the phone knows; false if clans are switched off

void Joined(const std::string& clanId, bool asFounder);
void Left();

// Sends the player's fans to the ranking of his clan's members.
void SubmitFans();

} // namespace Kwy::ClanMembership

#pragma once

#include "base/Dates.h"
#include "clans/ClanTypes.h"
#include "clans/OrbituneCoroutineHandler.h"

#include <string>

// What being in a clan means for the player's own records: they begin anew with each clan.
namespace Kwy::ClanMembership {

// The player's clan, with what its members keep in their profiles.
struct Clan {
    ClanInfoPtr info; // none: he is in no clan
    MemberProfiles members;
    // By the server's clock; what members did later is not in it. Long ago while nobody knows the
    // time, so that nothing is settled by it.
    DateTime asked;
};

// Reads it anew, and puts goals and events together from what the members have. Without an answer
// `isAnswered` is false, and the clan is the one that was last seen. Whoever was removed while he
// was away hears of it here.
void LookUp(Callback<void(const Clan& clan, bool isAnswered)> received = {});
const Clan& LastSeen();
// Views that open one after the other need no look each, unless a goal or an event has ended since.
bool WasSeenLately();
bool IsMember(); // as far as anybody knows; never while there are no clans

void Joined(const std::string& clanId, bool asFounder);
void Left();

// The member's fans on his clan's own board.
void SubmitFans();

} // namespace Kwy::ClanMembership

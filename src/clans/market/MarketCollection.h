#pragma once // open to all folders

#include "clans/OrbituneCoroutineHandler.h"
#include "clans/market/MarketRecords.h"

#include <cstdint>
#include <string>
#include <vector>

// Collects what the player's requests for bike parts have brought.
namespace Kwy {

ClanMembersBikePartRequests OwnRequests();
ClanMembersBikePartDonations OwnDonations();
void SaveOwnRequests(ClanMembersBikePartRequests requests);
void SaveOwnDonations(ClanMembersBikePartDonations donations);

// The properties in which members save the parts that they have given.
const OrbituneCoroutineHandler::Names& DonationProperties();
// All parts that members have given, with the names of the givers. The player's own come from his
// profile on this phone.
std::vector<BikePartDonation> AllDonations(const MemberProfiles& members);
int CountDonations(const std::vector<BikePartDonation>& donations, const BikePartRequest& request);

struct CollectedParts {
    ItemsCollection parts;
    std::vector<std::string> givers; // each name once
    std::uint32_t coins = 0;         // for parts that he did not get
};
// Collects the requests that had ended at `asked`, when the clan's `donations` were read: those
// that ended later may have got more. Each is paid once, even if the game dies.
CollectedParts CollectEndedRequests(const std::vector<BikePartDonation>& donations, DateTime asked);
// Takes over what the player has asked for and given on another phone: his profile is among them.
void TakeOverOwnMarket(const MemberProfiles& members);
std::string ClanOfOpenRequest(); // with parts that he has not collected; empty if there is none
// For a player who has left his clan: all his requests end now, and what they have brought is
// collected. Gives the coins that come back.
std::uint32_t CollectAtLeaving(const MemberProfiles& members);
void ClearMarketRecords();

} // namespace Kwy

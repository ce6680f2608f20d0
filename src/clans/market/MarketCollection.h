#pragma once // open to all folders

#include "clans/OrbituneCoroutineHandler.h"
#include "clans/market/MarketRecords.h"

#include <cstdint>
#include <string>
#include <vector>

// What became of the parts that the player has asked his clan for.
namespace Kwy {

ClanMembersBikePartRequests OwnRequests();
ClanMembersBikePartDonations OwnDonations();
void SaveOwnRequests(ClanMembersBikePartRequests requests);
void SaveOwnDonations(ClanMembersBikePartDonations donations);

// The properties in which members keep what they have given.
const OrbituneCoroutineHandler::Names& DonationProperties();
// All that members have given, each with the name of its giver; the player's own from his profile.
std::vector<BikePartDonation> AllDonations(const MemberProfiles& members);
int CountDonations(const std::vector<BikePartDonation>& donations, const BikePartRequest& request);

struct CollectedParts {
    ItemsCollection parts;
    std::vector<std::string> givers; // each once
    std::uint32_t coins = 0;         // for parts that nobody gave
};
// Takes what requests have brought that had ended when the clan was asked for its `donations`:
// later ones may have got more. Each is paid once, whatever becomes of the game.
CollectedParts CollectEndedRequests(const std::vector<BikePartDonation>& donations, DateTime asked);
// What he has asked for and given on another phone stands in his profile among the members'.
void TakeOverOwnMarket(const MemberProfiles& members);
std::string ClanOfOpenRequest(); // that still owes him parts; empty: none does
// The same for whoever is no longer in the clan, as if all his requests had ended now. Gives the
// coins that come back.
std::uint32_t CollectAtLeaving(const MemberProfiles& members);
void ClearMarketRecords();

} // namespace Kwy

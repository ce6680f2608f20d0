#pragma once

#include "base/Dates.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

struct BikePartMarketData;
class Value;

// A member's request for bike parts. Times are by the server's clock.
struct BikePartRequest {
    DateTime timeRequested;
    std::string askerID, askerName, bikePartName;
    int ammountOfElementsRequested = 0, costInSoftCurrency = 0;
    bool ended = false, collected = false;
    std::string clanID = {}; // in which he asked; after he has left, his givers are found there

    static BikePartRequest Make(std::string askerID, std::string askerName, std::string clanID,
                                const BikePartMarketData& part, DateTime now);
    // Coins for one part: for its giver, or back to the asker if nobody gives it.
    int CostOfOne() const;
    DateTime EndTime() const; // parts that are given later don't count
    Value ToJson() const;
};

// The requests of one member, the newest first.
struct ClanMembersBikePartRequests {
    std::vector<BikePartRequest> requests;

    static ClanMembersBikePartRequests Load(const Value& property); // a text or an object
    std::string SaveToJSON() const;
    bool TakeOver(const ClanMembersBikePartRequests& others); // false: there was nothing new
    // Removes those that the lists no longer show, and marks the ended ones. The player's own
    // record keeps those that he has paid for and never collected, however long he was away.
    void FilterOutOld(bool inOwnRecord = false);
};

// One part that a member has given.
struct BikePartDonation {
    DateTime timeDonated;
    std::string receiverID, bikePart_orbituneLabel;
    std::string giverPlayerTeamName = {}; // not saved

    bool Serves(const BikePartRequest& request) const;
    bool operator==(const BikePartDonation& other) const {
        return timeDonated == other.timeDonated && receiverID == other.receiverID &&
               bikePart_orbituneLabel == other.bikePart_orbituneLabel;
    }
};

// All that one member has given, the oldest first. It is in five properties, since a single one
// would be too long for a request, and in a sixth of older games.
struct ClanMembersBikePartDonations {
    static constexpr int PROPERTIES = 5, MOST = 200;
    std::vector<BikePartDonation> donations;

    void Add(const Value& property);                       // a text or an object; duplicates stay
    std::optional<std::string> SaveToJSON(int part) const; // 1 to 5; none for an empty one
    bool TakeOver(const ClanMembersBikePartDonations& others); // false: there was nothing new
    void RemoveDuplicates();
    void FilterOutOld();
};

} // namespace Kwy

#pragma once

#include "backend/model/Clan.h"
#include "backend/model/Message.h"
#include "backend/model/Profile.h"
#include "clans/ClanTypes.h"
#include "runtime/Singleton.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {
class Criteria;
}

namespace Kwy {

namespace Entities = Larkvane::Orbitune::Entities;

// The profiles of a clan's members, with the properties that were asked for.
using MemberProfiles = std::vector<Entities::Profile>;

// An image file with its properties on the backend.
struct OrbituneImageResource {
    std::string Label;
    Value Properties;
    std::string Content;
};

// Nearly all requests that the clans send to the backend. Each callback runs once. A failed request
// is logged here; if the player should know of it, the caller tells him.
class OrbituneCoroutineHandler : public Singleton<OrbituneCoroutineHandler> {
public:
    using Names = std::vector<std::string>;
    using Done = Callback<void(bool success)>;

    // Reading. `fields` are the properties that the members' profiles should have.
    Task GetClanInfo(std::string clanId, Names fields,
                     Callback<void(ClanInfoPtr, MemberProfiles, bool)> callback);
    Task GetClanMembers(std::string clanId, Names fields,
                        Callback<void(ClanMembers, MemberProfiles, bool)> callback);
    // If the player has no clan, the id is empty.
    Task GetPlayerClanID(std::string profileId, Callback<void(std::string clanId, bool)> callback);
    Task GetSomeClansFromOrbitune(std::shared_ptr<Larkvane::Orbitune::Criteria> criteria,
                                  Callback<void(std::vector<Entities::Clan>, bool)> callback);
    Task
    GetSomeClansScoresFromOrbitune(int first,
                                   Callback<void(std::vector<Entities::ClanScore>, bool)> callback);
    Task GetImageResourcesFromOrbitune(
        Callback<void(std::vector<OrbituneImageResource>, bool)> callback);

    // Membership
    Task CreateClan(std::string profileId, ClanBasicInfo clan,
                    Callback<void(std::string clanId, std::string error)> callback);
    Task SetPlayerClanID(std::string profileId, std::string clanId, Done callback); // he joins
    Task PlayerLeavesClan(std::string profileId, std::string clanId, Done callback);
    Task KickClanMember(std::string clanId, std::string profileId, Done callback);
    Task ChangeClanOwnership(std::string clanId, std::string ownerId, std::string newOwnerId,
                             Done callback);

    // The player's own data on the backend; after a failure -1, or an empty id.
    Task GetPlayerTrophyCount(std::string profileId, Callback<void(int fans, bool)> callback);
    Task GetPlayerCurrency(std::string profileId, Callback<void(int coins, bool)> callback);
    Task GetPlayerProfile(Callback<void(std::string profileId, bool)> callback);
    // Always takes the price of a clan; `amount` changes nothing.
    Task RemovePlayerClanCostCurrency(std::string profileId, int amount, Done callback);

    // Chat. The newest message comes first
    Task GetClanChatHistory(std::string clanId, int first,
                            Callback<void(std::vector<Entities::Message>, bool)> callback);
    Task SetClanMessage(std::string clanId, std::string senderId, std::string senderName,
                        std::string text, bool forIAPMade, Done callback);

    // Sends the member's fans to the ranking of his clan's members.
    Task SubmitClanScore(std::string clanId, std::string profileId, int fans);

private:
    std::string idempotencyUniqueID;
};

} // namespace Kwy

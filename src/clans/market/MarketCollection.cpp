#include "clans/market/MarketCollection.h"

#include "clans/MemberCopies.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <algorithm>

namespace Kwy {

namespace {

ClanMembersBikePartDonations ReadDonations(const Value& properties) {
    ClanMembersBikePartDonations read;
    for (const std::string& name : DonationProperties())
        read.Add(properties[name]);
    read.RemoveDuplicates();
    return read;
}

CollectedParts Collect(const std::vector<BikePartDonation>& donations, bool alsoRunning) {
    ClanMembersBikePartRequests own = OwnRequests();
    CollectedParts all;
    bool isChanged = false;
    for (BikePartRequest& request : own.requests) {
        if (request.collected || request.bikePartName.empty() ||
            (!alsoRunning && request.EndTime() > ServerTime::Now()))
            continue;
        const int given =
            std::min(CountDonations(donations, request), request.ammountOfElementsRequested);
        const auto coins = std::uint32_t(std::int64_t(request.CostOfOne()) *
                                         (request.ammountOfElementsRequested - given));
        ItemsCollection items;
        if (given > 0) {
            items[request.bikePartName] = std::uint32_t(given);
            all.parts[request.bikePartName] += std::uint32_t(given);
        }
        if (coins > 0)
            items[Globals::SOFT_KEY] = coins;
        all.coins += coins;
        for (const BikePartDonation& donation : donations)
            if (donation.Serves(request) &&
                std::find(all.givers.begin(), all.givers.end(), donation.giverPlayerTeamName) ==
                    all.givers.end())
                all.givers.push_back(donation.giverPlayerTeamName);
        request.collected = isChanged = true;
        if (!items.Empty())
            Player::Owe({"ClanMarket_" + std::to_string(request.timeRequested.ticks), items},
                        PlayerInventory::Instance().Bind(
                            [](Player::Payment) { Neighbours::RefreshTopBar(); }));
    }
    if (isChanged)
        SaveOwnRequests(std::move(own));
    return all;
}

} // namespace

const OrbituneCoroutineHandler::Names& DonationProperties() {
    static const OrbituneCoroutineHandler::Names names = [] {
        OrbituneCoroutineHandler::Names all = {Globals::CLANS_MARKET_BIKE_PART_DONATION_OLD};
        for (int part = 1; part <= ClanMembersBikePartDonations::PROPERTIES; ++part)
            all.push_back(all.front() + std::to_string(part));
        return all;
    }();
    return names;
}

ClanMembersBikePartRequests OwnRequests() {
    return ClanMembersBikePartRequests::Load(
        PlayerProfile::Instance().GetProperty(Globals::CLANS_MARKET_BIKE_PART_REQUEST));
}

ClanMembersBikePartDonations OwnDonations() {
    const auto* profile = PlayerProfile::Instance().GetProfile();
    return profile ? ReadDonations(*profile->Properties) : ClanMembersBikePartDonations();
}

void SaveOwnRequests(ClanMembersBikePartRequests requests) {
    requests.FilterOutOld(true);
    PlayerProfile::Instance().SetBikePartRequest(requests.SaveToJSON());
}

void SaveOwnDonations(ClanMembersBikePartDonations donations) {
    donations.RemoveDuplicates();
    donations.FilterOutOld();
    for (int part = 1; part <= ClanMembersBikePartDonations::PROPERTIES; ++part)
        PlayerProfile::Instance().SetBikePartDonations(donations.SaveToJSON(part), part, false);
}

std::vector<BikePartDonation> AllDonations(const MemberProfiles& members) {
    std::vector<BikePartDonation> all;
    for (const auto& member : members) {
        ClanMembersBikePartDonations theirs =
            IsPlayer(member) ? OwnDonations() : ReadDonations(*member.Properties);
        for (BikePartDonation& donation : theirs.donations) {
            donation.giverPlayerTeamName = member.Name.value_or("");
            all.push_back(std::move(donation));
        }
    }
    return all;
}

int CountDonations(const std::vector<BikePartDonation>& donations, const BikePartRequest& request) {
    return int(std::count_if(donations.begin(), donations.end(),
                             [&](const auto& donation) { return donation.Serves(request); }));
}

CollectedParts CollectEndedRequests(const std::vector<BikePartDonation>& donations) {
    return Collect(donations, false);
}

std::string ClanOfOpenRequest() {
    for (const BikePartRequest& request : OwnRequests().requests)
        if (!request.collected && !request.clanID.empty())
            return request.clanID;
    return "";
}

std::uint32_t CollectAtLeaving(const MemberProfiles& members) {
    return Collect(AllDonations(members), true).coins;
}

void ClearMarketRecords() {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetBikePartRequest(std::nullopt);
    for (int part = 0; part <= ClanMembersBikePartDonations::PROPERTIES; ++part)
        profile.SetBikePartDonations(std::nullopt, part, true);
}

} // namespace Kwy

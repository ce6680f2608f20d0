#include "clans/market/MarketCollection.h"

#include "base/Find.h"
#include "clans/MemberCopies.h"
#include "engine/Phone.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>
#include <limits>

namespace Kwy {

namespace {

ClanMembersBikePartDonations ReadDonations(const Value& properties) {
    ClanMembersBikePartDonations read;
    for (const std::string& name : DonationProperties())
        read.Add(properties[name]);
    read.RemoveDuplicates();
    return read;
}

std::string PaymentOf(const BikePartRequest& request) {
    return "ClanMarket_" + std::to_string(request.timeRequested.ticks);
}

CollectedParts Collect(const std::vector<BikePartDonation>& donations, DateTime endedBy) {
    ClanMembersBikePartRequests own = OwnRequests();
    CollectedParts all;
    bool isChanged = false;
    for (BikePartRequest& request : own.requests) {
        if (request.collected || request.bikePartName.empty() || request.EndTime() > endedBy)
            continue;
        const int given =
            std::min(CountDonations(donations, request), request.ammountOfElementsRequested);
        const auto coins = std::uint32_t(std::int64_t(request.CostOfOne()) *
                                         (request.ammountOfElementsRequested - given));
        ItemsCollection items;
        if (given > 0) {
            ServiceLocator::Instance().Rewards->SendSimpleSourceBikePartAnalytics(
                request.bikePartName, "MarketRequest", false, given);
            items[request.bikePartName] = std::uint32_t(given);
            all.parts[request.bikePartName] += std::uint32_t(given);
        }
        if (coins > 0) {
            Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, Globals::SOFT_KEY, coins,
                                                 "Market", "Chargeback");
            items[Globals::SOFT_KEY] = coins;
        }
        all.coins += coins;
        for (const BikePartDonation& donation : donations)
            if (donation.Serves(request) && !Contains(all.givers, donation.giverPlayerTeamName))
                all.givers.push_back(donation.giverPlayerTeamName);
        request.collected = isChanged = true;
        if (!items.Empty())
            Player::Owe({PaymentOf(request), items},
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
    return int(std::ranges::count_if(
        donations, [&](const auto& donation) { return donation.Serves(request); }));
}

CollectedParts CollectEndedRequests(const std::vector<BikePartDonation>& donations,
                                    DateTime asked) {
    return Collect(donations, asked);
}

void TakeOverOwnMarket(const MemberProfiles& members) {
    const auto* himself = FindWhere(members, IsPlayer);
    if (!himself)
        return;
    const Value& elsewhere = *himself->Properties;
    auto asked =
        ClanMembersBikePartRequests::Load(elsewhere[Globals::CLANS_MARKET_BIKE_PART_REQUEST]);
    // The answer may be older than the last collection, so collected requests are removed.
    std::erase_if(asked.requests, [](const BikePartRequest& request) {
        return PlayerState().Owed.Knows(PaymentOf(request));
    });
    ClanMembersBikePartRequests requests = OwnRequests();
    if (requests.TakeOver(asked))
        SaveOwnRequests(std::move(requests));
    ClanMembersBikePartDonations donations = OwnDonations();
    if (donations.TakeOver(ReadDonations(elsewhere)))
        SaveOwnDonations(std::move(donations));
}

std::string ClanOfOpenRequest() {
    for (const BikePartRequest& request : OwnRequests().requests)
        if (!request.collected && !request.clanID.empty())
            return request.clanID;
    return "";
}

std::uint32_t CollectAtLeaving(const MemberProfiles& members) {
    return Collect(AllDonations(members), DateTime{std::numeric_limits<std::int64_t>::max()}).coins;
}

void ClearMarketRecords() {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetBikePartRequest(std::nullopt);
    for (int part = 0; part <= ClanMembersBikePartDonations::PROPERTIES; ++part)
        profile.SetBikePartDonations(std::nullopt, part, true);
}

} // namespace Kwy

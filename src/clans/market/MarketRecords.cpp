#include "clans/market/MarketRecords.h"

#include "base/Find.h"
#include "base/Numbers.h"
#include "base/Value.h"
#include "clans/MemberCopies.h"
#include "data/BikeTables.h"
#include "data/GameDataManager.h"
#include "player/StateRecord.h"
#include "runtime/ServerTime.h"

#include <algorithm>
#include <array>
#include <functional>
#include <map>

namespace Kwy {

namespace {

constexpr const char* REQUEST_KEY = "rr_";
constexpr int MOST_REQUESTS = 1000;
constexpr int IN_ONE_PROPERTY = 40;
constexpr int HIGHEST_POSITION = 350;

const MarketTimeLimitations& Limits() {
    return GameDataManager::Instance().ClanMarketTimeLimitations;
}

bool HasPassed(DateTime since, int minutes) {
    return since + TimeSpan::FromMinutes(minutes) < ServerTime::Now();
}

} // namespace

// --- Requests

BikePartRequest BikePartRequest::Make(std::string askerID, std::string askerName,
                                      std::string clanID, const BikePartMarketData& part,
                                      DateTime now) {
    BikePartRequest request;
    request.timeRequested = now;
    request.askerID = std::move(askerID);
    request.askerName = std::move(askerName);
    request.clanID = std::move(clanID);
    request.bikePartName = part.bikePart_orbituneLabel;
    request.ammountOfElementsRequested = part.ammountOfElementsInRequest;
    request.costInSoftCurrency = part.costOfRequest;
    return request;
}

int BikePartRequest::CostOfOne() const {
    return costInSoftCurrency / std::max(1, ammountOfElementsRequested);
}

DateTime BikePartRequest::EndTime() const {
    return timeRequested + TimeSpan::FromMinutes(Limits().minutesAfterRequestIsNotActive);
}

Value BikePartRequest::ToJson() const {
    return Value::Object({{"trt", std::to_string(timeRequested.ticks)},
                          {"askerID", askerID},
                          {"askerName", askerName},
                          {"bp", bikePartName},
                          {"aoer", ammountOfElementsRequested},
                          {"cisc", costInSoftCurrency},
                          {"e", int(ended)},
                          {"c", int(collected)},
                          {"clan", clanID}});
}

static BikePartRequest ReadRequest(const Value& saved) {
    BikePartRequest request;
    request.timeRequested.ticks = std::max<std::int64_t>(0, saved["trt"].LongOr(0));
    request.askerID = saved["askerID"].TextOr("");
    request.askerName = saved["askerName"].TextOr("");
    request.bikePartName = saved["bp"].TextOr("");
    request.ammountOfElementsRequested = std::max(0, saved["aoer"].IntOr(0));
    request.costInSoftCurrency = std::max(0, saved["cisc"].IntOr(0));
    request.ended = saved["e"].IntOr(0) == 1;
    request.collected = saved["c"].IntOr(0) == 1;
    request.clanID = saved["clan"].TextOr("");
    return request;
}

ClanMembersBikePartRequests ClanMembersBikePartRequests::Load(const Value& property) {
    return {ReadNumbered<BikePartRequest>(
        Player::ReadInnerRecord(property), REQUEST_KEY, MOST_REQUESTS, [](const Value& entry) {
            return std::optional(ReadRequest(Player::ReadInnerRecord(entry)));
        })};
}

std::string ClanMembersBikePartRequests::SaveToJSON() const {
    Value saved = Value::Object();
    WriteNumbered(saved, REQUEST_KEY, requests, [](const BikePartRequest& request) {
        return Value(WriteJson(request.ToJson()));
    });
    return WriteJson(saved);
}

bool ClanMembersBikePartRequests::TakeOver(const ClanMembersBikePartRequests& others) {
    bool isChanged = false;
    for (const BikePartRequest& other : others.requests) {
        const auto same =
            std::ranges::find(requests, other.timeRequested, &BikePartRequest::timeRequested);
        if (same == requests.end())
            requests.push_back(other);
        else if (other.collected && !same->collected)
            same->collected = true;
        else
            continue;
        isChanged = true;
    }
    std::ranges::stable_sort(requests, std::greater(), &BikePartRequest::timeRequested);
    return isChanged;
}

void ClanMembersBikePartRequests::FilterOutOld(bool inOwnRecord) {
    std::erase_if(requests, [inOwnRecord](const BikePartRequest& request) {
        return HasPassed(request.timeRequested, Limits().minutesAfterRequestsVanishes) &&
               (request.collected || !inOwnRecord);
    });
    for (BikePartRequest& request : requests)
        request.ended |= request.EndTime() < ServerTime::Now();
}

// --- Donations

bool BikePartDonation::Serves(const BikePartRequest& request) const {
    return bikePart_orbituneLabel == request.bikePartName && receiverID == request.askerID &&
           timeDonated > request.timeRequested && timeDonated < request.EndTime();
}

static std::optional<BikePartDonation> ReadDonation(const Value* time, const Value* receiver,
                                                    const Value* label) {
    if (!time || !receiver || !label)
        return std::nullopt;
    BikePartDonation donation{
        {std::max<std::int64_t>(0, time->LongOr(0))}, receiver->TextOr(""), label->TextOr("")};
    // A donation is kept for some time after its request has ended, since the asker may collect it
    // late.
    if (HasPassed(donation.timeDonated,
                  Limits().minutesAfterRequestIsNotActive + Limits().minutesAfterDonationsVanishes))
        return std::nullopt;
    return donation;
}

void ClanMembersBikePartDonations::Add(const Value& property) {
    const Value saved = Player::ReadInnerRecord(property);
    const auto add = [this](std::optional<BikePartDonation> donation) {
        if (donation)
            donations.push_back(std::move(*donation));
    };
    if (const Value* older = saved.Find("donations")) {
        if (older->IsList())
            for (const Value& entry : older->Items())
                add(ReadDonation(entry.Find("timeDonated_ticks"), entry.Find("receiverID"),
                                 entry.Find("bikePart_orbituneLabel")));
    } else if (saved.IsObject()) {
        constexpr std::string_view PARTS = "trl"; // of the keys: time, receiver and label
        std::map<int, std::array<const Value*, PARTS.size()>> entries;
        for (const auto& [key, value] : saved.Pairs())
            if (const std::size_t part = PARTS.find(key.substr(0, 1)); part < PARTS.size())
                if (const auto position = TryParseInt(std::string_view(key).substr(1));
                    position && *position >= 0 && *position < HIGHEST_POSITION)
                    entries[*position][part] = &value;
        for (const auto& [position, entry] : entries)
            add(ReadDonation(entry[0], entry[1], entry[2]));
    }
}

bool ClanMembersBikePartDonations::TakeOver(const ClanMembersBikePartDonations& others) {
    const std::size_t before = donations.size();
    donations.insert(donations.end(), others.donations.begin(), others.donations.end());
    RemoveDuplicates();
    std::ranges::stable_sort(donations, {}, &BikePartDonation::timeDonated);
    return donations.size() > before;
}

void ClanMembersBikePartDonations::RemoveDuplicates() {
    std::vector<BikePartDonation> once;
    for (BikePartDonation& donation : donations)
        if (!Contains(once, donation))
            once.push_back(std::move(donation));
    donations = std::move(once);
}

std::optional<std::string> ClanMembersBikePartDonations::SaveToJSON(int part) const {
    const std::size_t first = std::size_t(part - 1) * IN_ONE_PROPERTY;
    const std::size_t last = std::min(donations.size(), first + IN_ONE_PROPERTY);
    if (first >= last)
        return std::nullopt;
    Value saved = Value::Object();
    for (std::size_t i = first; i < last; ++i) {
        const std::string position = std::to_string(i);
        saved.Set("t" + position, std::to_string(donations[i].timeDonated.ticks));
        saved.Set("r" + position, donations[i].receiverID);
        saved.Set("l" + position, donations[i].bikePart_orbituneLabel);
    }
    return WriteJson(saved);
}

// The newest entry is the last one. Once it is outdated, all are, and the list is emptied.
void ClanMembersBikePartDonations::FilterOutOld() {
    while (!donations.empty() &&
           HasPassed(donations.back().timeDonated, Limits().minutesAfterDonationsVanishes))
        donations.pop_back();
}

} // namespace Kwy

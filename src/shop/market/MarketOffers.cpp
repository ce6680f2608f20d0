#include "base/Find.h"
#include "base/Ids.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/DayOfYear.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/market/MarketDataHandler.h"
#include "shop/market/MarketScreen.h"
#include "shop/packs/Chance.h"
#include "shop/packs/PackRules.h"
#include "team/BikeManager.h"

#include <algorithm>

// How the markets' offers are chosen, and how the player gets them.
namespace Kwy {

namespace {

constexpr const char *RIDER = "MarketRider", *BIKE = "MarketBike"; // the sources of the orders
constexpr int NO_LEVEL = -1; // of the market's building, when the offers were made

const IMarketDataHandler& Rules() {
    return *ServiceLocator::Instance().MarketData;
}

// Picks a random row, of this speciality if there is one.
template <typename Row, typename IdOf, typename TypeOf>
int PickOne(std::vector<Row> rows, CyclistType speciality, IdOf idOf, TypeOf typeOf) {
    const auto others = std::stable_partition(
        rows.begin(), rows.end(), [&](const Row& row) { return typeOf(*row) == speciality; });
    if (others != rows.begin())
        rows.erase(others, rows.end());
    return rows.empty() ? MarketCard::NOTHING_TO_PROPOSE_VALUE
                        : idOf(*Chance::Current().Choice(rows));
}

// Called once the payment has arrived. Before that the order says what is bought, so an offer whose
// payment is refused is for sale again.
void MarkAsBought(MarketType market, int id) {
    PlayerProfile& profile = PlayerProfile::Instance();
    std::vector<int> ids = profile.GetMarketProposedIds(market);
    const auto offer = std::ranges::find(ids, id);
    if (offer == ids.end())
        return; // the player has got new offers since
    *offer = MarketCard::ALREADY_BOUGHT_VALUE;
    profile.SetMarketProposedIds(market, ids, true);
}

} // namespace

// --- Offers of the day

LeagueCategory MarketScreen::DrawRarity() const {
    return Rules().SelectRarity(Rules().GetMarketConfig(marketType, -1),
                                Chance::Current().Between(Rules().GetMinProbabilityValue(), 1));
}

CyclistType MarketScreen::DrawSpeciality() const {
    std::vector<std::pair<CyclistType, int>> counts; // in the order of the player's riders or bikes
    for (const CyclistType type : PlayerSpecialities()) {
        auto* known = FindBy(counts, &std::pair<CyclistType, int>::first, type);
        if (!known)
            counts.emplace_back(type, 1);
        else
            ++known->second;
    }
    std::ranges::stable_sort(counts,
                             [](const auto& a, const auto& b) { return a.second > b.second; });
    if (counts.empty())
        return MarketDataHandler::GetRandomType(CyclistType::UNKNOWN);
    return Rules().SelectSpeciality(Rules().GetMarketConfig(marketType, -1),
                                    Chance::Current().Between(Rules().GetMinProbabilityValue(), 1),
                                    counts.front().first, counts.back().first);
}

// The last offers don't come back, unless there are no others.
std::vector<int> MarketScreen::GetEntitiesThatCanBeProposed() const {
    const std::vector<int> before = PlayerProfile::Instance().GetMarketProposedIds(marketType);
    std::vector<int> ids;
    for (int slot = 0; slot < MarketBuilding(marketType).Slots(); ++slot) {
        std::vector<int> known = before;
        known.insert(known.end(), ids.begin(), ids.end());
        const int id = DrawOne(known);
        ids.push_back(id > 0 ? id : DrawOne(ids));
    }
    return ids;
}

bool MarketScreen::IsNewDay() const {
    return PlayerProfile::Instance().GetMarketDayOfYear(marketType) != DayOfYear(ServerTime::Now());
}

bool MarketScreen::AreOffersOld() const {
    return IsNewDay() || PlayerProfile::Instance().GetMarketBuildingLevelWhenReset(marketType) !=
                             MarketBuilding(marketType).Level();
}

WHEN_PAID(MarketScreen::NEW_OFFERS) {
    PlayerProfile::Instance().SetMarketBuildingLevelWhenReset(MarketType(reward.note.ToInt()),
                                                              NO_LEVEL, true);
    co_return;
}

std::vector<int> MarketScreen::GetProposedIds() {
    if (AreOffersOld()) {
        shouldAnimate = true;
        return ProposeNewIds();
    }
    std::vector<int> ids = PlayerProfile::Instance().GetMarketProposedIds(marketType);
    std::ranges::replace_if(
        ids, [this](int id) { return id > 0 && IsBought(id); }, MarketCard::ALREADY_BOUGHT_VALUE);
    return ids;
}

std::vector<int> MarketScreen::ProposeNewIds() {
    PlayerProfile& profile = PlayerProfile::Instance();
    const std::vector<int> ids = GetEntitiesThatCanBeProposed();
    profile.SetMarketDayOfYear(marketType, false);
    profile.SetMarketBuildingLevelWhenReset(marketType, MarketBuilding(marketType).Level(), false);
    profile.SetMarketProposedIds(marketType, ids, true);
    return ids;
}

// The search for new offers is random: if only few riders are left, the result may change from one
// call to the next.
bool MarketScreen::IsResetNowEnabled() {
    const std::vector<int> current = GetProposedIds();
    return ResetNowWillGiveNewContent(current) && ResetPrice().amount > 0;
}

// --- Riders

bool MarketScreenRiders::ResetNowWillGiveNewContent(const std::vector<int>& current) {
    const std::vector<int> trial = GetEntitiesThatCanBeProposed();
    return !current.empty() &&
           std::ranges::any_of(trial, [&current](int id) { return !Contains(current, id); });
}

int MarketScreenRiders::DrawOne(const std::vector<int>& others) const {
    const LeagueCategory rarity = DrawRarity();
    const CyclistType speciality = DrawSpeciality();
    std::vector<CyclistPtr> all = RidersToWin();
    std::erase_if(
        all, [&others](const CyclistPtr& rider) { return Contains(others, rider->CyclistId); });
    const auto upTo = [&all](LeagueCategory least, LeagueCategory most) {
        std::vector<CyclistPtr> riders = all;
        std::erase_if(riders, [least, most](const CyclistPtr& rider) {
            return rider->LeagueLevel < least || rider->LeagueLevel > most;
        });
        return riders;
    };
    std::vector<CyclistPtr> riders = upTo(rarity, rarity);
    if (riders.empty())
        riders = upTo(LeagueCategory::ANY, rarity);
    if (riders.empty())
        riders = upTo(LeagueCategory::ANY, Rules().GetBestRarityToGetEnum(marketType, -1));
    return PickOne(
        riders, speciality, [](const auto& rider) { return rider.CyclistId; },
        [](const auto& rider) { return rider.Type; });
}

std::vector<CyclistType> MarketScreenRiders::PlayerSpecialities() const {
    std::vector<CyclistType> types;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId))
            types.push_back(rider->Type);
    return types;
}

// He may also have come in another way, such as in a pack.
bool MarketScreenRiders::IsBought(int id) const {
    return RidersOfPlayer().contains(id);
}

// One order takes the price and gives the rider.
void MarketScreenRiders::Buy(int id, const ItemsCollection& price,
                             Callback<void(Player::Payment)> done) {
    const auto card = ItemDatabase::Instance().GetCyclistItemByID(id);
    if (!card)
        return done(Player::Payment::REFUSED);
    Player::Owe({NewId(), {{card->Label(), 1}}, price, RIDER, id}, std::move(done));
}

WHEN_PAID(RIDER) {
    MarkAsBought(MarketType::RIDER, reward.note.ToInt());
    co_return;
}

// --- Bikes

int MarketScreenBikes::DrawOne(const std::vector<int>& others) const {
    const LeagueCategory rarity = DrawRarity();
    const CyclistType speciality = DrawSpeciality();
    std::vector<BikePtr> bikes = GameDataManager::Instance().BikesStaticDataList;
    std::erase_if(bikes, [&](const BikePtr& bike) {
        return !bike->AvailableInShop || bike->Rarity != rarity || Contains(others, bike->Id);
    });
    return PickOne(
        bikes, speciality, [](const auto& bike) { return bike.Id; },
        [](const auto& bike) { return bike.Speciality; });
}

std::vector<CyclistType> MarketScreenBikes::PlayerSpecialities() const {
    std::vector<CyclistType> types;
    for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
        types.push_back(bike->StaticData->Speciality);
    return types;
}

// The player may own several bikes of a kind, so only his orders count.
bool MarketScreenBikes::IsBought(int id) const {
    return std::ranges::any_of(PlayerState().Owed.entries, [id](const Player::OwedReward& order) {
        return order.source == BIKE && order.note["Id"].IntOr(0) == id;
    });
}

// Bikes are no items of the inventory: the bike is created after the payment, and gets a number
// now.
void MarketScreenBikes::Buy(int id, const ItemsCollection& price,
                            Callback<void(Player::Payment)> done) {
    boughtBike = BikeManager::NewGeneratedId();
    Player::Owe({NewId(), {}, price, BIKE, Value::Object({{"Id", id}, {"GenId", boughtBike}})},
                std::move(done));
}

WHEN_PAID(BIKE) {
    const int id = reward.note.At("Id").ToInt();
    if (const BikePtr row = FindBikeStaticData(id)) {
        Answer<> made;
        BikeManager::Instance().CreateNewBikesData({{row, reward.note.At("GenId").ToInt()}}, made,
                                                   made);
        co_await made;
    }
    MarkAsBought(MarketType::BIKE, id);
}

} // namespace Kwy

#include "player/PlayerInventory.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "backend/model/Transactions.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "online/PlayerSide.h"
#include "online/SendRequest.h"
#include "player/ICampHandlerService.h"
#include "player/OwedRewards.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "team/Spending.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

namespace Kwy::Player {

using Larkvane::Orbitune::PreconditionFailedException;
using Larkvane::Orbitune::Entities::Inventory;
using Larkvane::Orbitune::Services::ModificationOrder;
using Larkvane::Orbitune::Services::Registry;

constexpr int TENFOLD = 10;

static int SlotsOf(const std::shared_ptr<const InventoryItem>& item) {
    return item ? item->orbituneItem->GetValueFromProperties("slots").IntOr(0) : 0;
}

static int Shown(std::uint64_t amount) {
    return int(std::min<std::uint64_t>(amount, std::numeric_limits<int>::max()));
}

// --- Loading

void PlayerInventory::LoadPlayerInventory(Callback<> onSuccess, ErrorCallback onFail) {
    const int load = ++loadsStarted;
    SendRequest<Inventory>(
        [] {
            return Registry::InventoryRequestFactory().PrepareGetInventoryRequest(
                PlayerSide::ProfileId());
        },
        Bind([this, load, onSuccess](Inventory inventory) {
            // If a later load has been answered already, this answer is outdated.
            if (load > loadReceived) {
                loadReceived = load;
                NewInventoryReceived(inventory.Items.value_or(ItemsCollection()));
            }
            if (!IsOutOfDate())
                lookAgain.HasWorked();
            onSuccess();
        }),
        Bind([this, load, onFail](ErrorPtr error) {
            Log::Error("[PlayerInventory] InventoryReceiveFailed. ex:" +
                       (error ? error->Message() : "none"));
            loadFailed = std::max(loadFailed, load);
            if (IsOutOfDate())
                lookAgain.Later(Bind([this] { LoadPlayerInventory(); }));
            onFail(error);
        }));
}

void PlayerInventory::Reset() {
    currentTeamSlot = nullptr;
}

void PlayerInventory::Forget() {
    playerInventory.reset();
    loadReceived = loadsStarted; // answers for the player before may still arrive
    ClearLists();
    Reset();
}

void PlayerInventory::ClearLists() {
    ownedCyclists.clear();
    ownedUpgradeSlots.clear();
    ownedBoosters.clear();
    for (List<BikePartItem>& parts : bikeParts)
        parts.clear();
}

void PlayerInventory::NewInventoryReceived(ItemsCollection items) {
    playerInventory = std::move(items);
    FillLists();
}

void PlayerInventory::FillLists() {
    ClearLists();
    for (const auto& [label, amount] : *playerInventory) {
        if (amount == 0 || label.empty())
            continue;
        if (ItemDatabase::Instance().IsItemExists(label))
            SortIn(ItemDatabase::Instance().GetItem(label));
        else
            Log::Warning(
                fmt::format("[PlayerInventory] Fail to load item: {}, value: {}", label, amount));
    }
}

void PlayerInventory::SortIn(const std::shared_ptr<const InventoryItem>& item) {
    const std::string label = item->Label();
    if (label.starts_with("I_")) {
        if (auto rider = std::dynamic_pointer_cast<const CyclistItem>(item))
            ownedCyclists.push_back(std::move(rider));
        else if (auto part = std::dynamic_pointer_cast<const BikePartItem>(item))
            bikeParts[int(part->Type)].push_back(std::move(part));
    } else if (label.find("TeamSlot_") != std::string::npos) {
        // The highest slot counts, not the number of slots.
        if (SlotsOf(item) > SlotsOf(currentTeamSlot))
            currentTeamSlot = item;
    } else if (label.find(Globals::UPGRADE_SLOT_STATIC_DATA) != std::string::npos) {
        ownedUpgradeSlots.push_back(item);
    } else if (auto booster = std::dynamic_pointer_cast<const BoosterItem>(item)) {
        ownedBoosters.push_back(std::move(booster));
    }
}

const ItemsCollection* PlayerInventory::GetInventory() const {
    if (playerInventory)
        return &*playerInventory;
    Log::Error("PlayerInventory::GetInventory - Inventory not loaded, returning null!");
    return nullptr;
}

// --- Amounts and prices

int PlayerInventory::GetAmountOfItems(std::string_view label) const {
    return playerInventory ? Shown(playerInventory->ValueOr(label, 0)) : 0;
}

bool PlayerInventory::HasEnoughResourcesForPrice(const Price& price, bool buy10) const {
    return std::ranges::all_of(price, [&](const Price::Pair& due) {
        const std::uint32_t* held = playerInventory ? playerInventory->Find(due.first) : nullptr;
        return held && *held >= std::uint64_t(due.second) * (buy10 ? TENFOLD : 1);
    });
}

const Price* PlayerInventory::GetFirstAffordablePrice(const InventoryItem& item) const {
    if (const std::vector<Price>* prices = item.Prices())
        for (const Price& price : *prices)
            if (HasEnoughResourcesForPrice(price))
                return &price;
    return nullptr;
}

bool PlayerInventory::CanPlayerAffordItem(const InventoryItem& item) const {
    return GetFirstAffordablePrice(item) != nullptr;
}

// --- Riders and parts

std::vector<int> PlayerInventory::BoughtCyclistsIds() const {
    std::vector<int> ids;
    for (const auto& rider : ownedCyclists)
        ids.push_back(rider->CyclistId);
    return ids;
}

std::shared_ptr<const CyclistItem> PlayerInventory::GetOwnedCyclist(int cyclistId) const {
    for (const auto& rider : ownedCyclists)
        if (rider->CyclistId == cyclistId)
            return rider;
    return nullptr;
}

int PlayerInventory::HowManyCyclistsOfThisRarityPlayerHas(LeagueCategory league,
                                                          bool includeHigherRarityAlso) const {
    const std::vector<CyclistPtr>& riders = GameDataManager::Instance().CyclistsStaticDataList;
    return int(std::ranges::count_if(riders, [&](const CyclistPtr& rider) {
        const bool counts = rider->LeagueLevel == league ||
                            (includeHigherRarityAlso && rider->LeagueLevel > league);
        return counts && GetOwnedCyclist(rider->CyclistId);
    }));
}

const PlayerInventory::List<BikePartItem>*
PlayerInventory::GetBikePartsList(BikePartType type) const {
    return int(type) >= 0 && int(type) < BIKE_PARTS ? &bikeParts[int(type)] : nullptr;
}

// --- Changes

void PlayerInventory::AddItems_ImmediateOnlyLocal(const ItemsCollection& items) {
    if (!playerInventory)
        playerInventory.emplace();
    for (const auto& [label, amount] : items) {
        std::uint32_t& held = (*playerInventory)[label];
        held += std::min(amount, std::numeric_limits<std::uint32_t>::max() - held);
    }
    FillLists(); // otherwise the next pack could bring a rider whom he has already
}

void PlayerInventory::RemoveItems_ImmediateOnlyLocal(const ItemsCollection& items) {
    for (const auto& [label, amount] : items)
        if (std::uint32_t* held = playerInventory ? playerInventory->Find(label) : nullptr)
            *held -= std::min(amount, *held);
    if (playerInventory)
        FillLists();
}

// --- Team slots

int PlayerInventory::LastUnlockedTeamSlot() const {
    return SlotsOf(currentTeamSlot);
}

bool PlayerInventory::IsNextTeamSlotAffordable() const {
    const auto& slots = ItemDatabase::Instance().GetTeamSlotsList();
    const std::size_t next = std::size_t(LastUnlockedTeamSlot());
    return next < slots.size() && CanPlayerAffordItem(*slots[next]);
}

bool PlayerInventory::BringsTeam(const ItemsCollection& items) const {
    return std::ranges::any_of(items, [this](const auto& item) {
        return item.first.starts_with("TeamSlot_") && GetAmountOfItems(item.first) == 0;
    });
}

void PlayerInventory::BuyNextTeamSlot(Callback<> onSuccess, ErrorCallback onFail) {
    BuyTeamSlot(LastUnlockedTeamSlot(), std::move(onSuccess), std::move(onFail));
}

void PlayerInventory::BuyTeamSlot(int index, Callback<> onSuccess, ErrorCallback onFail) {
    const auto& slots = ItemDatabase::Instance().GetTeamSlotsList();
    const Price* price = index >= 0 && std::size_t(index) < slots.size()
                             ? GetFirstAffordablePrice(*slots[std::size_t(index)])
                             : nullptr;
    if (!price) {
        onFail(std::make_shared<Error>("Not enough resources for this item"));
        return;
    }
    // Each slot is bought only once, so its order is named after it.
    const std::string label = slots[std::size_t(index)]->Label();
    Owe({label, {{label, 1}}, ItemsCollection::FromDictionary(price->ToDictionary())},
        Bind([onSuccess, onFail](Payment payment) {
            if (payment == Payment::ARRIVED || payment == Payment::CAME_BEFORE)
                onSuccess();
            else
                onFail(std::make_shared<Error>("The place was not paid yet"));
        }));
    const auto [currency, amount] = price->Empty() ? Price::Pair("UNDEFINED", 0) : *price->begin();
    Phone::Current().analytics->Design(fmt::format("TeamSets:Teamset_{}_Bought", index + 1));
    ReportSpending(currency, amount, "TeamSlot", "TeamSlotUnlock", "TeamSlot");
}

// --- What opens with the player's level

// Clans meet in the clubhouse.
int PlayerInventory::RequiredXPLevelForClubs() const {
    const auto& camp = ServiceLocator::Instance().Camp;
    return camp ? camp->GetBuildingRequiredXPLevel("club_lounge") : 1;
}
int PlayerInventory::RequiredXPLevelForOneOnOne() const {
    return GameDataManager::Instance().LevelStaticData.LevelRequiredForOneOnOne;
}
int PlayerInventory::RequiredXPLevelForEvents() const {
    return GameDataManager::Instance().LevelStaticData.LevelRequiredForEvents;
}

static bool HasLevel(int required) {
    return PlayerState().Level() >= required;
}
bool PlayerInventory::AreClubsAvailable() const {
    return HasLevel(RequiredXPLevelForClubs());
}
bool PlayerInventory::IsOneOneOneAvailable() const {
    return HasLevel(RequiredXPLevelForOneOnOne());
}
bool PlayerInventory::AreEventsAvailable() const {
    return HasLevel(RequiredXPLevelForEvents());
}

} // namespace Kwy::Player

#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/InventoryItem.h"
#include "runtime/Singleton.h"
#include "runtime/TryAgain.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy::Player {

// What the player owns, by label: a copy of his inventory on the backend, which alone decides. Each
// change is sent there as one order and read back. The same payment keeps its order's id until the
// backend has answered, so a second tap after a lost answer pays nothing more.
class PlayerInventory : public Singleton<PlayerInventory> {
public:
    template <typename T>
    using List = std::vector<std::shared_ptr<const T>>;

    void LoadPlayerInventory(Callback<> onSuccess = {}, ErrorCallback onFail = {});
    void Reset();  // before a start reads it again: a slot may be gone
    void Forget(); // when another player logs in
    bool IsLoaded() const { return playerInventory.has_value(); }
    // The last load has failed, so the player may own more than is shown. It is repeated by itself.
    bool IsOutOfDate() const { return IsLoaded() && loadFailed > loadReceived; }
    const ItemsCollection* GetInventory() const; // none, and an error, before the first load

    // Amounts and prices
    int SoftCurrencyAmount() const { return GetAmountOfItems("C_SOFT"); }
    int HardCurrencyAmount() const { return GetAmountOfItems("C_HARD"); }
    int GetAmountOfItems(std::string_view label) const;
    bool HasEnoughResourcesForPrice(const Price& price, bool buy10 = false) const;
    bool CanPlayerAffordItem(const InventoryItem& item) const;
    const Price* GetFirstAffordablePrice(const InventoryItem& item) const;

    // Riders, bike parts, slots and boosters, each with an amount above 0
    std::vector<int> BoughtCyclistsIds() const;
    const List<CyclistItem>& GetOwnedCyclists() const { return ownedCyclists; }
    std::shared_ptr<const CyclistItem> GetOwnedCyclist(int cyclistId) const;
    int HowManyCyclistsOfThisRarityPlayerHas(LeagueCategory league,
                                             bool includeHigherRarityAlso) const;
    const List<BikePartItem>* GetBikePartsList(BikePartType type) const;
    const List<InventoryItem>& GetUpgradeSlots() const { return ownedUpgradeSlots; }
    const List<BoosterItem>& OwnedBoosters() const { return ownedBoosters; }
    bool EverHadBikePartOfTypeAndLevel(BikePartType type, int level) const { return true; }

    // Changes go through Owe(). These are for what has to show at once: the next load puts the
    // backend's amounts in their place.
    void AddItems_ImmediateOnlyLocal(const ItemsCollection& items);
    void RemoveItems_ImmediateOnlyLocal(const ItemsCollection& items);

    // Teams that the player may use
    int LastUnlockedTeamSlot() const;
    bool IsNextTeamSlotAffordable() const;
    bool BringsTeam(const ItemsCollection& items) const; // a team that he does not have yet
    void BuyNextTeamSlot(Callback<> onSuccess, ErrorCallback onFail);
    void BuyTeamSlot(int index, Callback<> onSuccess, ErrorCallback onFail);

    // What opens with the player's level
    int RequiredXPLevelForClubs() const;
    int RequiredXPLevelForOneOnOne() const;
    int RequiredXPLevelForEvents() const;
    bool AreClubsAvailable() const;
    bool IsOneOneOneAvailable() const;
    bool AreEventsAvailable() const;

private:
    void NewInventoryReceived(ItemsCollection items);
    void ClearLists();
    void FillLists();
    void SortIn(const std::shared_ptr<const InventoryItem>& item);

    std::optional<ItemsCollection> playerInventory;
    int loadsStarted = 0, loadReceived = 0, loadFailed = 0; // each the latest of its kind
    TryAgain lookAgain;
    // Taken from the inventory at each change.
    List<CyclistItem> ownedCyclists;
    List<BikePartItem> bikeParts[BIKE_PARTS];
    List<InventoryItem> ownedUpgradeSlots;
    List<BoosterItem> ownedBoosters;
    std::shared_ptr<const InventoryItem> currentTeamSlot;
};

} // namespace Kwy::Player

namespace Kwy {
using Player::PlayerInventory;
}

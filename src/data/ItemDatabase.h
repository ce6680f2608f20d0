#pragma once

#include "backend/model/Resources.h"
#include "base/Errors.h"
#include "data/InventoryItem.h"
#include "engine/Task.h"
#include "runtime/Singleton.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Kwy::ResourcesManagement {

using Larkvane::Orbitune::Entities::IAPPackage;

// The pages of the shop that sell for money.
enum class IAPShopViewEnum { Feature, SoftCurrency, HardCurrency, Packs };

// The catalogue of the backend, sorted by what the game uses each item for.
class ItemDatabase : public Singleton<ItemDatabase> {
public:
    template <typename T>
    using List = std::vector<std::shared_ptr<const T>>;
    using IAPPtr = std::shared_ptr<const IAPPackage>;

    // Loads everything, then calls one of the two; with a start-up pack before it returns. Of
    // several loads under way the last one counts, for all callers.
    void LoadItemDatabase(Callback<> onSuccess, Callback<void(ErrorPtr)> onFail);

    bool IsItemExists(const std::string& itemName) const { return itemDatabase.contains(itemName); }
    // None, and an error, for an unknown label.
    std::shared_ptr<const InventoryItem> GetItem(const std::string& itemName) const;
    std::shared_ptr<const CyclistItem> GetCyclistItemByID(int cyclistId) const;
    std::shared_ptr<const CyclistItem> GetCyclistItemByItemName(const std::string& name) const;
    const List<BikePartItem>* GetBikePartList(BikePartType type) const;
    std::shared_ptr<const ShopPackItem> GetStarterPackShopItem() const;
    std::shared_ptr<const BikePartItem> FindBikePartItemFromLabel(const std::string& label) const;
    const List<CyclistItem>& GetCyclistsList() const { return I_Cyclists; }
    const List<InventoryItem>& GetTeamSlotsList() const { return I_TeamSlots; } // by their number
    const List<InventoryItem>& GetUpgradeSlotsList() const { return I_UpgradeSlots; }
    const List<InventoryItem>& GetPurchaseItemsList() const { return I_IAPs; }
    const List<BoosterItem>& GetBoosterItemsList() const { return I_BoosterItems; }
    const List<ShopPackItem>& GetShopPacksList() const { return ShopPacksList; }
    // What has no list of its own, such as the camp and its sponsors, in the catalogue's order.
    const List<InventoryItem>& GetOtherItemsList() const { return I_Others; }
    // Tables know a pack by the id of its name. None without a pack of that name.
    std::shared_ptr<const ShopPackItem> FindShopPack(const std::string& nameLocId) const;

    // Packages of the platform's store, by their label without the store's suffix.
    bool IsIAPExists(const std::string& IAPName) const { return iapDatabase.contains(IAPName); }
    IAPPtr GetIAP(const std::string& IAPName) const;
    IAPPtr GetIAPByStoreId(const std::string& storeId) const;
    const List<IAPPackage>* GetIAPShopList(IAPShopViewEnum view) const;

private:
    using Items = std::vector<Larkvane::Orbitune::Entities::Item>;

    Task FetchItems(int load);
    void SortItems(std::shared_ptr<const Items> items);
    void AddItem(OrbituneItemPtr item);
    template <typename T>
    void Add(OrbituneItemPtr item, List<T>& list);
    void LoadPackages(int load);
    void SortPackages(std::vector<IAPPackage> packages);
    void Succeed();
    void OnReceiveItemsFail(const ErrorPtr& error);

    std::unordered_map<std::string, std::shared_ptr<const InventoryItem>> itemDatabase;
    List<CyclistItem> I_Cyclists;
    List<BikePartItem> bikeParts[BIKE_PARTS];
    List<InventoryItem> I_TeamSlots, I_UpgradeSlots, I_IAPs, I_Others;
    List<BoosterItem> I_BoosterItems;
    List<ShopPackItem> ShopPacksList;
    std::unordered_map<std::string, IAPPtr> iapDatabase;
    List<IAPPackage> packages; // as received
    List<IAPPackage> packagesOfView[4];

    struct Waiting {
        Callback<> onSuccess;
        Callback<void(ErrorPtr)> onFail;
    };
    std::vector<Waiting> waiting;
    int loads = 0;
};

} // namespace Kwy::ResourcesManagement

namespace Kwy {
using ResourcesManagement::IAPShopViewEnum;
using ResourcesManagement::ItemDatabase;
} // namespace Kwy

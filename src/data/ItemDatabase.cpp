#include "data/ItemDatabase.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "base/Find.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <unordered_set>

namespace Kwy::ResourcesManagement {

using Larkvane::Orbitune::ResourceCriteria;
using Larkvane::Orbitune::Entities::Item;
using Larkvane::Orbitune::Services::Registry;

namespace {

constexpr const char* STORE = "google";
constexpr const char* STORE_SUFFIX = "_GOOGLESTORE";

template <typename T, typename Number>
void SortBy(std::vector<T>& list, Number number) {
    std::ranges::stable_sort(list, [&](const T& a, const T& b) { return number(a) < number(b); });
}

int SlotsOf(const Item& item) {
    const Value& slots = item.GetValueFromProperties("slots");
    if (slots.IsNone())
        throw MissingKeyError("it has no property slots");
    return slots.ToInt();
}

// A name or a number.
int ViewOf(const Value& value) {
    constexpr std::string_view NAMES[] = {"Feature", "SoftCurrency", "HardCurrency", "Packs"};
    const auto name = std::find(std::begin(NAMES), std::end(NAMES), value.TextOr(""));
    return name != std::end(NAMES) ? int(name - std::begin(NAMES)) : value.ToInt();
}

} // namespace

// --- Loading

void ItemDatabase::LoadItemDatabase(Callback<> onSuccess, Callback<void(ErrorPtr)> onFail) {
    waiting.push_back({std::move(onSuccess), std::move(onFail)});
    const int load = ++loads;
    const auto& pack = *OrbituneManager::ResourcesInitializer;
    if (!pack || !pack->Items) {
        Start(FetchItems(load));
        return;
    }
    SortItems({pack, &*pack->Items}); // the pack stays, so its items need no copies
    LoadPackages(load);
}

Task ItemDatabase::FetchItems(int load) {
    const auto items = std::make_shared<Items>();
    std::unordered_set<std::string> labels;
    for (std::uint32_t offset = 0;; offset += Globals::MAX_ENTITIES_IN_ONE_REQUEST) {
        const auto criteria = std::make_shared<ResourceCriteria>();
        criteria->Offset = offset;
        const auto request =
            Registry::ItemResourceRequestFactory().PrepareGetResourcesRequest(criteria);
        co_await request->Send();
        if (load != loads)
            co_return;
        if (request->Error()) {
            OrbituneManager::Instance().HandleErrors(
                request->Error(), Bind([this](ErrorPtr error) { OnReceiveItemsFail(error); }));
            co_return;
        }
        const Items& page = request->Result();
        const std::size_t before = labels.size();
        for (const Item& item : page)
            labels.insert(item.Label.value_or(""));
        items->insert(items->end(), page.begin(), page.end());
        // A backend that ignores the offset would be asked for ever.
        if (page.size() < Globals::MAX_ENTITIES_IN_ONE_REQUEST || labels.size() == before)
            break;
    }
    SortItems(items);
    LoadPackages(load);
}

void ItemDatabase::SortItems(std::shared_ptr<const Items> items) {
    itemDatabase.clear();
    itemDatabase.reserve(items->size());
    I_Cyclists.clear();
    for (auto& parts : bikeParts)
        parts.clear();
    I_TeamSlots.clear();
    I_UpgradeSlots.clear();
    I_IAPs.clear();
    I_Others.clear();
    I_BoosterItems.clear();
    ShopPacksList.clear();
    for (const Item& item : *items) {
        try {
            AddItem({items, &item});
        } catch (const std::exception& error) {
            Log::Error("[ItemDatabase] Failed to process: " + item.Label.value_or("") +
                       ", exception: " + error.what());
        }
    }
    SortBy(I_TeamSlots, [](const auto& slot) { return SlotsOf(*slot->orbituneItem); });
}

// The first rule that fits decides.
void ItemDatabase::AddItem(OrbituneItemPtr item) {
    const std::string label = item->Label.value_or("");
    const auto holds = [&](std::string_view part) { return label.find(part) != std::string::npos; };
    if (!label.starts_with("I_")) {
        if (holds("IAP_"))
            return Add(std::move(item), I_IAPs);
        if (holds("TeamSlot_")) {
            SlotsOf(*item); // throws if it has no number to sort by
            return Add(std::move(item), I_TeamSlots);
        }
        if (holds(Globals::UPGRADE_SLOT_STATIC_DATA))
            return Add(std::move(item), I_UpgradeSlots);
        if (holds(Globals::BOOSTER_STATIC_DATA_PREFIX))
            return Add(std::move(item), I_BoosterItems);
        return Add(std::move(item), I_Others);
    }
    if (label.starts_with("I_Cyclist_"))
        return Add(std::move(item), I_Cyclists);
    constexpr std::string_view PARTS[BIKE_PARTS] = {"I_PEDAL_", "I_WHEEL_", "I_HANDLEBAR_",
                                                    "I_FRAME_", "I_SHIFTER_"};
    for (int type = 0; type < BIKE_PARTS; ++type)
        if (label.starts_with(PARTS[type]))
            return Add(std::move(item), bikeParts[type]);
    if (holds(Globals::SHOPPACK_STATIC_DATA_PREFIX))
        return Add(std::move(item), ShopPacksList);
    Add(std::move(item), I_Others);
}

template <typename T>
void ItemDatabase::Add(OrbituneItemPtr item, List<T>& list) {
    auto record = std::make_shared<const T>(std::move(item));
    list.push_back(record);
    itemDatabase[record->Label()] = std::move(record);
}

void ItemDatabase::LoadPackages(int load) {
    OrbituneManager::Instance().GetIAPPackages(Bind([this, load](std::vector<IAPPackage> received) {
                                                   if (load != loads)
                                                       return;
                                                   SortPackages(std::move(received));
                                                   Succeed();
                                               }),
                                               Bind([this, load](ErrorPtr error) {
                                                   if (load == loads)
                                                       OnReceiveItemsFail(error);
                                               }));
}

void ItemDatabase::SortPackages(std::vector<IAPPackage> received) {
    iapDatabase.clear();
    packages.clear();
    std::vector<std::pair<int, IAPPtr>> views[4];
    for (IAPPackage& package : received) {
        if (!package.Content || package.Content->Store != STORE)
            continue;
        package.Label = ReplaceAll(package.Label.value_or(""), STORE_SUFFIX, "");
        const auto shared = std::make_shared<const IAPPackage>(std::move(package));
        try {
            if (!shared->Properties)
                throw MissingKeyError("it has no properties");
            const int view = ViewOf(shared->Properties->At("Shop_View"));
            const int order = shared->Properties->At("Order").ToInt();
            if (view >= 0 && view < 4)
                views[view].emplace_back(order, shared);
            packages.push_back(shared);
            iapDatabase[*shared->Label] = shared;
        } catch (const std::exception& error) {
            Log::Error("[ItemDatabase] Failed to process: " + *shared->Label +
                       ", exception: " + error.what());
        }
    }
    for (int view = 0; view < 4; ++view) {
        SortBy(views[view], [](const auto& entry) { return entry.first; });
        packagesOfView[view].clear();
        for (auto& [order, package] : views[view])
            packagesOfView[view].push_back(std::move(package));
    }
}

void ItemDatabase::Succeed() {
    for (const Waiting& caller : std::exchange(waiting, {}))
        caller.onSuccess();
}

void ItemDatabase::OnReceiveItemsFail(const ErrorPtr& error) {
    Log::Error("[ItemDatabase] OnReceiveItemsFail. ex:" + (error ? error->Message() : ""));
    for (const Waiting& caller : std::exchange(waiting, {}))
        caller.onFail(error);
}

// --- Looking up

std::shared_ptr<const InventoryItem> ItemDatabase::GetItem(const std::string& itemName) const {
    const auto found = itemDatabase.find(itemName);
    if (found != itemDatabase.end())
        return found->second;
    if (!itemName.empty())
        Log::Error("[ItemDatabase] GetItem. Item " + itemName + " does not exist in our database");
    return nullptr;
}

namespace {
template <typename T, typename Test>
std::shared_ptr<const T> FirstOf(const ItemDatabase::List<T>& list, Test test) {
    return FindWhere(list, [&](const auto& each) { return test(*each); });
}
} // namespace

std::shared_ptr<const CyclistItem> ItemDatabase::GetCyclistItemByID(int cyclistId) const {
    return FirstOf(I_Cyclists,
                   [&](const CyclistItem& card) { return card.CyclistId == cyclistId; });
}

std::shared_ptr<const CyclistItem>
ItemDatabase::GetCyclistItemByItemName(const std::string& name) const {
    return FirstOf(I_Cyclists, [&](const CyclistItem& card) { return card.Label() == name; });
}

const ItemDatabase::List<BikePartItem>* ItemDatabase::GetBikePartList(BikePartType type) const {
    return int(type) >= 0 && int(type) < BIKE_PARTS ? &bikeParts[int(type)] : nullptr;
}

std::shared_ptr<const ShopPackItem> ItemDatabase::GetStarterPackShopItem() const {
    return FirstOf(ShopPacksList,
                   [](const ShopPackItem& pack) { return pack.IAPLabel == "IAP_Starter-Pack"; });
}

std::shared_ptr<const BikePartItem>
ItemDatabase::FindBikePartItemFromLabel(const std::string& label) const {
    for (const List<BikePartItem>& parts : bikeParts)
        for (const auto& part : parts)
            if (part->Label() == label)
                return part;
    return nullptr;
}

std::shared_ptr<const ShopPackItem> ItemDatabase::FindShopPack(const std::string& nameLocId) const {
    return FirstOf(ShopPacksList,
                   [&](const ShopPackItem& pack) { return pack.NameLocId == nameLocId; });
}

ItemDatabase::IAPPtr ItemDatabase::GetIAP(const std::string& IAPName) const {
    const auto found = iapDatabase.find(IAPName);
    if (found != iapDatabase.end())
        return found->second;
    Log::Error("[ItemDatabase] GetIAP. IAP " + IAPName + " does not exist in our database");
    return nullptr;
}

ItemDatabase::IAPPtr ItemDatabase::GetIAPByStoreId(const std::string& storeId) const {
    return FirstOf(packages,
                   [&](const IAPPackage& package) { return package.Content->StoreId == storeId; });
}

const ItemDatabase::List<IAPPackage>* ItemDatabase::GetIAPShopList(IAPShopViewEnum view) const {
    return int(view) >= 0 && int(view) < 4 ? &packagesOfView[int(view)] : nullptr;
}

} // namespace Kwy::ResourcesManagement

#include "data/ItemDatabase.h"
#include "HeadlessGame.h"
#include "app/startup/BackendPlace.h"
#include "backend/TestClient.h"
#include "backend/client/Registry.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/LoginData.h"
#include "data/RaceTables.h"
#include "online/OrbituneManager.h"

#include <gtest/gtest.h>

namespace Kwy {

namespace Entities = Larkvane::Orbitune::Entities;

namespace {

template <typename T>
std::vector<T> ReadAll(const char* json) {
    return Larkvane::Orbitune::Fields::ReadList<T>(ParseJson(json));
}

// Returns whether the catalogue was complete before the call returned.
bool Load(const char* items, const char* packages) {
    const auto pack = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
        nullptr, nullptr, nullptr, "http", nullptr);
    pack->Items = ReadAll<Entities::Item>(items);
    pack->IAPPackages = ReadAll<Entities::IAPPackage>(packages);
    *OrbituneManager::ResourcesInitializer = pack;
    bool isLoaded = false;
    ItemDatabase::Instance().LoadItemDatabase(
        App::Current().Runner().Bind([&] { isLoaded = true; }), nullptr);
    return isLoaded;
}

template <typename T>
std::string Labels(const std::vector<std::shared_ptr<const T>>& list) {
    std::string labels;
    for (const auto& item : list)
        if constexpr (std::is_base_of_v<InventoryItem, T>)
            labels += item->Label() + " ";
        else
            labels += *item->Label + " ";
    return labels;
}

} // namespace

TEST(ItemDatabase, SortsItemsByTheirLabels) {
    HeadlessGame game;
    game.Expect("Failed to process: I_WHEEL_2_1");
    game.Expect("Failed to process: TeamSlot_9");
    game.Expect("Item Nothing does not exist");
    ASSERT_TRUE(Load(R"([
        {"label": "C_SOFT"}, {"label": "I_Cyclist_7", "properties": {"cyclist_id": "7"}},
        {"label": "I_WHEEL_1_1", "properties": {"t": 1, "r": 2, "q": 3}},
        {"label": "I_WHEEL_2_1", "properties": {"t": 1, "r": 2}},
        {"label": "TeamSlot_3", "properties": {"slots": 3}},
        {"label": "TeamSlot_1", "properties": {"slots": 1}}, {"label": "TeamSlot_9"},
        {"label": "Slot_1"}, {"label": "Booster_4"}, {"label": "IAP_Chest"},
        {"label": "I_IAP_No"}, {"label": "ShopPack_No"},
        {"label": "TeamSlot_2", "properties": {"slots": 2},
         "content": {"price": [{"C_SOFT": 100}, {"C_HARD": 5}, {"C_SOFT": 80}]}}])",
                     "[]"));
    const ItemDatabase& items = ItemDatabase::Instance();
    EXPECT_EQ(Labels(items.GetCyclistsList()), "I_Cyclist_7 ");
    EXPECT_EQ(Labels(*items.GetBikePartList(BikePartType::WHEEL)), "I_WHEEL_1_1 ");
    EXPECT_EQ(Labels(items.GetTeamSlotsList()), "TeamSlot_1 TeamSlot_2 TeamSlot_3 ");
    EXPECT_EQ(Labels(items.GetUpgradeSlotsList()), "Slot_1 ");
    EXPECT_EQ(Labels(items.GetPurchaseItemsList()), "IAP_Chest ");
    EXPECT_EQ(items.GetBoosterItemsList().at(0)->BoosterType, BoosterType::BOOSTER_TYPE_4_DANCER);
    EXPECT_TRUE(items.GetShopPacksList().empty());
    EXPECT_EQ(items.GetCyclistItemByID(7)->Label(), "I_Cyclist_7");
    EXPECT_TRUE(items.IsItemExists("C_SOFT") && !items.IsItemExists("I_WHEEL_2_1"));
    EXPECT_EQ(items.GetItem("Nothing"), nullptr);
    EXPECT_EQ(items.GetItem(""), nullptr);
    const LevelStaticData levels;
    EXPECT_EQ(levels.GetSoftCurrencyNeededToUnlockTeamSlot(1), 80);
    EXPECT_EQ(levels.GetHardCurrencyNeededToUnlockTeamSlot(1), 5);
    EXPECT_EQ(levels.GetHardCurrencyNeededToUnlockTeamSlot(4), 0);
}

TEST(ItemDatabase, SortsPackagesOfThisStoreByView) {
    HeadlessGame game;
    game.Expect("Failed to process: NoView");
    ASSERT_TRUE(Load("[]", R"([
        {"label": "Late_GOOGLESTORE", "content": {"store": "google", "store_id": "kwy.late"},
         "properties": {"Shop_View": "Packs", "Order": "2"}},
        {"label": "Early", "content": {"store": "google"},
         "properties": {"Shop_View": 3, "Order": 1}},
        {"label": "NoView", "content": {"store": "google"}, "properties": {"Order": 1}},
        {"label": "Elsewhere", "content": {"store": "apple"},
         "properties": {"Shop_View": "Packs", "Order": 0}}])"));
    const ItemDatabase& items = ItemDatabase::Instance();
    EXPECT_EQ(Labels(*items.GetIAPShopList(IAPShopViewEnum::Packs)), "Early Late ");
    EXPECT_EQ(items.GetIAPByStoreId("kwy.late"), items.GetIAP("Late"));
    EXPECT_EQ(items.GetIAPByStoreId(""), nullptr);
}

// Without a start-up pack the same things come from the backend, page by page.
TEST(ItemDatabase, ReadsTheWholeCatalogueInPages) {
    LocalBackend::Backend backend(LocalBackend::TestOptions(HomeBackend::ShippedContent()));
    TestClient client(
        [&](const LocalBackend::Request& request) { return backend.Handle(request); });
    const RunScope scope(client.run);
    const Value account = ParseJson(backend.Handle({"POST", "/accounts/tmp", {}, ""}).body);
    Larkvane::Orbitune::Services::Registry::SessionProvider().SetLoginData(
        std::make_shared<Larkvane::Orbitune::EmailPasswordLoginData>(
            account["email_address"].Text(), account["password"].Text(),
            LocalBackend::APPLICATION));
    int calls = 0;
    ItemDatabase& items = ItemDatabase::Instance();
    for (int i = 0; i < 2; ++i) // both callers hear of the later load
        items.LoadItemDatabase(App::Current().Runner().Bind([&] { ++calls; }), nullptr);
    for (int i = 0; i < 2000 && calls < 2; ++i)
        client.Frame(1.0 / 16);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(items.GetCyclistsList().size(), 200u);
    EXPECT_EQ(items.GetBikePartList(BikePartType::FRAME)->size(),
              items.GetBikePartList(BikePartType::PEDAL)->size());
    EXPECT_FALSE(items.GetShopPacksList().empty());
    EXPECT_FALSE(items.GetIAPShopList(IAPShopViewEnum::HardCurrency)->empty());
}

} // namespace Kwy

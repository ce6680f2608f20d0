#include "player/PlayerPhone.h"

#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/LoginData.h"
#include "base/Clock.h"
#include "data/BikeTables.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "online/OrbituneManager.h"
#include "runtime/Answer.h"

namespace Kwy {

using Larkvane::Orbitune::EmailPasswordLoginData;
using Larkvane::Orbitune::Services::Registry;

constexpr double FRAME = 1.0 / 16;
constexpr int JERSEYS = 6;

PlayerPhone::PlayerPhone(LocalBackend::TestBackend& test, const LocalBackend::Player& account)
    : PlayerPhone([&test](const LocalBackend::Request& request) { return (*test).Handle(request); },
                  account, [&test] { return test.now; }) {
    own = &test;
}

PlayerPhone::PlayerPhone(DirectHttp::Backend backend, const LocalBackend::Player& account,
                         std::function<DateTime()> clock)
    : backend(std::move(backend)), account(account), clock(std::move(clock)) {
    SwitchOn();
}

PlayerPhone::~PlayerPhone() {
    client.reset();
    Log::SetPlace(logBefore);
}

// Small tables, since the full ones would take most of each start. Each level pays its own number
// in coins, and an item of its own.
void PlayerPhone::SwitchOn() {
    phone->SwitchOn();
    client = std::make_unique<TestClient>(backend, phone);
    const RunScope scope(client->run);
    DeviceClock::SetSource(clock);
    Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
        account.email, account.password, LocalBackend::APPLICATION));
    OrbituneManager& manager = OrbituneManager::Instance();
    // As in the game: restarts if the menu is open, but lets a start under way go on.
    manager.OnSessionExpiredException = manager.Bind([this] {
        if (start.IsRunning())
            return;
        isLoaded = false;
        App::Current().Runner().Start(start, Load());
    });
    GameDataManager& data = GameDataManager::Instance();
    for (int level = 1; level <= LEVELS; ++level) {
        data.LevelStaticData.ExpRequiredForNextLevel.push_back(level * 100);
        data.LevelStaticData.RewardsForLevels.push_back(
            {{"C_SOFT", std::uint32_t(level)}, {"Level_" + std::to_string(level), 1}});
        data.LevelStaticData.ShouldFullStaminaRefillHappen.push_back(level % 4 == 0);
        data.LevelStaticData.HowManyStaminaToGive.push_back(level % 3);
    }
    data.TourTicketStaticData.RefillPriceForB = REFILL_CASH;
    for (int id = 1; id <= LocalBackend::RIDERS_IN_CATALOGUE; ++id) {
        const auto rider = std::make_shared<CyclistStaticData>();
        rider->CyclistId = id;
        rider->LeagueLevel = LeagueCategory::BRONZE;
        rider->Type = CyclistType::SPRINTER;
        rider->AvailableInShop = true;
        data.CyclistsStaticDataList.push_back(rider);
    }
    const auto bike = std::make_shared<BikeStaticData>();
    bike->Id = 101;
    bike->Label = "I_Bike_101"; // which every rider of a new player brings along
    bike->Rarity = LeagueCategory::BRONZE;
    bike->Speciality = CyclistType::SPRINTER;
    bike->AvailableInShop = true;
    data.BikesStaticDataList = {bike};
    for (int id = 1; id <= JERSEYS; ++id) {
        const auto jersey = std::make_shared<JerseyStaticData>();
        jersey->JerseyDataId = 20 + id;
        jersey->Cost = id % 2;
        data.JerseysStaticDataList.push_back(jersey);
    }
}

Task PlayerPhone::Load() {
    Answer<> catalogue;
    ItemDatabase::Instance().LoadItemDatabase(catalogue, catalogue);
    co_await catalogue;
    Answer<> profile;
    Profile().LoadPlayerProfile(profile, profile);
    co_await profile;
    Answer<> inventory;
    PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
    co_await inventory;
    GameDataManager::Instance().LoadDynamicData();
    Player::PayOwed();
    isLoaded = true;
}

void PlayerPhone::Start() {
    if (!client)
        SwitchOn();
    client->Run(Load());
}

void PlayerPhone::Begin() {
    const auto scope = Scope();
    App::Current().Runner().Start(start, Load());
}

void PlayerPhone::Die() {
    phone->Die();
    isLoaded = false;
    client.reset();
    start = {};
}

void PlayerPhone::Frames(double seconds) {
    for (double left = seconds; left > 0; left -= FRAME) {
        if (own)
            own->now = own->now + TimeSpan::FromSeconds(FRAME);
        client->Frame(FRAME);
    }
}

} // namespace Kwy

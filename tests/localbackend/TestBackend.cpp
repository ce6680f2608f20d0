#include "localbackend/TestBackend.h"
#include "TestSeed.h"

#include "base/Formats.h"
#include "base/Texts.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace Kwy::LocalBackend {

namespace {

constexpr std::pair<const char*, const char*> CONTENT[] = {
    {"pack/currencies.json", R"([{"label": "C_SOFT", "content": {"name": "Coins"}},
                                 {"label": "C_HARD", "content": {"name": "Cash"}}])"},
    {"pack/items.json", R"([
        {"label": "TeamSlot_1", "properties": {"slots": 1},
         "content": {"price": [{"C_SOFT": 100}, {"C_HARD": 5}]}},
        {"label": "I_ShopPack_Small", "properties": {"IsBike": "False", "Image": "-",
            "Pack_Type": 1, "Order": 1, "Bike_Parts": 0, "VisibleShop2021": 1, "fbest": 0,
            "Buy10": 1, "Rarity_bronze": 100, "Specialty_sprinter": 100, "Specialty_climber": 0,
            "Specialty_rouler": 0, "Specialty_barouder": 0, "Specialty_puncher": 0,
            "Specialty_domestique": 0, "Specialty_trialist": 0, "Specialty_leadout": 0},
         "content": {"name": "ID_SMALL_PACK", "price": [{"C_HARD": 1}]}},
        {"label": "I_ShopPack_Bike", "properties": {"IsBike": "True", "Image": "-",
            "Pack_Type": 1, "Order": 1, "Bike_Parts": 0, "VisibleShop2021": 1, "fbest": 0,
            "Buy10": 1, "Rarity_bronze": 100, "Specialty_sprinter": 100, "Specialty_climber": 0,
            "Specialty_rouler": 0, "Specialty_barouder": 0, "Specialty_puncher": 0,
            "Specialty_domestique": 0, "Specialty_trialist": 0, "Specialty_leadout": 0},
         "content": {"name": "ID_BIKE_PACK", "price": [{"C_HARD": 1}]}},
        {"label": "Booster_1"},
        {"label": "NotForSale", "content": {"name": "a keepsake"}},
        {"label": "Training", "content": {"upgrade_prices": [
            {"duration_seconds": 3600, "price": {"C_SOFT": 50}, "speedup_price": {"C_HARD": 2}}]}},
        {"label": "camp_b_hall_2", "content": {"upgrade_prices": [
            {"duration_seconds": 60, "price": {"C_SOFT": 100}}]}},
        {"label": "Energy", "content": {"autorefill": {"max": 5, "value_gained": 1,
                                                       "interval_seconds": 60}}},
        {"label": "Mill_1", "content": {"produces": {"produced_item_label": "C_SOFT", "max": 10,
                                                     "value_gained": 4, "interval_seconds": 100}}},
        {"label": "Mill_2", "content": {
            "upgrade_prices": [{"duration_seconds": 60, "price": {}, "speedup_price": {}}],
            "produces": {"produced_item_label": "C_SOFT", "max": 50, "value_gained": 7,
                         "interval_seconds": 100, "keep_production_after_upgrade": true}}}])"},
    {"pack/iap_packages.json", R"([{"label": "Chest", "content": {"store": "google",
        "store_id": "kwy.chest", "added_value": [{"item_label": "C_HARD", "quantity": 40}]}},
        {"label": "Purse", "properties": {"Shop_View": "HardCurrency", "Order": "1",
            "Store_Type": "Consumable", "Proposed_Prize": "1.99", "Image": "-"},
         "content": {"store": "google", "store_id": "kwy.cash_1",
            "added_value": [{"item_label": "C_HARD", "quantity": 40}]}}])"},
    {"pack/leagues_config.json", R"([{"label": "LeaguesConfiguration", "content": {
        "rating_property_name": "LeagueLevel", "leagues": [
            {"name": "first", "size": 2, "min_rating": 200, "max_rating": 999, "rewards": []},
            {"name": "second", "size": 2, "min_rating": 1000, "max_rating": 9999,
             "rewards": [{"rank_range_start": 1, "rank_range_end": 1, "items": {"C_HARD": 7}}]}]}}])"},
    {"pack/settings.json", R"([{"label": "CLAN_LEADERBOARDS_CONFIGURATION", "content": {
        "type": "JSON", "data": {"enable_cvc_leaderboard": true}}}])"},
    {"backend/profiles.json", R"({"default_profile": {"items": {"C_SOFT": 500, "C_HARD": 50,
            "I_Cyclist_1": 1, "I_Cyclist_2": 1, "I_Cyclist_3": 1, "I_Cyclist_4": 1, "I_Cyclist_5": 1,
            "I_Cyclist_6": 1},
        "properties": {"TUTORIAL_STEP_VER2": 1}}})"},
    {"backend/boards.json", R"([{"name": "Highest"}, {"name": "Season", "type": "league"},
        {"name": "Latest", "is_worse_score_accepted": true},
        {"name": "Fastest", "is_order_ascending": true}])"},
    {"files.json", R"([{"label": "kwy2017_static_bike_exchange_config",
        "path": "tables/kwy2017_static_bike_exchange_config.json", "version": 1, "size": 1,
        "checksum": "", "updated": "2026-01-05T00:00:00.0000000+00:00"}, {"label": "table", "path": "tables/table.json", "version": 7, "size": 2,
        "checksum": "d751713988987e9331980363e24189ce", "mime": "",
        "updated": "2026-01-05T00:00:00.0000000+00:00"}])"},
    {"tables/table.json", "[]"},
    {"dated/weekly_events.json", R"({"table": "kwy2016_static_weekly_events", "first": "2026-02-02",
        "days": 7, "before": 1, "after": 1, "dates": ["begin", "end"], "turns": [
            [{"id": "{n}", "begin": "0", "end": "7", "name": "flat", "logo": "{address}/a.png"}],
            [{"id": "{n}", "begin": "0", "end": "7", "name": "hilly"}]]})"},
    {"dated/clan_events.json", R"({"table": "kwy2019_static_clan_events", "first": "2026-02-02",
        "days": 7, "before": 1, "after": 1, "dates": [], "turns": [[{"id": "{n}"}]]})"},
    {"tables/kwy2017_static_bike_exchange_config.json",
     R"([{"label": "Pedal", "elements_in_request": "4", "cost_of_request": "80"}])"},
};

// Thirty of them, from the weakest to the strongest.
std::string ComputerPlayers() {
    Value players = Value::List();
    for (int i = 0; i < 30; ++i)
        players.Add(Object({{"UniqueTeamName", "Computer " + std::to_string(i)},
                            {"TeamRating", 30 + 5 * i},
                            {"LeagueLevel", 200 + 60 * i},
                            {"LeagueInternalName", i < 14 ? "first" : "second"}}));
    return WriteJson(players);
}

std::string WithRiders(const std::string& items) {
    Value all = ParseJson(items);
    for (int id = 1; id <= RIDERS_IN_CATALOGUE; ++id)
        all.Add(Object({{"label", "I_Cyclist_" + std::to_string(id)},
                        {"properties", Object({{"cyclist_id", id}})}}));
    return WriteJson(all);
}

// Written once, gone with the process.
struct ContentFolder {
    explicit ContentFolder(bool computers);
    ~ContentFolder() { std::filesystem::remove_all(root); }

    std::filesystem::path root;
};

ContentFolder::ContentFolder(bool computers)
    : root(std::filesystem::temp_directory_path() /
           ("kwy-backend-" + std::to_string(getpid()) + (computers ? "-full" : ""))) {
    for (const auto& [name, text] : CONTENT) {
        std::filesystem::create_directories((root / name).parent_path());
        WriteFile(root / name, name == std::string("pack/items.json") ? WithRiders(text) : text);
    }
    if (computers) {
        WriteFile(root / "backend/players.json", ComputerPlayers());
        WriteFile(root / "backend/clans.json", R"({"clans": [["Col Hunters", "fr", 200, 8, "Up!"],
            ["Polka Dots", "si", 5000, 3, "Dance!"]], "logos": 4, "lines": {
            "greeting": ["Hi {0}"], "talk": ["Good race", "Up"], "arrival": ["Hello"],
            "answer": ["Yes"], "thanks": ["Thanks, {0}"]}})");
        WriteFile(root / "backend/talk.json", R"({"French": {"greeting": ["Salut {0}"]}})");
    }
}

} // namespace

Options TestOptions(std::string content) {
    Options options;
    options.content = std::move(content);
    options.applicationKey = APPLICATION;
    options.passwordRounds = 1;
    options.random = std::make_shared<Random>(500 + TestSeed());
    return options;
}

std::string TestBackend::Content(bool computers) {
    static const ContentFolder quiet(false), full(true);
    return (computers ? full : quiet).root;
}

TestBackend::TestBackend(std::string database, bool computers)
    : database(std::move(database)), computers(computers) {
    Restart();
}

TestBackend::~TestBackend() {
    if (const char* folder = std::getenv("KWY_RECORD"); folder && !recorded.empty())
        WriteFile(std::filesystem::path(folder) / Md5(recorded), recorded);
}

void TestBackend::Record(const std::string& request, const Value& body, const Response& answer) {
    if (!std::getenv("KWY_RECORD"))
        return;
    std::string line = request + (body.IsNone() ? "" : " " + WriteJson(body));
    for (const std::string& profile : profiles)
        line = ReplaceAll(line, profile, "{p}");
    if (!lastId.empty())
        line = ReplaceAll(line, lastId, "{i}");
    recorded += line + "\n";
    lastId = IdIn(answer);
}

std::string IdIn(const Response& answer) {
    if (!answer.body.starts_with("{") && !answer.body.starts_with("["))
        return "";
    const Value value = ParseJson(answer.body);
    return (value.IsList() && !value.Empty() ? value[0] : value)["id"].TextOr("");
}

void TestBackend::Restart() {
    backend.reset();
    Options options = TestOptions(Content(computers));
    options.database = database;
    options.language = language;
    options.clock = [this] { return now; };
    options.random = random;
    backend = std::make_unique<Backend>(std::move(options));
}

Response TestBackend::Send(const std::string& request, const Value& body,
                           const std::string& session, const std::string& requestId) {
    const std::size_t blank = request.find(' ');
    Request sent;
    sent.method = request.substr(0, blank);
    sent.target = ReplaceAll(request.substr(blank + 1), "{a}", APPLICATION);
    sent.headers = {{"Host", "127.0.0.1:80"}};
    if (!session.empty())
        sent.headers.emplace_back("authorization", session);
    if (!requestId.empty())
        sent.headers.emplace_back("Orbitune-Request-Id", requestId);
    if (!body.IsNone())
        sent.body = WriteJson(body);
    const Response answer = backend->Handle(sent);
    Record(request, body, answer);
    return answer;
}

Value TestBackend::Ask(const std::string& request, const Value& body, const std::string& session,
                       const std::string& requestId) {
    const Response response = Send(request, body, session, requestId);
    EXPECT_TRUE(response.status == 200 || response.status == 201)
        << request << ": " << response.status << " " << response.body;
    return ParseJson(response.body);
}

Player TestBackend::NewPlayer() {
    Player player;
    const Value account = Ask("POST /accounts/tmp");
    player.account = account["id"].Text();
    player.email = account["email_address"].Text();
    player.password = account["password"].Text();
    player.session = LogIn(player);
    player.profile =
        Ask("POST /profiles",
            Object({{"account_id", player.account}, {"profile_template", "default_profile"}}),
            player.session)["id"]
            .Text();
    profiles.push_back(player.profile);
    return player;
}

std::string TestBackend::LogIn(const Player& player) {
    return Ask("POST /sessions", Object({{"email_address", player.email},
                                         {"password", player.password},
                                         {"application_id", APPLICATION}}))["id"]
        .Text();
}

std::int64_t TestBackend::Owns(const Player& player, const std::string& item) {
    return Ask("GET /profiles/{a}/" + player.profile + "/inventory", {},
               player.session)["properties"]["items"][item]
        .LongOr(0);
}

Value Object(std::vector<Value::Pair> pairs) {
    return Value::Object(std::move(pairs));
}

void DeleteDatabase(const std::string& file) {
    for (const char* ending : {"", "-wal", "-shm", ".copy"})
        std::filesystem::remove(file + ending);
}

std::string TypeOf(const Response& refusal) {
    return refusal.body.starts_with("{") ? ParseJson(refusal.body)["type"].TextOr("") : "";
}

} // namespace Kwy::LocalBackend

#include "backend/client/Registry.h"
#include "base/Clock.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "content/ShippedGame.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/StageMaps.h"
#include "engine/Bundle.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <regex>
#include <set>

#include <fnmatch.h>

// Reads everything that the game is shipped with, as a player has it on several days, and names
// every break with its table, row and column. Sections of the catalogue are treated like tables;
// patterns are like those of file names.
namespace Kwy {
namespace {

using Larkvane::Orbitune::Services::Registry;

// The kinds of things that cells name, and the column that defines each.
struct Source {
    const char *kind, *table, *column;
};
const Source SOURCES[] = {
    {"text", "kwy2016_localization", "id"},
    {"rider", "*_cyclists", "cyclist_id"},
    {"jersey", "*_jerseys", "id"},
    {"team", "*_teams", "id"},
    {"flag", "*_flags", "flag"},
    {"race", "*_competitions", "id"},
    {"stage", "*_etapes", "id"},
    {"environment", "*_environments", "environment_name"},
    {"weather", "*_weather_config", "weather_id"},
    {"matchmaking", "*_matchmaking_systems", "match_sys_id"},
    {"league", "*_leaguesLevelUpRewards", "league"},
    {"reward", "*_rewards_config", "id"},
    {"trigger", "*_promotions_triggers", "id"},
    {"tier", "*_promotions", "tier_id"},
    {"parts pack", "*_bike_parts_events_packs", "id"},
    {"parts stages", "*_bike_parts_events_stages", "conf_id"},
    {"clan stages", "*_clan_events_stages", "conf_id"},
    {"rider stages", "*_static_cyclist_events_stages", "id"},
    {"item", "items", "label"},
    {"store package", "iap_packages", "label"},
};

// The cells that name them. Where naming nothing is allowed, the cell is 0 or empty.
enum class None { FORBIDDEN, ALLOWED };
struct Reference {
    const char *tables, *columns, *kind;
    None none = None::FORBIDDEN;
};
const Reference REFERENCES[] = {
    {"*_teams", "rider[1-5]", "rider"},
    {"*_teams", "jersey_id", "jersey"},
    {"*", "nationality", "flag"},
    {"*_flags", "flag", "text"},
    {"*_additional_players", "c[1-5]_id", "rider"},
    {"*_competitions", "t[1-9] t[1-4][0-9]", "team"},
    {"*_competitions", "r_s[1-5]_p", "pack", None::ALLOWED},
    {"*_etapes", "c_id", "race"},
    {"*_etapes", "env", "environment"},
    {"*_etapes", "map", "map"},
    {"*", "weather weather_id", "weather"},
    {"*", "opp_match_id match_id", "matchmaking"},
    {"*", "stage_id stage_etapeId etapeId s_id", "stage"},
    {"*_bike_parts_events", "stages_conf", "parts stages"},
    {"*_bike_parts_events", "[0-4]_p_rewards", "parts pack"},
    {"*_clan_events", "stages_conf", "clan stages"},
    {"*_clan_events", "hub_link tab_link", "address"},
    {"*_static_cyclist_events", "stages_conf", "rider stages"},
    {"*_cyclist_events_stages", "cyclist r_cyclist", "rider"},
    {"*_cyclist_events_stages", "r_pack", "pack"},
    {"*_clan_events *_pack_events", "p[1-4]_r", "pack"},
    {"*", "*_reward_type", "item"},
    // Their amounts are multiplied by what the player's career pays.
    {"*_weekly_events *_daily_challenges", "*_reward_type", "coin"},
    {"*", "*_reward_cyclist_id", "rider", None::ALLOWED},
    {"*_clan_reward_config", "pack_reward_name", "pack"},
    {"*_daily_rewards_data", "pack", "pack"},
    {"*_daily_tasks", "*_r", "reward"},
    {"*_wheel_of_fortune_rewards", "name", "prize"},
    {"*_information_popup", "Pack_Name", "pack", None::ALLOWED},
    {"*_promotions", "trigger_id", "trigger"},
    {"*_promotions", "tier_unlock tier_downgrade", "tier"},
    {"*_promotions", "price_iap", "store package"},
    {"*_promotions", "price_currency", "item"},
    {"*_promotions", "p_pack", "pack", None::ALLOWED},
    {"*_actions_leveling", "build_or_tech", "item"},
    {"*_bike_exchange_config", "label", "item"},
    {"*_bikes_definition", "label", "item"},
    {"*_bike_upgrades_definition", "p_part", "item"},
    {"items", "cyclist_id", "rider"},
    {"items", "league", "league number"},
    {"items", "IAPLabel", "store package"},
    {"items", "build_req produced_item_label r_type unlock_t cancel_price", "item"},
    {"items settings", "price:key speedup_price:key reward:key", "item"},
    // Any other requirement could never be met.
    {"items", "requirements:key", "camp"},
    {"iap_packages", "item_label", "item"},
    {"leagues_config profiles", "items:key", "item"},
    {"leagues_config", "name", "league"},
    {"settings", "competitionId", "race"},
    {"players", "D", "rider"},
    {"players", "Jersey MultiJersey", "jersey"},
    {"players", "Nationality MultiNationality", "flag"},
    {"players", "LeagueInternalName", "league"},
};

// Things that the code names.
const struct {
    const char *kind, *names;
} KNOWN[] = {
    {"rider", "2 11 15 30 36 43"},
    {"jersey", "23"},
    {"race", "1001 1002 1003"},
    {"stage", "100101 100105"},
    {"environment", "CountrysideFrance CountrysideUnitedKingdom"},
    {"pack", "ID_SMALL_SHOP_PACK"},
    {"store package", "IAP_Starter-Pack IAP_Spin_Token-1 IAP_Spin_Token-5"},
    {"item", "C_SOFT C_HARD XP BIKE_PARTS SPIN_TOKEN SPIN_TOKEN_BLUE I_Bike_101 I_Cyclist_2"},
};

// Cells that number the rows with the same `group` from 1, without a gap, in any order.
const struct {
    const char *table, *column, *group;
} COUNTED[] = {
    {"*_cyclists", "cyclist_id", ""},
    {"*_teams", "id", ""},
    {"*_jerseys", "id", ""},
    {"*_competitions", "order", ""},
    {"*_etapes", "num", "c_id"},
    {"*_leveldata", "level", ""},
    {"*_actions_leveling", "level", "id"},
    {"*_cyclist_events_stages", "num", "id"},
    {"*_wheel_of_fortune_rewards", "order", "config_id"},
    {"*_daily_rewards_data", "day", ""},
    {"*_rewards_config", "id", ""},
};

// Shares of a `whole`: their sum over all rows with the same `group`.
const struct {
    const char *table, *columns, *group;
    double whole;
} SHARES[] = {
    {"*_wheel_of_fortune_rewards", "probability", "config_id", 100},
    {"*_rider_market", "r[1-6]", "lvl", 1},
    {"*_rider_market", "s[1-3]", "lvl", 1},
    {"*_bike_market", "r[1-6]", "lvl", 1},
    {"*_bike_market", "s[1-3]", "lvl", 1},
    {"items", "Rarity_*", "label", 100},
    {"items", "Specialty_*", "label", 100},
};

// Numbers and dates that rise from column to column.
const struct {
    const char *tables, *columns;
} RISING[] = {
    {"*_etapes", "rps1 rps2 rps3 rps4 rps5"},
    {"*_etapes", "f3_r_s f3_r_s_s2 f3_r_s_s3 f3_r_s_s4 f3_r_s_s5"},
    {"*_etapes", "f1_r_s f2_r_s f3_r_s"},
    {"*_etapes", "b_tt w_tt"},
    {"*_competitions", "r_s1_s r_s2_s r_s3_s r_s4_s r_s5_s"},
    {"*", "cbr1 cbr2"},
    {"*", "csb1 csb2 csb3"},
    {"*", "p1_p p2_p p3_p p4_p"},
    {"*", "p1_req p2_req p3_req"},
    {"*", "0_req 1_req 2_req 3_req 4_req"},
    {"*", "tier1_end_pos tier2_end_pos tier3_end_pos"},
    {"*", "yellow_tier1_end_pos yellow_tier2_end_pos yellow_tier3_end_pos yellow_tier4_end_pos"},
    {"*", "green_tier1_end_pos green_tier2_end_pos green_tier3_end_pos green_tier4_end_pos"},
    {"*", "polka_tier1_end_pos polka_tier2_end_pos polka_tier3_end_pos polka_tier4_end_pos"},
    {"*", "date_begin date_end"},
    {"*", "date_start date_end"},
    {"*", "d_b d_e"},
};

// Those that rise from row to row, among rows with the same `group`.
const struct {
    const char *table, *column, *group;
} RISING_ROWS[] = {
    {"*_leveldata", "points_req", ""},
    {"*_leveldata", "soft_reward", ""},
    {"*_clan_reward_config", "fans_req", ""},
    {"*_leaguesLevelUpRewards", "soft_reward", ""},
    {"*_actions_leveling", "price_soft", "id"},
    {"*_bike_upgrades_definition", "p_soft", "type rarity"},
    {"*_etapes", "rps1", "c_id"},
    {"*_competitions", "req_stars", ""},
};

bool Fits(const std::string& name, const std::string& patterns) {
    const std::vector<std::string> all = SplitNonEmpty(patterns, ' ');
    return std::any_of(all.begin(), all.end(), [&name](const std::string& pattern) {
        return fnmatch(pattern.c_str(), name.c_str(), 0) == 0;
    });
}

// A row of a table, or a thing of the catalogue with all that lies inside it.
struct Row {
    std::string table, name;
    std::vector<std::pair<std::string, std::string>> cells;

    // Inner objects give their members, and each key under the name of the object with ":key".
    void Add(const std::string& column, const Value& value) {
        if (value.IsList()) {
            for (const Value& item : value.Items())
                Add(column, item);
        } else if (value.IsObject()) {
            for (const auto& [key, member] : value.Pairs()) {
                cells.emplace_back(column + ":key", key);
                Add(key, member);
            }
        } else {
            cells.emplace_back(column, value.ToText());
        }
    }
    const std::string* Find(std::string_view column) const {
        const auto found = std::find_if(cells.begin(), cells.end(),
                                        [&](const auto& cell) { return cell.first == column; });
        return found == cells.end() ? nullptr : &found->second;
    }
    std::string Group(const std::string& columns) const {
        std::string group;
        for (const std::string& column : SplitNonEmpty(columns, ' '))
            if (const std::string* cell = Find(column))
                group += *cell + " ";
        return group;
    }
};

// Every number or date as one that can be compared.
double Amount(const std::string& cell) {
    if (const auto number = TryParseDouble(cell))
        return *number;
    const auto date = TryParseDate(cell);
    return date ? double(date->ticks) : std::nan("");
}

// What the first rider over a gate wins there.
int BestSprint(const EtapeGateTypeStaticData& scale, const EtapeStaticData& stage,
               const EtapeGateStaticData& gate) {
    if (!gate.IsFinishLine)
        return gate.IsSprintGate() ? scale.SprintIntermediate.front() : 0;
    if (stage.Type != EtapeType::ETAPE_NORMAL)
        return scale.SprintFinishTimeTrial.front();
    const std::vector<int>* const finishes[] = {&scale.SprintFinishFlat,
                                                &scale.SprintFinishMediumMountains,
                                                &scale.SprintFinishHardMountains};
    return finishes[int(stage.FinishType)]->front();
}

int BestClimb(const EtapeGateTypeStaticData& scale, const EtapeGateStaticData& gate) {
    if (!gate.IsMountainGate())
        return 0;
    const std::vector<int>* const climbs[] = {&scale.MountainHC, &scale.MountainCAT1,
                                              &scale.MountainCAT2, &scale.MountainCAT3,
                                              &scale.MountainCAT4};
    const int points = climbs[int(gate.Type) - int(EtapeGateType::GATE_TYPE_MOUNTAIN_HC)]->front();
    return gate.IsFinishLine && scale.ShouldPointsBeDoubledForMountainGatesOnFinishLine ? 2 * points
                                                                                        : points;
}

class Content : public testing::Test {
protected:
    // Reports each mistake once, however many days have it.
    void Break(const std::string& where, const std::string& what) {
        if (breaks.insert(where + ": " + what).second)
            ADD_FAILURE() << where << ": " << what;
    }
    void Break(const Row& row, const std::string& column, const std::string& what) {
        Break(row.table + ", row " + row.name + ", column " + column, what);
    }

    void ReadRows(const ShippedGame& game);
    void ReadNames();
    void CheckReferences();
    void CheckNumbers();
    void CheckStages();
    void CheckEvents(const std::string& day);
    void CheckTexts(const Value& rows);

    std::vector<Row> rows;
    std::map<std::string, std::set<std::string>> names; // by kind
    std::set<std::string> breaks;
};

void Content::ReadRows(const ShippedGame& game) {
    rows.clear();
    const auto read = [this](const std::string& table, const Value& list) {
        for (std::size_t i = 0; i < list.Size(); ++i) {
            const std::string label = list[i]["label"].TextOr("");
            Row& row = rows.emplace_back(
                Row{table, std::to_string(i + 1) + (label.empty() ? "" : " (" + label + ")"), {}});
            for (const auto& [column, cell] : list[i].Pairs())
                row.Add(column, cell);
        }
    };
    for (const auto& [label, table] : game.tables)
        read(label, table);
    for (const std::string file : {"pack/items", "pack/iap_packages", "pack/settings",
                                   "pack/leagues_config", "backend/players", "backend/profiles"}) {
        const Value section = ParseJson(ReadFile(BuiltIn::Folder() + "/../" + file + ".json"));
        read(file.substr(file.find('/') + 1), section.IsList() ? section : Value::List({section}));
    }
}

void Content::ReadNames() {
    names.clear();
    for (const Row& row : rows) {
        for (const Source& source : SOURCES)
            if (Fits(row.table, source.table))
                if (const std::string* name = row.Find(source.column))
                    names[source.kind].insert(ReplaceAll(*name, "_GOOGLESTORE", ""));
        const std::string* label = row.Find("label");
        if (row.table != "items" || !label)
            continue;
        if (label->starts_with("I_ShopPack"))
            names["pack"].insert(*row.Find("name"));
        if (label->starts_with("camp_"))
            names["camp"].insert(*label);
    }
    names["prize"] = names["pack"];
    names["prize"].insert({"C_SOFT", "C_HARD", "BIKE_PARTS", "ID_SPIN_TOKEN", "ID_STAMINA"});
    names["coin"] = {"C_SOFT"};
    names["league number"] = {"1", "2", "3", "4", "5", "6"};
    for (const std::string& map : BuiltIn::Names("maps/"))
        names["map"].insert(ReplaceAll(ReplaceAll(map, "maps/", ""), ".xml", ""));
    for (const auto& picture :
         std::filesystem::directory_iterator(BuiltIn::Folder() + "/../pictures"))
        names["address"].insert(Registry::PlatformURL() + "/pictures/" +
                                picture.path().filename().string());
    for (const auto& [kind, wanted] : KNOWN)
        for (const std::string& name : SplitNonEmpty(wanted, ' '))
            if (!names[kind].contains(name))
                Break("the game's own code", "there is no " + std::string(kind) + " " + name);
}

void Content::CheckReferences() {
    // Patterns are matched once for each column, not for each cell.
    std::map<std::pair<std::string, std::string>, std::vector<const Reference*>> rules;
    for (const Row& row : rows)
        for (const auto& [column, cell] : row.cells) {
            const auto [found, isNew] = rules.try_emplace({row.table, column});
            if (isNew)
                for (const Reference& rule : REFERENCES)
                    if (Fits(row.table, rule.tables) && Fits(column, rule.columns))
                        found->second.push_back(&rule);
            for (const Reference* rule : found->second) {
                if (rule->none == None::ALLOWED && (cell.empty() || cell == "0"))
                    continue;
                for (const std::string& name : Split(cell, ';'))
                    if (!names[rule->kind].contains(name))
                        Break(row, column, "there is no " + std::string(rule->kind) + " " + name);
            }
            if (cell.starts_with("ID_") && !names["text"].contains(cell))
                Break(row, column, "there is no text " + cell);
        }
}

void Content::CheckNumbers() {
    for (const auto& [table, column, group] : COUNTED) {
        std::map<std::string, std::set<double>> counted;
        for (const Row& row : rows)
            if (const std::string* cell = Fits(row.table, table) ? row.Find(column) : nullptr)
                if (!counted[row.Group(group)].insert(Amount(*cell)).second)
                    Break(row, column, *cell + " is there twice");
        EXPECT_FALSE(counted.empty()) << table;
        for (const auto& [alike, numbers] : counted)
            if (*numbers.begin() != 1 || *numbers.rbegin() != double(numbers.size()))
                Break(table, std::string(column) + " has a gap " + alike);
    }
    for (const auto& [table, columns, group, whole] : SHARES) {
        std::map<std::string, double> sums;
        for (const Row& row : rows)
            if (Fits(row.table, table))
                for (const auto& [column, cell] : row.cells)
                    if (Fits(column, columns))
                        sums[row.Group(group)] += Amount(cell);
        EXPECT_FALSE(sums.empty()) << table;
        for (const auto& [alike, sum] : sums)
            if (std::abs(sum - whole) > whole * 1e-4)
                Break(table,
                      std::string(columns) + " of " + alike + "add up to " + FixedText(sum, 4));
    }
    for (const Row& row : rows)
        for (const auto& [tables, columns] : RISING) {
            if (!Fits(row.table, tables))
                continue;
            const std::string* before = nullptr;
            for (const std::string& column : SplitNonEmpty(columns, ' '))
                if (const std::string* cell = row.Find(column)) {
                    if (before && !(Amount(*before) < Amount(*cell)))
                        Break(row, column, *cell + " comes after " + *before);
                    before = cell;
                }
        }
    for (const auto& [table, column, group] : RISING_ROWS) {
        std::map<std::string, double> before;
        for (const Row& row : rows)
            if (const std::string* cell = Fits(row.table, table) ? row.Find(column) : nullptr) {
                const auto [last, isFirst] = before.emplace(row.Group(group), Amount(*cell));
                if (!isFirst && !(last->second < Amount(*cell)))
                    Break(row, column, *cell + " is no more than in the row before");
                last->second = Amount(*cell);
            }
        EXPECT_FALSE(before.empty()) << table;
    }
}

// A script draws each map from one line of text, so a careless line may give a stage that cannot be
// raced, or stars that cannot be won.
void Content::CheckStages() {
    constexpr int SHORTEST = 300, LONGEST = 900, FIRST_GATE = 80, BETWEEN_GATES = 66; // tiles
    constexpr int TILES_PER_KM = 10, HIGHEST_SPAN = 200;                              // in steps
    const GameDataManager& data = GameDataManager::Instance();
    for (const CompetitionPtr& race : data.CareerStaticData.Competitions) {
        const EtapeGateTypeStaticData& scale =
            data.EtapeGateTypeStaticDataDictionary.at(race->TypeRawValue);
        for (const EtapePtr& stage : race->EtapeStaticDataList) {
            const std::string where = "the map " + stage->MapFileName;
            SaveHelper::LoadStaticEtapeGatesAndMessages(stage);
            const auto [low, high] =
                std::minmax_element(stage->RawData.begin(), stage->RawData.end());
            const int tiles = stage->LastGateStaticData->TilePosition + 1;
            if (tiles < SHORTEST || tiles > LONGEST)
                Break(where, "it has " + std::to_string(tiles) + " tiles");
            if (*high - *low > HIGHEST_SPAN)
                Break(where, "it spans " + std::to_string(*high - *low) + " steps of height");
            if (std::abs(stage->DistanceKM - float(tiles) / TILES_PER_KM) > 0.01f)
                Break(where, "the table calls it " + FixedText(stage->DistanceKM, 1) + " km long");
            int last = FIRST_GATE - BETWEEN_GATES, sprint = 0, mountain = 0;
            for (const GatePtr& gate : stage->EtapeGatesStaticData) {
                if (gate->Type == EtapeGateType::GATE_TYPE_START_LINE)
                    continue;
                if (gate->TilePosition - last < BETWEEN_GATES)
                    Break(where, "the gate on tile " + std::to_string(gate->TilePosition) +
                                     " comes too early");
                if (gate->Name.empty())
                    Break(where, "a gate has no name");
                last = gate->TilePosition;
                sprint += BestSprint(scale, *stage, *gate);
                mountain += BestClimb(scale, *gate);
            }
            const bool isRaced = stage->Type == EtapeType::ETAPE_NORMAL;
            if (isRaced && stage->SubType == EtapeSubType::NORMAL_MOUNTAIN ? !mountain : !sprint)
                Break(where, "it lacks the gate of its kind");
            // One rider can win this much, and his teammates add theirs.
            for (const EtapeObjectiveTierStaticData& star : stage->ObjectivesStaticData.Objectives)
                if (star.SprintPointsToGather > sprint || star.MountainPointsToGather > mountain)
                    Break(where, "star " + std::to_string(star.StarNumber) +
                                     " asks for too many of its " + std::to_string(sprint) +
                                     " sprint and " + std::to_string(mountain) +
                                     " mountain points");
        }
    }
}

// On every day an event of each kind must run.
void Content::CheckEvents(const std::string& day) {
    const GameDataManager& data = GameDataManager::Instance();
    const DateTime now = DeviceClock::UtcNow();
    const auto runs = [now](const auto& events) {
        return std::any_of(events.begin(), events.end(), [now](const auto& event) {
            return event.StartTime <= now && now < event.EndTime;
        });
    };
    const auto check = [&](const char* name, const auto&... events) {
        if (!(runs(events) || ...))
            Break(day, std::string("no ") + name + " runs");
    };
    check("weekly event", data.WeeklyEventStaticDataList);
    check("cup", data.CompetitionEventStaticDataList,
          data.CompetitionEventStaticDataListSecondSlot); // they take turns
    check("event for packs", data.PackEventsStaticDataList);
    check("daily challenge", data.DailyChallengesStaticDataList);
    check("clan event", data.ClanEventsStaticDataList);
    check("rider event", data.CyclistEventsStaticDataList);
    check("event for bike parts", data.BikePartsEventsStaticDataList);
}

void Content::CheckTexts(const Value& texts) {
    const std::regex placeholder(R"(\{\d\})"), brace(R"([{}])");
    // Only these are filled in from {0} on.
    const std::regex fromZero(
        "ID_NO_SPACE_POPUP_DESC_2|ID_(SHORT_)?MAINTENANCE_.*BODY|ID_SEASON|ID_CAREER_NEXT_SEASON|"
        "ID_STAGES_OF_SEASON|ID_PRICE_REDUCTION|ID_TWEET_.*|"
        "ID_PACK_REWARD_CYCLIST_.*|ID_BOOSTER_.*_DESC");
    const auto placeholders = [&placeholder](const std::string& text) {
        return std::multiset<std::string>(
            std::sregex_token_iterator(text.begin(), text.end(), placeholder), {});
    };
    for (const Value& row : texts.Items()) {
        const std::string& id = row["id"].Text();
        const std::string english = row["ENGLISH"].Text();
        const auto wanted = placeholders(english);
        if (wanted.contains("{0}") && !std::regex_match(id, fromZero))
            Break("the text " + id, "nothing fills its {0}");
        for (const auto& [language, cell] : row.Pairs()) {
            if (language == "id")
                continue;
            const std::string text = cell.ToText(), where = "the text " + id + " in " + language;
            if (text.empty() != english.empty())
                Break(where, "it is empty");
            if (placeholders(text) != wanted)
                Break(where, "its placeholders differ from the English ones");
            if (std::regex_search(std::regex_replace(text, placeholder, ""), brace))
                Break(where, "it has a stray brace");
        }
    }
}

TEST_F(Content, FitsTogetherOnEveryDay) {
    // An ordinary day, the ends of a year and of a leap month, and one years ahead.
    for (const char* day : {"2026-06-15 12:00:00Z", "2026-12-31 23:59:59Z", "2028-02-29 00:00:00Z",
                            "2031-09-07 06:30:00Z"}) {
        ShippedGame game(day);
        game.Load();
        for (const std::string& complaint : game.complaints)
            Break("loading", complaint);
        ReadRows(game);
        ReadNames();
        CheckReferences();
        CheckNumbers();
        CheckStages();
        CheckEvents(day);
        CheckTexts(game.tables.at("kwy2016_localization"));
        const Value& tasks = game.tables.at("kwy2018_static_daily_tasks");
        if (tasks.Items().front()["train_r"].TextOr("").empty())
            Break("the first lesson's task", "it pays nothing");
    }
}

} // namespace
} // namespace Kwy

#include "app/startup/BackendPlace.h"
#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "localbackend/Calendar.h"

#include <gtest/gtest.h>

#include <map>

namespace Kwy {
namespace {

struct TableOfEvents {
    const char *table, *begin, *end, *stage, *prize;
};
constexpr TableOfEvents TABLES_OF_EVENTS[] = {
    {"kwy2017_static_pack_events", "d_b", "d_e", "etapeId", ""},
    {"kwy2019_static_cyclist_events", "d_b", "d_e", "", "stages_conf"},
    {"kwy2018_static_competition_events", "date_begin", "date_end", "stage_etapeId",
     "yellow_tier1_reward_cyclist_id"},
    {"kwy2018_static_competition_events_second_slot", "date_begin", "date_end", "stage_etapeId",
     "yellow_tier1_reward_cyclist_id"},
};

// On each day of a year there are a hunt, a rider event and one stage of one cup. Their stages and
// packs exist, and no rider is the prize of two events within twelve weeks.
TEST(EventYear, OffersSomethingEveryDay) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    const GameDataManager& data = GameDataManager::Instance();
    std::map<std::string, std::string> riderOfStar;
    for (const Value& row : game.tables.at("kwy2019_static_cyclist_events_stages").Items())
        riderOfStar[row["id"].Text()] = row["r_cyclist"].Text();

    const LocalBackend::Calendar calendar(HomeBackend::ShippedContent() + "/dated");
    std::map<std::string, std::pair<DateTime, DateTime>> won; // by rider: his first and last day
    const DateTime first = ParseDate("2026-01-05 12:00:00Z"); // a Monday
    for (int day = 0; day < 365; ++day) {
        const DateTime now = first + TimeSpan::FromDays(day);
        SCOPED_TRACE(DateText(now));
        std::map<std::string, Value> tables;
        for (auto& [name, rows] : calendar.Tables(now, ""))
            tables[name] = std::move(rows);
        int cups = 0;
        for (const TableOfEvents& kind : TABLES_OF_EVENTS) {
            int running = 0;
            for (const Value& row : tables[kind.table].Items()) {
                if (!(ParseDate(row[kind.begin].Text()) < now &&
                      now < ParseDate(row[kind.end].Text())))
                    continue;
                ++running;
                if (*kind.stage)
                    EXPECT_TRUE(
                        data.CareerStaticData.FindEtapeStaticData(row[kind.stage].ToLong()));
                for (const char* pack : {"p1_r", "p2_r", "p3_r", "p4_r"})
                    if (const Value* name = row.Find(pack))
                        EXPECT_TRUE(ItemDatabase::Instance().FindShopPack(name->Text()));
                if (!*kind.prize)
                    continue;
                std::string rider = row[kind.prize].Text();
                if (riderOfStar.contains(rider) && !*kind.stage)
                    rider = riderOfStar[rider];
                const auto [days, isNew] = won.try_emplace(rider, now, now);
                auto& [begin, last] = days->second;
                if (!isNew && (now - last).TotalDays() > 3) {
                    EXPECT_GE((now - begin).TotalDays(), 7 * 12) << "rider " << rider;
                    begin = now;
                }
                last = now;
            }
            const bool isCup = std::string(kind.table).find("competition") != std::string::npos;
            cups += isCup ? running : 0;
            if (!isCup)
                EXPECT_EQ(running, 1) << kind.table;
        }
        EXPECT_EQ(cups, 1);
    }
}

// A game that is never closed reads no new tables. With those of its start it has events for three
// weeks.
TEST(EventYear, IsKnownThreeWeeksAhead) {
    const DateTime start = ParseDate("2026-06-15 12:00:00Z");
    const LocalBackend::Calendar calendar(HomeBackend::ShippedContent() + "/dated");
    std::size_t kinds = 0;
    for (const auto& [table, rows] : calendar.Tables(start, "")) {
        if (table.find("event") == std::string::npos &&
            table.find("challenge") == std::string::npos)
            continue;
        DateTime end = start;
        for (const Value& row : rows.Items())
            end = std::max(end, ParseDate(row[row.Has("d_e") ? "d_e" : "date_end"].Text()));
        EXPECT_GE((end - start).TotalDays(), 21) << table;
        ++kinds;
    }
    EXPECT_EQ(kinds, 7u);
}

} // namespace
} // namespace Kwy

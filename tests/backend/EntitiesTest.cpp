#include "backend/client/Criteria.h"
#include "backend/client/Errors.h"
#include "backend/model/Accounts.h"
#include "backend/model/Achievements.h"
#include "backend/model/Boards.h"
#include "backend/model/Clan.h"
#include "backend/model/Gacha.h"
#include "backend/model/Message.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Profile.h"
#include "backend/model/Relation.h"
#include "backend/model/Resources.h"
#include "backend/model/Tournaments.h"
#include "backend/model/Transactions.h"

#include <gtest/gtest.h>

namespace Larkvane::Orbitune {
namespace {

using namespace Entities;
using ::Kwy::ErrorPtr, ::Kwy::IsA, ::Kwy::ParseJson, ::Kwy::WriteJson;

template <typename T>
std::string RoundTrip(const char* json) {
    return WriteJson(Fields::Read<T>(ParseJson(json)).ToDictionary());
}

} // namespace

TEST(BackendEntities, AreWrittenAsTheyWereRead) {
    struct Case {
        std::string (*through)(const char*);
        const char *read, *written; // no second text: the same
    };
    const Case CASES[] = {
        {RoundTrip<Profile>,
         R"({"id": "p", "name": "None", "ord": 0, "created": "2026-06-15T12:00:00+00:00",
             "is_active": true, "properties": {"z": 1, "a": {"b": 1.50}}})",
         nullptr},
        {RoundTrip<Relation>,
         R"({"id": "r", "relation_id": "l", "element_id": "e", "ord": -2, "properties": {}})",
         nullptr},
        {RoundTrip<Account>, R"({"id": 7, "fullname": "A", "role": null})", R"({"fullname": "A"})"},
        {RoundTrip<AccountOAuth>, R"({"id": "o", "provider_name": "google_oauth2"})", nullptr},
        {RoundTrip<Clan>,
         R"({"id": "c", "name": "n", "tag": "t", "is_open": true, "members_count": 3})", nullptr},
        {RoundTrip<ClanMember>, R"({"id": "m", "clan_id": "c", "role": "maintainer"})", nullptr},
        {RoundTrip<Message>,
         R"({"id": "m", "body": "b", "status": "seen", "delivery_mode": "message&push"})", nullptr},
        {RoundTrip<Item>,
         R"({"label": "Wheel", "resource_type": "Item", "content": {"name": "Wheel",
             "price": [{"C_SOFT": 100}, {"C_HARD": 5}], "upgrade_prices": [{"price": {"C_SOFT": 1},
             "speedup_price": {"C_HARD": 1}, "duration_seconds": 60}],
             "autorefill": {"max": 5, "value_gained": 1, "interval_seconds": 60}}})",
         nullptr},
        {RoundTrip<IAPPackage>,
         R"({"resource_type": "IAPPackage", "content": {"store": "google", "store_id": "s",
             "added_value": [{"item_label": "C_HARD", "quantity": 40}]}})",
         nullptr},
        {RoundTrip<Setting>,
         R"({"resource_type": "Setting", "content": {"data": [1, "two"], "type": "JSON"}})",
         nullptr},
        {RoundTrip<League>,
         R"({"size": 20, "name": "Tin", "min_rating": 200, "max_rating": 299, "rewards": [
             {"rank_range_end": 3, "rank_range_start": 1, "items": {"C_HARD": 7}}]})",
         nullptr},
        {RoundTrip<GachaConfig>,
         R"({"resource_type": "GachaConfig", "content": {"prices": [{"draws": 1,
             "price": {"C_HARD": 2}}]}})",
         nullptr},
        // What the game only reads is not sent back.
        {RoundTrip<Score>, R"({"id": "s", "rank": 1, "value": 40, "profile_id": "p"})",
         R"({"id": "s"})"},
        {RoundTrip<BuyTransaction>,
         R"({"id": "t", "type": "buy", "status": "completed", "properties": {"quantity": 2}})",
         R"({"id": "t", "type": "buy", "status": "completed"})"},
        {RoundTrip<ItemUpgrade>, R"({"id": "u", "item_label": "x"})", R"({"id": "u"})"},
    };
    for (const Case& c : CASES)
        EXPECT_EQ(c.through(c.read), WriteJson(ParseJson(c.written ? c.written : c.read)));
}

TEST(BackendEntities, ReadDetailsOfTheirKind) {
    const auto status = Fields::Read<RefillAndProducersStatusTransaction>(ParseJson(
        R"({"properties": {"Energy": {"total": 4, "last_refill_time": "2026-06-15T12:00:00Z"},
            "Mill": {"activated": "2026-06-15T13:30:00+01:00", "production_to_keep": 3}}})"));
    EXPECT_EQ(status.Properties->Find("Energy")->Total, 4u);
    EXPECT_FALSE(status.Properties->Find("Energy")->IsProducer);
    const RefillDetails& mill = *status.Properties->Find("Mill");
    EXPECT_TRUE(mill.IsProducer);
    EXPECT_EQ(mill.LastRefillTime, ::Kwy::ParseDate("2026-06-15 12:30:00Z"));

    const auto file = EntityFactories::FileHandlerFactory("https").FromDictionary(ParseJson(
        R"({"path": "http://files.example.com:80/a", "version": "12",
            "properties": {"file_size": 9, "_checksum": "ab"}})"));
    EXPECT_EQ(file.Path, "https://files.example.com/a");
    EXPECT_EQ(file.Version, 12u);
    EXPECT_EQ(file.Size(), 9);
    EXPECT_EQ(file.Checksum(), "ab");

    Setting rules;
    rules.Content = Setting::Configuration();
    rules.Content->Data = ParseJson(R"({"enable_cvc_leaderboard": true, "interval_days": 7,
        "cvc_score_calculation_method": "median", "rewards": [{"required_score": 10}]})");
    const auto boards = ClanLeaderboardsConfiguration::FromSetting(rules);
    EXPECT_TRUE(boards.IsEnabled);
    EXPECT_EQ(boards.ScoreCalculationMethod, &ClanScoreCalculationMethods::ReservedUnknown);
    EXPECT_EQ(boards.Rewards->at(0).RequiredScore, 10);
}

TEST(BackendEntities, RefuseWhatTheyCannotUse) {
    struct Case {
        std::string (*through)(const char*);
        const char* read;
        bool (*isExpected)(const ErrorPtr&);
    };
    const Case CASES[] = {
        {RoundTrip<Profile>, "[]", IsA<::Kwy::TypeError>},
        {RoundTrip<Profile>, R"({"created": "yesterday"})", IsA<::Kwy::FormatError>},
        {RoundTrip<Profile>, R"({"ord": 5000000000})", IsA<::Kwy::OverflowError>},
        {RoundTrip<Relation>, R"({"relation_id": 7})", IsA<::Kwy::TypeError>},
        {RoundTrip<Relation>, R"({"properties": [1]})", IsA<::Kwy::TypeError>},
        {RoundTrip<ClanMember>, R"({"role": "king"})", IsA<ProtocolBrokenException>},
        {RoundTrip<Message>, R"({"status": "lost"})", IsA<ProtocolBrokenException>},
        {RoundTrip<Setting>, R"({"content": {"type": "Poem"}})", IsA<::Kwy::ArgumentError>},
        {RoundTrip<Setting>, R"({"content": 5})", IsA<::Kwy::ArgumentError>},
        {RoundTrip<IAPPackage>, R"({"content": {"added_value": [{"quantity": 1}]}})",
         IsA<::Kwy::ArgumentError>},
        {RoundTrip<CreditTransaction>, R"({"properties": {"quantity": 1}})",
         IsA<::Kwy::MissingKeyError>},
    };
    for (const Case& c : CASES) {
        ErrorPtr error;
        try {
            c.through(c.read);
        } catch (...) {
            error = ::Kwy::CaughtError();
        }
        EXPECT_TRUE(c.isExpected(error)) << c.read << ": " << (error ? error->FullText() : "fine");
    }
}

TEST(BackendQueries, AreWrittenInOrderAndCannotBeExtendedByTexts) {
    const Services::QueryStringFactory queries;
    const auto text = [&](auto... fill) {
        Criteria criteria;
        (fill(criteria), ...);
        return queries.FromCriteria(criteria);
    };
    using C = Criteria;
    EXPECT_EQ(text(), "");
    EXPECT_EQ(text([](C& c) {
                  c.SetFieldSearch(ResourceFields::Label, "Two Words");
                  c.Limit = 100;
              }),
              "search.label=Two%20Words&limit=100");
    EXPECT_EQ(text([](C& c) { c.SetFieldFilterBetween(ResourceFields::Version, 1, 5); }),
              "filter.version.b=1,5");
    EXPECT_EQ(text([](C& c) {
                  c.SetPropertyFilter("me_type", "head_to_head");
                  c.OrderBy = OrderBy(ResourceFields::Created, SortOrders::Descending);
              }),
              "filter.me_type=head_to_head&order.creation_time=DESC");
    EXPECT_EQ(text([](C& c) {
                  c.SetPropertyFilter("TeamRating", 40.5, &FilterOperators::Greater,
                                      &PropertyCastTypes::Float);
                  c.SetPropertyFilter("a", "first");
                  c.SetPropertyFilter("TeamRating", QueryValue());
                  c.Joins["none"] = {};
                  c.Joins["profiles"] = {"name", "id"};
                  c.Offset = 0;
              }),
              "filter.TeamRating=&filter.a=first&join.none&join.profiles=name,id&offset=0");
    // What a player types stays one value.
    EXPECT_EQ(text([](C& c) { c.SetPropertyFilter("name", "Ä&b=100%+#"); }),
              "filter.name=%C3%84%26b=100%25%2B%23");
    try {
        OrderBy order(ResourceFields::Content, SortOrders::Ascending);
        ADD_FAILURE();
    } catch (const ::Kwy::ArgumentError& error) {
        EXPECT_EQ(error.Message(), "Non orderable field provided: content");
    }
}

} // namespace Larkvane::Orbitune

#include "backend/client/Criteria.h"
#include "backend/client/Errors.h"
#include "backend/model/Accounts.h"
#include "backend/model/Achievements.h"
#include "backend/model/Boards.h"
#include "backend/model/Clan.h"
#include "backend/model/ClanInvitation.h"
#include "backend/model/Gacha.h"
#include "backend/model/Message.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Profile.h"
#include "backend/model/Relation.h"
#include "backend/model/Resources.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"
#include "backend/model/Transactions.h"
#include "base/Clock.h"
#include "base/PerRun.h"

#include <gtest/gtest.h>

namespace Larkvane::Orbitune {
namespace {

using namespace Entities;
using ::Kwy::ErrorPtr, ::Kwy::IsA, ::Kwy::ParseJson, ::Kwy::WriteJson;

template <typename T>
std::string RoundTrip(const char* json) {
    return WriteJson(Fields::Read<T>(ParseJson(json)).ToDictionary());
}

constexpr const char* SPIN = R"({"WinResults": {"AllWinResults": [{"PayLineId": "line",
    "Reward": 5, "HitSymbols": 3}]}, "CustomWinResults": {"AllCustomWinResults": [{"RewardId": 7,
    "Reward": 4}]}, "ReelWindowResult": {"ReelsOffsets": [1, 2], "Symbols": [[{"Id": "a"},
    {"Id": "b"}], [{"Id": "c"}]]}, "TotalReward": 9})";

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
        {RoundTrip<Session>, R"({"id": "s", "application_id": "a", "account_id": "b"})", nullptr},
        {RoundTrip<Inventory>, R"({"id": "i", "properties": {"items": {"C_SOFT": 7}}})", nullptr},
        {RoundTrip<CustomResource>,
         R"({"resource_type": "Poem", "content": ["a", null], "version": 2, "mimetype": "m",
             "path": "p"})",
         nullptr},
        {RoundTrip<JSONSchema>,
         R"({"resource_type": "JSONSchema", "content": {"version": "1", "schema": {"b": 1, "a": 2}}})",
         nullptr},
        {RoundTrip<PromotionPackage>,
         R"({"resource_type": "PromotionPackage", "content": {"discounts": [{"item_label": "x",
             "value_percent": 12.5}], "begin": "2026-06-15T12:00:00+00:00"}})",
         nullptr},
        {RoundTrip<ScheduledLeaderboard>,
         R"({"name": "n", "type": "scheduled", "expires": "2026-06-15T12:00:00+00:00",
             "properties": {"interval_days": 7, "rewards": []}})",
         nullptr},
        {RoundTrip<LeaguesConfiguration>,
         R"({"resource_type": "LeaguesConfiguration", "content": {"rating_property_name": "r",
             "leagues": [{"size": 20, "name": "Tin", "min_rating": 200, "max_rating": 299}]}})",
         nullptr},
        {RoundTrip<TournamentsConfiguration>,
         R"({"resource_type": "TournamentsConfiguration", "content": {"tournament_over_message": "m",
             "tournaments": [{"size": 50, "name": null, "min_rating": 0, "max_rating": 0}]}})",
         nullptr},
        {RoundTrip<AchievementProgress>,
         R"({"id": "a", "properties": {"reward_received": {"x": true}, "progress": {"x": 3}}})",
         nullptr},
        {RoundTrip<PeriodicRewardConfiguration>,
         R"({"resource_type": "PeriodicRewardSettings", "content": {"exact_rewards": {"rewards":
             [{"day": 1, "items": {"C_SOFT": 5}}], "mode": "allow_holes",
             "on_reaching_max": "assign_best"}, "random_rewards": [{"reward_label": "r"}],
             "incremental_rewards": {"multiplier": 1.1, "max_multiplier": 3},
             "minutes_between_reset": 5, "hours_between_resets": 1}})",
         nullptr},
        {RoundTrip<PartyConfiguration>,
         R"({"resource_type": "PartyConfiguration", "content": {"party_over_message": "m",
             "party": [{"id": "p", "leader_id": "l", "clan_id": "c", "properties": {"a": 1},
             "created_at": "today", "max_members": 8, "members_count": 3, "active": true}]}})",
         nullptr},
        {RoundTrip<PartyMember>, R"({"id": "m", "member_name": "n", "role": "leader"})", nullptr},
        {RoundTrip<SlotsConfiguration>,
         R"({"resource_type": "SlotsConfiguration", "content": {"slots_over_message": "m"}})",
         nullptr},
        {RoundTrip<ClanInvitation>,
         R"({"id": "i", "clan_id": "c", "host_profile_id": "h", "invitee_profile_id": "p",
             "created": "2026-06-15T12:00:00+00:00"})",
         nullptr},
        {RoundTrip<Topic>, R"({"id": "t", "name": "n", "properties": {"a": 1}})", nullptr},
        // Whatever is always written is so with its default.
        {RoundTrip<Clan>, "{}", R"({"is_open": false, "members_count": 0})"},
        {RoundTrip<League>, R"({"id": "l", "rewards": [{}]})",
         R"({"size": 0, "name": null, "min_rating": 0, "max_rating": 0, "rewards": [
             {"rank_range_end": 0, "rank_range_start": 0, "items": null}]})"},
        {RoundTrip<Achievement>, R"({"content": {"is_hidden": null, "requirement": null}})",
         R"({"resource_type": "Achievement", "content": {"requirement": 0, "is_hidden": false,
             "auto_claim_reward": true}})"},
        {RoundTrip<PeriodicRewardConfiguration>,
         R"({"content": {"exact_rewards": {"mode": "standard"}}})",
         R"({"resource_type": "PeriodicRewardSettings", "content": {"exact_rewards": {
             "mode": "reset_sequence", "on_reaching_max": "reset"}}})"},
        // Dates become UTC without fractions, numbers and flags plain ones.
        {RoundTrip<Profile>,
         R"({"created": "2026-06-15T12_00_00.9+02_00", "ord": "7", "is_active": " TRUE ",
             "profile_template": "x"})",
         R"({"ord": 7, "created": "2026-06-15T10:00:00+00:00", "is_active": true})"},
        // Some kinds know their type, others are told.
        {RoundTrip<ItemPackage>,
         R"({"resource_type": "Item", "update_time": null, "is_public": null, "properties": null,
             "content": {"items": [{"item_label": 5, "quantity": 2.5}]}})",
         R"({"resource_type": "ItemPackage", "is_public": false,
             "content": {"items": [{"item_label": null, "quantity": 2}]}})"},
        {RoundTrip<Currency>, R"({"resource_type": "Item"})", R"({"resource_type": "Item"})"},
        {RoundTrip<Currency>, "{}", R"({"resource_type": "Currency"})"},
        {RoundTrip<Leaderboard>, R"({"type": "league", "updated": null})", R"({"type": "league"})"},
        // A schema that cannot be read leaves the resource.
        {RoundTrip<JSONSchema>, R"({"content": []})", R"({"resource_type": "JSONSchema"})"},
        // What the game only reads is not sent back.
        {RoundTrip<LeagueLeaderboard>, R"({"expires": "2026-06-15T12:00:00Z"})",
         R"({"type": "league"})"},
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

    // Two keys name the same moment: the later one counts.
    EXPECT_EQ(Fields::Read<RefillDetails>(ParseJson(R"({"activated": "2026-06-15",
                  "last_refill_time": "2026-06-15T12:30:00Z", "total": 5000000000})"))
                  .LastRefillTime,
              mill.LastRefillTime);

    const auto file = EntityFactories::FileHandlerFactory("https").FromDictionary(ParseJson(
        R"({"path": "http://files.example.com:80/a", "version": "12",
            "properties": {"file_size": 9, "_checksum": "ab"}})"));
    EXPECT_EQ(file.Path, "https://files.example.com/a");
    EXPECT_EQ(file.Version, 12u);
    EXPECT_EQ(file.Size(), 9);
    EXPECT_EQ(file.Checksum(), "ab");
    EXPECT_EQ(FileHandler().Size(), std::nullopt);
    EXPECT_EQ(FileHandler().Checksum(), std::nullopt);

    const auto score = Fields::Read<Score>(ParseJson(R"({"value": null, "profile": null})"));
    EXPECT_EQ(score.Value, 0);
    EXPECT_EQ(score.Rank, std::nullopt);
    EXPECT_TRUE(score.Profile); // an empty one

    const auto claimed = Fields::Read<ClaimedAchievementRewardsTransaction>(ParseJson(
        R"({"properties": {"rewards": {"x": [{"item_label": "a", "quantity": 1}], "y": []}}})"));
    EXPECT_EQ(claimed.Properties->Rewards->Find("x")->at(0).ItemLabel, "a");
    EXPECT_TRUE(claimed.Properties->Rewards->Find("y")->empty());

    const auto streaks = Fields::Read<PeriodicRewardStatusTransaction>(
        ParseJson(R"({"properties": {"day": {"streak": 3}, "hour": {}}})"));
    EXPECT_EQ(streaks.Properties->Find("day")->Streak, 3u);
    EXPECT_EQ(streaks.Properties->Find("hour")->LastClaimDate, ::Kwy::DateTime());

    const auto spin = Fields::Read<SpinResultEntity>(ParseJson(SPIN)).SpinResult;
    EXPECT_EQ(spin.WinResults.AllWinResults.at(0).PayLineId, "line");
    EXPECT_EQ(spin.CustomWinResults.AllCustomWinResults.at(0).RewardSource, "7");
    EXPECT_EQ(spin.ReelWindowResult.Symbols.at(1).at(0).ToString(), "c");
    EXPECT_EQ(spin.TotalReward, 9);

    Setting rules;
    rules.Content = Setting::Configuration();
    rules.Content->Data = ParseJson(R"({"enable_cvc_leaderboard": true, "interval_days": 7,
        "cvc_score_calculation_method": "median", "rewards": [{"required_score": 10}]})");
    const auto boards = ClanLeaderboardsConfiguration::FromSetting(rules);
    EXPECT_TRUE(boards.IsEnabled);
    EXPECT_EQ(boards.ScoreCalculationMethod, &ClanScoreCalculationMethods::ReservedUnknown);
    EXPECT_EQ(boards.Rewards->at(0).RequiredScore, 10);
}

TEST(BackendEntities, KnowDatesInSeveralForms) {
    ::Kwy::Run run;
    const ::Kwy::RunScope scope(run);
    struct Case {
        const char *text, *utc; // none: refused
    };
    const Case CASES[] = {
        {"2019-05-01T10:00:00+00:00", "05/01/2019 10:00:00"},
        {"2019-05-01T10_00_00+00_00", "05/01/2019 10:00:00"},
        {"2019/05/01T10:00:00Z", "05/01/2019 10:00:00"},
        {"2019-05-01T10:00:00", "05/01/2019 08:00:00"}, // the device's own time
        {"2019-05-01", "04/30/2019 22:00:00"},
        {"2019-05-01T10:00:00-05:00", nullptr},
        {"05-01-2019", nullptr},
        {"", nullptr},
    };
    ::Kwy::DeviceClock::SetZoneOffset(::Kwy::TimeSpan::FromHours(2));
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.text);
        if (c.utc)
            EXPECT_EQ(DateText(Utils::FromISODateTimeFormat(c.text)), c.utc);
        else
            EXPECT_THROW(Utils::FromISODateTimeFormat(c.text), ::Kwy::FormatError);
    }
    EXPECT_EQ(Utils::ToISODateTimeFormat(::Kwy::ParseDate("05/01/2019 10:00:00")),
              "2019-05-01T10:00:00+02:00");
}

TEST(BackendEntities, NameFilesByHttpsWhereTheBackendDoes) {
    struct Case {
        const char *path, *address;
    };
    const Case CASES[] = {
        {"http://files.example.com/a?b=c#d", "https://files.example.com/a?b=c#d"},
        {"http://files.example.com:8080/a", "https://files.example.com:8080/a"},
        {"https://files.example.com/a", "https://files.example.com/a"},
        {"files.example.com/a?from=http://b", "https://files.example.com/a?from=http://b"},
    };
    for (const Case& c : CASES) {
        EXPECT_EQ(
            EntityFactories::FileHandlerFactory("https").EnsureHttpsForHttpsServerScheme(c.path),
            c.address);
        EXPECT_EQ(
            EntityFactories::FileHandlerFactory("http").EnsureHttpsForHttpsServerScheme(c.path),
            c.path);
    }
}

TEST(BackendEntities, RefuseWhatTheyCannotUse) {
    struct Case {
        std::string (*through)(const char*);
        const char* read;
        bool (*isExpected)(const ErrorPtr&);
        const char* message = nullptr; // where it is settled
    };
    const auto isArgument = IsA<::Kwy::ArgumentError>;
    const auto isType = IsA<::Kwy::TypeError>;
    const auto isMissing = IsA<::Kwy::MissingKeyError>;
    const auto isBroken = IsA<ProtocolBrokenException>;
    const Case CASES[] = {
        {RoundTrip<Profile>, "[]", isType},
        {RoundTrip<Profile>, R"({"created": "yesterday"})", IsA<::Kwy::FormatError>},
        {RoundTrip<Profile>, R"({"created": null})", isType},
        {RoundTrip<Profile>, R"({"is_active": "yes"})", IsA<::Kwy::FormatError>},
        {RoundTrip<Profile>, R"({"ord": 5000000000})", IsA<::Kwy::OverflowError>},
        {RoundTrip<Relation>, R"({"relation_id": 7})", isType},
        {RoundTrip<Relation>, R"({"properties": [1]})", isType},
        {RoundTrip<AccountOAuth>, R"({"provider_name": "Facebook"})", isBroken,
         "Unexpected provider name string"},
        {RoundTrip<Clan>, R"({"members_count": -1})", IsA<::Kwy::OverflowError>},
        {RoundTrip<ClanMember>, R"({"role": "king"})", isBroken,
         "Unexpected role returned by server: king"},
        {RoundTrip<PartyMember>, R"({"role": "maintainer"})", isBroken,
         "Unexpected role returned by server: maintainer"},
        {RoundTrip<Message>, R"({"status": null})", isBroken,
         "Unexpected message status received: "},
        {RoundTrip<Message>, R"({"delivery_mode": "Push"})", isBroken,
         "Unexpected message delivery mode received: Push"},
        {RoundTrip<ClanScore>, R"({"clan": null})", isType},
        {RoundTrip<Leaderboard>, R"({"is_worse_score_accepted": 1})", isType},
        {RoundTrip<LeaguesConfiguration>, R"({"content": null})", isArgument,
         "Invalid content structure"},
        {RoundTrip<LeaguesConfiguration>, R"({"content": {"leagues": [5]}})", isArgument,
         "Malformed leagues structure"},
        {RoundTrip<League>, R"({"rewards": [{"items": 1}]})", isArgument,
         "Can't convert to Items Collection"},
        {RoundTrip<TournamentsConfiguration>, R"({"content": {"tournaments": [5]}})", isArgument,
         "Malformed tournament structure"},
        {RoundTrip<ScheduledLeaderboard>, R"({"properties": {}})", isMissing},
        {RoundTrip<Setting>, R"({"content": {"type": "integer"}})", isArgument},
        {RoundTrip<Setting>, R"({"content": 5})", isArgument, "Invalid content structure"},
        {RoundTrip<Setting>, R"({"version": []})", isArgument,
         "Malformed resource structure - version"},
        {RoundTrip<Item>, R"({"content": {"price": [{"C_SOFT": [1]}]}})", isArgument,
         "Can't convert to Price"},
        {RoundTrip<Item>, R"({"content": {"price": [{}, "free"]}})", isArgument,
         "Can't convert to Dictionary List - element 1 can't be conveterd"},
        {RoundTrip<ItemPackage>, R"({"content": {"items": {}}})", isArgument,
         "Can't convert to Added Value list."},
        {RoundTrip<IAPPackage>, R"({"content": {"added_value": [{}]}})", isArgument,
         "Can't convert to AddedValue - quantity not defined."},
        {RoundTrip<IAPPackage>, R"({"content": {"added_value": [{"quantity": 1}]}})", isArgument,
         "Can't convert to AddedValue - item label not defined."},
        {RoundTrip<Inventory>, R"({"properties": {"items": null}})", isArgument,
         "Can't convet to Items Collection"},
        {RoundTrip<Inventory>, R"({"properties": {"items": {"a": {}}}})", isArgument,
         "Can't convert to specified type"},
        {RoundTrip<BuyTransaction>, R"({"properties": null})", isArgument,
         "Can't convert to transaction details"},
        {RoundTrip<BuyTransaction>, R"({"properties": {"requested_price": null}})", isArgument,
         "Can't convert to price"},
        {RoundTrip<CreditTransaction>, R"({"properties": {"quantity": 1}})", isMissing},
        {RoundTrip<ItemUpgrade>, R"({"status_map": {"x": null}})", isType},
        {RoundTrip<AchievementProgress>, R"({"properties": []})", isArgument,
         "Can't convert to Achievement Progress"},
        {RoundTrip<AchievementProgress>, R"({"properties": {"reward_received": {"x": 1}}})",
         isType},
        {RoundTrip<PeriodicRewardConfiguration>, "{}", isMissing},
        {RoundTrip<PeriodicRewardConfiguration>,
         R"({"content": {"exact_rewards": {"mode": null}}})", isArgument, "Illegal value"},
        {RoundTrip<SpinResultEntity>, R"({"WinResults": {"AllWinResults": [{"Reward": 1}]}})",
         isMissing},
    };
    for (const Case& c : CASES) {
        ErrorPtr error;
        try {
            c.through(c.read);
        } catch (...) {
            error = ::Kwy::CaughtError();
        }
        EXPECT_TRUE(c.isExpected(error)) << c.read << ": " << (error ? error->FullText() : "fine");
        if (error && c.message)
            EXPECT_EQ(error->Message(), c.message) << c.read;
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

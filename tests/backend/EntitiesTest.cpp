#include "backend/EntityExamples.h"

#include "backend/client/Criteria.h"
#include "base/Clock.h"
#include "base/PerRun.h"

#include <gtest/gtest.h>

#include <functional>

namespace Larkvane::Orbitune {
namespace {

using namespace Entities;
using ::Kwy::ErrorPtr, ::Kwy::IsA, ::Kwy::ParseJson, ::Kwy::WriteJson;

template <typename T>
std::string RoundTrip(const char* json) {
    return WriteJson(Fields::Read<T>(ParseJson(json)).ToDictionary());
}

} // namespace

TEST(BackendEntities, AreSentAsTheyWereRead) {
    for (const EntityExample& example : EntityExamples::ALL)
        EXPECT_EQ(example.through(ParseJson(example.answer)),
                  WriteJson(ParseJson(example.sent ? example.sent : example.answer)));
}

TEST(BackendEntities, AreSentInOneForm) {
    struct Case {
        std::string (*through)(const char*);
        const char *read, *written;
    };
    const Case CASES[] = {
        // Fields that are always written get their defaults.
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
        // Some entities have a fixed type, others read theirs.
        {RoundTrip<ItemPackage>,
         R"({"resource_type": "Item", "update_time": null, "is_public": null, "properties": null,
             "content": {"items": [{"item_label": 5, "quantity": 2.5}]}})",
         R"({"resource_type": "ItemPackage", "is_public": false,
             "content": {"items": [{"item_label": null, "quantity": 2}]}})"},
        {RoundTrip<Currency>, R"({"resource_type": "Item"})", R"({"resource_type": "Item"})"},
        {RoundTrip<Currency>, "{}", R"({"resource_type": "Currency"})"},
        {RoundTrip<Leaderboard>, R"({"type": "league", "updated": null})", R"({"type": "league"})"},
        // A schema that cannot be read is left out.
        {RoundTrip<JSONSchema>, R"({"content": []})", R"({"resource_type": "JSONSchema"})"},
    };
    for (const Case& c : CASES)
        EXPECT_EQ(c.through(c.read), WriteJson(ParseJson(c.written)));
}

namespace {

// Visits copies of the value in which one thing, at whatever depth, is odd or missing.
void SpoilEach(const Value& value, const std::function<void(const Value&)>& visit) {
    for (const Value& odd : EntityExamples::OddValues())
        visit(odd);
    for (std::size_t i = 0; i < value.Size(); ++i) {
        Value changed = value;
        if (value.IsList()) {
            SpoilEach(value[i], [&](const Value& item) {
                changed.ChangeItem(i) = item;
                visit(changed);
            });
            continue;
        }
        const std::string key = value.Pairs()[i].first;
        SpoilEach(value[key], [&](const Value& member) {
            changed.Set(key, member);
            visit(changed);
        });
        changed.Remove(key);
        visit(changed);
    }
}

} // namespace

TEST(BackendEntities, AreReadOrRefusedWithAnyValueInThem) {
    for (const EntityExample& example : EntityExamples::ALL)
        SpoilEach(ParseJson(example.answer), [&](const Value& answer) {
            ASSERT_EQ(EntityExamples::FaultOf(example, answer), "") << WriteJson(answer);
        });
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
    const auto late = Fields::Read<RefillDetails>(
        ParseJson(R"({"activated": "2026-06-15", "last_refill_time": "2026-06-15T12:30:00Z",
                      "total": 18446744073709551615})"));
    EXPECT_EQ(late.LastRefillTime, mill.LastRefillTime);
    EXPECT_EQ(late.Total, 18446744073709551615u);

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

    const auto spin = Fields::Read<SpinResultEntity>(ParseJson(R"({"WinResults":
        {"AllWinResults": []}, "CustomWinResults": {"AllCustomWinResults": [{"RewardId": 7,
        "Reward": 4}]}, "ReelWindowResult": {"ReelsOffsets": [1, 2], "Symbols": [[{"Id": "a"}],
        [{"Id": "b"}, {"Id": "c"}]]}, "TotalReward": 4})"))
                          .SpinResult;
    EXPECT_EQ(spin.CustomWinResults.AllCustomWinResults.at(0).RewardSource, "7");
    EXPECT_EQ(spin.ReelWindowResult.Symbols.at(1).at(1).ToString(), "c");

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
    ResourceCriteria resources;
    resources.SetVersion({});
    resources.SetStrict(true);
    EXPECT_EQ(queries.FromCriteria(resources), "version=&strict=true");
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

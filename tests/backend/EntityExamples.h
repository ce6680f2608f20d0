#pragma once

#include "backend/model/Accounts.h"
#include "backend/model/Achievements.h"
#include "backend/model/Clan.h"
#include "backend/model/ClanInvitation.h"
#include "backend/model/Errors.h"
#include "backend/model/Gacha.h"
#include "backend/model/Message.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Relation.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"

// A complete example of each kind of entity. Tests and fuzzers use them as they are or spoilt.
namespace Larkvane::Orbitune {

struct EntityExample {
    std::string (*through)(const Value& answer); // reads it and gives what would be sent back
    const char* answer;
    const char* sent = nullptr; // none: the same
};

template <typename TFactory>
std::string Through(const Value& answer) {
    return ::Kwy::WriteJson(TFactory().FromDictionary(answer).ToDictionary());
}

inline std::string ThroughFile(const Value& answer) {
    const auto file = EntityFactories::FileHandlerFactory("https").FromDictionary(answer);
    return ::Kwy::WriteJson(file.ToDictionary());
}

inline std::string ThroughClanRules(const Value& answer) {
    Entities::Setting rules;
    rules.Content = Entities::Setting::Configuration();
    rules.Content->Data = answer;
    Entities::ClanLeaderboardsConfiguration::FromSetting(rules);
    return "{}";
}

namespace EntityExamples {
using namespace EntityFactories;

inline const EntityExample ALL[] = {
    {Through<AccountFactory>,
     R"({"id": "a", "fullname": "A. Rider", "created": "2026-06-15T12:00:00+00:00",
         "email_address": "a@example.com", "password": "p", "is_active": true, "role": "r",
         "properties": {"z": 1, "a": {"b": 1.50}}})"},
    {Through<AccountOAuthFactory>,
     R"({"id": "o", "application_id": "a", "user_name": "n", "provider_name": "google_oauth2",
         "account_id": "b", "created": "2026-06-15T12:00:00+00:00", "user_id": "u",
         "properties": {"a": 1}})"},
    {Through<SessionFactory>,
     R"({"id": "s", "application_id": "a", "account_id": "b", "properties": {}})"},
    {Through<EntityFactory<Entities::ServerVersion>>,
     R"({"API_VERSION": "3.3.5", "GIT_COMMIT": "abc"})", "{}"},
    {Through<ProfileFactory>,
     R"({"id": "p", "name": "None", "ord": 0, "created": "2026-06-15T12:00:00+00:00",
         "updated": "2026-06-16T12:00:00+00:00", "is_active": true, "account_id": "b",
         "application_id": "a", "properties": {"z": 1, "a": {"b": 1.50}}})"},
    {Through<RelationFactory>,
     R"({"id": "r", "relation_id": "l", "element_id": "e", "relation_type": "Bikes",
         "account_id": "b", "application_id": "a", "ord": -2,
         "creation_time": "2026-06-15T12:00:00+00:00", "properties": {}})"},

    // What there is to own
    {Through<ItemFactory<Entities::Item>>,
     R"({"id": "i", "description": "d", "label": "Wheel",
         "creation_time": "2026-06-15T12:00:00+00:00", "update_time": "2026-06-16T12:00:00+00:00",
         "created_by": "b", "application_id": "a", "resource_type": "Item", "is_public": true,
         "properties": {"a": 1}, "content": {"name": "Wheel", "description": "d",
         "zero_quantity_allowed_in_inventory": true, "price": [{"C_SOFT": 100}, {"C_HARD": 5}],
         "sell_price": [{"C_SOFT": 10}], "upgrade_prices": [{"price": {"C_SOFT": 1},
         "speedup_price": {"C_HARD": 1}, "speedup_factors": {"factor_a": 0.5, "factor_b": 0.75,
         "factor_c": 1.0}, "duration_seconds": 60, "upgraded_by": "u"}], "autorefill": {"max": 5,
         "value_gained": 1, "interval_seconds": 60}, "produces": {"produced_item_label": "x",
         "max": 5, "value_gained": 1, "interval_seconds": 60, "keep_production_after_upgrade": true,
         "start_production_after_upgrade_end": false}}})"},
    {Through<ItemPackageFactory>,
     R"({"resource_type": "ItemPackage", "content": {"items": [{"item_label": "x", "quantity": 2}],
         "price": [{"C_SOFT": 1}]}})"},
    {Through<InventoryFactory>,
     R"({"id": "i", "properties": {"items": {"C_SOFT": 7, "Wheel": 1}}})"},

    // What the backend keeps for all
    {Through<SettingFactory>,
     R"({"version": 3, "content": {"data": [1, "two"], "schema_label": "s", "type": "JSON"}})",
     R"({"resource_type": "Setting", "content": {"data": [1, "two"], "schema_label": "s",
         "type": "JSON"}})"},
    {Through<CustomResourceFactory>,
     R"({"resource_type": "Poem", "content": ["a", null], "version": 2, "mimetype": "m",
         "path": "p"})"},
    {ThroughFile, R"({"resource_type": "File", "properties": {"file_size": 9, "_checksum": "ab"},
         "path": "https://files.example.com/a", "mimetype": "m", "version": 7})"},
    {Through<JSONSchemaFactory>,
     R"({"resource_type": "JSONSchema", "content": {"version": "1", "schema": {"b": 1, "a": 2}}})"},
    {Through<IAPPackageFactory>,
     R"({"resource_type": "IAPPackage", "content": {"store": "google", "store_id": "s",
         "added_value": [{"item_label": "C_HARD", "quantity": 40}]}})"},
    {Through<PromotionPackageFactory>,
     R"({"resource_type": "PromotionPackage", "content": {"discounts": [{"item_label": "x",
         "item_package_label": "y", "item_price_label": "z", "value": 5, "value_percent": 12.5}],
         "begin": "2026-06-15T12:00:00+00:00", "end": "2026-06-16T12:00:00+00:00"}})"},

    // Rankings
    {Through<LeaderboardFactory>,
     R"({"id": "l", "application_id": "a", "name": "n", "type": "standard",
         "is_worse_score_accepted": false, "is_order_ascending": true,
         "created": "2026-06-15T12:00:00+00:00", "updated": "2026-06-16T12:00:00+00:00",
         "properties": {"a": 1}})"},
    {Through<LeagueLeaderboardFactory>, R"({"id": "l", "expires": "2026-06-15T12:00:00Z"})",
     R"({"id": "l", "type": "league"})"},
    {Through<ScoreFactory>,
     R"({"id": "s", "rank": 1, "value": 40, "profile_id": "p", "profile": {"name": "n"}})",
     R"({"id": "s"})"},
    {Through<PlayerLeagueInfoFactory>,
     R"({"size": 20, "name": "Tin", "min_rating": 200, "max_rating": 299, "rewards": [
         {"rank_range_end": 3, "rank_range_start": 1, "items": {"C_HARD": 7}}],
         "season_end_date": "2026-06-15T12:00:00Z"})",
     R"({"size": 20, "name": "Tin", "min_rating": 200, "max_rating": 299, "rewards": [
         {"rank_range_end": 3, "rank_range_start": 1, "items": {"C_HARD": 7}}]})"},
    {Through<LeaguesConfigurationFactory>,
     R"({"resource_type": "LeaguesConfiguration", "content": {"rating_property_name": "r",
         "leagues": [{"size": 20, "name": "Tin", "min_rating": 200, "max_rating": 299}]}})"},
    {Through<TournamentsConfigurationFactory>,
     R"({"resource_type": "TournamentsConfiguration", "content": {"tournament_over_message": "m",
         "tournaments": [{"size": 50, "name": "n", "min_rating": 0, "max_rating": 0}]}})"},
    {Through<TournamentInfoFactory>, R"({"name": "n", "season_end_date": "2026-06-15T12:00:00Z"})",
     "{}"},
    {Through<TournamentLeaderboardFactory>, R"({"expires": "2026-06-15T12:00:00Z"})",
     R"({"type": "tournament"})"},
    {Through<ScheduledLeaderboardFactory>,
     R"({"name": "n", "type": "scheduled", "expires": "2026-06-15T12:00:00+00:00",
         "properties": {"interval_days": 7, "rewards": [{"rank_range_end": 3,
         "rank_range_start": 1, "items": {"C_HARD": 7}}], "friends_rewards": []}})"},

    // Players together
    {Through<ClanFactory>,
     R"({"id": "c", "name": "n", "tag": "t", "application_id": "a", "description": "d",
         "properties": {"a": 1}, "is_open": true, "members_count": 3})"},
    {Through<ClanMemberFactory>,
     R"({"id": "m", "application_id": "a", "profile_id": "p", "clan_id": "c",
         "role": "maintainer"})"},
    {Through<ClanScoreFactory>,
     R"({"id": "s", "rank": 1, "value": 40, "clan_id": "c", "clan": {"name": "n"}})",
     R"({"id": "s"})"},
    {ThroughClanRules,
     R"({"is_worse_score_accepted": true, "is_order_ascending": false,
         "enable_cvc_leaderboard": true, "cvc_score_calculation_method": "sum",
         "use_scheduled_leaderboard": true, "expires": "2026-06-15T12:00:00Z", "interval_days": 7,
         "rewards": [{"required_score": 10, "reward": {"C_SOFT": 5}}]})",
     "{}"},
    {Through<ClanInvitationFactory>,
     R"({"id": "i", "application_id": "a", "clan_id": "c", "host_profile_id": "h",
         "invitee_profile_id": "p", "created": "2026-06-15T12:00:00+00:00"})"},
    {Through<MessageFactory>,
     R"({"id": "m", "application_id": "a", "sender": "p", "body": "b", "status": "seen",
         "destination": "d", "schedule_id": "s", "expires": "2026-06-15T12:00:00+00:00",
         "created": "2026-06-14T12:00:00+00:00", "delivery_mode": "message&push",
         "properties": {"a": 1}})"},
    {Through<TopicFactory>,
     R"({"id": "t", "application_id": "a", "name": "n", "description": "d",
         "properties": {"a": 1}})"},
    {Through<PartyConfigurationFactory>,
     R"({"resource_type": "PartyConfiguration", "content": {"party_over_message": "m",
         "party": [{"id": "p", "name": "n", "application_id": "a", "leader_id": "l",
         "clan_id": "c", "multiplayer_room_id": "r", "game_type": "g", "properties": {"a": 1},
         "created_at": "today", "updated_at": "now", "max_members": 8, "members_count": 3,
         "active": true}]}})"},
    {Through<PartyMemberFactory>,
     R"({"id": "m", "application_id": "a", "profile_id": "p", "account_id": "b", "party_id": "q",
         "multiplayer_room_id": "r", "status": "s", "member_name": "n", "role": "leader"})"},

    // What has happened to a player's belongings; the details are only read
    {Through<BuyTransactionFactory>,
     R"({"id": "t", "application_id": "a", "account_id": "b", "profile_id": "p", "type": "Buy",
         "status": "completed", "created": "2026-06-15T12:00:00+00:00", "properties": {
         "purchasable_label": "x", "resource_type": "Item", "quantity": 2,
         "promotion_package_label": "y", "requested_price": {"C_SOFT": 5}}})",
     R"({"id": "t", "application_id": "a", "account_id": "b", "profile_id": "p", "type": "Buy",
         "status": "completed", "created": "2026-06-15T12:00:00+00:00"})"},
    {Through<SellTransactionFactory>,
     R"({"properties": {"item_label": "x", "quantity": 2, "requested_price": {"C_SOFT": 5}}})",
     "{}"},
    {Through<CreditTransactionFactory>, R"({"properties": {"item_label": "x", "quantity": 2}})",
     "{}"},
    {Through<GenericTransactionFactory>, R"({"properties": {"a": 1}})", "{}"},
    {Through<IAPTransactionFactory>,
     R"({"properties": {"package_id": "p", "package_store_id": "s"}})", "{}"},
    {Through<ItemUpgradeFactory>,
     R"({"id": "u", "application_id": "a", "profile_id": "p", "start_date": "2026-06-15T12:00:00Z",
         "end_date": "2026-06-15T13:00:00Z", "inventory_name": "i", "item_label": "x",
         "upgrade_price": {"price": {"C_SOFT": 1}}, "status_map": {"x": {"total": 12,
         "last_refill_time": "2026-06-15T12:00:00Z", "activated": "2026-06-15T12:00:00Z",
         "deactivated": "2026-06-15T12:00:00Z", "production_to_keep": 3}},
         "properties": {"a": 1}})",
     R"({"id": "u"})"},
    {Through<ItemUpgradeTransactionFactory>,
     R"({"properties": {"price": {"price": {"C_SOFT": 1}}, "produced_item": "x",
         "speedup_fee": {"C_HARD": 2}, "user_data": "d"}})",
     "{}"},
    {Through<RefillAndProducersStatusTransactionFactory>, R"({"properties": {"x": {"total": 1}}})",
     "{}"},

    // Rewards
    {Through<AchievementFactory>,
     R"({"resource_type": "Achievement", "content": {"name": "n", "description": "d",
         "requirement": 5, "is_hidden": true, "points": 10, "reward": [{"item_label": "x",
         "quantity": 2}], "auto_claim_reward": false}})"},
    {Through<AchievementProgressFactory>,
     R"({"id": "a", "properties": {"reward_received": {"x": true}, "progress": {"x": 3}}})"},
    {Through<AchievementRewardTransactionFactory>, R"({"properties": {"reward": {"x": 1}}})", "{}"},
    {Through<ClaimedAchievementRewardsTransactionFactory>,
     R"({"properties": {"rewards": {"x": [{"item_label": "a", "quantity": 1}], "y": []}}})", "{}"},
    {Through<GachaConfigFactory>,
     R"({"resource_type": "GachaConfig", "content": {"available_since": "2026-06-15T12:00:00+00:00",
         "available_to": "2026-06-16T12:00:00+00:00", "prices": [{"draws": 1,
         "price": {"C_HARD": 2}}], "rewards": [{"weight": 5, "item_label": "x", "quantity": 1,
         "quantity_max": 3, "quantity_min": 1}]}})"},
    {Through<GachaRewardTransactionFactory>,
     R"({"properties": {"rewards": [{"item_label": "x", "origin": "o", "quantity": 1}],
         "user_data": "d"}})",
     "{}"},
    {Through<PeriodicRewardConfigurationFactory>,
     R"({"resource_type": "PeriodicRewardSettings", "content": {"exact_rewards": {"rewards":
         [{"day": 1, "items": {"C_SOFT": 5}}], "mode": "allow_holes",
         "on_reaching_max": "assign_best"}, "random_rewards": [{"items": {"C_SOFT": 5},
         "reward_label": "r"}], "incremental_rewards": {"items": {"C_SOFT": 5}, "multiplier": 1.1,
         "max_multiplier": 3}, "reset_hour": 4, "minutes_between_reset": 5,
         "hours_between_resets": 1}})"},
    {Through<PeriodicRewardTransactionFactory>,
     R"({"properties": {"day": 3, "reward": {"C_SOFT": 5}}})", "{}"},
    {Through<PeriodicRewardStatusTransactionFactory>,
     R"({"properties": {"x": {"last_claim_date": "2026-06-15T12:00:00Z", "streak": 3}}})", "{}"},
    {Through<SpinResultEntityFactory>,
     R"({"WinResults": {"AllWinResults": [{"PayLineId": "l", "Reward": 5, "HitSymbols": 3}]},
         "CustomWinResults": {"AllCustomWinResults": [{"RewardId": 7, "Reward": 4}]},
         "ReelWindowResult": {"ReelsOffsets": [1, 2], "Symbols": [[{"Id": "a"}, {"Id": "b"}],
         [{"Id": "c"}]]}, "TotalReward": 9})",
     "{}"},
    {Through<SlotsConfigurationFactory>,
     R"({"resource_type": "SlotsConfiguration", "content": {"slots_over_message": "m",
         "slots": [{}]}})"},
};

// What a faulty server may send in place of any value.
inline const std::vector<Value>& OddValues() {
    static const Value VALUES = ::Kwy::ParseJson(R"([null, true, 0, -1, 2.5, 5000000000, 1e300, "",
        "7", "x", "2026-06-15T12:00:00.5Z", [], [null], [[]], {}, {"x": null}, {"x": {}}])");
    return VALUES.Items();
}

// Any answer must either give an entity that stays the same when written and read again, or be
// refused with an error that requests expect. Gives what is wrong, or "".
inline std::string FaultOf(const EntityExample& example, const Value& answer) {
    using namespace ::Kwy;
    std::string sent;
    try {
        sent = example.through(answer);
    } catch (...) {
        const ErrorPtr error = CaughtError();
        const bool isExpected = IsA<TypeError>(error) || IsA<ArgumentError>(error) ||
                                IsA<FormatError>(error) || IsA<OverflowError>(error) ||
                                IsA<MissingKeyError>(error) || IsA<ProtocolBrokenException>(error);
        return isExpected ? "" : "an unexpected error: " + error->FullText();
    }
    try {
        sent = example.through(ParseJson(sent)); // now with defaults for what was missing
    } catch (const ArgumentError&) { // rewards without items are sent as null, which is refused
        return "";
    } catch (const MissingKeyError&) { // entities that are only read may be written incomplete
        return "";
    }
    const std::string again = example.through(ParseJson(sent));
    return again == sent ? "" : sent + " becomes " + again;
}

} // namespace EntityExamples
} // namespace Larkvane::Orbitune

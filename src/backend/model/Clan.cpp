#include "backend/model/Clan.h"

#include "backend/model/Errors.h"

namespace Larkvane::Orbitune::Entities {

void Clan::Members(Fields& f) {
    Entity::Members(f);
    f.Text("name", Name);
    f.Text("tag", Tag);
    f.Text("application_id", ApplicationId);
    f.Text("description", Description);
    f.Map("properties", Properties);
    f.Flag("is_open", IsOpen);
    f.Number("members_count", MembersCount);
}

const ClanRole* ClanRoles::FromString(const OptionalText& text) {
    for (const ClanRole* role : {&Owner, &Member, &Maintainer})
        if (text == role->Value())
            return role;
    throw ProtocolBrokenException("Unexpected role returned by server: " + text.value_or(""));
}

void ClanMember::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("profile_id", ProfileId);
    f.Text("clan_id", ClanId);
    f.Constant("role", Role, ClanRoles::FromString);
}

void ClanScore::Members(Fields& f) {
    BaseScore::Members(f);
    if (!f.IsReading())
        return;
    f.Text("clan_id", ClanId);
    f.Object("clan", Clan);
}

const ClanScoreCalculationMethod* ClanScoreCalculationMethod::FromString(const OptionalText& text) {
    using namespace ClanScoreCalculationMethods;
    return text == BestMember.ToString() ? &BestMember
           : text == Sum.ToString()      ? &Sum
                                         : &ReservedUnknown;
}

void ClanLeaderboardRewardConfiguration::Members(Fields& f) {
    f.Number("required_score", RequiredScore);
    f.Object("reward", Reward);
}

void ClanLeaderboardsConfiguration::Members(Fields& f) {
    f.JsonFlag("is_worse_score_accepted", IsWorseScoreAccepted);
    f.JsonFlag("is_order_ascending", IsOrderAscending);
    f.JsonFlag("enable_cvc_leaderboard", IsEnabled);
    f.Constant("cvc_score_calculation_method", ScoreCalculationMethod,
               ClanScoreCalculationMethod::FromString);
    f.JsonFlag("use_scheduled_leaderboard", IsScheduled);
    f.Date("expires", Expires);
    f.Number("interval_days", IntervalDays);
    f.List("rewards", Rewards);
}

ClanLeaderboardsConfiguration ClanLeaderboardsConfiguration::FromSetting(const Setting& setting) {
    if (!setting.Content || !setting.Content->Data)
        throw ::Kwy::TypeError("the rules of the clan boards are empty");
    return Fields::Read<ClanLeaderboardsConfiguration>(*setting.Content->Data);
}

} // namespace Larkvane::Orbitune::Entities

#include "backend/model/PeriodicRewards.h"

namespace Larkvane::Orbitune::Entities {

using Mode = ExactRewardsConfiguration::Mode;
using OnReachingMax = ExactRewardsConfiguration::OnReachingMax;

Mode ModeExtensions::FromString(const OptionalText& text) {
    if (text == "reset_sequence" || text == "standard")
        return Mode::ResetSequence;
    if (text == "allow_holes")
        return Mode::AllowHoles;
    throw ::Kwy::ArgumentError("Illegal value");
}

std::string ModeExtensions::ToStringIdentifier(Mode mode) {
    return mode == Mode::AllowHoles ? "allow_holes" : "reset_sequence";
}

OnReachingMax OnReachingMaxExtensions::FromString(const OptionalText& text) {
    if (text == "reset")
        return OnReachingMax::Reset;
    if (text == "assign_best")
        return OnReachingMax::AssignBest;
    if (text == "assign_nothing")
        return OnReachingMax::AssignNothing;
    throw ::Kwy::ArgumentError("Illegal value");
}

std::string OnReachingMaxExtensions::ToStringIdentifier(OnReachingMax reaction) {
    return reaction == OnReachingMax::Reset        ? "reset"
           : reaction == OnReachingMax::AssignBest ? "assign_best"
                                                   : "assign_nothing";
}

void ExactReward::Members(Fields& f) {
    f.Number("day", Day);
    f.Object("items", Items);
}

void ExactRewardsConfiguration::Members(Fields& f) {
    f.List("rewards", Rewards);
    OptionalText mode, reaction;
    f.LenientText("mode", mode);
    f.LenientText("on_reaching_max", reaction);
    if (f.Find("mode"))
        OnDaySkipped = ModeExtensions::FromString(mode);
    if (f.Find("on_reaching_max"))
        OnReachingMaxReward = OnReachingMaxExtensions::FromString(reaction);
    f.Write("mode", ModeExtensions::ToStringIdentifier(OnDaySkipped));
    f.Write("on_reaching_max", OnReachingMaxExtensions::ToStringIdentifier(OnReachingMaxReward));
}

void RandomRewardConfiguration::Members(Fields& f) {
    f.Object("items", Items);
    f.Text("reward_label", Label);
}

void IncrementalRewardConfiguration::Members(Fields& f) {
    f.Object("items", Items);
    f.Number("multiplier", Multiplier);
    f.Number("max_multiplier", MaxMultiplier);
}

// One of the keys has no final "s". That is how the backend spells them.
void PeriodicRewardConfiguration::Configuration::Members(Fields& f) {
    f.Object("exact_rewards", ExactRewards);
    f.List("random_rewards", RandomRewards);
    f.Object("incremental_rewards", IncrementalRewards);
    f.Number("reset_hour", ResetHour);
    f.Number("minutes_between_reset", MinutesBetweenResets);
    f.Number("hours_between_resets", HoursBetweenResets);
}

void PeriodicRewardConfiguration::Members(Fields& f) {
    BaseResource::Members(f);
    f.Require("content");
    f.Object("content", Content);
}

void PeriodicRewardTransaction::Details::Members(Fields& f) {
    f.Number("day", SequenceIndex);
    f.Object("reward", Reward);
}

void PeriodicRewardTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

void PeriodicRewardStatusTransaction::Entry::Members(Fields& f) {
    f.Date("last_claim_date", LastClaimDate);
    f.Number("streak", Streak);
}

void PeriodicRewardStatusTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ObjectMap("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities

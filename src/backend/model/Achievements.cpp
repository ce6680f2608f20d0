#include "backend/model/Achievements.h"

namespace Larkvane::Orbitune::Entities {

using ::Kwy::ArgumentError;

void Achievement::Configuration::Members(Fields& f) {
    f.Text("name", Name);
    f.Text("description", Description);
    f.Number("requirement", Requirement);
    f.Flag("is_hidden", IsHidden);
    f.Number("points", Points);
    f.List("reward", Reward);
    f.Flag("auto_claim_reward", AutoClaimReward);
}

void Achievement::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content);
}

namespace {

void ReadProgress(AchievementProgress& progress, const Value& properties) {
    if (!properties.IsObject())
        throw ArgumentError("Can't convert to Achievement Progress");
    Fields f = Fields::Reading(properties);
    f.Object("progress", progress.Progress,
             "Can't convert to Achievement Progress - argument has incorrect value for progress "
             "property");
    const Value* received = f.Find("reward_received");
    if (!received)
        return;
    if (!received->IsObject())
        throw ArgumentError("Can't convert to Achievement Progress - argument has incorrect value "
                            "for received rewards property");
    progress.ReceivedRewards.emplace();
    for (const auto& [name, value] : received->Pairs()) {
        bool isReceived = false;
        Fields::Reading(*received).JsonFlag(name, isReceived);
        progress.ReceivedRewards->Append(name, isReceived);
    }
}

} // namespace

void AchievementProgress::Members(Fields& f) {
    Entity::Members(f);
    if (const Value* properties = f.Find("properties"))
        ReadProgress(*this, *properties);
    Value written;
    if (ReceivedRewards) {
        Value received = Value::Object();
        for (const auto& [name, isReceived] : *ReceivedRewards)
            received.Set(name, isReceived);
        written.Set("reward_received", std::move(received));
    }
    if (Progress)
        written.Set("progress", Progress->ToDictionary());
    if (!written.IsNone())
        f.Write("properties", std::move(written));
}

void AchievementRewardTransaction::Details::Members(Fields& f) {
    f.Require("reward");
    f.Object("reward", Reward);
}

void AchievementRewardTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

void ClaimedAchievementRewardsTransaction::Details::Members(Fields& f) {
    const Value* rewards = f.Find("rewards");
    if (!rewards)
        return;
    Rewards.emplace();
    for (const auto& [name, list] : rewards->Pairs())
        Rewards->Append(name, Fields::ReadList<AddedValue>(list));
}

void ClaimedAchievementRewardsTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities

#pragma once

#include "backend/model/Item.h"
#include "backend/model/Transactions.h"

// Rewards by the day or hour that the backend could grant. Nothing in the game uses them yet.
namespace Larkvane::Orbitune::Entities {

struct ExactReward : WithMembers<ExactReward> {
    std::uint32_t Day = 0;
    std::optional<ItemsCollection> Items;
    void Members(Fields& f);
};

// Fixed rewards for the days of a sequence.
struct ExactRewardsConfiguration : WithMembers<ExactRewardsConfiguration> {
    enum class Mode { ResetSequence, AllowHoles };                 // when a day is skipped
    enum class OnReachingMax { Reset, AssignBest, AssignNothing }; // after the last reward

    std::optional<std::vector<ExactReward>> Rewards;
    Mode OnDaySkipped = Mode::ResetSequence;
    OnReachingMax OnReachingMaxReward = OnReachingMax::Reset;
    void Members(Fields& f);
};

// ArgumentErrors for texts that name nothing.
namespace ModeExtensions {
ExactRewardsConfiguration::Mode FromString(const OptionalText& text);
std::string ToStringIdentifier(ExactRewardsConfiguration::Mode mode);
} // namespace ModeExtensions
namespace OnReachingMaxExtensions {
ExactRewardsConfiguration::OnReachingMax FromString(const OptionalText& text);
std::string ToStringIdentifier(ExactRewardsConfiguration::OnReachingMax reaction);
} // namespace OnReachingMaxExtensions

struct RandomRewardConfiguration : WithMembers<RandomRewardConfiguration> {
    std::optional<ItemsCollection> Items;
    OptionalText Label;
    void Members(Fields& f);
};

// Grows with the streak.
struct IncrementalRewardConfiguration : WithMembers<IncrementalRewardConfiguration> {
    std::optional<ItemsCollection> Items;
    float Multiplier = 0;
    std::int32_t MaxMultiplier = 0;
    void Members(Fields& f);
};

struct PeriodicRewardConfiguration : BaseResource {
    static constexpr const char* TypeIdentifier = "PeriodicRewardSettings";

    struct Configuration : WithMembers<Configuration> {
        std::optional<ExactRewardsConfiguration> ExactRewards;
        std::optional<std::vector<RandomRewardConfiguration>> RandomRewards;
        std::optional<IncrementalRewardConfiguration> IncrementalRewards;
        std::optional<std::uint32_t> ResetHour, MinutesBetweenResets, HoursBetweenResets;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content; // required when read

    PeriodicRewardConfiguration() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

struct PeriodicRewardTransaction : Transaction {
    struct Details {
        std::uint32_t SequenceIndex = 0;
        std::optional<ItemsCollection> Reward;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct PeriodicRewardStatusTransaction : Transaction {
    struct Entry {
        ::Kwy::DateTime LastClaimDate;
        std::uint32_t Streak = 0;
        void Members(Fields& f);
    };
    std::optional<::Kwy::OrderedMap<Entry>> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using PeriodicRewardConfigurationFactory = EntityFactory<Entities::PeriodicRewardConfiguration>;
using PeriodicRewardTransactionFactory = EntityFactory<Entities::PeriodicRewardTransaction>;
using PeriodicRewardStatusTransactionFactory =
    EntityFactory<Entities::PeriodicRewardStatusTransaction>;
} // namespace Larkvane::Orbitune::EntityFactories

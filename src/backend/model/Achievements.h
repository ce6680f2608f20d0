#pragma once

#include "backend/model/Item.h"
#include "backend/model/Transactions.h"

// Achievements that the backend could keep. Nothing in the game uses them yet.
namespace Larkvane::Orbitune::Entities {

struct Achievement : BaseResource {
    static constexpr const char* TypeIdentifier = "Achievement";

    struct Configuration : WithMembers<Configuration> {
        OptionalText Name, Description;
        std::optional<std::uint32_t> Requirement, Points;
        std::optional<std::vector<AddedValue>> Reward;
        std::optional<bool> IsHidden;
        bool AutoClaimReward = true;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    Achievement() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

struct AchievementProgress : Entity {
    std::optional<ItemsCollection> Progress; // counters by name
    std::optional<::Kwy::OrderedMap<bool>> ReceivedRewards;
    void Members(Fields& f) override;
};

struct AchievementRewardTransaction : Transaction {
    struct Details {
        std::optional<ItemsCollection> Reward;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct ClaimedAchievementRewardsTransaction : Transaction {
    struct Details {
        std::optional<::Kwy::OrderedMap<std::vector<AddedValue>>> Rewards;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using AchievementFactory = EntityFactory<Entities::Achievement>;
using AchievementProgressFactory = EntityFactory<Entities::AchievementProgress>;
using AchievementRewardTransactionFactory = EntityFactory<Entities::AchievementRewardTransaction>;
using ClaimedAchievementRewardsTransactionFactory =
    EntityFactory<Entities::ClaimedAchievementRewardsTransaction>;
} // namespace Larkvane::Orbitune::EntityFactories

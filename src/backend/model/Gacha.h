#pragma once

#include "backend/model/Item.h"
#include "backend/model/Transactions.h"

// Random draws that the backend could sell. Nothing in the game uses them yet.
namespace Larkvane::Orbitune::Entities {

struct DrawPrice : WithMembers<DrawPrice> {
    std::uint32_t Draws = 0;
    std::optional<Entities::Price> Price;
    void Members(Fields& f);
};

struct GachaRewardConfig : WithMembers<GachaRewardConfig> {
    std::uint32_t Weight = 0;
    OptionalText ItemLabel;
    std::optional<std::uint32_t> Quantity, QuantityMin, QuantityMax;
    void Members(Fields& f);
};

struct GachaConfig : BaseResource {
    static constexpr const char* TypeIdentifier = "GachaConfig";

    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<DrawPrice>> Prices;
        std::optional<std::vector<GachaRewardConfig>> Rewards;
        std::optional<::Kwy::DateTime> AvailableSince, AvailableTo;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    GachaConfig() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

struct GachaRewardTransaction : Transaction {
    struct GachaReward {
        OptionalText ItemLabel;
        std::uint32_t Quantity = 0;
        OptionalText Origin;
        void Members(Fields& f);
    };
    struct Details {
        std::optional<std::vector<GachaReward>> Rewards;
        OptionalText UserData;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using GachaConfigFactory = EntityFactory<Entities::GachaConfig>;
using GachaRewardTransactionFactory = EntityFactory<Entities::GachaRewardTransaction>;
} // namespace Larkvane::Orbitune::EntityFactories

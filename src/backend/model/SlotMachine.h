#pragma once

#include "backend/model/Entity.h"

// What a slot machine of the backend would answer. Nothing in the game uses it yet.
namespace SlotEngineData {

struct Symbol {
    std::optional<std::string> Id;
    std::string ToString() const { return Id.value_or(""); }
    bool IsEqual(const Symbol& other) const { return Id == other.Id; }
    bool operator==(const Symbol& other) const = default;
};

struct WinResult {
    std::optional<std::string> PayLineId;
    std::int32_t Reward = 0;
};
struct WinResults {
    std::vector<WinResult> AllWinResults;
    void ReplaceWinResults(std::vector<WinResult> by) { AllWinResults = std::move(by); }
};

struct CustomWinResult {
    std::string RewardId, RewardSource;
    std::int32_t Reward = 0;
};
struct CustomWinResults {
    std::vector<CustomWinResult> AllCustomWinResults;
};

struct ReelWindowResult {
    std::vector<std::vector<Symbol>> Symbols;
    std::vector<std::int32_t> ReelsOffsets;
    void ReplaceData(std::vector<std::vector<Symbol>> symbols, std::vector<std::int32_t> offsets) {
        Symbols = std::move(symbols);
        ReelsOffsets = std::move(offsets);
    }
};

struct SpinResult {
    SlotEngineData::WinResults WinResults;
    SlotEngineData::CustomWinResults CustomWinResults;
    SlotEngineData::ReelWindowResult ReelWindowResult;
    std::int32_t TotalReward = 0;
};

} // namespace SlotEngineData

// Every key must be there, written in PascalCase.
namespace SlotEngineHelpers {

namespace SpinResultHelper {
SlotEngineData::SpinResult ToObject(const ::Kwy::Value& dictionary);
}
namespace ReelWindowResultHelper {
SlotEngineData::ReelWindowResult ToReelWindowResult(const ::Kwy::Value& dictionary);
}
namespace ReelsOffsetsHelper {
std::vector<std::int32_t> ToIntOffsets(const ::Kwy::Value& list);
}
namespace SymbolHelper {
std::vector<SlotEngineData::Symbol> ToListOfSymbols(const ::Kwy::Value& list);
SlotEngineData::Symbol DictObjectToSymbol(const ::Kwy::Value& symbol);
} // namespace SymbolHelper

} // namespace SlotEngineHelpers

namespace Larkvane::Orbitune::Entities {

struct SpinResultEntity : Entity {
    SlotEngineData::SpinResult SpinResult;
    void Members(Fields& f) override;
};

struct SlotsConfig : Entity {
    void Members(Fields& f) override;
};

struct SlotsConfiguration : BaseResource {
    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<SlotsConfig>> Slots;
        OptionalText SlotsOverMessage;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    SlotsConfiguration() { Type = "SlotsConfiguration"; }
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using SpinResultEntityFactory = EntityFactory<Entities::SpinResultEntity>;
using SlotsConfigurationFactory = EntityFactory<Entities::SlotsConfiguration>;
} // namespace Larkvane::Orbitune::EntityFactories

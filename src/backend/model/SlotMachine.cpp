#include "backend/model/SlotMachine.h"

namespace SlotEngineHelpers {

using namespace SlotEngineData;
using ::Kwy::Value;

namespace {
std::optional<std::string> TextOrNone(const Value& value) {
    return value.IsNone() ? std::nullopt : std::optional(value.Text());
}
} // namespace

Symbol SymbolHelper::DictObjectToSymbol(const Value& symbol) {
    return {TextOrNone(symbol.At("Id"))};
}

std::vector<Symbol> SymbolHelper::ToListOfSymbols(const Value& list) {
    std::vector<Symbol> symbols;
    for (const Value& symbol : list.Items())
        symbols.push_back(DictObjectToSymbol(symbol));
    return symbols;
}

std::vector<std::int32_t> ReelsOffsetsHelper::ToIntOffsets(const Value& list) {
    std::vector<std::int32_t> offsets;
    for (const Value& offset : list.Items())
        offsets.push_back(offset.ToInt());
    return offsets;
}

ReelWindowResult ReelWindowResultHelper::ToReelWindowResult(const Value& dictionary) {
    ReelWindowResult result;
    result.ReelsOffsets = ReelsOffsetsHelper::ToIntOffsets(dictionary.At("ReelsOffsets"));
    for (const Value& reel : dictionary.At("Symbols").Items())
        result.Symbols.push_back(SymbolHelper::ToListOfSymbols(reel));
    return result;
}

SpinResult SpinResultHelper::ToObject(const Value& dictionary) {
    SpinResult result;
    for (const Value& win : dictionary.At("WinResults").At("AllWinResults").Items()) {
        win.At("HitSymbols").ToInt(); // only checked, not kept
        result.WinResults.AllWinResults.push_back(
            {TextOrNone(win.At("PayLineId")), win.At("Reward").ToInt()});
    }
    for (const Value& win : dictionary.At("CustomWinResults").At("AllCustomWinResults").Items()) {
        const std::string id = win.At("RewardId").ToText();
        result.CustomWinResults.AllCustomWinResults.push_back({id, id, win.At("Reward").ToInt()});
    }
    result.ReelWindowResult =
        ReelWindowResultHelper::ToReelWindowResult(dictionary.At("ReelWindowResult"));
    result.TotalReward = dictionary.At("TotalReward").ToInt();
    return result;
}

} // namespace SlotEngineHelpers

namespace Larkvane::Orbitune::Entities {

void SpinResultEntity::Members(Fields& f) {
    if (f.IsReading())
        SpinResult = SlotEngineHelpers::SpinResultHelper::ToObject(f.Whole());
    else
        Entity::Members(f);
}

void SlotsConfig::Members(Fields& f) {
    if (!f.IsReading())
        Entity::Members(f);
}

void SlotsConfiguration::Configuration::Members(Fields& f) {
    f.Text("slots_over_message", SlotsOverMessage);
    f.List("slots", Slots);
}

void SlotsConfiguration::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content, "Invalid content structure");
}

} // namespace Larkvane::Orbitune::Entities

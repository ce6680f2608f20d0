#include "career/MiniMap.h"

#include "data/CareerTables.h"
#include "engine/Object.h"
#include "engine/SceneFile.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/SpriteLoader.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "ui/widgets/ProfileLine.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(MiniMap);
REGISTER_COMPONENT(TopologyPinController);

// --- The profile

std::vector<float> MiniMap::NormalizeData(const std::vector<int>& data, float minY,
                                          float ratioHeight) {
    if (data.empty())
        return {};
    // In a lesson of the first start the road is flat.
    const bool isFlat = *RunningLesson::OUTGAME_TUTORIAL_II;
    const auto heightAt = [&](std::size_t i) { return isFlat && i > 0 ? MIN_Y : float(data[i]); };
    float lowest = heightAt(0), highest = lowest;
    for (std::size_t i = 1; i < data.size(); ++i) {
        lowest = std::min(lowest, heightAt(i));
        highest = std::max(highest, heightAt(i));
    }
    // If the heights differ by more than MAX_TOPOLOGY_HEIGHT, the whole profile is scaled down.
    const float ratio = highest - lowest > Globals::MAX_TOPOLOGY_HEIGHT
                            ? Globals::MAX_TOPOLOGY_HEIGHT / (highest - lowest)
                            : 1;
    std::vector<float> heights;
    for (std::size_t i = 0; i < data.size(); ++i)
        heights.push_back(minY - ratio * lowest + heightAt(i) * ratioHeight * ratio);
    return heights;
}

std::vector<Vector2> MiniMap::GeneratePoints(const std::vector<float>& heights, int steps,
                                             float ratioWidth) {
    std::vector<Vector2> points;
    for (std::size_t tile = 0; tile + std::size_t(steps) <= heights.size();
         tile += std::size_t(steps))
        points.push_back({float(tile) * ratioWidth, heights[tile]});
    const Vector2 end{float(heights.size()) * ratioWidth, points.empty() ? 0 : points.back().y};
    points.insert(points.end(), 2, end);
    return points;
}

void MiniMap::Draw(const std::vector<int>& rawData, ProfileLine& line) {
    line.heights.clear();
    for (const Vector2 point :
         GeneratePoints(NormalizeData(rawData, MIN_Y, RATIO_HEIGHT), STEPS, 1))
        line.heights.push_back(point.y);
    if (!line.heights.empty())
        line.heights.pop_back(); // the data has the end twice, which would shift all other points
    line.range = {0, MIN_Y + Globals::MAX_TOPOLOGY_HEIGHT * RATIO_HEIGHT};
}

void MiniMap::Wire(Wiring& w) {
    WIRE(TopologyLine);
    WIRE_OPTIONAL(pinsContainer, finishPin, topologyPin);
}

void MiniMap::GenerateTopology(const std::vector<int>& rawData) {
    minimapWidth = object->Area().width;
    ratioWidth = rawData.empty() ? 1 : minimapWidth / float(rawData.size());
    points = GeneratePoints(NormalizeData(rawData, MIN_Y, RATIO_HEIGHT), STEPS, ratioWidth);
    Draw(rawData, *TopologyLine);
}

Vector2 MiniMap::GetMinimapBounds() const {
    const auto& place = object->Parent()->GetPlace();
    return {place.anchorMin.x, place.anchorMax.x};
}

float MiniMap::HeightAt(float share) const {
    return TopologyLine->HeightAt(share);
}

// --- Pins

void MiniMap::Place(Object& what, int tile, const EtapeStaticData& stage) const {
    const int last = stage.LastGateStaticData ? stage.LastGateStaticData->TilePosition : 1;
    const float share = float(tile) / float(std::max(1, last));
    what.SetAnchors({share, 0}, {share, 0});
    what.SetPosition({what.Position().x, HeightAt(share)});
}

void MiniMap::ShowStage(const EtapeStaticData& stage, CompetitionType rules) {
    GenerateTopology(stage.RawData);
    GenerateTopologyPins(stage, rules);
}

void MiniMap::GenerateTopologyPins(const EtapeStaticData& stage, CompetitionType rules) const {
    while (!pinsContainer->Children().empty())
        pinsContainer->Children().back()->DestroyNow();
    for (const GatePtr& gate : stage.EtapeGatesStaticData)
        if (gate->IsMountainGate() || gate->Type == EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT) {
            Object& made = topologyPin.Make(*pinsContainer);
            made.Get<TopologyPinController>()->setIcon(gate->Type, rules);
            Place(made, gate->TilePosition, stage);
        }
    if (stage.LastGateStaticData)
        Place(*finishPin, stage.LastGateStaticData->TilePosition, stage);
}

void TopologyPinController::Wire(Wiring& w) {
    WIRE(standard, sprint1);
    WIRE_OPTIONAL(sprintBrenzia);
    WIRE(finish, start);
    WIRE_OPTIONAL(Line, tutorialGlow);
}

static std::string BadgeOf(EtapeGateType type) {
    if (*RunningLesson::INGAME_TUTORIAL_II || *RunningLesson::INGAME_TUTORIAL_V)
        return "2";
    switch (type) {
    case EtapeGateType::GATE_TYPE_MOUNTAIN_HC:
        return "5";
    case EtapeGateType::GATE_TYPE_MOUNTAIN_1:
        return "1";
    case EtapeGateType::GATE_TYPE_MOUNTAIN_2:
        return "2";
    case EtapeGateType::GATE_TYPE_MOUNTAIN_3:
        return "3";
    default:
        return "4";
    }
}

void TopologyPinController::setIcon(EtapeGateType type, CompetitionType competitionType) {
    const bool isLine =
        type == EtapeGateType::GATE_TYPE_START_LINE || type == EtapeGateType::GATE_TYPE_FINISH_LINE;
    const bool isSprint = type == EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT;
    const bool hasOwnSprint =
        sprintBrenzia && competitionType == CompetitionType::BRENZIA_RULES_COMPETITION;
    start->SetActive(type == EtapeGateType::GATE_TYPE_START_LINE);
    finish->SetActive(type == EtapeGateType::GATE_TYPE_FINISH_LINE);
    sprint1->SetActive(isSprint && !hasOwnSprint);
    if (sprintBrenzia)
        sprintBrenzia->SetActive(isSprint && hasOwnSprint);
    standard->object->SetActive(!isLine && !isSprint);
    if (Line) { // in the colour of the pin's sign
        const char* const color = isLine         ? "slate"
                                  : !isSprint    ? "violet"
                                  : hasOwnSprint ? "sprint-brenzia"
                                                 : "teal";
        Line->color = Theme::ColorNamed(color);
    }
    if (!isLine && !isSprint)
        SpriteLoader::LoadSprite(standard,
                                 competitionType == CompetitionType::VELMARRE_RULES_COMPETITION
                                     ? "minimapgates-kwy"
                                     : "minimapgates-ostrana",
                                 BadgeOf(type));
}

void TopologyPinController::ShowTutorialGlow(bool show) {
    if (tutorialGlow)
        tutorialGlow->SetActive(show && !finish->IsSwitchedOn());
}

} // namespace Kwy

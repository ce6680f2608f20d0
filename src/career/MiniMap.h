#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class ProfileLine;
struct EtapeStaticData;

// The heights of a stage from start to finish, as the race's strip and the cards of stages draw
// them. Whatever is put on the profile gets its height from here.
class MiniMap : public Component {
public:
    static constexpr float LINE_WEIGHT = 10;
    static constexpr float MIN_Y = 20; // the height of the lowest road
    static constexpr float RATIO_HEIGHT = 0.9f;

    // Scales the road's heights, one for each tile, to the heights that are drawn.
    static std::vector<float> NormalizeData(const std::vector<int>& data, float minY,
                                            float ratioHeight);
    // One point for every few tiles, then the last height twice at the right edge.
    static std::vector<Vector2> GeneratePoints(const std::vector<float>& heights, int steps,
                                               float ratioWidth);
    // Does both for a line with a scale of its own.
    static void Draw(const std::vector<int>& rawData, ProfileLine& line);

    void GenerateTopology(const std::vector<int>& rawData);
    float HeightAt(float share) const; // of the drawn line, also between two points
    // Puts an object on the line, at this tile of the stage.
    void Place(Object& what, int tile, const EtapeStaticData& stage) const;
    // Fills the piece StageProfile: the line with a pin for each sprint and summit, and the flag at
    // the finish.
    void ShowStage(const EtapeStaticData& stage, CompetitionType rules);
    float GetRatioWidth() const { return ratioWidth; }
    float GetMinimapWidth() const { return minimapWidth; }
    Vector2 GetMinimapBounds() const; // the left and right anchor of the area that it may use

protected:
    void Wire(Wiring& w) override;

private:
    static constexpr int STEPS = 5; // tiles between two points

    void GenerateTopologyPins(const EtapeStaticData& stage, CompetitionType rules) const;

    Ref<ProfileLine> TopologyLine;
    Ref<Object> pinsContainer, finishPin;
    Template topologyPin;
    std::vector<Vector2> points;
    float ratioWidth = 1, minimapWidth = 0;
};

// The pin of one gate on a profile.
class TopologyPinController : public Component {
public:
    void setIcon(EtapeGateType type, CompetitionType competitionType);
    void ShowTutorialGlow(bool show);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Image> standard; // shows the category of a summit
    Ref<Object> sprint1, sprintBrenzia, finish, start;
    Ref<Image> Line; // the pin's line
    Ref<Object> tutorialGlow;
};

} // namespace Kwy

#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class Cyclist;
struct EtapeGateData;

// Flies from a card to the name of the rider who takes the action, and fades there.
class InGameActionSelectedUI : public Component {
public:
    void Show(CyclistActionType action, Object& card, Object& bubble, bool fromAutoplay);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Image> icon;
    Ref<Object> target;
    Vector2 startPosition; // on the screen
    float movementTimer = 0, bigParticleTimer = 0;
    CyclistActionType lastActionShown = CyclistActionType::GROUP_MATCH_PACE;
};

// A short line over the race: what a rider begins, what a booster does, which gate comes, who
// has won, that a lesson is learned. One at a time.
class InGameNotification : public Component {
public:
    void ShowAction(CyclistActionType action, bool isAlone, bool fromAutoplay);
    void ShowBooster(BoosterType type);
    void ShowGate(const EtapeGateData& gate, CompetitionType competitionType);
    void ShowWinner(const Cyclist& cyclist);
    void ShowSuccess() { Show(""); } // its tick says all
    void SetWanted(bool wanted);     // lessons do without most of them
    static void HideShown();

protected:
    void Wire(Wiring& w) override;

private:
    void Show(const std::string& text);
    bool IsShown() const;

    Ref<Text> label;
    Ref<Image> icon;
    TaskHandle hiding;
    bool isWanted = true;
    int gatesHandledForTile = -1;
    CyclistActionType lastActionShown = CyclistActionType::GROUP_MATCH_PACE;
};

} // namespace Kwy

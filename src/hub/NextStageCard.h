#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class ProfileLine;

// The career's card on the hub: the next stage and what it is like.
class NextStageCard : public Component {
public:
    void Refresh();

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { isFresh = false; }
    void OnUpdate() override;

private:
    Ref<Text> careerStepLabel, stageLabel;
    Ref<Image> stageKind, stageWeather;
    Ref<ProfileLine> stageProfile;
    bool isFresh = false;
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class CompetitionThumbView;
class SingleObjectiveController;
struct RaceSetup;

// The card of the stage that is about to be ridden. Its button waits until the race is prepared,
// and starts it then.
class GameLoaderScreen : public Component {
public:
    void Build(const RaceSetup& setup);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void UpdateLoader(float percent);
    void RedirectToGame();

    Ref<Text> LabelTitle, stageNumberLabel, citiesLabel, weatherLabel, LabelSprintPoints,
        LabelMouintainPoints;
    Ref<Image> head, weatherImage, ImageSprintPoints, ImageMountainPoints, ImageStageLogo,
        ImageStageCover;
    Ref<CompetitionThumbView> CompetitionThumb;
    std::vector<Ref<SingleObjectiveController>> StageObjectives; // one star first
    Ref<Object> LoadBar, card, genericLoadingParent; // the last one replaces the card in lessons
    Ref<Button> StartButton;
    std::vector<Ref<Text>> LabelLoader; // on the filled part and beside it
    bool initialized = false, loadingFinished = false;
};

} // namespace Kwy

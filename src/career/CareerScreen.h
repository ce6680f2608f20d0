#pragma once

#include "ui/AbstractScreen.h"

namespace Kwy {

class CareersCardsList;

// The tab of a season.
class SeasonButton : public Component {
public:
    void Setup(int season, Callback<void(int season)> tapped);
    void Refresh();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Object> activeParent, unActiveParent, rewardWaits;
    float timer = 0;              // seconds until it looks again
    std::vector<Ref<Text>> label; // on both looks
    std::vector<Ref<Object>> lockIcon;
    int season = 1;
    Callback<void(int season)> tapped;
};

// All races of the career, a season at a time. A flick through them ends at a card.
class CareerScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void TappedSeasonButton(int season);
    void GoToStep(int step, bool faster); // puts the card with that number, from 1, in the middle
    void GoToCurrentCareerStep();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    void GoToClosestCareerStep(float velocity);

    Template seasonButtonPrefab;
    Ref<Object> seasonButtonsParent;
    Ref<ScrollView> scroll;
    Ref<CareersCardsList> CareerCardList;
    Ref<Text> starsLabel;
    std::vector<Ref<SeasonButton>> seasonsButtonsList;
    bool snapAfterVelocityMet = false;
};

} // namespace Kwy

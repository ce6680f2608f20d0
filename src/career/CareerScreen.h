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
    float timer = 0;              // seconds until the next update
    std::vector<Ref<Text>> label; // one for each state
    std::vector<Ref<Object>> lockIcon;
    int season = 1;
    Callback<void(int season)> tapped;
};

// All races of the career, one season at a time. After a flick the row stops at a card.
class CareerScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void TappedSeasonButton(int season);
    void GoToStep(int step, bool faster); // moves the card with that number, from 1, to the middle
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

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "menu/HubFeatures.h"

#include <string>
#include <vector>

namespace Kwy {

class CyclistCardView;
struct CompetitionEventStaticData;

// The news of a cup's stage: its road, the riders who suit it, and its rewards. As a window of the
// events screen it leads to the cup. On the hub it is shown once for each stage, and then shrinks
// onto the hub's button.
class MainHubSpecialEventsInfo : public Component, public Hub::Unfolding {
public:
    void SetSlot(bool second) { isSecondSlot = second; }
    void ShowIfNeeded(bool second); // does nothing if the player has seen the news of that stage
    void ForceShow(bool second);
    bool Fold() override;

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void ShowEvent(const CompetitionEventStaticData& event);
    void ShowRewards(const CompetitionEventStaticData& event);
    void UpdateWindow();
    void UpdatePanel();
    void ClickedEventWindow();
    void StartAnimation();
    Task Close();
    void Hide();

    bool eventsScreenWindow = true; // false: it is the panel on the hub
    bool isSecondSlot = false, eventAvailableToPlay = false;
    std::string eventIdSetup;
    float updateTimer = 0; // seconds
    TaskHandle closing;

    Ref<Object> container, rewardSoft, rewardHard, rewardBikeParts, secondSpeciality,
        cyclistCardParent, iconInsteadOfLogo;
    std::vector<Ref<Object>> glows; // for the main reward: coins, cash, parts
    Ref<Text> eventNameLabel, stageLabel, endCityLabel, timeLeftLabel, buttonLabel, typeLabel,
        specialityLabel, secondSpecialityLabel, rewardDescription;
    Ref<Image> head, image, logo, typeIcon, specialityIcon, secondSpecialityIcon;
    Ref<CyclistCardView> cyclistCard;
    Vector2 place;    // the panel's position before it shrinks
    Vector2 shrinkTo; // where the hub's button is, from the panel's own middle
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "multiplayer/TeamView.h"

#include <vector>

namespace Kwy {

// One team at the start.
class MatchmakingElement : public Component {
public:
    enum class Kind { PLAYER, RIVAL, OTHER };
    void Show(const TeamView::Team& team, Kind kind, int index);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<TeamView> team;
    Ref<Object> own, even; // backgrounds for the player's team and for every second row
    Ref<Text> typeName;    // shown in a duel
};

// Shows the opponents while the race is prepared. Its button shows the progress, and then starts
// the race.
class MatchmakingTableFiller : public Component {
public:
    void RedirectToGame(); // called by START

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void Build();
    void AddRatingData(const TeamView::Team& team, MatchmakingElement::Kind kind);
    void UpdateLoader(float percent);

    Ref<Object> matchMakingContainer, LoadBar;
    Template rowTemplate;
    std::vector<Ref<Text>> LabelLoader; // one on the filled part of the button, one on the rest
    Ref<Button> StartButton;
    Ref<Text> eventLabel, lengthLabel;
    Ref<Image> cover;
    bool isForHeadToHead = false;
    int rows = 0;
    bool initialized = false, loadingFinished = false;
};

} // namespace Kwy

#pragma once

#include "engine/Template.h"
#include "ui/AbstractScreen.h"

#include <map>
#include <vector>

namespace Kwy {

class DraggedPanel;

// One level of the player: the experience for it, its rewards, and whether he has reached it.
class PlayerProfileXPLevelInfo : public Component {
public:
    void Setup(int index, int level, int pointsNeeded, int teamSlotReward, int softCurrencyReward,
               int hardCurrencyReward, bool isReached, bool isOwn);

protected:
    void Wire(Wiring& w) override;

private:
    Color levelReachedLabelsColor, levelNotReachedLabelsColor, ownLabelsColor,
        levelReachedBackgroundColor1, levelReachedBackgroundColor2, levelNotReachedBackgroundColor1,
        levelNotReachedBackgroundColor2;
    Ref<Text> levelLabel, pointsNeededLabel, pointsCaption, teamSlotRewardLabel,
        softCurrencyRewardLabel, hardCurrencyRewardLabel;
    Ref<Object> teamSlotRewardParent, softCurrencyRewardParent, hardCurrencyRewardParent;
    Ref<Image> background;
    Ref<Object> reachedMark, ownMark;
};

// The player himself: his team and what its riders have won, and on a second page all levels with
// their rewards. It reads everything again each time it appears.
class PlayerDetailsScreen : public AbstractScreen {
public:
    void TransitionIn() override;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void SetupDetails();
    void SetupLevel();
    Task SetupLevels();
    void SetNationalityAndJersey();
    void SetupStatistics();
    Task SetupBestPlaces(std::map<int, int> ranks);
    void TappedName();
    void TappedNationality();
    void TappedJersey();

    Ref<DraggedPanel> draggedPanel;
    Ref<Text> teamName, nationalityLabel, jerseyLabel, careerStartLabel, xpLevelLabel,
        nextLevelLabel, xpPointsLabel, progressBarText, randomAdviceLabel;
    Ref<Image> nationalityImage, jerseyImage, progressBarFill;
    Ref<Object> teamNameEditIcon;
    Ref<Text> bestRiderValueLabel, stageVictoriesLabel, jerseyPodiumsLabel, teamRidersCountLabel,
        noDataLabel;
    Ref<Object> table, levelXpInfoScrollviewParent;
    Ref<ScrollView> levelsScroll;
    Template competitionsStatsPrefab, levelXpInfoPrefab;
    std::vector<Ref<Object>> cells, rows; // the rows begin with the highest level
    TaskHandle fillingLevels, fillingPlaces;
    bool refreshFlagAndJersey = false; // the player may have changed them meanwhile
};

} // namespace Kwy

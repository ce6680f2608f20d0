#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "team/CyclistData.h"
#include "team/TeamData.h"

namespace Kwy {

class CyclistCardView;
class FlagSelectionScreen;
class PriceLabel;
class ReplacementController;
enum class ShopFilteringType;
class JerseyStaticData;

// The button of one of the player's teams.
class TeamsetButton : public Component {
public:
    Ref<Button> button;

    void SetNumber(int number);
    void toHighlight() { Show(highlightState, false); }
    void toNormal() { Show(normalState, true); }
    void toLock() { Show(lockState, false); }
    void toPossibleUnlock(const std::string& neededLevel);

protected:
    void Wire(Wiring& w) override;

private:
    void Show(const Ref<Object>& state, bool active);
    Ref<Object> normalState, highlightState, lockState, levelStar;
    Ref<Text> levelLabel;
    std::vector<Ref<Text>> label; // one for each state that has a text
};

// One of the player's teams as five cards with its rating. A tap on a card replaces its rider. The
// player can also choose a flag and buy the next team here. The menu's drawer, the career and the
// rider events each have one.
class TeamController : public Component {
public:
    std::vector<Ref<CyclistCardView>> cardList;
    std::vector<Ref<TeamsetButton>> buttonList;
    Ref<ReplacementController> replacmentController;
    int currentSelectedID = 0;              // the place of the rider who leaves
    CyclistDataPtr currenteSelectedCyclist; // the rider who leaves
    CyclistDataPtr cyclistToChange;         // the rider who comes
    bool inReplace = false, FlagSelectionOpened = false, JerseyShopOpened = false;
    bool isForCareer = false, isCyclistEventTeam = false;
    bool AutoBuild = true, Built = false;
    bool teamsetsShouldBeHidden = false;
    bool toSortRecommended = true;
    Callback<void(TeamController&)> changeEnvironmentCallback;
    Callback<> changeTeamSetCallback; // called before another team is shown

    virtual void Build();
    virtual void RefreshCompatibilityBar() {}
    void updateCards();

    void changeTeam(int team, bool fromRefresh = false);
    void FullRefresh();
    virtual TeamDataPtr GetCurrentTeam() const;
    virtual std::vector<CyclistDataPtr> GetCurrentCyclists() const;

    void selectCard(int slot);
    void setCurrentCyclistSelected(const CyclistDataPtr& rider);
    void setCyclistToChange(const CyclistDataPtr& rider, bool swap);
    void changeCards();
    void replace(const CyclistDataPtr& rider, bool refresh);
    void replaceCyclistOnSlot(int slot, const CyclistDataPtr& rider, bool refresh);

    void ToReplaceCards();
    void ToTeamManagment(bool force);
    void ToFlagSelection();
    void ToJerseyShop();
    void ChangeFlagButton(const std::string& nationality);
    void ChangeJerseyButton(const JerseyStaticData& jersey);
    void openUnlockModal();
    void GlowCardOnSlot(int slot, bool glow);
    void TeamNameTapped();
    void HideCards();

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;
    // Updates the other panels that show this team.
    virtual void TriggerFullRefresh();

private:
    void BackToTeam() { ToTeamManagment(false); }
    void CloseClicked(); // closes the drawer around it
    void ShowOwner();
    void MakeCards();
    void Show(std::size_t slot, const CyclistDataPtr& rider);
    void ShowCards();
    void BringRaceInLine();
    void UpdateCardList();
    void UpdateButtons();
    void UpdateUnlockPanel();
    void updateAverage();
    void ShowView(const Ref<Object>& view);

    Template cardTemplate;
    Ref<Text> teamNameLabel, averageLabel, requiredLevelLabel, requiredLevelLongLabel;
    Ref<PriceLabel> hardPriceLabel, softPriceLabel;
    Ref<Image> flagImage, jerseyImage;
    Ref<Object> mainGroup, middlePanel, replacePanel, flagSelection, jerseyShop, teamListPanel,
        buttonBar, ratingPanel, averageFill, unlockPanel, hardBuyButton, softBuyButton,
        editNameIcon;
    std::vector<Ref<Object>> objectsToHideForLockedTeamset;
    float animationTimer = 1.5f; // of the rating's bar
    float averageFillanchorMaxTarget = 0;
};

} // namespace Kwy

#pragma once

#include "player/CyclistStatisticData.h"
#include "team/BikeData.h"
#include "team/SellingRules.h"
#include "ui/AbstractScreen.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class BikeManagementController;
class BikePicture;
class InBikePartView;
class CyclistDetailsPopupSkillGauge;
class PriceLabel;
class RaceStatisticsView;
class RequirementsDataRow;
class RiderPicture;
class StatsPanelView;
class StatsTrainingView;
class WaitingCover;

// One of the player's riders, or one of his bikes: its strength, and what would improve it.
// Trainings and upgrades of parts are started, ended and claimed here. The three sources hold the
// views, what the player does in them, and the change and sale of bikes and riders.
class CyclistDetailScreen : public AbstractScreen {
public:
    enum class Content {
        Rider,
        Bike,
        Skills_RiderOverall,
        Skills_BikeOverall,
        Skills_RiderFlat,
        Skills_RiderMountain,
        Skills_BikeFlat,
        Skills_BikeMountain,
        Skills_BikeParts,
        Training_General,
        Training_GeneralMulti,
        Training_Speciality, // these two have only a title so far
        Training_Stamina,
        Upgrade_Bike
    };

    // Either may be none: a rider comes with his bike, and a bike with its rider.
    void Setup(CyclistDataPtr cyclistData, BikeDataPtr bikeData,
               std::shared_ptr<const CyclistStatisticData> statisticData, Content detailContent);
    CyclistDataPtr GetSelectedCyclistData() const { return cyclistData; }
    void SetCorrectDetailsInfo(Content detailContent, bool justViewSwitchNoDataChange = false);
    bool IsCurrentContentBikeContent() const;
    // While a request runs, taps do nothing. Afterwards everything is shown in its new state.
    void ShowWaitingForServer(bool show);
    Ref<AbstractScreen> CustomPrevScreen() override;

    // Called by the list of bikes that the rider may get.
    void ChangeBike_SelectedBikeId(int bikeGeneratedId);

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;
    void OnLateUpdate() override;

private:
    // Views
    void ShowPanels(Content content);
    void ShowCards();
    void SetCyclistInfo();
    void SetBikeInfo();
    void SetupSkillsDetails();
    void SetupBikePartsDetails();
    void SkillsMoreDetailsClicked();
    void FlatSkillsTapped();
    void MountainSkillsTapped();
    void BikePartsDetailsClicked();
    void TrainingSelected(std::string type);
    void AssignedClicked();
    void ClickedElsewhere();
    void SwitchTo(Content content);

    // Trainings and parts
    struct TrainingLabels {
        Ref<Text> description, duration;
        Ref<PriceLabel> price;
        Ref<Object> button, prices;
        Ref<RequirementsDataRow> requirement;
    };
    void SetDataForTrain(bool isMultiTraining);
    void GeneralTrainingConfirmed() { StartGeneralTraining(false); }
    void GeneralMultiTrainingConfirmed() { StartGeneralTraining(true); }
    void StartGeneralTraining(bool multiTraining);
    void SetDataForBikeUpgrade();
    void SetSpecificBikePartUpgradeData(BikePartType type, bool unselected);
    void MarkPart(std::optional<BikePartType> marked); // on the picture of the bike
    void SetBikeUpgradeSkillLabels(const BikeUpgradeStaticData* target,
                                   const BikeUpgradeStaticData* base);
    void BikeUpgradeSelected(BikePartType type);
    void UpdateSpeedUpButtonState();
    void SpeedUpTapped();
    void SpeedUp();
    bool IsRunning() const; // a training of the shown rider, or an upgrade of the shown bike
    void EndRequest(Content content);
    void FailRequest(Content content, const ErrorPtr& error);
    void ShowGain(bool ofBike, float gained);

    // Change and sale
    void ChangeBikeTapped();
    void CloseBikeSelection();
    void ShowBikeSelection(bool shown);
    void SellCyclistTapped();
    void AskToSell(std::uint32_t reward, bool isNotTheWeakest, Callback<> sell);
    void ShowSellingBlockedPopup(SellingCyclistsBlockers blocker, int pairedCyclistId);
    void ShowRider(const CyclistPtr& rider);
    int ShownRider() const;
    int ShownBike() const;
    bool IsGone() const;
    void LeaveAfterSale();

    CyclistDataPtr cyclistData;
    BikeDataPtr bikeData;
    std::shared_ptr<const CyclistStatisticData> statisticData;
    Content originalDetailContent = Content::Rider, currentContentToDisplay = Content::Rider;
    float updateTimer = 1; // seconds until the next update
    bool claimUpgradeAutomatically_TryDone = false;
    double requestEnded = -1; // seconds since the start
    bool wasShowingBikeContent = false;
    BikeDataPtr bikeDataWidgetsSet;
    bool bikeWasUpgrading = false;

    Ref<Object> riderViews, bikeViews, bikeWindow, pairing, middle, info_cyclistMain, info_bikeMain,
        info_skillsOverall, info_skillsFlatOrMountain, info_bikeParts, info_generalTraining,
        info_bikeUpgrade, parent_TrainingSelection, parent_TrainingGeneral,
        parent_TrainingGeneralMulti, trainingCampButton, running, newPart, bikeSelection;
    Ref<WaitingCover> waitingForServer;
    Ref<Object> cyclistCardParent, assignedCyclistCardParent;
    Ref<Text> cyclistNameTitleLabel, detailsTypeLabel, nobodyLabel, pairingLabel;
    Ref<Object> detailsTypeBackButton, sellButton, assignBikeButton;
    Ref<Image> flag, rarityIcon, specialityIcon, bike_rarityIcon, bike_specialityIcon;
    std::vector<Ref<Text>> gains;         // beside the strength of the rider and of the bike
    std::array<float, 2> shownStrength{}; // of rider and bike, before rounding
    Ref<Text> nationalityLabel, rarityLabel, specialityLabel, riderSkillValue, ageLabel,
        weightLabel, heightLabel, bike_rarityLabel, bike_specialityLabel, bike_skillValue,
        bike_weightLabel;
    Ref<Text> overallSkillsFlat, overallSkillsMountain;
    Ref<Object> overallFlatGauge, overallMountainGauge;
    Ref<CyclistDetailsPopupSkillGauge> flatGauge, mountainGauge;
    std::vector<Ref<StatsPanelView>> skillRows;
    std::vector<Ref<Text>> skillLabels, skillValues, bikePartsLabels, bikePartsValues,
        skillLabelsBikeUpgrade, skillValuesBikeUpgrade;
    std::vector<Ref<Image>> bikePartsIcons;
    Ref<RaceStatisticsView> raceStatistics;
    Ref<RiderPicture> riderPicture;
    Ref<BikePicture> bikePicture;
    Ref<BikeManagementController> bikeManagement;
    std::vector<Ref<InBikePartView>> partMarks; // on the bike, by BikePartType

    TrainingLabels single, multi;
    Ref<Text> generalTrainingSkillsFlat, generalTrainingSkillsMountain;
    Ref<StatsTrainingView> flatTrainingStats, mountainTrainingStats;
    Ref<Object> speedUpButton, speedUpCostIcon, finishLabel;
    Ref<Text> speedUpCostLabel, freeCostLabel, timerLabel, runningLabel, newPartName;
    Ref<Image> newPartImage;
};

} // namespace Kwy

#include "career/StageContainerController.h"

#include "base/Find.h"
#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/MiniMap.h"
#include "career/SingleObjectiveController.h"
#include "career/StageDetailController.h"
#include "career/StageReward.h"
#include "career/StagesScreen.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "team/BikePartRewards.h"
#include "ui/AmountText.h"
#include "ui/widgets/StarView.h"
#include "ui/widgets/TwoSidedCard.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(StageContainerController);

constexpr int STARS = 3;

void StageContainerController::Wire(Wiring& w) {
    WIRE(sides, heads, labelStages, routeLabel, kindLabel, typeIcon, weatherTypeIcon, starsActive,
         topology, locked, rewardsHint, objectivesList, stageRewardSoftCurrency, stageRewardXp,
         bikePartsRewards, startButton, againButton, autowinButton, lockButton, startStaminaCost,
         autowinStaminaCost, detailList, detailPrefab);
    WIRE_OPTIONAL(tutorialGlow);
    w.Action("OpenDetails", &StageContainerController::OpenDetails);
    w.Action("CloseDetails", &StageContainerController::CloseDetails);
    w.Action("Ride", &StageContainerController::Ride);
    w.Action("AutoWin", &StageContainerController::AutoWin);
}

void StageContainerController::buildStage(const EtapeObjectivesPtr& newRecord, CompetitionType type,
                                          Tapped newTapped) {
    record = newRecord;
    etapeModel = record->EtapeDataReference;
    competitionType = type;
    tapped = std::move(newTapped);
    ShowHead();
    ShowProfile();
}

void StageContainerController::ShowHead() {
    const EtapeStaticData& stage = *etapeModel->StaticData;
    const auto race = etapeModel->CompetitionStateDataReference.lock();
    for (const Ref<Image>& head : heads)
        head->color = CareerLook::HeadColor(*race->StaticData);
    for (const Ref<Text>& label : labelStages)
        label->text = CareerLook::StageTitle(stage);
    routeLabel->text = fmt::format("{} – {}", stage.StartCity, stage.EndCity);
    kindLabel->text = CareerLook::KindName(stage.SubType);
    typeIcon->sprite = Picture::Named(CareerLook::KindIcon(stage.SubType));
    // Weather has no effect on a time trial, and the long name of its kind needs the room.
    weatherTypeIcon->object->SetActive(!IsTimeTrial(stage.Type));
    CareerLook::ShowWeather(*weatherTypeIcon, stage.WeatherConfigReference);
}

// --- The profile

void StageContainerController::ShowProfile() {
    const bool isLocked = IsLocked();
    locked->SetActive(isLocked);
    topology->object->SetActive(!isLocked);
    if (!isLocked)
        topology->ShowStage(*etapeModel->StaticData, competitionType);
}

// --- What changes with each run

bool StageContainerController::IsLocked() const {
    const auto competition = etapeModel->CompetitionStateDataReference.lock();
    const EtapeDataPtr next = competition ? competition->GetLastUnlockedEtapeData() : nullptr;
    return next && next->StaticData->EtapeNumber < etapeModel->StaticData->EtapeNumber;
}

void StageContainerController::Refresh() {
    if (!etapeModel)
        return;
    const EtapeObjectivesStaticData& objectives = etapeModel->StaticData->ObjectivesStaticData;
    const int tiers = int(objectives.Objectives.size()) - 1; // the first one has no goal
    for (int star = 1; star <= std::min(tiers, int(objectivesList.size())); ++star)
        objectivesList[std::size_t(star - 1)]->drawStageObjective(objectives, *record,
                                                                  competitionType, star, false);
    // The lessons' races have only one goal.
    const bool isLesson = *RunningLesson::OUTGAME_TUTORIAL_I || *RunningLesson::OUTGAME_TUTORIAL_II;
    for (std::size_t row = 1; row < objectivesList.size(); ++row)
        objectivesList[row]->object->SetActive(!isLesson);
    rewardsHint->object->SetActive(!isLesson);
    for (std::size_t i = 0; i < starsActive.size(); ++i)
        starsActive[i]->Show(record->HasStar(int(i) + 1));
    const bool isLocked = IsLocked();
    if (locked->IsSwitchedOn() != isLocked)
        ShowProfile();
    ShowRewards();
    ShowButtons(isLocked);
    sides->ShowFrontAtOnce();
}

// Each row shows what all stars up to its own would pay now.
void StageContainerController::ShowRewards() {
    const int season = etapeModel->CompetitionStateDataReference.lock()->SeasonNumber;
    const LeagueCategory rarity = etapeModel->StaticData->GetBikePartsRarity(season);
    const auto* frames = ItemDatabase::Instance().GetBikePartList(BikePartType::FRAME);
    const auto frame = FindWhere(*frames, [&](const auto& part) { return part->Rarity == rarity; });
    for (int star = 1; star <= STARS; ++star) {
        const StarsReward reward =
            RewardForStars(*etapeModel, star, record->GetAchievedStarsAllTime());
        const std::size_t place = std::size_t(star - 1);
        stageRewardSoftCurrency[place]->text = std::to_string(reward.coins);
        ShowAmount(*stageRewardXp[place], reward.experience);
        bikePartsRewards[place]->SetActive(reward.bikeParts > 0);
        if (reward.bikeParts > 0 && frame)
            bikePartsRewards[place]->SetData(frame->Label(), BikePartType::FRAME, frame->Quality,
                                             reward.bikeParts, false, true);
    }
}

void StageContainerController::ShowButtons(bool isLocked) {
    const bool isPassed = CareerStateData::IsStagePassed(record.get());
    startButton->SetActive(!isLocked && !isPassed);
    againButton->SetActive(!isLocked && isPassed);
    autowinButton->SetActive(!isLocked && record->GetAchievedStarsAllTime() >= STARS);
    lockButton->SetActive(isLocked);
    const std::string cost = std::to_string(etapeModel->StaticData->StaminaCost);
    startStaminaCost->text = autowinStaminaCost->text = cost;
}

void StageContainerController::ShowTutorialGlow(bool show) {
    if (tutorialGlow)
        tutorialGlow->SetActive(show);
}

// --- The back

void StageContainerController::OpenDetails() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    GenerateDetailsList();
    sides->Turn(true);
}

void StageContainerController::CloseDetails() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    sides->Turn(false);
}

void StageContainerController::GenerateDetailsList() {
    while (!detailList->Children().empty())
        detailList->Children().back()->DestroyNow();
    const EtapeStaticData& stage = *etapeModel->StaticData;
    const auto add = [&](int id, const EtapeGateStaticData& gate, EtapeGateType type) {
        detailPrefab.Make(*detailList)
            .Find<StageDetailController>()
            ->Build(id, stage, gate, type, competitionType);
    };
    for (int i = 0; i < int(stage.EtapeGatesStaticData.size()); ++i) {
        const EtapeGateStaticData& gate = *stage.EtapeGatesStaticData[std::size_t(i)];
        if (gate.Type == EtapeGateType::NONE || gate.Type == EtapeGateType::GATE_TYPE_RESTOCK)
            continue;
        add(i, gate, gate.Type);
        if (gate.IsMountainGate() && gate.IsFinishLine)
            add(i + 1, gate, EtapeGateType::GATE_TYPE_FINISH_LINE);
    }
}

// --- Starting the stage

void StageContainerController::Ride() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    tapped(etapeModel);
    StagesScreen::ReportFirstSteps("continue");
    StagesScreen* screen = object->FindAbove<StagesScreen>();
    if (*RunningLesson::OUTGAME_TUTORIAL_V)
        screen->toGame(etapeModel->StaticData->EtapeNumber, false);
    else
        screen->ShowTeam();
}

void StageContainerController::AutoWin() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    tapped(etapeModel);
    object->FindAbove<StagesScreen>()->toGame(etapeModel->StaticData->EtapeNumber, true);
}

} // namespace Kwy

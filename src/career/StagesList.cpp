#include "career/StagesList.h"

#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/StageButtonController.h"
#include "career/StageContainerController.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"
#include "menu/Neighbours.h"
#include "online/SpriteLoader.h"
#include "runtime/SoundManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(StagesList);

constexpr float STEP = 1000;      // the distance from card to card, in units
constexpr std::size_t CARDS = 21; // as many as the longest race may have in a later version
constexpr float GLIDE_SECONDS = 0.4f;

void StagesList::Wire(Wiring& w) {
    WIRE(stagePrefab, buttonPrefab, parentTransform, buttonsParent, raceHead, raceImage, raceLogo,
         raceLabel);
}

void StagesList::MakeCard() {
    stages.push_back(stagePrefab.Make(*parentTransform).Get<StageContainerController>());
    StageButtonController* button = buttonPrefab.Make(*buttonsParent).Get<StageButtonController>();
    button->button->clicked = Bind([this, number = int(stages.size())] {
        SoundManager::Instance().PlaySound("MENU_SELECT");
        ScrollToStage(number, true);
    });
    buttons.push_back(button);
    stages.back()->object->SetActive(false);
    button->object->SetActive(false);
}

// The cards of this race are created at once, all others one in each frame.
void StagesList::OnUpdate() {
    if (competitionStateData && stages.size() < CARDS)
        MakeCard();
}

void StagesList::Build(const CompetitionStatePtr& competition) {
    if (competition == competitionStateData)
        return Refresh();
    competitionStateData = competition;
    ShowRace();
    const std::vector<EtapeObjectivesPtr> records = Records();
    TappedEtapeData(records.front()->EtapeDataReference);
    while (stages.size() < records.size())
        MakeCard();
    for (std::size_t i = 0; i < stages.size(); ++i) {
        const bool isUsed = i < records.size();
        stages[i]->object->SetActive(isUsed);
        buttons[i]->object->SetActive(isUsed);
        if (!isUsed)
            continue;
        stages[i]->buildStage(records[i], competition->StaticData->Type,
                              Bind([this](EtapeDataPtr stage) { TappedEtapeData(stage); }));
        buttons[i]->Build(*records[i]->EtapeDataReference->StaticData);
    }
    Refresh();
}

// In a lesson that leads to a race, only that race is shown.
std::vector<EtapeObjectivesPtr> StagesList::Records() {
    if (!lesson)
        if (const EtapePtr next = Neighbours::StageOfNextRace())
            lesson = std::make_shared<EtapeObjectivesData>(
                std::make_shared<EtapeData>(next, competitionStateData));
    return lesson ? std::vector{lesson} : competitionStateData->StageObjectives;
}

void StagesList::ShowRace() {
    const CompetitionStaticData& race = *competitionStateData->StaticData;
    raceHead->color = CareerLook::HeadColor(race);
    raceLabel->text = race.Name;
    SpriteLoader::LoadSprite(raceImage, "careersteps-gfx", race.BoxImageName);
    SpriteLoader::LoadSprite(raceLogo, race.LogoImageAssetBundle, race.LogoImageName);
}

void StagesList::Refresh() {
    if (!competitionStateData)
        return;
    const EtapeDataPtr next = competitionStateData->GetLastUnlockedEtapeData();
    const std::vector<EtapeObjectivesPtr> records = Records();
    for (std::size_t i = 0; i < records.size(); ++i) {
        stages[i]->Refresh();
        buttons[i]->Refresh(*records[i], int(i) >= next->StaticData->EtapeNumber);
    }
}

void StagesList::TappedEtapeData(const EtapeDataPtr& stage) {
    selectedEtapeData = stage;
    if (stage)
        Career().SelectedEtapeId = stage->StaticData->EtapeId;
}

void StagesList::GoToCurrentStage() {
    if (const EtapeDataPtr next =
            competitionStateData ? competitionStateData->GetLastUnlockedEtapeData() : nullptr)
        ScrollToStage(next->StaticData->EtapeNumber);
}

// The card before this one stays visible.
void StagesList::ScrollToStage(int number, bool glides) {
    Tween::Position(*parentTransform, {STEP * float(1 - number), parentTransform->Position().y},
                    glides ? GLIDE_SECONDS : 0)
        .InRealTime();
    for (std::size_t i = 0; i < buttons.size(); ++i)
        int(i) + 1 == number ? buttons[i]->Active() : buttons[i]->Deactive();
}

} // namespace Kwy

#include "race/view/GameLoaderScreen.h"

#include "base/Find.h"
#include "base/Texts.h"
#include "career/CareerLook.h"
#include "career/SingleObjectiveController.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "data/RankingRules.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "online/SpriteLoader.h"
#include "player/PlayerProfile.h"
#include "race/engine/RaceSetup.h"
#include "race/view/CompetitionThumbView.h"
#include "race/view/GameplayController.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(GameLoaderScreen);

void GameLoaderScreen::Wire(Wiring& w) {
    WIRE(LabelTitle, stageNumberLabel, citiesLabel, weatherLabel, LabelSprintPoints,
         LabelMouintainPoints, CompetitionThumb, head, weatherImage, ImageSprintPoints,
         ImageMountainPoints, ImageStageLogo, ImageStageCover, StageObjectives, LoadBar, card,
         genericLoadingParent, StartButton, LabelLoader);
    w.Action("RedirectToGame", &GameLoaderScreen::RedirectToGame);
}

static CompetitionPtr CompetitionOf(const EtapeStaticData& stage) {
    const auto& competitions = GameDataManager::Instance().CareerStaticData.Competitions;
    return FindBy(competitions, &CompetitionStaticData::CompetitionId, stage.CompetitionId);
}

void GameLoaderScreen::Build(const RaceSetup& setup) {
    initialized = true;
    SoundManager::Instance().PlayMusic("INGAME_MUSIC", true);
    const EtapeStaticData& stage = *setup.Etape;
    const CompetitionPtr competition = CompetitionOf(stage);
    head->color = competition ? CareerLook::HeadColor(*competition)
                              : CareerLook::HeadColor(setup.CompetitionType);
    ImageStageLogo->object->SetActive(competition && !competition->LogoImageName.empty());
    if (competition) {
        LabelTitle->text = UpperCase(competition->Name);
        SpriteLoader::LoadSprite(ImageStageLogo, competition->LogoImageAssetBundle,
                                 competition->LogoImageName);
    }
    stageNumberLabel->text =
        fmt::format("{} {}", Localized("ID_ETAPE_DETAILS_STAGE"), stage.EtapeNumber);
    citiesLabel->text = fmt::format("{} – {}", stage.StartCity, stage.EndCity);
    CompetitionThumb->SetNumberOfEtapes(stage.SubType, -1);
    const char* cover = stage.SubType == EtapeSubType::NORMAL_MOUNTAIN     ? "img_mountain"
                        : stage.EnvironmentTypeName().starts_with("Coast") ? "img_shore"
                                                                           : "img_flat";
    if (competition && !competition->ImageName.empty() && !setup.IsMultiplayer())
        SpriteLoader::LoadSprite(ImageStageCover, competition->ImageBundleName,
                                 competition->ImageName);
    else
        SpriteLoader::LoadSprite(ImageStageCover, "maps-default-gfx", cover);
    const WeatherType weather = setup.Weather ? setup.Weather->WeatherType : WeatherType::SUN;
    weatherLabel->text = Helpers::GetWeatherName(weather);
    weatherImage->sprite = Picture::Named(CareerLook::WeatherIcon(weather));

    for (std::size_t i = 0; i < StageObjectives.size(); ++i) {
        StageObjectives[i]->object->SetActive(setup.Objectives != nullptr);
        if (setup.Objectives)
            StageObjectives[i]->drawStageObjective(stage.ObjectivesStaticData, *setup.Objectives,
                                                   setup.CompetitionType, int(i) + 1, false);
    }
    int sprint = 0, mountain = 0;
    constexpr int ALL_PLACES = -1;
    for (const GatePtr& gate : stage.EtapeGatesStaticData) {
        const GatePointRules& rules = *setup.Tables.EtapeGateTypeStaticDataDictionary;
        sprint += SprintPointForGate(stage, *gate, ALL_PLACES, rules, setup.CompetitionRawType);
        mountain += MountainPointForGate(*gate, ALL_PLACES, rules, setup.CompetitionRawType);
    }
    LabelSprintPoints->text = std::to_string(sprint);
    LabelMouintainPoints->text = std::to_string(mountain);
    Helpers::SetCorrectIngameJersey(*ImageSprintPoints, setup.CompetitionType,
                                    JerseyType::SPRINT_RANKING_JERSEY);
    Helpers::SetCorrectIngameJersey(*ImageMountainPoints, setup.CompetitionType,
                                    JerseyType::MOUNTAIN_RANKING_JERSEY);
    StartButton->interactable = false;
    const bool isLesson = RunningLesson::IsMandatoryTutorialInProgress();
    card->SetActive(!isLesson);
    genericLoadingParent->SetActive(isLesson);
}

void GameLoaderScreen::OnUpdate() {
    if (initialized && !loadingFinished)
        UpdateLoader(GameplayController::Instance()->GetStartingProgress());
}

void GameLoaderScreen::UpdateLoader(float percent) {
    loadingFinished = percent >= 1;
    LoadBar->SetActive(!loadingFinished);
    LoadBar->SetAnchors({0, 0}, {std::clamp(percent, 0.11f, 1.0f), 1});
    StartButton->interactable = loadingFinished;
    for (const Ref<Text>& label : LabelLoader)
        label->text = Localized(loadingFinished ? "ID_START" : "ID_LOADING_STEP_ASSET_BUNDLES");
    if (loadingFinished && RunningLesson::IsMandatoryTutorialInProgress())
        RedirectToGame(); // a lesson begins by itself
}

void GameLoaderScreen::RedirectToGame() {
    GameplayController& controller = *GameplayController::Instance();
    if (controller.IsStarted())
        return;
    object->takesTouches = false;
    Tween::Opacity(*object, 0, 0.5f).InRealTime().OnEnd(Bind([this] { object->SetActive(false); }));
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        SoundManager::Instance().PlaySound("MENU_SELECT");
    controller.StartGame();
    DailyChallengeTutorialScenario::SendAnalyticsEvent(
        DailyChallengeTutorialScenario::AFTER_LOADING);
    if (PlayerProfile::Instance().GetTutorialStep() >= int(GlobalTutorialStep::INGAME_IV))
        Phone::Current().analytics->Design("FTUE:OT3:step1_start");
}

} // namespace Kwy

#include "multiplayer/MatchmakingTableFiller.h"

#include "base/Texts.h"
#include "data/DecimalText.h"
#include "data/LocalizationManager.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/MultiplayerMode.h"
#include "online/OrbituneManager.h"
#include "online/SpriteLoader.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "race/view/GameplayController.h"
#include "runtime/SoundManager.h"
#include "team/TeamData.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(MatchmakingElement);
REGISTER_COMPONENT(MatchmakingTableFiller);

constexpr float TILES_PER_KILOMETRE = 40;

void MatchmakingElement::Wire(Wiring& w) {
    WIRE(team, own, even, typeName);
}

void MatchmakingElement::Show(const TeamView::Team& shown, Kind kind, int index) {
    team->Show(shown);
    own->SetActive(kind == Kind::PLAYER);
    even->SetActive(kind != Kind::PLAYER && index % 2 == 0);
    typeName->text = Localized(kind == Kind::PLAYER  ? "ID_TYPE_PLAYER"
                               : kind == Kind::RIVAL ? "ID_TYPE_RIVAL"
                                                     : "ID_TYPE_OTHER_OPPONENT");
}

void MatchmakingTableFiller::Wire(Wiring& w) {
    WIRE(matchMakingContainer, rowTemplate, LoadBar, LabelLoader, StartButton, eventLabel,
         lengthLabel, cover, isForHeadToHead);
    w.Action("RedirectToGame", &MatchmakingTableFiller::RedirectToGame);
}

void MatchmakingTableFiller::OnStart() {
    StartButton->interactable = false;
    const MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = state.CurrentMode();
    eventLabel->text = mode && mode->race ? UpperCase(Localized(mode->race(state).title)) : "";
    SpriteLoader::LoadSprite(cover, "maps-default-gfx", "img_flat");
    const RivalPtr rival = OrbituneManager::Instance().GetCurrentHeadToHeadRival();
    if (isForHeadToHead && rival)
        lengthLabel->text =
            DistanceText(float(rival->MatchData.GameplaySetupStageLength) / TILES_PER_KILOMETRE, 1);
    AddRatingData(TeamView::PlayerTeam(), MatchmakingElement::Kind::PLAYER);
}

void MatchmakingTableFiller::OnUpdate() {
    const MultiplayerStateData& state = MultiplayerState();
    if (!initialized && !state.CurrentMultiplayerOpponents.empty())
        Build();
    if (!loadingFinished)
        UpdateLoader(GameplayController::Instance()->GetStartingProgress());
}

void MatchmakingTableFiller::Build() {
    initialized = true;
    for (const TeamDataPtr& team : MultiplayerState().CurrentMultiplayerOpponents) {
        const JerseyPtr jersey = team->Jersey();
        AddRatingData(
            {team->MultiplayerOpponentName, team->GetValueAsInteger(), team->Nationality(),
             jersey ? jersey->JerseyDataId : PlayerProfile::PLAYER_DEFAULT_JERSEY_ID, team},
            isForHeadToHead && team->IsHeadToHeadRival ? MatchmakingElement::Kind::RIVAL
                                                       : MatchmakingElement::Kind::OTHER);
    }
}

void MatchmakingTableFiller::AddRatingData(const TeamView::Team& team,
                                           MatchmakingElement::Kind kind) {
    rowTemplate.Make(*matchMakingContainer).Find<MatchmakingElement>()->Show(team, kind, rows++);
}

void MatchmakingTableFiller::UpdateLoader(float percent) {
    loadingFinished = percent >= 1;
    if (loadingFinished) // the sounds of the race are loaded by now
        SoundManager::Instance().PlayMusic("INGAME_MUSIC", true);
    LoadBar->SetActive(!loadingFinished);
    LoadBar->SetAnchors({0, 0}, {std::clamp(percent, 0.11f, 1.0f), 1});
    StartButton->interactable = loadingFinished;
    const bool isLandThere = GameplayController::Instance()->TheRace();
    for (const Ref<Text>& label : LabelLoader)
        label->text = Localized(loadingFinished ? "ID_START"
                                : isLandThere   ? "ID_LOADING"
                                                : "ID_LOADING_STEP_ASSET_BUNDLES");
}

void MatchmakingTableFiller::RedirectToGame() {
    GameplayController& controller = *GameplayController::Instance();
    if (controller.IsStarted())
        return;
    object->takesTouches = false;
    Tween::Opacity(*object, 0, 0.5f).InRealTime().OnEnd(Bind([this] { object->SetActive(false); }));
    SoundManager::Instance().PlaySound("MENU_SELECT");
    controller.StartGame();
    DailyChallengeTutorialScenario::SendAnalyticsEvent(
        DailyChallengeTutorialScenario::AFTER_LOADING);
}

} // namespace Kwy

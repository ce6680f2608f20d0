#include "tutorial/RaceLessons.h"

#include "base/Random.h"
#include "data/GameDataManager.h"
#include "menu/Neighbours.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/setup/SampleRace.h"
#include "race/setup/SetupParts.h"
#include "race/setup/StageGenerator.h"
#include "race/view/GameplayController.h"
#include "runtime/Controller.h"
#include "team/TeamData.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialResultsPopup.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr std::size_t RIVAL_TEAMS = 8;

EtapeObjectivesStaticData GoalOf(int lesson, const TutorialResultsPopup::Reward& reward) {
    constexpr int SPRINT_POINTS = 140, MOUNTAIN_POINTS = 3;
    return {0,
            lesson == 3 ? SPRINT_POINTS : 0,
            lesson == 2 ? MOUNTAIN_POINTS : 0,
            reward.softCurrency,
            reward.xp,
            reward.bikeParts};
}

// In the third lesson the sprinter gets a card that only a leader can use.
void LetSprintersLead() {
    Player::PlayerProfile& profile = Player::PlayerProfile::Instance();
    for (const CyclistDataPtr& rider : PlayerState().TeamDataList.front()->Cyclists)
        rider->IsPlayerSelectedLeader = rider->StaticData->Type == CyclistType::SPRINTER;
    profile.SavePlayerStateData();
}

GeneratedStage RoadOf(int lesson, Random& random) {
    constexpr RaceLesson ROADS[] = {RaceLesson::NONE, RaceLesson::RIDING, RaceLesson::CLIMBING,
                                    RaceLesson::SPRINTING, RaceLesson::LAST};
    GeneratedStage road =
        GenerateRandomEtapeStaticData({.lesson = ROADS[std::clamp(lesson, 0, 4)]}, random);
    constexpr TutorialResultsPopup::Reward NOTHING{0, 0, 0};
    road.Etape->ObjectivesStaticData = GoalOf(lesson, NOTHING);
    return road;
}

} // namespace

EtapePtr Neighbours::StageOfNextRace() {
    const int lesson = *RunningLesson::OUTGAME_TUTORIAL_I    ? 2
                       : *RunningLesson::OUTGAME_TUTORIAL_II ? 3
                                                             : 0;
    if (lesson == 0)
        return nullptr;
    Random random(1);
    const EtapePtr stage = RoadOf(lesson, random).Etape;
    stage->StaminaCost = 0;
    stage->ObjectivesStaticData =
        GoalOf(lesson,
               TutorialResultsPopup::RewardOf(Player::PlayerProfile::Instance().GetTutorialStep()));
    return stage;
}

RaceSetup RaceLessonSetup(int lesson) {
    RaceSetup setup;
    setup.Seed = DrawRaceSeed();
    Random random(setup.Seed);
    GeneratedStage road = RoadOf(lesson, random);
    setup.Etape = road.Etape;
    setup.MapText = std::move(road.MapText);
    setup.Weather = setup.Etape->WeatherConfigReference;
    setup.Tutorial = lesson;
    setup.Autoplay = false;

    const GameDataManager& data = GameDataManager::Instance();
    setup.Teams.push_back(EnterTeam(PlayerState().TeamDataList.front()));
    for (std::size_t i = 0; i < std::min(RIVAL_TEAMS, data.TeamsStaticDataList.size()); ++i)
        setup.Teams.push_back(EnterTeam(TeamData::OfComputer(data.TeamsStaticDataList[i])));
    setup.Effects = CurrentPlayerEffects();
    setup.FewerRiders = Controller::Instance().ShouldOptimizePerformance();
    setup.Tables = CurrentRaceTables();
    return setup;
}

void BeginRaceLesson(int lesson) {
    const PerRun<bool>* flags[] = {
        &TutorialController::INGAME_TUTORIAL_I, &TutorialController::INGAME_TUTORIAL_II,
        &TutorialController::INGAME_TUTORIAL_III, &TutorialController::INGAME_TUTORIAL_IV};
    **flags[lesson - 1] = true;
    if (lesson == 3)
        LetSprintersLead();
    GameplayController::Enter(RaceLessonSetup(lesson));
}

} // namespace Kwy

#include "multiplayer/DailyChallengeScreen.h"

#include "app/hub/KWYScreenManager.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "career/RankingDetailContainer.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "integration/SceneRedirector.h"
#include "multiplayer/BoardList.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/EventPanels.h"
#include "multiplayer/TeamView.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "tutorial/DailyChallengeLesson.h"
#include "ui/GenericPopups.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(DailyChallengeScreen);

constexpr int FIRST_PLACES = 50, NEIGHBOURS = 20;
constexpr float SECONDS_BETWEEN_READS = 3;

void DailyChallengeScreen::Wire(Wiring& w) {
    AbstractScreen::Wire(w);
    w("tiers", tiers);
    w("ranking", ranking);
    w("playerRank", playerRank);
    w("competitionName", competitionName);
    w("timeLeftLabel", timeLeftLabel);
    w("totalPartsLabel", totalPartsLabel);
    w("staminaCostLabel", staminaCostLabel);
    w("startStageLock", startStageLock);
    w("loadingIndicator", loadingIndicator);
    w("steps", steps);
    w.Action("Ride", &DailyChallengeScreen::OnLaunchStage);
}

static int StaminaCost(const DailyChallengeStaticData& challenge) {
    return *DailyChallengeTutorialScenario::TutorialStarted ? 0 : int(challenge.StaminaCost);
}

std::shared_ptr<DailyChallengeData> DailyChallengeScreen::Record() const {
    return GameDataManager::Instance()
        .MultiplayerStateData()
        .CurrentDailyChallengeData<DailyChallengeData>();
}

// Whoever comes here takes part, from wherever he comes.
void DailyChallengeScreen::TransitionIn() {
    MultiplayerStateData& state = GameDataManager::Instance().MultiplayerStateData();
    if (!state.IsDailyChallengeOutdated())
        state.StartDailyChallenge();
    AbstractScreen::TransitionIn();
    Phone::Current().analytics->Design("DailyChallenge:Enter");
    steps->claimed = Bind([this] { OnRewardClaim(); });
    ShowChallenge();
    ShowTimeLeft();
    Read();
}

// Who has no entry yet gets one, so that every race has something to add to.
void DailyChallengeScreen::Read() {
    const auto record = Record();
    if (!record || std::exchange(isReading, true))
        return;
    loadingIndicator->SetActive(true);
    record->FetchCurrentLeaderboardsAndRanks(Bind([this] {
        isReading = false;
        readAgainIn = SECONDS_BETWEEN_READS;
        loadingIndicator->SetActive(false);
        if (const auto read = Record()) {
            read->SubmitZeroScores();
            ShowChallenge();
            ShowRanking();
        }
    }));
}

void DailyChallengeScreen::OnUpdate() {
    clockTimer -= FrameSeconds();
    if (clockTimer <= 0)
        ShowTimeLeft();
    readAgainIn -= FrameSeconds();
    const auto record = Record();
    if (!isReading && readAgainIn <= 0 && record && record->Rank() < 1 &&
        !GameDataManager::Instance().MultiplayerStateData().IsDailyChallengeOutdated())
        Read();
}

void DailyChallengeScreen::ShowTimeLeft() {
    clockTimer = 1;
    const TimeSpan left =
        GameDataManager::Instance().MultiplayerStateData().DailyChallengeTimeLeft();
    timeLeftLabel->text = ServerTime::IsUpdated() && left >= TimeSpan()
                              ? Helpers::GetTimeLeftString(left)
                              : "--:--:--";
    // Which changes while he looks, as soon as he has learned how it works.
    if (const auto record = Record(); record && record->StaticData())
        staminaCostLabel->text = std::to_string(StaminaCost(*record->StaticData()));
}

void DailyChallengeScreen::ShowChallenge() {
    const auto record = Record();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    if (!challenge)
        return;
    competitionName->text = UpperCase(Localized(challenge->ChallengeName));
    Helpers::SetCorrectIngameJersey(*tiers->jerseyImage,
                                    CompetitionType::VELMARRE_RULES_COMPETITION,
                                    challenge->JerseyType, false, true);
    tiers->Show(record->Rank(), challenge->Rewards);
    startStageLock->SetActive(!record->CanLaunchStage());
    totalPartsLabel->text =
        ReplaceAll(ReplaceAll(Localized("ID_DAILY_CHALLENGE_PARTICIPATION_COUNT"), "{1}",
                              std::to_string(record->Participations)),
                   "{2}", std::to_string(challenge->MaxParticipations));
    steps->Show(challenge->ParticipationRewards, record->Participations,
                record->ParticipationRewardsClaimed);
}

void DailyChallengeScreen::ShowRanking() {
    const auto record = Record();
    if (!record)
        return;
    const TeamView::Team team = TeamView::PlayerTeam();
    const int rank = record->Rank();
    playerRank->Build({.place = rank,
                       .team = PlayerProfile::Instance().UniqueTeamName(),
                       .value = GroupedText(std::max(0, record->Score())),
                       .jersey = team.jersey,
                       .nationality = team.nationality,
                       .isOwn = true},
                      0);
    using Scores = std::vector<EventBoard::Score>;
    record->Board.GetScores(FIRST_PLACES, 0, Bind([this, record, rank](Scores first) {
                                record->Board.GetScores(
                                    NEIGHBOURS, std::max(0, rank - NEIGHBOURS / 2),
                                    Bind([this, first, rank](Scores neighbours) {
                                        ranking->Show(FirstAndNeighbours(first, neighbours, rank));
                                    }));
                            }));
}

void DailyChallengeScreen::OnRewardClaim() {
    if (const auto record = Record())
        record->ClaimParticipationReward(Bind([] {
            if (const auto menu = KWYScreenManager::Instance())
                menu->refreshUI();
        }));
    ShowChallenge();
}

void DailyChallengeScreen::OnLaunchStage() {
    const auto record = Record();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    if (!challenge)
        return;
    if (!record->CanLaunchStage()) {
        const std::string text = "ID_DAILY_CHALLENGE_REACHED_MAXIMUM_PARTICIPATIONS_";
        screenManager->InfoModal()->Setup(Localized(text + "TITLE"),
                                          Localized(text + "DESCRIPTION"),
                                          Localized(text + "BUTTON"), {});
        return;
    }
    SoundManager::Instance().PlaySound("MENU_SELECT");
    GameDataManager& data = GameDataManager::Instance();
    if (data.PlayerStateData().TourTickets() < StaminaCost(*challenge))
        return NotEnoughStaminaModalController::Show();
    Phone::Current().analytics->Design("DailyChallenge:Play");
    SceneRedirector::LoadScene(Globals::GAMEPLAY_SCENE_NAME, Globals::GAMEPLAY_SCENE_BUNDLE_NAME);
    data.MultiplayerStateData().LaunchDailyChallenge();
}

} // namespace Kwy

#include "multiplayer/DailyChallengeScreen.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/DailyChallengeTutorialScenario.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/EventPanels.h"
#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"
#include "runtime/ServerTime.h"
#include "ui/GenericPopups.h"

namespace Kwy {

REGISTER_COMPONENT(DailyChallengeScreen);

void DailyChallengeScreen::Wire(Wiring& w) {
    ContestScreen::Wire(w);
    WIRE(tiers, competitionName, timeLeftLabel, totalPartsLabel, staminaCostLabel, startStageLock);
    w.Action("Ride", &DailyChallengeScreen::OnLaunchStage);
}

static int StaminaCost(const DailyChallengeStaticData& challenge) {
    return *DailyChallengeTutorialScenario::TutorialStarted ? 0 : int(challenge.StaminaCost);
}

std::shared_ptr<DailyChallengeData> DailyChallengeScreen::Record() const {
    return MultiplayerState().CurrentDailyChallengeData<DailyChallengeData>();
}

std::string_view DailyChallengeScreen::Section() const {
    return MultiplayerStateData::DAILY_CHALLENGE;
}

void DailyChallengeScreen::TransitionIn() {
    ContestScreen::TransitionIn();
    Phone::Current().analytics->Design("DailyChallenge:Enter");
}

void DailyChallengeScreen::ShowContest() {
    if (const auto record = Record(); record && !record->IsOver())
        MultiplayerState().StartDailyChallenge();
    ShowRaces();
    ShowTimeLeft();
}

bool DailyChallengeScreen::LacksPlace() const {
    const auto record = Record();
    return record && record->Rank() < 1 && !record->IsOver();
}

// A player without an entry gets one, so that he has a place before his first race.
void DailyChallengeScreen::PlacesRead() {
    const auto record = Record();
    if (!record)
        return;
    record->SubmitZeroScores();
    ShowRaces();
    ShowBoard(record, record->Board);
}

void DailyChallengeScreen::OnUpdate() {
    ContestScreen::OnUpdate();
    if (TimeIsUp(clockTimer, 1))
        ShowTimeLeft();
}

void DailyChallengeScreen::ShowTimeLeft() {
    const TimeSpan left = MultiplayerState().DailyChallengeTimeLeft();
    timeLeftLabel->text = ServerTime::IsUpdated() && left >= TimeSpan()
                              ? Helpers::GetTimeLeftString(left)
                              : "--:--:--";
    // The lesson makes the start free, so this changes when it ends.
    if (const auto record = Record(); record && record->StaticData())
        staminaCostLabel->text = std::to_string(StaminaCost(*record->StaticData()));
}

void DailyChallengeScreen::ShowRaces() {
    const auto record = Record();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    if (!challenge)
        return;
    competitionName->text = UpperCase(Localized(challenge->ChallengeName));
    Helpers::SetCorrectIngameJersey(*tiers->jerseyImage,
                                    CompetitionType::VELMARRE_RULES_COMPETITION,
                                    challenge->JerseyType, true);
    tiers->Show(record->Rank(), challenge->Rewards);
    startStageLock->SetActive(!record->CanLaunchStage());
    totalPartsLabel->text = Localized(
        "ID_DAILY_CHALLENGE_PARTICIPATION_COUNT",
        {std::to_string(record->Participations), std::to_string(challenge->MaxParticipations)});
    steps->Show(challenge->ParticipationRewards, record->Participations,
                record->ParticipationRewardsClaimed);
}

void DailyChallengeScreen::OnLaunchStage() {
    const auto record = Record();
    const DailyChallengeStaticData* challenge = record ? record->StaticData() : nullptr;
    if (!challenge || record->IsOver()) // midnight has passed meanwhile
        return EventsScreens::Show(EventsScreens::ScrollToDailyChallengeWindow);
    if (!record->CanLaunchStage()) {
        const std::string text = "ID_DAILY_CHALLENGE_REACHED_MAXIMUM_PARTICIPATIONS_";
        screenManager->InfoModal()->Setup(Localized(text + "TITLE"),
                                          Localized(text + "DESCRIPTION"),
                                          Localized(text + "BUTTON"), {});
        return;
    }
    if (!Ride(Section()))
        return;
    Phone::Current().analytics->Design("DailyChallenge:Play");
    DailyChallengeTutorialScenario::SendAnalyticsEvent(DailyChallengeTutorialScenario::RIDE_TAPPED);
}

} // namespace Kwy

#include "career/CareerResultsPopup.h"

#include "career/CareerLook.h"
#include "career/CareerStateData.h"
#include "career/CareerTweetModal.h"
#include "career/RankingController.h"
#include "career/ResultScreenRewardObject.h"
#include "career/SeasonOverModal.h"
#include "career/SingleObjectiveController.h"
#include "career/StageWishes.h"
#include "career/StagesScreen.h"
#include "career/TimeTrial.h"
#include "career/TourRankings.h"
#include "career/TweetsManager.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Motion.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "menu/RateAppHelper.h"
#include "player/GainReports.h"
#include "player/Neighbours.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "rewards/RewardsService.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "ui/ModalManager.h"
#include "ui/widgets/StarView.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CareerResultsPopup);

constexpr float DIMMING = 0.78f;
constexpr double TWEETS_AFTER = 1.5, REWARDS_FLY = 2.3; // seconds
constexpr float COINS_COUNT = 1.5f, COINS_WAIT = 0.7f;  // seconds
constexpr float FIRST_STAR = 0.35f, STAR_AFTER_STAR = 0.2f, STAR_GROWS = 0.35f;

void CareerResultsPopup::Wire(Wiring& w) {
    PaidResultPopup::Wire(w);
    WIRE(fade, stageLabel, titleLabel, helpLabel, titleAchieved, titleFailed, rays,
         stageObjectiveAchievedStars, stageObjectiveAchievedIcons, stageObjectives, softReward,
         softFromMerchShopReward, softFromTechReward, xpReward, bikePartReward, softParticleTarget,
         xpParticleTarget, bikePartsParticleTarget, fullRankingsButton, rankingsPanel,
         rankingsLabel, confetti);
    w.Action("ShowRankings", &CareerResultsPopup::FullRankingsButtonTapped);
    w.Action("HideRankings", &CareerResultsPopup::CloseFullRankingsButtonTapped);
}

void CareerResultsPopup::ShowNext() {
    const std::optional<OpenResult> next = OpenResults::Next();
    const auto popup = ModalManager::Find<CareerResultsPopup>();
    if (!next || !popup || popup->IsStillOpen())
        return;
    Career().LastPlayedGameplayStage = -1;
    if (const EtapeObjectivesPtr record = OpenResults::RecordOf(*next))
        popup->Setup(record->EtapeDataReference, *next);
}

// The fans write once the rankings are closed, since their messages would cover them.
static Task LetFansWrite(EtapeDataPtr stage, Ref<Object> rankings) {
    co_await Seconds(TWEETS_AFTER);
    co_await Until([rankings] { return !rankings->IsActive(); });
    TweetsManager::Instance().DisplayTweetMessages(stage);
}

void CareerResultsPopup::Setup(const EtapeDataPtr& newEtapeData, const OpenResult& openResult) {
    etapeData = newEtapeData;
    result = openResult;
    const EtapeStaticData& stage = *etapeData->StaticData;
    const auto race = etapeData->CompetitionStateDataReference.lock();
    const EtapeObjectivesData run = result.RunOn(etapeData);
    const int stars = run.GetAchievedStarsLastRun();
    BeginAnew();

    stageLabel->text = CareerLook::StageTitle(stage);
    titleLabel->text = fmt::format("{} – {}", stage.StartCity, stage.EndCity);
    fade->color.a = RunningLesson::IsMandatoryTutorialInProgress() ? 1 : DIMMING;
    objectiveMet = stars > 0;
    StagesScreen::ReportFirstSteps(objectiveMet ? "win" : "lose");
    const bool hasPassed = objectiveMet || IsTimeTrial(stage.Type);
    endOfCompetition = hasPassed && stage.EtapeNumber == int(race->EtapesDataList.size());
    titleAchieved->object->SetActive(objectiveMet);
    titleAchieved->text = stars == 1 ? Localized("ID_RESULT_ONE_STAR")
                                     : Localized("ID_RESULT_STARS", {std::to_string(stars)});
    rays->SetActive(objectiveMet);
    titleFailed->SetActive(!objectiveMet);
    helpLabel->text = stars == OBJECTIVE_TIERS - 1 ? ""
                      : result.Advice.empty()      ? Advice()
                                                   : result.Advice;
    helpLabel->object->SetActive(!helpLabel->text.empty());
    ShowObjectives(run);
    SendCareerStageAnalytics(stage.EtapeId, false, std::exchange(*PlayingFirstTimeAnalytics, false),
                             stars, false);
    SetupRewards(true);
    OfferVideo(result.Factor == 1);
    fullRankingsButton->SetActive(!RunningLesson::IsMandatoryTutorialInProgress());
    rankingsPanel->SetActive(false);
    rankingsLabel->text = Localized("ID_CAREER_RANKINGS");
    confetti->SetActive(false);
    Open();
    if (stage.EtapeNumber == int(race->EtapesDataList.size()) && !result.IsAutowin)
        ShowEndOfTour(*race);
    if (endOfCompetition && !result.IsAutowin)
        Start(LetFansWrite(etapeData, rankingsPanel));
}

// If the player has better riders for the stage, the advice says so; otherwise it says what the
// team's page says about the riders who are too weak. If the team suited the stage and won no star,
// the player rode badly. In a time trial that can't be the reason, since nobody rides it.
std::string CareerResultsPopup::Advice() const {
    const auto race = etapeData->CompetitionStateDataReference.lock();
    const EtapeStaticData& stage = *etapeData->StaticData;
    // A winner needs no advice, and a lesson asks for no more than a star.
    if (objectiveMet && (result.Rank == 1 || RunningLesson::IsMandatoryTutorialInProgress()))
        return "";
    if (!race->PlayerTeam)
        return Localized("ID_RESULT_HELP");
    const StageWishes::Riders& riders = race->PlayerTeam->Cyclists;
    if (!objectiveMet && !IsTimeTrial(stage.Type) && SuitStage(riders, stage, race->SeasonNumber))
        return Localized("ID_RESULT_HELP_POSITION");
    const StageWishes wanted(stage, race->SeasonNumber);
    if (wanted.HasBetterRiders(riders))
        return Localized(IsTimeTrial(stage.Type) ? "ID_RESULT_HELP_STRENGTH" : "ID_RESULT_HELP");
    if (wanted.IsMiddleTooWeak(riders))
        return Localized("ID_TEAM_TIME_TRIAL_HINT");
    const bool isAnyWeak = std::ranges::any_of(riders, [&wanted](const CyclistDataPtr& rider) {
        return wanted.IsPowerTooLow(rider->GetOverallValueAsInt());
    });
    if (!isAnyWeak)
        return std::ranges::any_of(riders, CanLearnMore) ? Localized("ID_TRAINING_HELPS_MOST") : "";

    const std::vector<StageWishes::Help> help =
        wanted.FindHelp(wanted.SortRecommended(riders), RidersOutside(riders));
    if (std::ranges::any_of(help, [](const auto& one) { return one.ToTrain != nullptr; }))
        return Localized("ID_RESULT_HELP_TRAINING", {std::to_string(wanted.Value)});
    return std::ranges::any_of(help, &StageWishes::Help::IsPack) ? Localized("ID_PACK_HELPS_MOST")
                                                                 : "";
}

void CareerResultsPopup::ShowObjectives(const EtapeObjectivesData& run) {
    const auto race = etapeData->CompetitionStateDataReference.lock();
    for (std::size_t row = 0; row < stageObjectives.size(); ++row) {
        const bool isMet = stageObjectives[row]->drawStageObjective(
            etapeData->StaticData->ObjectivesStaticData, run, race->StaticData->Type, int(row) + 1,
            true);
        for (const Ref<StarView>& star :
             {stageObjectiveAchievedStars[row], stageObjectiveAchievedIcons[row]})
            star->Show(isMet);
        Object& large = *stageObjectiveAchievedStars[row]->object;
        Tween::StopAll(large);
        large.SetScale(isMet ? 0 : 1);
        if (isMet)
            Tween::Scale(large, 1, STAR_GROWS)
                .InRealTime()
                .Delay(FIRST_STAR + STAR_AFTER_STAR * float(row))
                .With(Ease::OUT_BACK);
    }
}

void CareerResultsPopup::SetupRewards(bool withAnimation) {
    reward = RewardForResult(result, etapeData);
    const auto show = [&](const Ref<ResultScreenRewardObject>& tile, ResultReward type, int amount,
                          bool isShown, const std::vector<BikePartItemReward>& parts = {}) {
        tile->object->SetActive(isShown);
        if (isShown)
            tile->Setup(objectiveMet, type, amount, parts, withAnimation);
        if (isShown && result.Factor > 1 && type != ResultReward::XP)
            tile->UpdateWithRewardedVideo(1, parts.empty() ? amount : parts.front().Quantity);
    };
    show(softReward, ResultReward::SOFT, reward.coins, true);
    show(softFromMerchShopReward, ResultReward::MERCH_SHOP, reward.fromMerchShop,
         reward.fromMerchShop > 0);
    show(softFromTechReward, ResultReward::TECHNOLOGY, reward.fromTechnology,
         reward.fromTechnology > 0);
    show(xpReward, ResultReward::XP, reward.experience, true);
    show(bikePartReward, ResultReward::BIKE_PARTS, 0, !reward.bikeParts.empty(), reward.bikeParts);
}

void CareerResultsPopup::OnRewardedVideoWatched() {
    if (result.Factor > 1)
        return;
    OpenResults::Raise(result, AdsManager::Instance().GetRewardedAdsRewardsMultiplier());
    SetupRewards(false);
    rewardedAdButton->SetActive(false);
}

void CareerResultsPopup::GoBack() {
    rankingsPanel->IsActive() ? CloseFullRankingsButtonTapped() : PaidResultPopup::GoBack();
}

// At the end of a race its winner matters more than the last stage.
void CareerResultsPopup::ShowEndOfTour(CompetitionStateData& race) {
    const TourRankings rankings(race);
    const CyclistDataPtr winner = rankings.Winner();
    if (!winner || race.EtapesDataList.size() < 2)
        return;
    const int place = rankings.PlaceOfPlayer();
    const std::string& name = winner->StaticData->Name;
    rankingsLabel->text = place == 1
                              ? Localized("ID_TOUR_WON", {name})
                              : Localized("ID_TOUR_ENDED", {name, Helpers::GetRankText(place)});
    confetti->SetActive(place <= 3);
    FullRankingsButtonTapped();
}

// --- The rankings of the race up to this stage, and the stage's own result

void CareerResultsPopup::FullRankingsButtonTapped() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    rankingsPanel->SetActive(true);
    if (!rankingController)
        rankingController = Template::Named("Rankings")
                                .Make(*rankingsPanel->ById("rankings"))
                                .Find<RankingController>();
    rankingController->Show(
        std::make_shared<CareerStandings>(etapeData, etapeData->StaticData->EtapeNumber));
}

void CareerResultsPopup::CloseFullRankingsButtonTapped() {
    SoundManager::Instance().PlaySound("MENU_SELECT");
    rankingsPanel->SetActive(false);
}

// --- Closing

void CareerResultsPopup::CustomClose() {
    StagesScreen::ReportFirstSteps("winlose_close");
    PaidResultPopup::CustomClose();
}

// All in one frame, so that it is saved together: the result is removed, and its rewards are owed.
void CareerResultsPopup::GiveResultRewards() {
    Show({loadingIndicator});
    fullRankingsButton->SetActive(false);
    FlyRewards();
    etapeData->CompetitionStateDataReference.lock()->SaveDynamicData();
    ItemsCollection items;
    if (reward.AllCoins() > 0)
        items[Globals::SOFT_KEY] = std::uint32_t(reward.AllCoins());
    OpenResults::Remove(result.Name);
    Pay({result.Name,
         BikeManager::ParseBikeRewardsToItemsCollection(reward.bikeParts, std::move(items))});
    if (reward.experience > 0)
        Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, "XP", reward.experience,
                                             "Reward", "StageObjective");
    // The popup for a new level waits for its turn.
    PlayerState().GrantXP(reward.experience, {}, false);
}

void CareerResultsPopup::FlyRewards() {
    softReward->StartGivingRewardAnimation(softParticleTarget, reward.coins);
    softFromMerchShopReward->StartGivingRewardAnimation(softParticleTarget, reward.fromMerchShop);
    softFromTechReward->StartGivingRewardAnimation(softParticleTarget, reward.fromTechnology);
    xpReward->StartGivingRewardAnimation(xpParticleTarget, reward.experience);
    if (!reward.bikeParts.empty())
        bikePartReward->StartGivingRewardAnimation(bikePartsParticleTarget,
                                                   reward.bikeParts.front().Quantity);
    if (const auto menu = KWYScreenManager::Instance(); menu && menu->topUI)
        menu->topUI->AnimateSoftCurrencyBy(reward.AllCoins(), COINS_COUNT, COINS_WAIT);
    const bool isAnyFlying =
        reward.AllCoins() > 0 || reward.experience > 0 || !reward.bikeParts.empty();
    WaitForAnimation(isAnyFlying ? REWARDS_FLY : 0);
}

void CareerResultsPopup::RewardsArrived() {
    Analytics& analytics = *Phone::Current().analytics;
    if (reward.AllCoins() > 0)
        analytics.Resource(Analytics::Flow::SOURCE, Globals::SOFT_KEY, reward.AllCoins(), "Reward",
                           "StageObjective");
    ReportPartsOwned(reward.bikeParts);
    ServiceLocator::Instance().Rewards->SendSourceBikePartsAnalytics(
        reward.bikeParts, objectiveMet ? "WINStageObjective" : "LOSEStageObjective", false);
}

void CareerResultsPopup::Finish() {
    Neighbours::RefreshTopBar();
    if (const auto menu = KWYScreenManager::Instance())
        if (const auto stages = dynamic_cast<StagesScreen*>(menu->currentScreen.Get()))
            stages->RefreshStageContent();
    PaidResultPopup::Finish();
    if (endOfCompetition && !result.IsAutowin)
        finishedTour = etapeData->CompetitionStateDataReference.lock();
    if (const auto menu = KWYScreenManager::Instance(); menu && OpenResults::Next())
        menu->InTurn(menu->Bind([] { ShowNext(); }), KWYScreenManager::Turn::RESULTS);
    else if (const CompetitionStatePtr tour = std::exchange(finishedTour, nullptr))
        LeaveCompetition(*tour);
}

void CareerResultsPopup::LeaveCompetition(const CompetitionStateData& finished) {
    // The fans' messages would cover the next screen.
    if (const auto fans = ModalManager::Find<CareerTweetModal>())
        fans->TransitionOut(nullptr, {});
    RateAppHelper::HandleCompetition();
    if (const CompetitionStatePtr last = Career().GetLastUnlockedCompetition())
        Career().SelectedSeason = last->SeasonNumber;
    if (const auto menu = KWYScreenManager::Instance(); menu && menu->HasScreen(menu->CareerScreen))
        menu->GoTo(menu->CareerScreen);
    const bool isLastOfAll =
        finished.SeasonNumber == Globals::SEASONS_COUNT &&
        finished.StaticData->Order == int(Career().StaticData.Competitions.size());
    if (const auto end = ModalManager::Find<SeasonOverModal>(); end && isLastOfAll)
        end->Setup({});
}

void CareerResultsPopup::SendCareerStageAnalytics(std::int64_t etapeId, bool start, bool firstTry,
                                                  int stars, bool quit) {
    Analytics& analytics = *Phone::Current().analytics;
    const std::string stage = fmt::format("StageId_{}", etapeId);
    if (start || quit) {
        analytics.Design(std::string("CareerStars:") + (start ? "PlayTry:" : "Quit:") + stage);
        return;
    }
    if (stars == 0)
        analytics.Design("CareerStars:Fail:" + stage);
    const char* attempt = firstTry ? "FirstTry" : "RepeatTry";
    analytics.Design(fmt::format("CareerStars:{}Stars:{}", attempt, stage), stars);
    analytics.Design(fmt::format("CareerStars:{}Star_{}:{}", attempt, stars, stage));
}

} // namespace Kwy

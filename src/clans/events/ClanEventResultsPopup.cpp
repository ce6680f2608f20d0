#include "clans/events/ClanEventResultsPopup.h"

#include "clans/ClanScreenController.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/GainReports.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/AdsManager.h"
#include "rewards/RewardsService.h"
#include "runtime/ServiceLocator.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "ui/AmountText.h"
#include "ui/widgets/GenericParticleFillEffect.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanEventResultsPopup);

constexpr int MOST_DIFFERENT_PARTS = 5;
constexpr double REWARDS_FLY = 2.3;                    // seconds
constexpr float COINS_COUNT = 1.5f, COINS_WAIT = 0.7f; // seconds

void ClanEventResultsPopup::Wire(Wiring& w) {
    VideoRewardPopup::Wire(w);
    WIRE(title, buttonLabel, titleWon, titleLost, lostHint, rays, riders, pointsReward, coinsReward,
         cashReward, xpReward, partsReward, clanPointsParticleTarget, softParticleTarget,
         hardParticleTarget, xpParticleTarget, bikePartsParticleTarget, nextStageButton);
}

void ShowWaitingClanEventResult() {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (!menu || !GameDataManager::Instance().isDynamicDataLoaded ||
        !ClanEventDataPlayer::Current().Result)
        return;
    menu->InTurn(menu->Bind([] {
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        const auto popup = menu ? menu->ClanEventResultsPopup() : nullptr;
        if (popup && ClanEventDataPlayer::Current().Result)
            popup->Setup();
    }),
                 KWYScreenManager::Turn::RESULTS);
}

// A video raises the other rewards, but neither points nor experience.
std::optional<ClanEventStageRewards> ClanEventResultsPopup::Rewards() {
    const auto& result = ClanEventDataPlayer::Current().Result;
    const ClanEventStaticData* event = result ? FindClanEvent(result->EventID) : nullptr;
    if (!event || event->StagesEtapeId.empty())
        return std::nullopt;
    const auto& stage = event->StagesEtapeId[std::size_t(
        std::clamp(result->Stage, 0, int(event->StagesEtapeId.size()) - 1))];
    ClanEventStageRewards rewards =
        result->Won ? stage->RewardsForWinning : stage->RewardsForFailing;
    for (int* amount : {&rewards.SoftCurrency, &rewards.HardCurrency, &rewards.BikeParts})
        *amount *= result->Factor;
    return rewards;
}

void ClanEventResultsPopup::Setup() {
    const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    const ClanEventStaticData* event = FindClanEvent(player.Result->EventID);
    const bool won = player.Result->Won;
    continueClicked = false;
    nextStageButton->SetActive(true);
    title->text = event ? ClanEventName(*event) : "";
    titleWon->SetActive(won);
    titleLost->SetActive(!won);
    lostHint->SetActive(!won);
    rays->SetActive(won);
    buttonLabel->text =
        Localized(won ? "ID_NEXT_STAGE" : "ID_CLAN_EVENT_STAGE_LOST_NEW_TEAM_TO_SELECT");
    for (std::size_t i = 0; i < riders.size(); ++i) {
        const CyclistPtr rider = i < player.Result->Riders.size()
                                     ? FindCyclistStaticData(player.Result->Riders[i])
                                     : nullptr;
        riders[i]->object->SetActive(rider != nullptr);
        if (!rider)
            continue;
        riders[i]->BlockAnyActions = true;
        riders[i]->forceShow();
        riders[i]->buildCard(std::make_shared<CyclistData>(rider));
    }
    const ClanEventStageRewards rewards = Rewards().value_or(ClanEventStageRewards());
    OfferVideo(player.Result->Factor == 1 &&
               (rewards.SoftCurrency > 0 || rewards.HardCurrency > 0 || rewards.BikeParts > 0));
    ShowRewards();
    Open();
}

void ClanEventResultsPopup::ShowRewards() {
    const ClanEventStageRewards rewards = Rewards().value_or(ClanEventStageRewards());
    ShowAmount(*pointsReward, rewards.ClanPoints);
    ShowAmount(*coinsReward, rewards.SoftCurrency);
    ShowAmount(*cashReward, rewards.HardCurrency);
    ShowAmount(*xpReward, rewards.XP);
    ShowAmount(*partsReward, rewards.BikeParts);
}

void ClanEventResultsPopup::OnRewardedVideoWatched() {
    auto& result = ClanEventDataPlayer::Current().Result;
    if (!result || result->Factor > 1)
        return;
    result->Factor = AdsManager::Instance().GetRewardedAdsRewardsMultiplier();
    ClanEventHistoryData::Current().SaveAll(true);
    rewardedAdButton->SetActive(false);
    ShowRewards();
}

void ClanEventResultsPopup::GiveResultRewards() {
    nextStageButton->SetActive(false);
    const ClanEventStageRewards rewards = Rewards().value_or(ClanEventStageRewards());
    const bool isFlying = FlyRewards(rewards);
    if (ClanEventDataPlayer::Current().Result)
        Pay(rewards);
    if (isFlying)
        AfterReal(REWARDS_FLY, Bind([this] { Finish(); }));
    else
        Finish();
}

bool ClanEventResultsPopup::FlyRewards(const ClanEventStageRewards& rewards) {
    const struct {
        const Ref<Text>& label;
        int amount;
        const Ref<Object>& target;
    } flights[] = {{pointsReward, rewards.ClanPoints, clanPointsParticleTarget},
                   {coinsReward, rewards.SoftCurrency, softParticleTarget},
                   {cashReward, rewards.HardCurrency, hardParticleTarget},
                   {xpReward, rewards.XP, xpParticleTarget},
                   {partsReward, rewards.BikeParts, bikePartsParticleTarget}};
    bool isAnyFlying = false;
    for (const auto& [label, amount, target] : flights)
        if (amount > 0) {
            label->object->Parent()->Find<GenericParticleFillEffect>()->StartAnimation(target,
                                                                                       amount);
            isAnyFlying = true;
        }
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (menu && menu->topUI && rewards.SoftCurrency > 0)
        menu->topUI->AnimateSoftCurrencyBy(rewards.SoftCurrency, COINS_COUNT, COINS_WAIT);
    return isAnyFlying;
}

// Points, experience, what is owed and the removed result are saved in one frame.
void ClanEventResultsPopup::Pay(const ClanEventStageRewards& rewards) {
    ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    ClanEventHistoryData& events = ClanEventHistoryData::Current();
    ClanEventData* event = events.Find(player.Result->EventID);
    if (event && rewards.ClanPoints > 0)
        event->AddPoints(rewards.ClanPoints);
    MixedReward goods;
    goods.softCurrency = rewards.SoftCurrency;
    goods.hardCurrency = rewards.HardCurrency;
    goods.bikeParts =
        BikeManager::RandomizeBikePartRewards({rewards.BikeParts, MOST_DIFFERENT_PARTS});
    goods.showsBikeParts = true;
    goods.analyticEventType = "ClanEventGameplay";
    goods.bikePartsEventType = "ClubEventGameplay";
    ServiceLocator::Instance().Rewards->GrantSpecificRewards(
        goods, PlayerProfile::Instance().Bind([parts = goods.bikeParts] {
            Neighbours::RefreshTopBar();
            ReportPartsOwned(parts);
        }),
        {}, player.Result->Order);
    if (rewards.XP > 0) {
        PlayerState().GrantXP(rewards.XP);
        Phone::Current().analytics->Resource(Analytics::Flow::SOURCE, "XP", rewards.XP, "Reward",
                                             "ClanEventGameplay");
    }
    player.Result.reset();
    events.SaveAll(true);
}

void ClanEventResultsPopup::Finish() {
    Close();
    if (const Ref<ClanScreenController> screen = *ClanSystem::ClanScreenControllerInstance;
        screen && ClanSystem::CurrentView() == ClanView::Event)
        screen->SetClanScreen(ClanView::Event);
}

} // namespace Kwy

#include "clans/events/ClanEventResultsPopup.h"

#include "app/hub/KWYScreenManager.h"
#include "clans/ClanScreenController.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventPicture.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/GrantRewards.h"
#include "team/BikePartRewards.h"
#include "team/CyclistCardView.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(ClanEventResultsPopup);

void ClanEventResultsPopup::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    w("title", title);
    w("buttonLabel", buttonLabel);
    w("titleWon", titleWon);
    w("titleLost", titleLost);
    w("rays", rays);
    w("riders", riders);
    w("pointsReward", pointsReward);
    w("coinsReward", coinsReward);
    w("cashReward", cashReward);
    w("xpReward", xpReward);
    w("partsReward", partsReward);
    w.Action("Continue", &ClanEventResultsPopup::CustomClose);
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

const ClanEventStageRewards* ClanEventResultsPopup::Rewards() const {
    const auto& result = ClanEventDataPlayer::Current().Result;
    const ClanEventStaticData* event = result ? FindClanEvent(result->EventID) : nullptr;
    if (!event || event->StagesEtapeId.empty())
        return nullptr;
    const auto& stage = event->StagesEtapeId[std::size_t(
        std::clamp(result->Stage, 0, int(event->StagesEtapeId.size()) - 1))];
    return result->Won ? &stage->RewardsForWinning : &stage->RewardsForFailing;
}

void ClanEventResultsPopup::Setup() {
    const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    const ClanEventStaticData* event = FindClanEvent(player.Result->EventID);
    const bool won = player.Result->Won;
    title->text = event ? ClanEventName(*event) : "";
    titleWon->SetActive(won);
    titleLost->SetActive(!won);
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
    const auto show = [](const Ref<Text>& label, int amount) {
        label->text = std::to_string(amount);
        label->object->Parent()->SetActive(amount > 0);
    };
    const ClanEventStageRewards none{0, 0, 0, 0, 0}, &rewards = Rewards() ? *Rewards() : none;
    show(pointsReward, rewards.ClanPoints);
    show(coinsReward, rewards.SoftCurrency);
    show(cashReward, rewards.HardCurrency);
    show(xpReward, rewards.XP);
    show(partsReward, rewards.BikeParts);
    Open();
}

// Points, experience, the debt and the result that is gone leave in one frame.
void ClanEventResultsPopup::CustomClose() {
    ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    if (player.Result) {
        ClanEventHistoryData& events = ClanEventHistoryData::Current();
        if (const ClanEventStageRewards* rewards = Rewards()) {
            ClanEventData* event = events.Find(player.Result->EventID);
            if (event && rewards->ClanPoints > 0)
                event->AddPoints(rewards->ClanPoints);
            GrantRewards({std::uint32_t(rewards->SoftCurrency),
                          std::uint32_t(rewards->HardCurrency), rewards->BikeParts, ""},
                         player.Result->Order,
                         PlayerProfile::Instance().Bind([](std::vector<BikePartItemReward> parts) {
                             const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
                             if (!menu)
                                 return;
                             menu->refreshUI();
                             if (const auto popup = menu->BikePartsReceivedInfoPopup();
                                 popup && !parts.empty())
                                 popup->Setup(parts);
                         }));
            PlayerProfile::Instance().PlayerStateData().GrantXP(rewards->XP);
        }
        player.Result.reset();
        events.SaveAll(true);
    }
    Close();
    if (const Ref<ClanScreenController> screen = *ClanSystem::ClanScreenControllerInstance;
        screen && ClanSystem::CurrentView() == ClanView::Event)
        screen->SetClanScreen(ClanView::Event);
}

} // namespace Kwy

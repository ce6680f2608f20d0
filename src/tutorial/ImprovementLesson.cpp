#include "tutorial/ImprovementLesson.h"

#include "data/GameDataManager.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/OwedRewards.h"
#include "runtime/Answer.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "team/ActionCards.h"
#include "team/ActionsLevelingManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamManagmentScreen.h"
#include "team/UpgradePopup.h"
#include "ui/ModalManager.h"

namespace Kwy {

constexpr CyclistActionType TRAINED_ACTION = CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;

// --- The sprint

void ImprovementLesson::LightSprint() {
    Light<ActionCardView>(
        [](const ActionCardView& card) { return card.Action() == TRAINED_ACTION; });
}

Ref<UpgradePopup> ImprovementLesson::ActionPopup() {
    const auto popup = ModalManager::Find<UpgradePopup>();
    return popup && popup->object->IsActive() ? popup : nullptr;
}

void ImprovementLesson::PretendToImproveSprint() {
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    const ActionLevelingData* sprint = actions.GetActionData_AllowNull(TRAINED_ACTION);
    const ActionLevelStaticData* next =
        sprint ? sprint->GetNextLevelStaticDataAllowNull() : nullptr;
    Spend(next ? next->PriceSoft : 0);
    actions.AddFakeUpgrade();
    RefreshTeam();
}

Task ImprovementLesson::ImproveSprint() {
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    actions.LoadActionsLevelingStaticData();
    if (actions.AnyUpgradeDone())
        co_return;
    try {
        Answer<> started, ended;
        actions.UpgradeAction(TRAINED_ACTION, started, started, true);
        co_await started;
        actions.SpeedUpUpgrade(TRAINED_ACTION, ended, ended, true, true);
        co_await ended;
        actions.UpgradePopupsQueue.push_back(TRAINED_ACTION);
    } catch (const FailedAnswer&) {
    }
    ShowProgress();
}

// --- Boosters

const BoosterStaticData* ImprovementLesson::Booster() {
    const BoosterStaticData* booster = FindBoosterStaticData(BOOSTER);
    return booster && booster->Active && BoostersManager::IsForSale(BOOSTER) ? booster : nullptr;
}

void ImprovementLesson::GiveBooster(const std::string& debt) {
    if (const auto popup = ModalManager::Find<BuyBoosterPopup>();
        popup && popup->object->IsActive())
        popup->Close();
    if (const BoosterStaticData* booster = Booster())
        Player::Owe({debt, BoostersManager::GiveBoosters_AddToCollection(
                               {{BOOSTER, booster->Pack1Quantity}})},
                    App::Current().Runner().Bind([](Player::Payment) {
                        BoostersManager::Instance().OnBoosterChanged();
                        ShowProgress();
                    }));
}

// --- Screens

void ImprovementLesson::ShowTeam(void (TeamManagmentScreen::*toTab)()) {
    ChangeTo(KWYScreenManager::TeamManagment);
    if (const auto team = TeamManagmentScreen::Made(); team && isNew)
        (team.Get()->*toTab)();
}

void ImprovementLesson::RefreshTeam() {
    if (const auto team = TeamManagmentScreen::Made())
        team->Refresh();
}

void ImprovementLesson::ShowProgress() {
    const Ref<KWYScreenManager> menu = screenManager();
    if (!menu)
        return; // a race has begun, or the game restarts
    menu->refreshUI();
    RefreshTeam();
    if (menu->IsCurrent(KWYScreenManager::CyclistDetailScreen))
        menu->Screen<CyclistDetailScreen>(KWYScreenManager::CyclistDetailScreen)
            ->ShowWaitingForServer(false);
}

void ImprovementLesson::Spend(int coins) {
    if (const auto top = App::Current().Find<MainHUD>())
        top->AnimateSoftCurrencyBy(-coins, 1, 0);
}

} // namespace Kwy

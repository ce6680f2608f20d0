#include "app/hub/MainHUD.h"

#include "app/hub/HudCounters.h"
#include "app/hub/KWYScreenManager.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/TeamSelectionWidget.h"
#include "tutorial/TutorialController.h"

namespace Kwy {

REGISTER_COMPONENT(MainHUD);

using Menu = KWYScreenManager;

static void Go(const char* screen) {
    if (const Ref<Menu> menu = Menu::Instance())
        menu->GoTo(screen);
}

void MainHUD::Wire(Wiring& w) {
    w("levelXpController", levelXpController);
    w("currencyController", currencyController);
    w("staminaController", staminaController);
    w("playerName", playerName);
    w("defaultBurgerIcon", defaultBurgerIcon);
    w("backButtonBurgerIcon", backButtonBurgerIcon);
    w.Optional("tutorialGlowBurger", tutorialGlowBurger);
    w.Optional("shopButtonNotification", shopButtonNotification);
    w.Action("BurgerTapped", &MainHUD::BurgerTapped);
    w.Action("LevelXpTapped", &MainHUD::LevelXpTapped);
    w.Action("StoreButtonTapped", &MainHUD::StoreButtonTapped);
}

void MainHUD::OnStart() {
    ShowShopNotificationIfNeeded(false);
}

void MainHUD::Build() {
    isBuilt = true;
    playerName->text = PlayerProfile::Instance().UniqueTeamName();
    PlayerProfile::Instance().PlayerStateData().UpdateProfileLevelCallback =
        Bind([this] { UpdateProfileLevelInfo(); });
    refresh();
}

void MainHUD::OnUpdate() {
    // The player may still be on his way when the menu opens.
    if (!isBuilt && GameDataManager::Instance().isDynamicDataLoaded)
        Build();
    backButtonBurgerIcon->SetActive(LeadsBack());
    defaultBurgerIcon->SetActive(!LeadsBack());
}

bool MainHUD::LeadsBack() const {
    const Ref<TeamSelectionWidget> team = TeamSelectionWidget::InScene();
    const Ref<Menu> menu = Menu::Instance();
    return (team && team->IsOpened()) || (menu && !menu->IsCurrent(Menu::MainScreen));
}

// Counters

void MainHUD::updateHUD(Ref<AbstractScreen>) {
    refresh();
}

void MainHUD::refresh() {
    RefreshCurrency();
    UpdateProfileLevelInfo();
}

void MainHUD::RefreshCurrency() {
    if (!isBuilt)
        return;
    currencyController->RefreshCurrency();
    staminaController->UpdateStaminaCounter();
}

void MainHUD::UpdateProfileLevelInfo() {
    if (isBuilt)
        levelXpController->Refresh();
}

void MainHUD::AnimateSoftCurrencyBy(int amount, float time, float delay) {
    currencyController->AnimateBy(amount, time, delay);
}

// Ways

void MainHUD::BurgerTapped() {
    const Ref<Menu> menu = Menu::Instance();
    if (!menu)
        return;
    if (LeadsBack())
        menu->GoBack();
    else
        menu->GoTo(Menu::SettingsScreen);
}

void MainHUD::BurgerMenuItemTapped(int index, Callback<void(bool, bool)>) {
    const Ref<Menu> menu = Menu::Instance();
    if (!menu)
        return;
    if (const auto team = TeamSelectionWidget::InScene(); team && team->IsOpened())
        team->CloseClicked();
    switch (index) {
    case 0:
        menu->ToMainHub();
        break;
    case 1:
        menu->GoTo(Menu::CareerScreen);
        break;
    case 2:
    case 4:
        if (PlayerInventory::Instance().AreEventsAvailable())
            menu->GoTo(Menu::EventsScreen);
        break;
    case 3:
        if (PlayerInventory::Instance().IsOneOneOneAvailable())
            menu->GoTo(Menu::LeaguesScreen);
        break;
    case 5:
        menu->ToTeam(1);
        break;
    case 6:
        menu->ToTeam(2);
        break;
    case 10:
        menu->ToTeam(3);
        break;
    case 11:
        menu->ToTeam(0);
        break;
    case 7:
        menu->GoTo(Menu::ShopScreen);
        break;
    case 8:
        if (GameDataManager::Instance().ClubsEnabled &&
            !TutorialController::IsMandatoryTutorialInProgress())
            menu->GoTo(Menu::ClanScreen);
        break;
    default:
        break;
    }
    ShowShopNotificationIfNeeded(false);
}

void MainHUD::LevelXpTapped() {
    if (!TutorialController::IsMandatoryTutorialInProgress())
        Go(Menu::PlayerDetailsScreen);
}

void MainHUD::StoreButtonTapped() {
    if (!TutorialController::IsMandatoryTutorialInProgress())
        BurgerMenuItemTapped(7);
}

void MainHUD::ClubButtonTapped() {
    if (!TutorialController::IsMandatoryTutorialInProgress())
        BurgerMenuItemTapped(8);
}

// Shop and clans, which come with their features.

void MainHUD::ShowShopNotificationIfNeeded(bool wentToStore) {
    if (!wentToStore && shopButtonNotification)
        shopButtonNotification->SetActive(AnyPromotionOngoingButNotSeen());
}

bool MainHUD::AnyPromotionOngoingButNotSeen() const {
    return false;
}

void MainHUD::RefreshClan(Callback<void(bool, bool)>, Callback<>, bool) {}

void MainHUD::ContinueOnOpeningClansView(bool, bool) {}

void MainHUD::ShowTutorialGlow(bool, bool burger) {
    if (tutorialGlowBurger)
        tutorialGlowBurger->SetActive(burger);
}

} // namespace Kwy

#include "menu/MainHUD.h"

#include "base/Find.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/HudCounters.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "menu/TeamPage.h"
#include "online/FacebookManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/RunningLesson.h"
#include "shop/ui/ShopScreen.h"
#include "ui/widgets/SideDrawer.h"

#include <initializer_list>

namespace Kwy {

REGISTER_COMPONENT(MainHUD);

using Menu = KWYScreenManager;

constexpr float PICTURE_ROOM = 128;

static void Go(const char* screen) {
    if (const Ref<Menu> menu = Menu::Instance())
        menu->GoTo(screen);
}

void MainHUD::Wire(Wiring& w) {
    WIRE(levelXpController, currencyController, staminaController, playerName, nameRoom,
         facebookButton, facebookConnectedPlayerAvatar, defaultBurgerIcon, backButtonBurgerIcon);
    WIRE_OPTIONAL(tutorialGlowBurger, shopButtonNotification, sideMenuParent, sideMenuCover,
                  sideMenuTiles, careerButton, eventsButton, oneOneOneButton, backToCampButton);
    w.Action("BurgerTapped", &MainHUD::BurgerTapped);
    w.Action("UnfoldSideMenu", &MainHUD::UnfoldSideMenu);
    w.Action("FoldSideMenu", &MainHUD::FoldSideMenu);
    w.Action("SideMenu", &MainHUD::SideMenu);
    w.Action("FacebookButtonTapped", &MainHUD::FacebookButtonTapped);
    w.Action("LevelXpTapped", &MainHUD::LevelXpTapped);
    w.Action("StoreButtonTapped", &MainHUD::StoreButtonTapped);
}

void MainHUD::OnStart() {
    ShowShopNotificationIfNeeded(false);
    if (const Ref<Menu> menu = Menu::Instance())
        menu->SubscribeToScreenEnter(
            Bind([this](Ref<AbstractScreen> screen) { ScreenChangeDetected(screen); }));
}

void MainHUD::Build() {
    isBuilt = true;
    playerName->text = PlayerProfile::Instance().UniqueTeamName();
    PlayerState().UpdateProfileLevelCallback = Bind([this] { UpdateProfileLevelInfo(); });
    refresh();
}

void MainHUD::OnUpdate() {
    // The player's data may still be loading when the menu opens.
    if (!isBuilt && GameDataManager::Instance().isDynamicDataLoaded)
        Build();
    if (sideMenuChangeTimer > 0) {
        sideMenuChangeTimer -= RealFrameSeconds();
        if (sideMenuChangeTimer <= 0)
            ScreenChangeHandle();
    }
    backButtonBurgerIcon->SetActive(LeadsBack());
    defaultBurgerIcon->SetActive(!LeadsBack());
}

bool MainHUD::LeadsBack() const {
    const Ref<Menu> menu = Menu::Instance();
    return SideDrawer::Open() || (menu && !menu->IsCurrent(Menu::MainScreen));
}

// --- Counters

void MainHUD::updateHUD(Ref<AbstractScreen>) {
    refresh();
}

void MainHUD::refresh() {
    RefreshCurrency();
    UpdateProfileLevelInfo();
    ShowPicture();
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

// With a connected social network the player's picture is shown, and the name makes room for it.
void MainHUD::ShowPicture() {
    const FacebookManager& network = FacebookManager::Instance();
    const PicturePtr picture = network.IsLoggedIn() ? network.GetProfilePicture() : nullptr;
    if (picture)
        facebookConnectedPlayerAvatar->sprite = picture;
    if (facebookButton->IsActive() == bool(picture))
        return;
    facebookButton->SetActive(bool(picture));
    const Vector2 step(picture ? PICTURE_ROOM : -PICTURE_ROOM, 0);
    nameRoom->SetPosition(nameRoom->Position() + step);
    nameRoom->SetSize(nameRoom->GetPlace().size - step);
}

void MainHUD::AnimateSoftCurrencyBy(int amount, float time, float delay) {
    currencyController->AnimateBy(amount, time, delay);
}

// --- The side menu. It leaves quickly, and comes when the new screen is there.

bool MainHUD::ShouldSideMenuBeVisible(const std::string& screen) {
    // The hub has a dock with the same buttons.
    constexpr const char* WITH_MENU[] = {Menu::LeaguesScreen,        Menu::CareerScreen,
                                         Menu::StageScreen,          Menu::EventsScreen,
                                         Menu::SpecialEventsScreen,  Menu::CyclistEventScreen,
                                         Menu::DailyChallengeScreen, Menu::WeeklyEventScreen};
    return Contains(WITH_MENU, screen);
}

void MainHUD::ScreenChangeDetected(Ref<AbstractScreen> screen) {
    sideMenuChangeTimer = screen && ShouldSideMenuBeVisible(screen->object->name) ? 0.6f : 0.1f;
}

void MainHUD::ScreenChangeHandle() {
    const Ref<Menu> menu = Menu::Instance();
    if (!menu || !menu->currentScreen || !sideMenuParent)
        return;
    const std::string& screen = menu->currentScreen->object->name;
    sideMenuParent->SetActive(ShouldSideMenuBeVisible(screen));
    Fold(true);
    const bool isFree = !RunningLesson::IsMandatoryTutorialInProgress();
    // The screen that is open needs no button.
    const auto show = [&](const Ref<Object>& button, const char* target, bool isOpen,
                          std::initializer_list<const char*> places) {
        if (button)
            button->SetActive(isFree && isOpen && menu->HasScreen(target) &&
                              !Contains(places, screen));
    };
    const PlayerInventory& inventory = PlayerInventory::Instance();
    show(careerButton, Menu::CareerScreen, true, {Menu::CareerScreen, Menu::StageScreen});
    show(eventsButton, Menu::EventsScreen, inventory.AreEventsAvailable(),
         {Menu::EventsScreen, Menu::WeeklyEventScreen, Menu::DailyChallengeScreen,
          Menu::SpecialEventsScreen});
    show(oneOneOneButton, Menu::LeaguesScreen, inventory.IsOneOneOneAvailable(),
         {Menu::LeaguesScreen});
    show(backToCampButton, Menu::MainScreen, true, {Menu::MainScreen});
}

void MainHUD::Fold(bool folded) {
    if (sideMenuCover)
        sideMenuCover->SetActive(!folded);
    if (sideMenuTiles)
        sideMenuTiles->SetActive(!folded);
}

void MainHUD::SideMenu(std::string name) {
    constexpr std::pair<std::string_view, Way> WAYS[] = {
        {"Hub", HUB},     {"Career", CAREER},    {"Events", EVENTS}, {"Leagues", LEAGUES},
        {"Bikes", BIKES}, {"Actions", ACTIONS},  {"Shop", SHOP},     {"Clan", CLAN},
        {"Tech", TECH},   {"Training", TRAINING}};
    const auto* const way = FindBy(WAYS, &std::pair<std::string_view, Way>::first, name);
    ASSERT(way, "the side menu does not lead to " + name);
    Fold(true);
    BurgerMenuItemTapped(way->second);
}

// --- Buttons

void MainHUD::BurgerTapped() {
    const Ref<Menu> menu = Menu::Instance();
    if (!menu)
        return;
    if (LeadsBack())
        menu->GoBack();
    else
        menu->GoTo(Menu::SettingsScreen);
}

// Clans meet in the clubhouse, so that must be open. A player who is in a clan already needs none.
static void ToClans() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    if (profile.IsEntityUnlocked("club_lounge") || profile.IsPlayerInClan())
        Go(Menu::ClanScreen);
    else
        Neighbours::GoToCamp("club_lounge");
}

void MainHUD::BurgerMenuItemTapped(int way) {
    const Ref<Menu> menu = Menu::Instance();
    if (!menu)
        return;
    for (const Ref<SideDrawer>& drawer : SideDrawer::InScene())
        drawer->CloseClicked();
    switch (way) {
    case HUB:
        menu->ToMainHub();
        break;
    case CAREER:
        Neighbours::GoToCareer();
        break;
    case EVENTS:
    case 4: // leads there, too
        if (PlayerInventory::Instance().AreEventsAvailable())
            menu->GoTo(Menu::EventsScreen);
        break;
    case LEAGUES:
        if (PlayerInventory::Instance().IsOneOneOneAvailable())
            menu->GoTo(Menu::LeaguesScreen);
        break;
    case BIKES:
        menu->ToTeam(int(TeamPage::BIKE));
        break;
    case ACTIONS:
        menu->ToTeam(int(TeamPage::ACTIONS));
        break;
    case SHOP:
        ShopScreen::OpenOnNews();
        break;
    case CLAN:
        if (menu->HasScreen(Menu::ClanScreen) && !RunningLesson::IsMandatoryTutorialInProgress())
            ToClans();
        break;
    case TECH:
        menu->ToTeam(int(TeamPage::TECH));
        break;
    case TRAINING:
        menu->ToTeam(int(TeamPage::TRAINING));
        break;
    default:
        break;
    }
    ShowShopNotificationIfNeeded(false);
}

void MainHUD::FacebookButtonTapped() {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        Go(Menu::SettingsScreen);
}

void MainHUD::LevelXpTapped() {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        Go(Menu::PlayerDetailsScreen);
}

void MainHUD::StoreButtonTapped(std::string page) {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        ShopScreen::Open(ShopScreen::Page(ParseInt(page)));
}

void MainHUD::ClubButtonTapped() {
    if (!RunningLesson::IsMandatoryTutorialInProgress())
        BurgerMenuItemTapped(CLAN);
}

void MainHUD::ShowShopNotificationIfNeeded(bool wentToStore) {
    if (!wentToStore && shopButtonNotification)
        shopButtonNotification->SetActive(AnyPromotionOngoingButNotSeen());
}

bool MainHUD::AnyPromotionOngoingButNotSeen() const {
    return PlayerState().WasAnyGenericPromotionNotSeen();
}

void MainHUD::ShowTutorialGlow(bool, bool burger) {
    if (tutorialGlowBurger)
        tutorialGlowBurger->SetActive(burger);
}

} // namespace Kwy

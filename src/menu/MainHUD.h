#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

class AbstractScreen;
class CurrencyController;
class LevelXpController;
class StaminaController;

// The top bar of the menu with the player's counters, and its side menu with buttons to the game's
// areas.
class MainHUD : public Component {
public:
    // The buttons of the side menu. Scenes can name them, too: tap="SideMenu Shop".
    enum Way { HUB, CAREER, EVENTS, LEAGUES, BIKES = 5, ACTIONS, SHOP, CLAN, TECH = 10, TRAINING };
    void BurgerMenuItemTapped(int way);
    void SideMenu(std::string name);
    void BurgerTapped(); // options on the hub, back everywhere else
    void ClubButtonTapped();

    void refresh(); // after the player's coins, cash, stamina or level have changed
    void updateHUD(Ref<AbstractScreen> screen);
    void RefreshCurrency();
    void UpdateProfileLevelInfo();
    void AnimateSoftCurrencyBy(int amount, float time, float delay);
    void ShowShopNotificationIfNeeded(bool wentToStore);
    bool AnyPromotionOngoingButNotSeen() const;

    static bool ShouldSideMenuBeVisible(const std::string& screen);

    // Highlights for lessons, in scenes that have them.
    void ShowTutorialGlow(bool upgrades, bool burger);
    void ShowBackButtonTutorialHand(bool show) { ShowTutorialGlow(false, show); }

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void Build();
    bool LeadsBack() const;
    void ScreenChangeDetected(Ref<AbstractScreen> screen);
    void ScreenChangeHandle();
    void UnfoldSideMenu() {
        ScreenChangeHandle(); // a new level may have opened an area meanwhile
        Fold(false);
    }
    void FoldSideMenu() { Fold(true); }
    void Fold(bool folded);
    void ShowPicture();
    void FacebookButtonTapped();
    void LevelXpTapped();
    void StoreButtonTapped(std::string page); // the number of a page of the shop

    Ref<Object> defaultBurgerIcon, backButtonBurgerIcon, tutorialGlowBurger;
    Ref<Object> shopButtonNotification;
    Ref<Object> sideMenuParent, sideMenuCover, sideMenuTiles;
    Ref<Object> careerButton, eventsButton, oneOneOneButton, backToCampButton;
    float sideMenuChangeTimer = 0.5f; // seconds until the side menu follows the screen
    Ref<LevelXpController> levelXpController;
    Ref<CurrencyController> currencyController;
    Ref<StaminaController> staminaController;
    Ref<Text> playerName;
    Ref<Object> nameRoom, facebookButton;
    Ref<Image> facebookConnectedPlayerAvatar;
    bool isBuilt = false;
};

} // namespace Kwy

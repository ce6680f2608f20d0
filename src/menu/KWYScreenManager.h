#pragma once

#include "base/PerRun.h"
#include "ui/ScreenManager.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class MainHUD;

// The screen manager of the main menu. It chooses the first screen of each entry into the menu,
// refreshes the top bar, tells the drawers when the screen changes, and owns the popups that any
// screen may need.
class KWYScreenManager : public ScreenManager {
public:
    static Ref<KWYScreenManager> Instance(); // none outside the menu

    // The menu's screens by the names of their files. Each is created at its first use. A screen
    // that the game does not have yet is never opened.
    static constexpr const char* StageScreen = "StageScreen";
    static constexpr const char* MainScreen = "MainScreen";
    static constexpr const char* CareerScreen = "CareerScreen";
    static constexpr const char* EventsScreen = "EventsScreen";
    static constexpr const char* SpecialEventsScreen = "SpecialEventsScreen";
    static constexpr const char* TeamManagment = "TeamManagment";
    static constexpr const char* WeeklyEventScreen = "WeeklyEventScreen";
    static constexpr const char* DailyChallengeScreen = "DailyChallengeScreen";
    static constexpr const char* LeaguesScreen = "LeaguesScreen";
    static constexpr const char* ShopScreen = "ShopScreen";
    static constexpr const char* CyclistDetailScreen = "CyclistDetailScreen";
    static constexpr const char* WheelOfFortuneScreen = "WheelOfFortuneScreen";
    static constexpr const char* DailyTasksScreen = "DailyTasksScreen";
    static constexpr const char* SponsorsScreen = "SponsorsScreen";
    static constexpr const char* PlayerDetailsScreen = "PlayerDetailsScreen";
    static constexpr const char* SettingsScreen = "SettingsScreen";
    static constexpr const char* ClanScreen = "ClanScreen";
    static constexpr const char* CyclistEventScreen = "CyclistEventScreen";
    static constexpr const char* RiderMarket = "RiderMarket";
    static constexpr const char* BikeMarket = "BikeMarket";

    // The first screen of the menu when it opens next. The scene before sets it.
    enum class ScreenToRedirectType {
        STAGE,
        MAIN,
        WEEKLY_EVENT,
        DAILY_CHALLENGE,
        HEAD_TO_HEAD,
        PACK_EVENT,
        COMPETITION_EVENT,
        BIKE_PARTS_EVENT,
        CLAN_EVENT,
        CYCLIST_EVENT,
        NONE
    };
    static inline const PerRun<ScreenToRedirectType> SCREEN_TO_REDIRECT{ScreenToRedirectType::NONE};
    static inline const PerRun<bool> SHOW_STAMINA_OFFER; // the player comes from a race
    struct SpaceReport {
        std::uint64_t SpaceAvailable = 0, SpaceNeeded = 0; // bytes
    };
    static inline const PerRun<std::optional<SpaceReport>> NoSpaceAvailableState; // set by a race
    static inline const PerRun<bool> MISSED_RACE; // a race could not begin, and the menu says so

    static bool ArePopupsAllowed(); // popups that open by themselves

    // What opens by itself, in this order. HubFeatures.h tells how a feature joins in.
    enum class Turn {
        // After a race. Of the last three only the first that has something to show opens.
        RESULTS,
        NEW_PARTS,
        LEVEL_UP,
        RATING,
        RACE_PROMOTION,
        STAMINA_OFFER,
        // On the hub, once in each run, but RIDER_GIFT each time the menu opens. The last two open
        // only if nothing else has in this run.
        PAID_PURCHASES,
        WAITING_PACKS,
        DAILY_REWARD,
        LEAGUE_END,
        MESSAGES,
        RIDER_GIFT,
        SPONSORS,
        LOST_CLAN,
        PROMOTIONS,
        SURVEY,
        NEW_EVENTS,
        LAST
    };
    // Runs `open` once no popup is there, so that none covers another. Only then does `open` look
    // whether there is still something to show, and opens it within the call. If the player leaves
    // the menu first, it is dropped.
    void InTurn(Callback<> open, Turn turn = Turn::LAST);

    using ScreenManager::Change;
    void Change(Ref<AbstractScreen> screen, ScreenModelPtr parameters) override;
    void Change(Ref<AbstractScreen> screen, const Callbacks& callbacks) override;
    void ChangeWithoutSound(Ref<AbstractScreen> screen, const Callbacks& callbacks);
    void startTransitionIn() override;
    void GoBack(); // what the back key does: closes the drawer first, then the screen

    void refreshUI(); // after the player's coins, cash or level have changed
    void updateUI();  // the same, when the screen has changed
    void ToMainHub() { GoTo(MainScreen); }
    void ToTeam(int tab);
    void ToStage() { GoTo(StageScreen); }
    void GoToLeaguesOrMainHub(bool toHubWithoutLeagues);
    void GoToTeamNameChangeScreen();

    // Popups for what may happen on any screen.
    void ShowServerErrorPopup();
    bool ErrorPopupVisible();
    void ShowNoSpaceAvailablePopup(std::uint64_t bytesNeeded, std::uint64_t bytesAvailable);
    void WarnOfFullPhone();
    void TellOfStageCutOff(std::string news);
    void CheckOrbituneMaintenance();
    void ShowMaintenancePopup(bool isInMaintenance);
    void ShowReloadGameNeededPopup(bool isInMaintenance, bool updateRequired, bool reloadNeeded);

    Ref<MainHUD> topUI;

    Ref<AbstractModalController> NoInternetModal();
    Ref<AbstractModalController> ServerErrorModal();
    Ref<AbstractModalController> MaintenancePopup();
    POPUP(DownloadAssetsModal, DownloadAssetsModalController);
    POPUP(LevelUpModal, LevelUpModalController);
    POPUP(RateAppModal, RateAppModalController);
    POPUP(NoSpaceAvailableModal, NoSpaceAvailableModalController);
    POPUP(LeagueRewardsModal, LeagueRewardsModal);
    POPUP(BuyJerseyModal, BuyJerseyModal);
    POPUP(DisappearingMessageModal, DisappearingMessageModal);
    POPUP(IAPGrantedClaimModal, IAPGrantedClaimModal);
    POPUP(CareerTweetModal, CareerTweetModal);
    POPUP(SponsorRewardPopup, SponsorRewardPopup);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    struct Waiting {
        Turn turn;
        Callback<> open;
    };
    void OfferTurns();
    void TakeTurns();
    bool IsPopupThere();
    bool MayTake(Turn turn);

    void ChooseFirstScreen();
    void Fade(const char* trigger);
    void InitializePopups();
    void OnServerError(const std::optional<std::string>& additionalText);
    void OnInternetConnection(bool isThere);

    Ref<Object> world, camp, background; // the hub shows world and camp, others the background
    Ref<Animator> AnimatorFade;
    std::vector<Waiting> turns;
    double menuOpened = 0, popupSeen = 0; // seconds since the start of the game
};

} // namespace Kwy

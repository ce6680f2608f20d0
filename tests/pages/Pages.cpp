#include "pages/Pages.h"

#include "base/Find.h"
#include "base/Formats.h"
#include "camp/BuildingMaster.h"
#include "camp/UpgradePopup.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/CupLook.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/ui/ShopScreen.h"
#include "team/BikeManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamController.h"
#include "team/TeamData.h"
#include "team/TeamSelectionWidget.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

#include <regex>

namespace Kwy {
namespace {

using Menu = KWYScreenManager;
using Content = CyclistDetailScreen::Content;

constexpr double UNTIL_THERE = 6; // seconds: the page has come, and what it asks the backend for
constexpr int RIDER = 1;
constexpr std::size_t LAST_TEAM = 4; // still for sale late in the game
constexpr const char* HOUSES[] = {"training_ground", "hangar", "garage"};

// --- The pages

void Go(const char* screen) {
    Menu::Instance()->GoTo(screen);
}

void OpenRider(Content content) {
    const auto screen = Menu::Instance()->Screen<CyclistDetailScreen>(Menu::CyclistDetailScreen);
    screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(RIDER)), nullptr, nullptr,
                  content);
    Menu::Instance()->Change(screen);
}

void OpenTeam() {
    TeamSelectionWidget::InScene()->OpenClicked();
}

void OpenStagesTeam(DeedGame& game) {
    Go(Menu::StageScreen);
    game.Step(2);
    game.Tap("startButton");
}

// Taps this team in the list of teams, which every team panel has.
void TapTeam(DeedGame& game, std::size_t number) {
    game.Step(1);
    game.TheApp().Find<TeamController>()->buttonList[number]->button->Click();
}

std::vector<Page> MakePages() {
    std::vector<Page> pages{
        {"hub", [](DeedGame&) {}},
        {"team", [](DeedGame&) { OpenTeam(); }},
        {"team for sale",
         [](DeedGame& game) {
             OpenTeam();
             TapTeam(game, LAST_TEAM);
         }},
        {"team's other riders",
         [](DeedGame& game) {
             OpenTeam();
             game.Step(1);
             game.TheApp().Find<TeamController>()->selectCard(1);
         }},
        {"stage's team", OpenStagesTeam},
        {"stage's team for sale",
         [](DeedGame& game) {
             OpenStagesTeam(game);
             TapTeam(game, LAST_TEAM);
         }},
    };
    pages.push_back({"star's stages", [](DeedGame& game) {
                         EventsScreens::Show(EventsScreens::ScrollToCyclistEventWindow);
                         game.Step(2);
                         game.Tap("playButton");
                     }});
    const auto add = [&pages](const std::string& name, std::function<void()> open) {
        pages.push_back({name, [open](DeedGame&) { open(); }});
    };
    add("boosters", [] { BoosterSelectionWidget::InScene()->OpenClicked(); });
    add("cup", [] { CupLook::OpenScreen(!MultiplayerState().CompetitionEventIsOngoing(false)); });
    add("day's present", [] { Menu::Instance()->OpenInteractiveElement("ClaimDailyRewardModal"); });
    for (const char* screen :
         {Menu::CareerScreen, Menu::StageScreen, Menu::WeeklyEventScreen,
          Menu::DailyChallengeScreen, Menu::WheelOfFortuneScreen, Menu::DailyTasksScreen,
          Menu::SponsorsScreen, Menu::PlayerDetailsScreen, Menu::SettingsScreen, Menu::RiderMarket,
          Menu::BikeMarket})
        add(screen, [screen] { Go(screen); });
    for (const auto& [name, page] : {std::pair("riders", TeamPage::TRAINING),
                                     {"bikes", TeamPage::BIKE},
                                     {"actions", TeamPage::ACTIONS},
                                     {"technologies", TeamPage::TECH}})
        add(name, [page = page] { Menu::Instance()->ToTeam(int(page)); });
    for (const auto& [name, content] : {std::pair("rider", Content::Rider),
                                        {"rider's skills", Content::Skills_RiderOverall},
                                        {"rider's training", Content::Training_General},
                                        {"rider's camp", Content::Training_GeneralMulti},
                                        {"rider's bike", Content::Bike},
                                        {"rider's bike's parts", Content::Skills_BikeParts}})
        add(name, [content = content] { OpenRider(content); });
    for (const auto& [name, page] : {std::pair("shop's cash", ShopScreen::CASH),
                                     {"shop's riders", ShopScreen::RIDER_PACKS},
                                     {"shop's bikes", ShopScreen::BIKE_PACKS},
                                     {"shop's offers", ShopScreen::SPECIAL_ITEMS},
                                     {"shop's stamina", ShopScreen::STAMINA},
                                     {"shop's coins", ShopScreen::COINS}})
        add(name, [page = page] { ShopScreen::Open(page); });
    for (const auto& [name, window] :
         {std::pair("hunt", &EventsScreens::ScrollToPackEventWindow),
          {"workshop", &EventsScreens::ScrollToBikePartsEventWindow},
          {"star", &EventsScreens::ScrollToCyclistEventWindow},
          {"race of the day", &EventsScreens::ScrollToDailyChallengeWindow},
          {"race of the week", &EventsScreens::ScrollToWeeklyEventWindow}})
        add(name, [window = window] { EventsScreens::Show(*window); });
    for (const auto& [name, view] : {std::pair("clan's chat", ClanView::Chat),
                                     {"clan's goal", ClanView::Progress},
                                     {"clan's market", ClanView::Market},
                                     {"clan's event", ClanView::Event}})
        add(name, [view = view] {
            ClanSystem::LoadView(view);
            Go(Menu::ClanScreen);
        });
    for (const char* house : HOUSES)
        add(house,
            [house] { App::Current().ById(house)->Get<CampBuilder::BuildingMaster>()->Upgrade(); });
    return pages;
}

// --- What may happen

ItemsCollection PartsForBike() {
    BikeManager& bikes = BikeManager::Instance();
    ItemsCollection parts;
    for (int part = 0; part < 5; ++part)
        parts[bikes.GetNextUpgrade(bikes.GetBikeData(RIDER), BikePartType(part))->Price_BikePart] =
            1;
    return parts;
}

template <int HOURS>
void Pass(DeedGame& game) {
    game.Wait(HOURS * 3600);
}

void Train(DeedGame& game) {
    TrainingManager& trainings = TrainingManager::Instance();
    for (const CyclistDataPtr& rider : PlayerState().TeamDataList.front()->Cyclists)
        for (int level = 0; level < 4; ++level) {
            game.Do([&](Callback<> done, ErrorCallback failed) {
                trainings.TrainCyclist(rider->StaticData, false, done, failed);
            });
            game.Do([&](Callback<> done, ErrorCallback failed) {
                trainings.SpeedUpTraining(rider->CyclistId(), done, failed);
            });
        }
}

// --- What a page says

// Not the names of houses: which of them the hub's tiles hide depends on how far he has scrolled
// the street. Nor the news of a cup, which comes once after each start.
bool IsSeen(const Object& object) {
    for (const Object* at = &object; at; at = at->Parent())
        if (at->opacity <= 0 || at->id == "buildingNameParent" || at->id == "news")
            return false;
    return object.IsActive();
}

// Reads all texts, and the buttons that can be tapped; without what counts down, since that changes
// meanwhile.
Belongings Read(DeedGame& game) {
    constexpr const char* IGNORED[] = {"randomAdviceLabel", "timeAgo"};
    static const std::regex time("(\\d+ [a-z]+,? )?\\d+(:\\d\\d)+");
    std::map<std::string, int> lines;
    for (const Text* text : game.TheApp().FindAll<Text>())
        if (!text->text.empty() && !Contains(IGNORED, text->object->id) && IsSeen(*text->object))
            ++lines[text->object->id + " \"" + std::regex_replace(text->text, time, "TIME") + "\""];
    for (const Button* button : game.TheApp().FindAll<Button>())
        if (button->interactable && IsSeen(*button->object))
            ++lines["button " + button->object->id];
    Belongings read;
    for (const auto& [line, count] : lines)
        read.insert(count == 1 ? line : fmt::format("{} x {}", count, line));
    return read;
}

void Rest(DeedGame& game, double seconds) {
    for (const double end = game.TheApp().RealTime() + seconds; game.TheApp().RealTime() < end;)
        game.Frame(0.125);
}

Belongings Open(DeedGame& game, const Page& page) {
    page.open(game);
    Rest(game, UNTIL_THERE);
    return Read(game);
}

} // namespace

void GoHome(DeedGame& game) {
    CampBuilder::CloseUpgradePopup();
    for (AbstractModalController* popup : game.TheApp().FindAll<AbstractModalController>())
        if (popup->IsStillOpen())
            popup->Close();
    for (const Ref<SideDrawer>& drawer : SideDrawer::InScene())
        drawer->CloseClicked();
    if (!Menu::Instance()->IsCurrent(Menu::MainScreen))
        Go(Menu::MainScreen);
    Rest(game, 2);
}

const std::vector<Page>& AllPages() {
    static const std::vector<Page> pages = MakePages();
    return pages;
}

const std::vector<DeedRow>& AllHappenings() {
    static const std::vector<DeedRow> all = [] {
        std::vector<DeedRow> rows{
            {"new parts", BringNothing, [](DeedGame& game) { game.Give(PartsForBike()); }},
            {"coins", BringNothing, GiveMoney},
            {"levels", BringNothing, [](DeedGame&) { PlayerState().GrantXP(9'000); }},
            {"trained riders", GiveMoney, Train},
            {"new riders", BringNothing, [](DeedGame& game) { game.Give({{"I_Cyclist_49", 1}}); }},
            {"tokens", BringNothing, [](DeedGame& game) { game.Give({{Globals::SPIN_TOKEN, 2}}); }},
            {"midnight", BringNothing, Pass<13>},
            {"three hours", BringNothing, Pass<3>},
        };
        constexpr std::string_view DEEDS[] = {"bike's part for cash", "action's end for cash",
                                              "house for cash"};
        for (const DeedRow& deed : AllDeedRows())
            if (Contains(DEEDS, deed.name))
                rows.push_back(deed);
        return rows;
    }();
    return all;
}

void ComeFar(DeedGame& game) {
    PlayerState().GrantXP(2'000);
    // Advertisements begin with the first start on a later day, and pages of the shop name them.
    PlayerProfile::Instance().SetActiveDaysOfPlaying(7, true);
    game.Settle();
    const auto camp = CampBuilder::TheCamp();
    for (const auto& house : camp->GetBuildings())
        if (!camp->IsBuildingUnlocked(house->GetType()))
            game.Do([&](Callback<> done, ErrorCallback failed) {
                camp->UnlockBuilding(house->GetType(), done, failed);
            });
    bool hasJoined = false;
    ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(
        Md5("clan/Col Hunters"), game.TheApp().Runner().Bind([&](bool) { hasJoined = true; }));
    game.WaitUntil([&] { return hasJoined; });
    game.Settle();
    OrbituneLeaguesManager::Current().ClaimLeagueLevelUpRewards(); // or a popup offers them
    game.Settle();
    GoHome(game);
}

std::set<DateTime> DaysBeforeEvents() {
    const TimeSpan halfADay = TimeSpan::FromHours(12);
    std::set<DateTime> days;
    const auto add = [&](const auto& events) {
        std::set<DateTime> coming;
        for (const auto& event : events)
            if (event.StartTime - halfADay > ServerTime::Now())
                coming.insert(event.StartTime - halfADay);
        if (!coming.empty())
            days.insert(*coming.begin());
    };
    const GameDataManager& data = GameDataManager::Instance();
    add(data.WeeklyEventStaticDataList);
    add(data.CompetitionEventStaticDataList);
    add(data.CompetitionEventStaticDataListSecondSlot);
    add(data.PackEventsStaticDataList);
    add(data.BikePartsEventsStaticDataList);
    add(data.CyclistEventsStaticDataList);
    add(data.ClanEventsStaticDataList);
    return days;
}

void BeginOn(DeedGame& game, DateTime time) {
    game.Wait((time - ServerTime::Now()).TotalSeconds());
    game.KillAndStart();
    game.Settle();
    GoHome(game);
}

std::string SaysWrongly(DeedGame& game, const Page& page, const DeedRow& happening) {
    Open(game, page);
    GoHome(game);
    happening.prepare(game);
    happening.act(game);
    game.Settle();
    GoHome(game);
    const Belongings seen = Open(game, page);
    game.KillAndStart();
    game.Settle();
    GoHome(game);
    const Belongings started = Open(game, page);
    GoHome(game);
    return seen == started ? "" : Differences(seen, started);
}

} // namespace Kwy

#include "QuietHub.h"
#include "base/Formats.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/events/ClanEventHistoryData.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamData.h"
#include "ui/ScreenManager.h"

// A player without a clan looks for one and is about to found his own. Then he joins one and rides
// for it.

using namespace Kwy;

namespace {

std::string ColHunters() { // of the local backend
    return Md5("clan/Col Hunters");
}

Task Show(Tour& tour, ClanView view) {
    ClanSystem::LoadView(view, !ClanSystem::IsViewFirstLevel(view));
    co_await tour.Frames(60);
}

Task Back(Tour& tour) {
    App::Current().Input().KeyPressed(Input::BACK);
    co_await tour.Frames(40);
}

} // namespace

TOUR_STEP("clan-list", 320) {
    co_await QuietHub(tour);
    co_await tour.Frames(60);
    PlayerState().SetXP(5000);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
    co_await tour.Frames(60);
    co_await Show(tour, ClanView::List);
    co_await tour.Wait([] {
        const Object* name = App::Current().ById("ClanNameView"); // of the first row
        return name && name->IsActive() && ClanContext::Current().LogoGetter->GetLogoCount() > 0;
    });
    co_await tour.Frames(5);
}

TOUR_STEP("clan-search", 321) {
    co_await Show(tour, ClanView::AdvancedSearch);
}

TOUR_STEP("clan-countries", 322) {
    co_await Show(tour, ClanView::LocationSelection);
}

TOUR_STEP("clan-founding", 323) {
    co_await Back(tour);
    co_await Show(tour, ClanView::Create);
}

TOUR_STEP("clan-badges", 324) {
    co_await Show(tour, ClanView::LogoSelection);
}

TOUR_STEP("clan-detail", 325) {
    co_await Back(tour);
    co_await Show(tour, ClanView::List);
    ClanSystem::LoadClanView(ClanView::Detail, true, ColHunters());
    co_await WaitForBackend([] {
        const Object* join = App::Current().ById("JoinButton");
        return join && join->IsActive();
    });
    co_await tour.Frames(60);
}

TOUR_STEP("clan-member", 325) {
    co_await tour.Tap("members"); // one in the middle
    co_await tour.Frames(60);
}

TOUR_STEP("clan-chat", 326) {
    co_await Back(tour);
    co_await tour.Tap("JoinButton");
    co_await tour.Wait([] { return ClanMembership::LastSeen().info != nullptr; });
    co_await tour.Frames(90); // somebody says hello
    co_await Show(tour, ClanView::Progress);
    co_await tour.Frames(2000);
    co_await Show(tour, ClanView::Chat);
}

TOUR_STEP("clan-pack", 327) {
    co_await Show(tour, ClanView::Progress);
}

TOUR_STEP("clan-event", 328) {
    co_await Show(tour, ClanView::Event); // a new member takes part from the next one on
}

TOUR_STEP("clan-event-claim", 328) {
    co_await Show(tour, ClanView::Chat);
    for (ClanEventData& event : ClanEventHistoryData::Current().History)
        event.JoinedClanAfterEventStarted = false;
    ClanEventHistoryData::Current().SaveAll(true);
    co_await Show(tour, ClanView::Event);
}

TOUR_STEP("clan-event-running", 328) {
    co_await Show(tour, ClanView::Chat);
    for (ClanEventData& event : ClanEventHistoryData::Current().History) {
        event.JoinedClanAfterEventStarted = false;
        event.RewardClaimed = true;
    }
    ClanEventHistoryData::Current().SaveAll(true);
    co_await Show(tour, ClanView::Event);
}

TOUR_STEP("clan-heroes", 328) {
    co_await tour.Tap("heroesButton");
    co_await tour.Frames(60);
}

TOUR_STEP("clan-coach", 328) {
    co_await Back(tour);
    *Hub::IS_QUIET = false;
    co_await tour.Frames(60);
}

TOUR_STEP("clan-event-assign", 328) {
    *Hub::IS_QUIET = true;
    co_await tour.Tap("assignButton");
    co_await tour.Frames(60);
}

TOUR_STEP("clan-event-pick", 328) {
    co_await tour.Tap("assignAllButton");
    co_await tour.Frames(60);
    co_await tour.Tap("playButton");
    co_await tour.Frames(60);
}

TOUR_STEP("clan-event-start", 328) {
    ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    player.SetCyclistsUsed(
        {player.AssignedCyclistsIds.begin(), player.AssignedCyclistsIds.begin() + 5});
    co_await Show(tour, ClanView::Chat);
    co_await Show(tour, ClanView::Event);
    co_await tour.Tap("playButton");
    co_await tour.Frames(60);
}

TOUR_STEP("clan-event-won", 334) {
    ClanEventDataPlayer::Current().AchievedScore(1);
    KWYScreenManager::Instance()->ToMainHub();
    co_await tour.Scene("MainMenu"); // as after the race
    co_await tour.Frames(240);
    co_await HearOfLeague(tour);
}

TOUR_STEP("clan-event-rewards", 334) {
    co_await tour.Tap("nextStageButton");
    co_await tour.Frames(45); // they fly to their counters
}

TOUR_STEP("clan-next-stage", 335) {
    co_await tour.Frames(240);
}

TOUR_STEP("clan-market", 329) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
    co_await Show(tour, ClanView::Market);
}

TOUR_STEP("clan-ranking", 330) {
    co_await Show(tour, ClanView::Chat);
    co_await Show(tour, ClanView::VsClanLeaderboard);
    co_await tour.Frames(900); // time for two requests to the backend
}

TOUR_STEP("clan-hub", 331) {
    co_await Back(tour);
    KWYScreenManager::Instance()->ToMainHub();
    co_await tour.Frames(90);
    co_await HearOfLeague(tour);
}

TOUR_STEP("clan-missing-part", 330) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const Ref<CyclistDetailScreen> screen =
        screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
    screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(1)), nullptr, nullptr,
                  CyclistDetailScreen::Content::Bike);
    screens->Change(screen);
    co_await tour.Frames(60);
    co_await tour.Tap("button");
    co_await tour.Frames(60);
}

TOUR_STEP("clan-wanted-part", 330) {
    co_await tour.Tap("askClanButton");
    co_await tour.Frames(90);
}

TOUR_STEP("clan-back-to-bike", 330) {
    co_await Back(tour);
    co_await tour.Frames(60);
}

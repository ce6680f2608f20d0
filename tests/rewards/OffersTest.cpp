#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "data/GameDataManager.h"
#include "data/SaveHelper.h"
#include "menu/HubFeatures.h"
#include "menu/RateAppConditions.h"
#include "menu/RateAppHelper.h"
#include "player/PlayerStateData.h"
#include "rewards/DailyRewards.h"
#include "rewards/ReadyAds.h"
#include "runtime/ServerTime.h"

// The conditions under which small popups open by themselves. Tables of cases set the clock.
namespace Kwy {
namespace {

using enum RateAppConditionType;
using Turn = KWYScreenManager::Turn;

const DateTime NOW = DateTime::From({2026, 6, 15, 12}, DateKind::UTC);

DateTime DaysAgo(double days) {
    return NOW - TimeSpan::FromDays(days);
}

bool IsOpen(const char* popup) {
    return KWYScreenManager::Instance()->getElement(popup)->IsActive();
}

bool Opens(StartedGame& game, Turn turn, const char* popup) {
    ServerTime::SetTime(NOW);
    Hub::FindOpening(turn)();
    const bool isOpen = IsOpen(popup);
    KWYScreenManager::Instance()->getElement(popup)->Close();
    game.Step(1);
    return isOpen;
}

// Three wins please the player. He is asked at most once a week, and the same question at most
// every two weeks.
void PleaseWithThreeWins() {
    constexpr int WEEK = 7 * 24 * 60;
    GameDataManager::Instance().RateAppConditions = {
        {GAMEPLAY_WIN_SUM, 3, 2 * WEEK, WEEK, 6, 12},
        {COMPETITION_FINISHED, 5, 2 * WEEK, WEEK, 6, 12}};
}

TEST(RatingQuestion, ComesWhenThePlayerIsPleased) {
    StartedGame game;
    game.Step(1);
    PleaseWithThreeWins();
    const struct {
        const char* name;
        bool opens = false;
        int wins = 3;
        double daysSinceThis = 100, daysSinceOther = 100;
        int session = 6, sinceDislike = 12, laters = 0;
        bool isRated = false, hasWonLast = true;
    } cases[] = {
        {.name = "three wins", .opens = true},
        {.name = "two wins", .wins = 2},
        {.name = "the same 13 days ago", .daysSinceThis = 13},
        {.name = "the same 15 days ago", .opens = true, .daysSinceThis = 15},
        {.name = "another one 6 days ago", .daysSinceOther = 6},
        {.name = "another one 8 days ago", .opens = true, .daysSinceOther = 8},
        {.name = "the clock was a year ahead", .opens = true, .daysSinceThis = -365},
        {.name = "he has just begun", .session = 5},
        {.name = "he did not like it", .sinceDislike = 11},
        {.name = "later, twice", .opens = true, .laters = 2},
        {.name = "later, three times", .laters = 3},
        {.name = "he has answered", .isRated = true},
        {.name = "he has just lost", .hasWonLast = false},
    };
    for (const auto& one : cases) {
        RateAppHelper::HandleGameplay(one.hasWonLast);
        Player::PlayerStateData& player = PlayerState();
        player.SessionNumber = one.session;
        player.SessionNumberFromNotLiked = one.sinceDislike;
        RateAppConditions& conditions = RateAppConditions::Current();
        conditions.ConditionsData = {{GAMEPLAY_WIN_SUM, DaysAgo(one.daysSinceThis), one.wins},
                                     {COMPETITION_FINISHED, DaysAgo(one.daysSinceOther), 0}};
        conditions.TappedLaterCount = one.laters;
        conditions.AppRatedDontShowAnymore = one.isRated;
        EXPECT_EQ(Opens(game, Turn::RATING, "RateAppModal"), one.opens) << one.name;
        EXPECT_FALSE(Opens(game, Turn::RATING, "RateAppModal")) << one.name << ", asked again";
    }
}

TEST(StaminaOffer, ComesWhenStaminaIsLow) {
    StartedGame game;
    game.Step(2); // until the settings for videos have arrived
    TicketsStaticData& table = GameDataManager::Instance().TourTicketStaticData;
    table.MaxTickets = 10;
    table.AppearStaminaOffer1 = 0.5f;
    table.AppearStaminaOffer2 = 0.2f;
    table.Delay = 4;
    const auto noVideos = game.Phone().ads;
    const auto videos = GiveVideos(game);
    const struct {
        const char* name;
        bool opens = false;
        int stamina = 5;
        bool hasDeclined = false;
        double minutesSinceLast = 60;
        bool hasVideo = true;
    } cases[] = {
        {.name = "half full", .opens = true},
        {.name = "more than half", .stamina = 6},
        {.name = "declined", .hasDeclined = true},
        {.name = "declined, and nearly empty", .opens = true, .stamina = 2, .hasDeclined = true},
        {.name = "three minutes after the last", .minutesSinceLast = 3},
        {.name = "four minutes after the last", .opens = true, .minutesSinceLast = 4},
        {.name = "the clock was ahead", .opens = true, .minutesSinceLast = -600},
        {.name = "no video", .hasVideo = false},
    };
    for (const auto& one : cases) {
        PlayerProfile& profile = PlayerProfile::Instance();
        ServerTime::SetTime(NOW - TimeSpan::FromMinutes(one.minutesSinceLast));
        profile.UpdateLastStaminaOfferTime();
        profile.SetShowStaminaOfferForAds(!one.hasDeclined);
        PlayerState().SetTourTickets(one.stamina);
        game.Phone().ads = one.hasVideo ? videos : noVideos;
        EXPECT_EQ(Opens(game, Turn::STAMINA_OFFER, "StaminaOfferModal"), one.opens) << one.name;
    }
}

// The game's own settings name no survey.
void Set(const char* key, int number, const std::string& text = "") {
    const auto* setting = GameDataManager::Instance().GetSimpleData(key);
    ASSERT_TRUE(setting) << key;
    auto& changed = const_cast<SaveHelper::SimpleDataStaticData&>(*setting);
    changed.ValueInt = number;
    changed.ValueString = text;
}

void AskForSurvey(const char* end, int times, int season, int race) {
    Set("questionaire_id", 4);
    Set("questionaire_link_localization_file", 0, "ID_SURVEY_TEXT"); // any text serves as the link
    Set("questionaire_end_date", 0, end);
    Set("questionaire_ask_count", times);
    Set("questionaire_career_season", season);
    Set("questionaire_career_competition_number", race);
}

TEST(Survey, OpensForPlayersWhoHaveReachedItsRace) {
    StartedGame game;
    game.Step(1);
    EXPECT_FALSE(Opens(game, Turn::SURVEY, "SurveyPopupModal")) << "as shipped";
    ReachStage(1, 1002, 1);
    const CompetitionStatePtr race = Career().GetLastUnlockedCompetition(true);
    const int order = race->StaticData->Order;
    const struct {
        const char* name;
        bool opens = false;
        const char* end = "06/16/2026 00:00:00";
        int asked = 0, season = 1, races = 0;
    } cases[] = {
        {.name = "far enough", .opens = true},
        {.name = "one race too early", .races = 1},
        {.name = "one season too early", .season = 2},
        {.name = "over since yesterday", .end = "06/14/2026 00:00:00"},
        {.name = "no date at all", .end = "soon"},
        {.name = "asked once", .opens = true, .asked = 1},
        {.name = "asked twice", .asked = 2},
    };
    for (const auto& one : cases) {
        AskForSurvey(one.end, 2, one.season, order + one.races);
        PlayerProfile::Instance().SetSurveyShowTryCount("4", one.asked);
        EXPECT_EQ(Opens(game, Turn::SURVEY, "SurveyPopupModal"), one.opens) << one.name;
    }
}

// One player gets all three: two after races, and one when he starts the game again.
TEST(SmallOffers, WaitForTheirMoment) {
    StartedGame game;
    game.Step(2);
    GiveVideos(game);
    PleaseWithThreeWins();
    ReachStage(1, 1002, 1);
    PlayerState().SessionNumber = 6;
    PlayerState().SetTourTickets(1);
    for (int race = 0; race < 3; ++race)
        RateAppHelper::HandleGameplay(true);

    const auto comeBackFromRace = [&game] {
        *Hub::IS_QUIET = false;
        *KWYScreenManager::SHOW_STAMINA_OFFER = true;
        *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::STAGE;
        game.TheApp().LoadScene("MainMenu");
        game.Step(4);
        EXPECT_FALSE(IsOpen("RateAppModal") || IsOpen("StaminaOfferModal")) << "too early";
        game.Step(6);
    };
    comeBackFromRace();
    EXPECT_TRUE(IsOpen("RateAppModal"));
    game.Tap("laterButton");
    game.Step(10);
    EXPECT_FALSE(IsOpen("StaminaOfferModal")) << "one offer a race is enough";
    comeBackFromRace();
    EXPECT_TRUE(IsOpen("StaminaOfferModal"));
    game.Tap("laterButton");
    game.Step(1);

    game.KillAndStart();
    game.Step(2);
    GameDataManager& data = GameDataManager::Instance();
    AskForSurvey("01/01/2100 00:00:00", 2, 1, 1);
    data.CustomMessagesData.clear(); // messages would open first
    PlayerProfile::Instance().SetDayOfLastDailyReward(DailyRewards::GetCurrentDay(), true);
    data.PromotionsStaticDataList.clear();
    *Hub::IS_QUIET = false;
    game.TheApp().LoadScene("MainMenu");
    game.Step(10);
    EXPECT_TRUE(IsOpen("SurveyPopupModal"));
    game.Tap("laterButton");
    game.Step(1);
    EXPECT_EQ(PlayerProfile::Instance().GetSurveyShowTryCount("4"), 1);
}

} // namespace
} // namespace Kwy

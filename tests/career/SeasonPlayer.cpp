#include "career/SeasonPlayer.h"

#include "career/CareerResultsPopup.h"
#include "career/CareerScreen.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStepCardView.h"
#include "career/SeasonAnswers.h"
#include "career/StageButtonController.h"
#include "career/StageContainerController.h"
#include "career/StageWishView.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "runtime/ServerTime.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>
#include <tuple>

namespace Kwy {

constexpr double LONGEST_WAIT = 120; // seconds of the game
constexpr int MOST_STARS = 3;
constexpr float OUTGROWN = 1.2f;   // times the wanted strength before he repeats a time trial
constexpr double LONG_FRAME = 0.4; // the longest frame that the game counts in full

static GameDataManager& Data() {
    return GameDataManager::Instance();
}

static std::pair<int, int> Place(const CompetitionStateData& race) {
    return {race.SeasonNumber, race.StaticData->Order};
}

template <typename T>
static Ref<T> OpenPopup(const char* name) {
    const Ref<T> popup = ModalManager::Find<T>(name);
    return popup && popup->IsStillOpen() ? popup : nullptr;
}

int SeasonPlayer::NumberIn(const std::string& text) {
    int number = 0;
    for (const char letter : text)
        if (letter >= '0' && letter <= '9')
            number = number * 10 + (letter - '0');
    return number;
}

SeasonPlayer::SeasonPlayer(std::uint64_t seed, Tell tell)
    : game(), tell(std::move(tell)), seed(seed),
      firstCoins(PlayerInventory::Instance().SoftCurrencyAmount()) {
    Wait("the hub opens", [] { return KWYScreenManager::Instance() != nullptr; });
    game.Step(1);
}

const char* SeasonPlayer::Heading() {
    return "season  race  stage  tries  place  stars   coins   spent  team  wanted   days";
}

bool SeasonPlayer::HasWon(int season, int order) const {
    for (const CompetitionStatePtr& race :
         Career().CompetitionStateDataList[std::size_t(season) - 1])
        if (race->StaticData->Order == order)
            return race->RewardsClaimed;
    return false;
}

void SeasonPlayer::RideRace(int season, int order) {
    try {
        while (!HasWon(season, order)) {
            RideNextStage();
            if (Place(*Career().GetLastUnlockedCompetition(true)) > std::pair(season, order) &&
                !HasWon(season, order))
                throw std::runtime_error("nobody pays for a race that is won");
        }
    } catch (const TooWeak&) {
        throw;
    } catch (const std::exception& error) {
        throw std::runtime_error(
            fmt::format("{}; on the screen: {}", error.what(), TextsOnScreen()));
    }
}

void SeasonPlayer::RideSeason(int season) {
    const double begin = MeasuredSeconds();
    const auto& races = Career().CompetitionStateDataList[std::size_t(season) - 1];
    for (int order = 1; order <= int(races.size()); ++order)
        RideRace(season, order);
    std::size_t stages = 0;
    int stars = 0;
    for (const CompetitionStatePtr& race :
         Career().CompetitionStateDataList[std::size_t(season) - 1]) {
        stages += race->StageObjectives.size();
        stars += race->GetAmountOfGatheredStars();
    }
    tell(fmt::format("season {}: {} stages, {} runs, {} of {} stars, {:.1f} days, {:.0f} s", season,
                     stages, runs - runsAtLastSeason, stars, stages * 3, Days() - daysAtLastSeason,
                     MeasuredSeconds() - begin));
    runsAtLastSeason = runs;
    daysAtLastSeason = Days();
}

// --- Choosing a stage

void SeasonPlayer::RideNextStage() {
    CompetitionStatePtr race = Career().GetLastUnlockedCompetition(true);
    const EtapeDataPtr next = race->GetLastUnlockedEtapeData();
    EtapeObjectivesPtr record = race->FindObjectives(next->StaticData->EtapeId);
    // All stages are won, but the next race asks for more stars.
    if (CareerStateData::IsStagePassed(record.get()))
        record = EasiestStage(race);
    Ride(race, record);
    ClaimRaces();
}

// The stage on which he has failed least often, where most stars are missing and the least strength
// is needed. In time trials only strength counts, so he leaves them until his team is clearly
// stronger.
EtapeObjectivesPtr SeasonPlayer::EasiestStage(CompetitionStatePtr& race) const {
    EtapeObjectivesPtr easiest;
    std::tuple<int, int, float> least;
    const float team = TeamBuyer::TeamValue();
    for (const auto& season : Career().CompetitionStateDataList)
        for (const CompetitionStatePtr& each : season)
            for (const EtapeObjectivesPtr& record : each->StageObjectives) {
                const EtapeStaticData& stage = *record->EtapeDataReference->StaticData;
                const float wanted = stage.GetRecommendedGearscore(each->SeasonNumber);
                const int stars = record->GetAchievedStarsAllTime();
                if (!CareerStateData::IsStagePassed(record.get()) || stars == MOST_STARS ||
                    (stage.Type != EtapeType::ETAPE_NORMAL && team < wanted * OUTGROWN))
                    continue;
                const auto vain = triesInVain.find(stage.EtapeId * 10 + each->SeasonNumber);
                const std::tuple effort(vain == triesInVain.end() ? 0 : vain->second, stars,
                                        wanted);
                if (easiest && effort >= least)
                    continue;
                least = effort;
                easiest = record;
                race = each;
            }
    return easiest;
}

void SeasonPlayer::Ride(const CompetitionStatePtr& race, const EtapeObjectivesPtr& record) {
    const EtapeStaticData& stage = *record->EtapeDataReference->StaticData;
    const std::int64_t id = stage.EtapeId;
    const int season = race->SeasonNumber, order = race->StaticData->Order;
    const bool isNew = !CareerStateData::IsStagePassed(record.get());
    const int starsBefore = record->GetAchievedStarsAllTime();
    int& count = tries[id * 10 + season];
    Prepare(stage, season);
    const float team = TeamBuyer::TeamValue();
    OpenRace(*race);
    StartStage(stage.EtapeNumber);
    if (stage.Type == EtapeType::ETAPE_NORMAL)
        RideToFinish();
    TakeResult();
    CompareLedger();
    ++count;
    ++runs;

    // A restart may have replaced the records.
    const CompetitionStatePtr now =
        Career().GetCompetition(season, race->StaticData->CompetitionId);
    const EtapeObjectivesPtr after = now->FindObjectives(id);
    if (isNew && !CareerStateData::IsStagePassed(after.get())) {
        if (count >= MOST_TRIES)
            throw TooWeak(fmt::format("season {}, race {}, stage {} is too hard", season, order,
                                      stage.EtapeNumber));
        return;
    }
    const bool isInVain = after->GetAchievedStarsAllTime() <= starsBefore;
    runsInVain = isInVain ? runsInVain + 1 : 0;
    triesInVain[id * 10 + season] += isInVain;
    if (runsInVain >= MOST_IN_VAIN)
        throw TooWeak(fmt::format("season {}: he finds no more stars", season));
    const int coins = promisedCoins, spent = buyer.Spent();
    if (tell)
        tell(fmt::format("{:6} {:5} {:6} {:6} {:6} {:6} {:7} {:7} {:5.0f} {:7.0f} {:6.1f}{}",
                         season, order, stage.EtapeNumber, count, after->BeTopXRank_LastRun,
                         after->GetAchievedStarsAllTime(), coins - coinsAtLastLine,
                         spent - spentAtLastLine, team, stage.GetRecommendedGearscore(season),
                         Days(), isNew ? "" : "  again"));
    coinsAtLastLine = coins;
    spentAtLastLine = spent;
    count = 0;
}

void SeasonPlayer::Prepare(const EtapeStaticData& stage, int season) {
    if (!IsIdle) {
        BookCoins(buyer.VisitCamp());
        buyer.Reach(stage.GetRecommendedGearscore(season));
    }
    Player::PlayerStateData& player = Data().PlayerStateData();
    player.CheckTourTicketRefill();
    while (player.TourTickets() < stage.StaminaCost) {
        const double wait = player.GetTimeLeftForNextTourTicketTimeSpan().TotalSeconds() + 1;
        staminaSeconds += wait;
        game.Wait(wait);
        player.CheckTourTicketRefill();
    }
}

double SeasonPlayer::Days() const {
    return (staminaSeconds + buyer.SecondsWaited()) / 86400;
}

// --- The way to the start

static bool IsOn(const char* screen) {
    const auto menu = KWYScreenManager::Instance();
    return menu && menu->IsCurrent(screen);
}

void SeasonPlayer::OpenCareer() {
    for (int steps = 0; !IsOn(KWYScreenManager::CareerScreen); ++steps) {
        if (steps > 20)
            throw std::runtime_error("no way leads to the career");
        AnswerPopups(); // offers may open late
        if (IsOn(KWYScreenManager::MainScreen))
            Tap("careerButton");
        else
            game.Back();
        game.Step(1);
    }
}

void SeasonPlayer::OpenSeason(int season) {
    if (Career().SelectedSeason != season)
        Tap(*game.TheApp().FindAll<SeasonButton>()[std::size_t(season) - 1]->object);
    game.Step(1);
}

void SeasonPlayer::OpenRace(const CompetitionStateData& race) {
    const auto isOpen = [&] { // a purchase may have replaced `race`
        return IsOn(KWYScreenManager::StageScreen) &&
               Career().SelectedSeason == race.SeasonNumber &&
               Career().SelectedCompetition == race.StaticData->CompetitionId;
    };
    if (isOpen())
        return;
    if (IsOn(KWYScreenManager::StageScreen)) {
        game.Back();
        game.Step(1);
    }
    OpenCareer();
    for (int steps = 0; !isOpen(); ++steps) {
        if (steps > 20)
            throw std::runtime_error("the race does not open");
        AnswerPopups(); // offers may open late
        if (IsOn(KWYScreenManager::CareerScreen)) {
            OpenSeason(race.SeasonNumber);
            Tap(*game.TheApp()
                     .FindAll<CompetitionStepCardView>()[std::size_t(race.StaticData->Order) - 1]
                     ->object);
        } else if (IsOn(KWYScreenManager::StageScreen)) {
            game.Back(); // after a result the game shows the present season
        }
        game.Step(1);
    }
}

void SeasonPlayer::StartStage(int number) {
    const std::size_t place = std::size_t(number) - 1;
    Tap(*game.TheApp().FindAll<StageButtonController>()[place]->object);
    game.Step(1);
    const Object& card = *game.TheApp().FindAll<StageContainerController>()[place]->object;
    const Object& start = *card.ById("startButton");
    while (game.TheApp().FindAll<StageWishView>().empty()) { // the team's page for the stage
        AnswerPopups(); // such as one with which his sponsor thanks him
        Tap(start.IsActive() ? start : *card.ById("againButton"));
        game.Step(1);
    }
    for (const StageWishView* wish : game.TheApp().FindAll<StageWishView>())
        if (wish->autofindButton->object->IsActive() && wish->autofindButton->interactable)
            Tap(*wish->autofindButton->object);
    AnswerPopups();
    *NEXT_RACE_SEED = seed * 1000003 + std::uint64_t(runs) + 1;
    Tap("startButton");
    game.Step(0.5);
    if (OpenPopup<GenericConfirmationPopup>("GenericConfirmModal"))
        Tap("buttonClose"); // he rides although the team is too weak
}

void SeasonPlayer::RideToFinish() {
    Wait("the race is prepared", [] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->TheRace();
    });
    game.Step(1);
    Tap("StartButton");
    game.Step(1);
    while (GameplayController::Instance()->GetFastForwardingSpeed() < 12)
        Tap("fastForwardingImages");
    Wait("the race ends", [] { return !GameplayController::Instance(); }, LONG_FRAME);
}

// --- The rewards

void SeasonPlayer::Earn(const Object& tile, int& sum) {
    if (tile.IsActive())
        sum += NumberIn(tile.ById("rewardAmountLabel")->Get<Text>()->text);
}

void SeasonPlayer::TakeResult() {
    const auto isOpen = [] {
        const auto popup = OpenPopup<CareerResultsPopup>("CareerResultsPopup");
        return popup && popup->WasShown();
    };
    Wait("the result is shown", isOpen);
    if (DiesAt(Moment::RESULT_OPEN))
        Wait("the result is shown again", isOpen);
    game.Step(2);
    const Object& popup = *ModalManager::Find<CareerResultsPopup>()->object;
    for (const char* tile : {"softReward", "softFromMerchShopReward", "softFromTechReward"})
        Earn(*popup.ById(tile), promisedCoins);
    Earn(*popup.ById("xpReward"), promisedExperience);
    if (popup.ById("rankingsPanel")->IsActive()) // the whole race is over
        Tap("hideRankings");
    Tap("button");
    if (DiesAt(Moment::PAYING))
        return AnswerPopups();
    Wait("the result closes", [&] {
        AnswerPopups();
        return !isOpen();
    });
    game.Step(1);
    AnswerPopups();
}

// The popup that opened last is on top.
static Ref<AbstractModalController> PopupOnTop() {
    const auto menu = KWYScreenManager::Instance();
    if (!menu)
        return nullptr;
    const auto open = menu->object->InScene().Root().FindAll<AbstractModalController>(false);
    const auto top = std::find_if(open.rbegin(), open.rend(),
                                  [](const auto* popup) { return popup->IsStillOpen(); });
    return top != open.rend() && AnswerTo(**top) ? *top : nullptr;
}

// Another popup may open over it while he still looks.
void SeasonPlayer::AnswerPopups() {
    while (const Ref<AbstractModalController> popup = PopupOnTop()) {
        game.Step(1);
        if (popup != PopupOnTop())
            continue;
        AnswerTo(*popup)->give(*this, *popup);
        Wait("a popup closes", [&] { return !popup || !popup->IsStillOpen(); });
        game.Step(1);
    }
}

// He gets the money of a pack before he turns its cards.
void SeasonPlayer::OpenPacks() {
    for (const Player::OwedReward& reward : Data().PlayerStateData().Owed.entries)
        if (reward.source == "Pack")
            BookCoins(int(reward.items.ValueOr(Globals::SOFT_KEY, 0)));
    game.ClaimPacks();
}

// Races can be claimed once he has reached the next; the very last one as soon as it is won.
static bool IsAnyClaimable(int season) {
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition(true);
    const auto& races = Career().CompetitionStateDataList[std::size_t(season) - 1];
    return std::any_of(races.begin(), races.end(), [&](const CompetitionStatePtr& race) {
        const bool isBehind = Place(*race) < Place(*last);
        const bool isEnd = race == last &&
                           race == Career().CompetitionStateDataList.back().back() &&
                           CareerStateData::IsStagePassed(race->StageObjectives.back().get());
        return !race->RewardsClaimed && (isBehind || isEnd);
    });
}

void SeasonPlayer::ClaimRaces() {
    for (int season = 1; season <= Globals::SEASONS_COUNT; ++season) {
        if (!IsAnyClaimable(season))
            continue;
        OpenCareer();
        game.Step(1);
        AnswerPopups(); // offers may open late
        OpenSeason(season);
        for (const CompetitionStepCardView* view :
             game.TheApp().FindAll<CompetitionStepCardView>()) {
            const Object& card = *view->object;
            if (!card.ById("claimBadge")->IsActive())
                continue;
            Tap(*card.ById("rewardsButton"));
            game.Step(1);
            promisedCoins += NumberIn(card.ById("softCurrencyRewardLabel")->Get<Text>()->text);
            promisedExperience += NumberIn(card.ById("xpRewardLabel")->Get<Text>()->text);
            Tap(*card.ById("claimButton"));
            game.Step(3);
            AnswerPopups();
            game.Step(1);
        }
    }
    CompareLedger();
}

void SeasonPlayer::CompareLedger() {
    const int coins = firstCoins + promisedCoins - buyer.Spent();
    const int owned = PlayerInventory::Instance().SoftCurrencyAmount();
    const int experience = Data().PlayerStateData().XP();
    if (coins != owned || promisedExperience != experience)
        throw std::runtime_error(fmt::format("he owns {} coins and {} experience instead of the {} "
                                             "and {} that he was promised",
                                             owned, experience, coins, promisedExperience));
}

bool SeasonPlayer::DiesAt(Moment moment) {
    if (deadlyMoments.empty() || deadlyMoments.front() != moment)
        return false;
    deadlyMoments.pop_front();
    game.Step(0.05); // until the disk has kept the last changes
    game.KillAndStart();
    Wait("the clock is set", [] { return ServerTime::IsUpdated(); });
    game.Step(3);
    return true;
}

// --- Taps and texts

void SeasonPlayer::Tap(const Component& popup, std::string_view id) {
    Tap(*popup.object->ById(id));
}

// First scrolls to what is out of view, as a finger would.
void SeasonPlayer::Tap(const Object& object) {
    const Vector2 picture = game.TheApp().PictureSize();
    const auto middle = [&] {
        const auto corners = object.Corners();
        return (corners[0] + corners[2]) / 2;
    };
    for (int i = 0; i < 12 && (middle().x < 0 || middle().x > picture.x); ++i) {
        const float way = middle().x < 0 ? 1 : -1;
        game.PressAt(picture / 2);
        for (int step = 0; step < 16; ++step)
            game.Move({way * picture.x / 40, 0});
        game.Release();
        game.Step(1.5);
    }
    game.TapAt(middle());
}

void SeasonPlayer::Wait(const char* what, const std::function<bool()>& condition, double frame) {
    for (double seconds = 0; !condition(); seconds += frame) {
        if (seconds > LONGEST_WAIT)
            throw std::runtime_error(std::string("the player waits in vain until ") + what);
        game.Frame(frame);
    }
}

std::string SeasonPlayer::TextsOnScreen() const {
    std::string all;
    for (const Text* text : const_cast<ShopGame&>(game).TheApp().FindAll<Text>())
        if (!text->text.empty())
            all += (all.empty() ? "" : " | ") + text->text;
    return all;
}

} // namespace Kwy

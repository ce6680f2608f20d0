#pragma once

#include "career/CompetitionStateData.h"
#include "career/TeamBuyer.h"
#include "shop/ShopGame.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Kwy {

// Thrown when his team is too weak for a stage, or can't win enough stars for the next race.
struct TooWeak : std::runtime_error {
    using runtime_error::runtime_error;
};

// Plays the career without a window, from its first stage on. He rides and takes his rewards by
// taps, and each hits what a finger would hit; if he gets stuck, he says so. Before a stage he
// makes his team as good as it asks for, as far as his coins reach; without enough stars for the
// next race he rides an old stage again. When he must wait, the clock moves on.
//
// He adds up what the popups promise, and must always own exactly that.
class SeasonPlayer {
public:
    using Tell = std::function<void(const std::string& line)>;
    static constexpr int MOST_TRIES = 10;  // at a new stage
    static constexpr int MOST_IN_VAIN = 5; // old stages in a row that bring no new star

    explicit SeasonPlayer(std::uint64_t seed, Tell tell = {});

    // Rides on to the end of that race and takes its reward. Throws TooWeak if his team is; any
    // other std::runtime_error is a fault of the game, and holds the texts on the screen.
    void RideRace(int season, int order);
    void RideSeason(int season); // and prints a report
    bool HasWon(int season, int order) const;

    // Kills and restarts the game at these points, in this order.
    enum class Moment { RESULT_OPEN, PAYING };
    void DieAt(std::deque<Moment> moments) { deadlyMoments = std::move(moments); }

    static const char* Heading();

    bool IsIdle = false; // he never buys, trains or upgrades anything

    // For answers to popups: see SeasonAnswers.h.
    void Tap(const Component& popup, std::string_view id);
    void BookCoins(int coins) { promisedCoins += coins; } // that he must own from now on
    void BookExperience(int points) { promisedExperience += points; }
    void OpenPacks();
    static int NumberIn(const std::string& text);

private:
    void RideNextStage();
    void Ride(const CompetitionStatePtr& race, const EtapeObjectivesPtr& record);
    void Prepare(const EtapeStaticData& stage, int season);
    EtapeObjectivesPtr EasiestStage(CompetitionStatePtr& race) const;

    void OpenCareer();
    void OpenSeason(int season);
    void OpenRace(const CompetitionStateData& race);
    void StartStage(int number);
    void RideToFinish();
    void TakeResult();
    void AnswerPopups();
    void ClaimRaces();
    bool DiesAt(Moment moment);

    void Tap(const Object& object);
    void Tap(std::string_view id) { Tap(game.Find(id)); }
    void Wait(const char* what, const std::function<bool()>& condition, double frame = 1.0 / 16);
    void Earn(const Object& tile, int& sum);
    void CompareLedger();
    std::string TextsOnScreen() const;
    double Days() const;

    ShopGame game;
    TeamBuyer buyer{game};
    const Tell tell;
    const std::uint64_t seed;
    const int firstCoins;
    std::deque<Moment> deadlyMoments;

    int promisedCoins = 0, promisedExperience = 0; // since the start of the career
    std::map<std::int64_t, int> tries;       // of stages that he has not won yet, by season and id
    std::map<std::int64_t, int> triesInVain; // for another star
    double staminaSeconds = 0;
    int coinsAtLastLine = 0, spentAtLastLine = 0;
    int runs = 0, runsAtLastSeason = 0, runsInVain = 0;
    double daysAtLastSeason = 0;
};

} // namespace Kwy

#include "tutorial/LessonsWalk.h"

#include "StartedGame.h"
#include "base/Log.h"
#include "base/Random.h"
#include "localbackend/Backend.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

constexpr double LONGEST_ROAD = 4 * 3600;    // seconds of the game
constexpr double UNTIL_ALL_HAS_ARRIVED = 30; // for what was owed when the network failed

std::string Learnt::Text() const {
    return fmt::format("{} coins, {} cash, {} experience, {} parts", coins, cash, experience,
                       parts);
}

bool Learnt::IsFairTo(const Learnt& undisturbed) const {
    constexpr int HASTE = 2; // cash for the training and for the builders, one for each
    Learnt hasty = *this;
    hasty.cash -= std::clamp(cash - undisturbed.cash, 0, HASTE);
    return hasty.Text() == undisturbed.Text();
}

Learnt WhatIsOwned() {
    const PlayerInventory& inventory = PlayerInventory::Instance();
    return {int(inventory.SoftCurrencyAmount()), int(inventory.HardCurrencyAmount()),
            PlayerState().XP(), BikeManager::Instance().GetTotalAmountOfBikeParts()};
}

static bool IsThrough() {
    return Player::PlayerProfile::Instance().GetTutorialStep() >=
               int(GlobalTutorialStep::OUTGAME_IV) &&
           !TutorialController::IsMandatoryTutorialInProgress();
}

static void Disturb(StartedGame& game, Random& random) {
    using LocalBackend::FaultKind;
    constexpr FaultKind KINDS[] = {FaultKind::REQUEST_LOST, FaultKind::ANSWER_LOST,
                                   FaultKind::REPEAT, FaultKind::BUSY};
    game.Backend()->ClearFaults();
    const int what = random.Between(0, 7);
    if (what < 4) {
        game.Backend()->AddFault({KINDS[what], random.Between(1, 8)});
    } else if (what < 6) {
        game.KillAndStart();
    } else if (what == 6) { // a phone call, after which the next frame lasts for minutes
        game.TheApp().Pause(true);
        game.TheApp().Pause(false);
        game.Frame(300);
    } else { // the window gets another shape
        const bool isWide = game.TheApp().PictureSize().x > 2048;
        game.TheApp().SetPictureSize(isWide ? Vector2{2048, 1536} : Vector2{2400, 1080});
    }
}

Learnt WalkLessons(int seed) {
    StartedGame game({.hasLessons = true});
    Log::SetPlace([](LogLevel, const std::string&) {}); // errors of the network are expected here
    Random random(seed);
    double walked = 0;
    while (!IsThrough()) {
        NewPlayer::Habits habits;
        if (seed > 0) {
            constexpr double READING[] = {0.25, 1, 2.5, 60};
            habits = {READING[random.Between(0, 3)], random.Between(0, 1) == 1,
                      random.Between(0, 1) == 1};
        }
        NewPlayer player(game, habits);
        const double begin = game.TheApp().RealTime(), stretch = random.Between(10, 150);
        player.PlayUntil([&] { return IsThrough() || game.TheApp().RealTime() - begin > stretch; },
                         600);
        walked += game.TheApp().RealTime() - begin;
        if (walked > LONGEST_ROAD)
            throw std::runtime_error("a new player never gets free");
        if (seed > 0 && !IsThrough())
            Disturb(game, random);
    }
    game.Backend()->ClearFaults();
    game.Step(UNTIL_ALL_HAS_ARRIVED);
    Learnt learnt = WhatIsOwned();
    learnt.minutes = walked / 60;
    return learnt;
}

} // namespace Kwy

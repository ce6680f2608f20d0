#include "app/HomePlayer.h"
#include "LimitLife.h"

#include "app/startup/DaysAhead.h"
#include "app/startup/WholeStart.h"
#include "base/Clock.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "engine/Stage.h"
#include "engine/Taps.h"
#include "menu/HubFeatures.h"
#include "player/LevelUpModalController.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "shop/packs/PackOpenModalController.h"
#include "shop/packs/ShopPackRewardCardView.h"
#include "tutorial/TutorialController.h"

#include <csignal>
#include <cstdlib>
#include <ctime>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace Kwy {

// Seconds of the processor: how long they last depends on how busy the machine is.
constexpr double LONGEST_WAIT = 20;
constexpr int LONGEST_LIFE = 60;

constexpr double PUSHED = 0.6; // seconds until changes are on their way to the backend

HomePlayer::HomePlayer(int daysAhead)
    : game(nullptr, HomeGame::Progress::LASTS), last(MeasuredSeconds()) {
    DaysAhead::Set(daysAhead);
    *Hub::IS_QUIET = true;
    LoadGame(game.TheApp());
    Player::PlayerProfile::Instance().SetTutorialStep(int(GlobalTutorialStep::END), true);
}

void HomePlayer::WaitUntil(const std::function<bool()>& condition, const char* what) {
    for (const std::clock_t begin = std::clock(); !condition();) {
        if (std::clock() - begin > LONGEST_WAIT * CLOCKS_PER_SEC)
            throw std::runtime_error(std::string("this never comes: ") + what);
        const double now = MeasuredSeconds();
        game.TheApp().Frame(now - last);
        last = now;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

void HomePlayer::Play(double seconds) {
    const double end = MeasuredSeconds() + seconds;
    WaitUntil([end] { return MeasuredSeconds() > end; }, "the end of a pause");
}

void HomePlayer::Tap(std::string_view id) {
    Release(Press(id));
}

void HomePlayer::TapForGood(std::string_view id) {
    const Vector2 finger = Press(id);
    BeginToDie();
    Release(finger);
}

Vector2 HomePlayer::Press(std::string_view id) {
    App& app = game.TheApp();
    Vector2 middle;
    const Object* hit = nullptr;
    const auto isWithinReach = [&] {
        const Object* wanted = app.ById(id);
        if (!wanted || !wanted->IsActive())
            return false;
        const auto corners = wanted->Corners();
        middle = (corners[0] + corners[2]) / 2;
        const Object* above = hit = Stage(app).Look().At(middle);
        while (above && above != wanted)
            above = above->Parent();
        return above && !IsEchoOfTap(middle);
    };
    try {
        WaitUntil(isWithinReach, std::string(id).c_str());
    } catch (const std::runtime_error& error) {
        throw std::runtime_error(error.what() +
                                 (hit ? ", but " + hit->id + " in " + hit->Parent()->id : ""));
    }
    app.Input().PointerPressed(middle);
    Play(0.05);
    return middle;
}

void HomePlayer::Release(Vector2 finger) {
    game.TheApp().Input().PointerReleased(finger);
    Play(0);
}

void HomePlayer::BeginToDie() {
    if (secondsToLive >= 0)
        std::thread([wait = secondsToLive] {
            std::this_thread::sleep_for(std::chrono::duration<double>(wait));
            kill(getpid(), SIGKILL);
        }).detach();
}

template <typename Popup>
static Popup* FindOpen(const App& app) {
    const auto popups = app.FindAll<Popup>();
    return popups.empty() || !popups.front()->IsStillOpen() ? nullptr : popups.front();
}

bool HomePlayer::TakeFromPopup() {
    const App& app = game.TheApp();
    if (const auto* level = FindOpen<LevelUpModalController>(app)) {
        Tap("claimButtonReference");
        WaitUntil([level] { return !level->IsStillOpen(); }, "the end of a new level");
        return true;
    }
    PackOpenModalController* pack = FindOpen<PackOpenModalController>(app);
    if (!pack)
        return false;
    Play(0.3);
    for (ShopPackRewardCardView* card : app.FindAll<ShopPackRewardCardView>())
        card->OnCardClick();
    Play(0.3);
    pack->onConfirm();
    Play(0.3);
    return true;
}

void HomePlayer::Settle() {
    auto& profile = Player::PlayerProfile::Instance();
    const auto& owed = profile.PlayerStateData().Owed.entries;
    do {
        WaitUntil([&] { return TakeFromPopup() || owed.empty(); }, "what he is owed");
        Play(PUSHED);
    } while (TakeFromPopup() || !owed.empty());
}

PlayersMachine::PlayersMachine()
    : folder(std::filesystem::temp_directory_path() / ("kwy-player-" + NewId())) {
    std::filesystem::create_directories(folder);
}

PlayersMachine::PlayersMachine(const PlayersMachine& other) : PlayersMachine() {
    std::filesystem::copy(other.folder, folder, std::filesystem::copy_options::recursive);
}

PlayersMachine::~PlayersMachine() {
    std::error_code none;
    std::filesystem::remove_all(folder, none);
}

std::string PlayersMachine::Run(const Visit& play) const {
    int ends[2];
    if (pipe(ends) != 0)
        throw std::runtime_error("no pipe");
    const pid_t process = fork();
    if (process == 0) {
        close(ends[0]);
        setenv("XDG_DATA_HOME", folder.c_str(), true);
        setenv("XDG_CACHE_HOME", folder.c_str(), true);
        LimitLife(LONGEST_LIFE); // in case the start never ends
        Log::SetPlace([](LogLevel, const std::string&) {});
        std::string told;
        try {
            HomePlayer player(daysAhead);
            told = "+" + play(player);
        } catch (const std::exception& error) {
            told = std::string("-") + error.what();
        }
        const bool isTold = write(ends[1], told.data(), told.size()) == ssize_t(told.size());
        _exit(isTold ? 0 : 1);
    }
    close(ends[1]);
    std::string told;
    char bytes[4096];
    for (ssize_t count; (count = read(ends[0], bytes, sizeof(bytes))) > 0;)
        told.append(bytes, std::size_t(count));
    close(ends[0]);
    int status = 0;
    waitpid(process, &status, 0);
    if (told.starts_with("-"))
        throw std::runtime_error(told.substr(1));
    if (told.empty() && !(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL))
        throw std::runtime_error("the game crashed or never came to an end");
    return told.empty() ? "" : told.substr(1);
}

} // namespace Kwy

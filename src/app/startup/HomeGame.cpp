#include "app/startup/HomeGame.h"

#include "app/startup/BackendPlace.h"
#include "app/startup/LocalStore.h"
#include "app/startup/OrbituneSDK.h"
#include "base/Clock.h"
#include "engine/Component.h"
#include "engine/Phone.h"
#include "engine/Window.h"
#include "engine/phone/CurlHttp.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"

#include <cstdlib>

namespace Kwy {

using Progress = HomeGame::Progress;

static const PerRun<bool> beginsAnew;

// Restarts the game when the player comes back after a long time. A race is not interrupted, so the
// restart waits for its end.
class LongSleep : public Component {
protected:
    // If a computer falls asleep, the window gets no event, but one frame lasts as long as the
    // sleep.
    void OnUpdate() override {
        hasSlept |= !isAway && RealFrameSeconds() >= LONG_MINUTES * 60;
        BeginAnewIfDue();
    }
    void OnPause(bool paused) override {
        isAway = paused;
        const DateTime now = DeviceClock::UtcNow();
        if (paused) {
            fellAsleepAt = now;
            return;
        }
        const double minutes = (now - fellAsleepAt).TotalMinutes(); // below 0: the clock went back
        hasSlept |= minutes <= -CORRECTED_MINUTES || minutes >= LONG_MINUTES;
        BeginAnewIfDue();
    }

private:
    // The daily tasks that a start has loaded end after a week. So a game that is never closed must
    // restart at times. It does after a day, once the player is there.
    void BeginAnewIfDue() {
        if (isAway || RaceIsRunning() || !(hasSlept || App::Current().RealTime() > A_DAY))
            return;
        *beginsAnew = true;
        App::Current().Quit();
    }

    // Small corrections of the clock don't count.
    static constexpr double LONG_MINUTES = 30, CORRECTED_MINUTES = 1, A_DAY = 24 * 60 * 60;
    DateTime fellAsleepAt;
    bool isAway = false, hasSlept = false;
};

static std::shared_ptr<Phone> MakePhone(Window* window, Progress progress,
                                        const std::string& language,
                                        const std::unique_ptr<HomeBackend>& home) {
    const Vouch vouch = [&home](const std::string& identity) {
        return home ? home->Sign(identity) : "";
    };
    const auto die = [] { std::_Exit(0); };
    if (progress == Progress::ENDS) {
        auto phone = std::make_shared<SilentPhone>();
        phone->facts->language = language;
        phone->http = MakeCurlHttp();
        phone->store = MakeLocalStore(*phone, vouch, die);
        return phone;
    }
    auto phone = MakeLocalPhone(window);
    phone->store = MakeLocalStore(*phone, vouch, die);
    phone->social = MakeLocalSocialNetwork(*phone, vouch);
    phone->appleSignIn = MakeLocalAppleSignIn(vouch);
    return phone;
}

static App::Options MakeOptions(Window* window, Progress progress, const std::string& language,
                                const std::unique_ptr<HomeBackend>& home) {
    App::Options options;
    if (window) {
        options.pictureSize = window->PictureSize();
        options.painter = window->Painter();
    }
    options.phone = MakePhone(window, progress, language, home);
    options.seed = progress == Progress::ENDS ? 1 : 0;
    return options;
}

HomeGame::HomeGame(Window* window, Progress progress, const std::string& language)
    : app(MakeOptions(window, progress, language, home)), scope(app.OwnRun()) {
    *OrbituneSDK::FindBackend = [this, progress] {
        return FindBackend(home,
                           progress == Progress::LASTS ? HomeBackend::DatabaseOfPlayer() : "");
    };
    Controller::Instance();
    app.Runner().object->Add<LongSleep>();
}

HomeGame::~HomeGame() = default;

bool HomeGame::BeginsAnew() const {
    return *beginsAnew;
}

} // namespace Kwy

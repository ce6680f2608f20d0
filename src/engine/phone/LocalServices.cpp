#include "engine/phone/LocalServices.h"

#include "base/Clock.h"
#include "base/Numbers.h"
#include "engine/App.h"
#include "engine/phone/PhoneSheet.h"

#include <algorithm>
#include <map>

namespace Kwy {

namespace {

constexpr double VIDEO_READY_AFTER = 1, VIDEO_SECONDS = 5;
// A video takes only a tap here. The player has to wait for the next one, so that he does not earn
// more than on a phone.
constexpr double SECONDS_BETWEEN_VIDEOS = 2 * 3600;
constexpr const char* NEXT_VIDEO = "NEXT_LOCAL_VIDEO";

class LocalAds : public Ads, public Tracked {
public:
    void Start(const std::string&) override {
        readyAt = App::Current().RealTime() + VIDEO_READY_AFTER;
    }
    void ShowBanner(bool) override {} // there is nobody to advertise for
    bool IsVideoReady() override {
        const double left = NextVideo() - DeviceClock::UtcNow().UnixSeconds();
        return readyAt >= 0 && App::Current().RealTime() >= readyAt &&
               (left <= 0 || left > SECONDS_BETWEEN_VIDEOS); // or the clock was set back
    }
    void ShowVideo(const std::string&) override {
        if (!IsVideoReady()) {
            showFailed.Raise("there is no video yet");
            return;
        }
        readyAt = App::Current().RealTime() + VIDEO_SECONDS + VIDEO_READY_AFTER;
        opened.Raise();
        PhoneSheet::Ask("ID_PHONE_VIDEO_TITLE", "ID_PHONE_VIDEO_TEXT",
                        {"ID_PHONE_VIDEO_WATCH", "ID_PHONE_VIDEO_STOP", "ID_PHONE_VIDEO_FAILS"},
                        Bind([this](int choice) { End(choice); }));
    }
    void SetPaused(bool) override {}
    void SetConsent(bool) override {}
    void SetDoNotSell(bool) override {}

private:
    void End(int choice) {
        if (choice == 2)
            showFailed.Raise("the video does not play");
        closed.Raise();
        if (choice != 0)
            return;
        Phone::Current().preferences->SetText(
            NEXT_VIDEO, NumberText(DeviceClock::UtcNow().UnixSeconds() + SECONDS_BETWEEN_VIDEOS));
        rewarded.Raise();
    }
    static double NextVideo() {
        return TryParseDouble(Phone::Current().preferences->Text(NEXT_VIDEO)).value_or(0);
    }
    double readyAt = -1;
};

class LocalGameServices : public GameServices, public Tracked {
public:
    void LogIn(Callback<void(bool)> answer) override {
        PhoneSheet::Ask("ID_PHONE_GAMES_TITLE", "ID_PHONE_GAMES_TEXT",
                        {"ID_PHONE_LOGIN", "ID_PHONE_NOT_NOW"},
                        answer.Then([this](int choice) { return loggedIn = choice == 0; }));
    }
    bool IsLoggedIn() override { return loggedIn; }
    std::string UserId() override { return loggedIn ? "local-player" : ""; }
    std::string UserName() override { return loggedIn ? "Local Player" : ""; }
    void ShowLeaderboards() override { Show("ID_PHONE_BOARDS"); }
    void ShowAchievements() override { Show("ID_PHONE_ACHIEVEMENTS"); }
    void ReportScore(const std::string& board, std::int64_t score,
                     Callback<void(bool)> answer) override {
        auto& best = scores.emplace(board, score).first->second;
        best = std::max(best, score);
        Phone::Current().Later([answer, reported = loggedIn] { answer(reported); });
    }

private:
    void Show(const std::string& title) {
        std::string text = scores.empty() ? "ID_PHONE_NOTHING_YET" : "";
        for (const auto& [board, score] : scores)
            text += board + ": " + std::to_string(score) + "\n";
        PhoneSheet::Ask(title, text, {"ID_CLOSE"}, nullptr);
    }
    std::map<std::string, std::int64_t> scores;
    bool loggedIn = false;
};

// Kept, but never shown: they are meant for the time when the game is closed.
class LocalReminders : public Reminders {
public:
    void Send(const Reminder& reminder) override { waiting[reminder.id] = reminder; }
    void Cancel(int id) override { waiting.erase(id); }
    void ClearShown() override {}

private:
    std::map<int, Reminder> waiting;
};

} // namespace

void AddLocalServices(Phone& phone) {
    phone.ads = std::make_shared<LocalAds>();
    phone.gameServices = std::make_shared<LocalGameServices>();
    phone.reminders = std::make_shared<LocalReminders>();
    phone.analytics = MakeRecordingAnalytics(std::make_shared<std::vector<std::string>>());
}

} // namespace Kwy

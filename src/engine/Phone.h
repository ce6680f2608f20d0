#pragma once

#include "base/Value.h"
#include "engine/Geometry.h"
#include "engine/Http.h"
#include "engine/Ref.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The services of a phone. Each has a version for this machine and a silent one (see SilentPhone);
// the game never asks whether a service is there. Answers come on the main thread, in a later frame
// than the call.
namespace Kwy {

// Facts about the device, and what only the system can do.
class Device {
public:
    virtual ~Device() = default;
    virtual float DotsPerInch() = 0; // 0: unknown
    virtual int MemoryMegabytes() = 0;
    virtual std::string Language() = 0;                  // by its English name: "German"
    virtual std::string Region() = 0;                    // "DE", or ""
    virtual std::optional<std::int64_t> FreeBytes() = 0; // where the cache is; none: unknown
    virtual void SetFrameRate(int framesPerSecond) = 0;
    virtual void SetRunInBackground(bool on) = 0;
    virtual void SetNeverSleep(bool on) = 0;
    virtual void OpenAddress(const std::string& address) = 0; // http and https only
    virtual void WriteMail(const std::string& to, const std::string& subject,
                           const std::string& text) = 0;
    virtual void OpenStorePage(const std::string& appId) = 0; // letters, digits, "." and "_"
    virtual void AskForTracking(Callback<void(bool)> answer) = 0;
    static constexpr const char* PLATFORM = "Android"; // for names, bundles and version keys
};

// Small settings by key.
class Preferences {
public:
    virtual ~Preferences() = default;
    virtual std::string Text(std::string_view key, std::string_view fallback = "") = 0;
    virtual int Number(std::string_view key, int fallback = 0) = 0;
    virtual void SetText(std::string_view key, std::string_view value) = 0;
    virtual void SetNumber(std::string_view key, int value) = 0;
    virtual bool Has(std::string_view key) = 0;
    virtual void Delete(std::string_view key) = 0;
    virtual void DeleteAll() = 0;
    virtual void Save() = 0;
    virtual void RunFrame() {} // saves by itself what the last frame has changed
};

// Named texts that only the player's own user may read. They appear in no log.
class Credentials {
public:
    virtual ~Credentials() = default;
    virtual std::optional<std::string> Read(std::string_view name) = 0;
    // Both tell whether it lasts: on a full disk it holds only for this run.
    virtual bool Write(std::string_view name, std::string_view secret) = 0;
    virtual bool Remove(std::string_view name) = 0;
};

// Saved records under any key. All changes of one frame reach the disk together, a moment later;
// reads see them at once. If the disk refuses them, they stay in memory and are written with the
// next ones.
class SaveStore {
public:
    virtual ~SaveStore() = default;
    virtual std::optional<std::string> Read(std::string_view key) = 0;
    virtual void Write(std::string_view key, std::string_view text) = 0;
    virtual bool Has(std::string_view key) = 0;
    virtual void Remove(std::string_view key) = 0;
    virtual std::vector<std::string> Keys(std::string_view prefix) = 0; // sorted

    // To know whether writes are safely on the disk, remember Frame() and ask for its fate later.
    enum class Fate { WAITS, KEPT, REFUSED };
    virtual std::uint64_t Frame() = 0;
    virtual Fate FateOf(std::uint64_t frame) = 0;
    virtual void RunFrame() = 0; // hands the frame's changes to the disk
    virtual void Finish() = 0;   // before a pause and at the end: waits for the disk
};

// Downloaded files, which the system may delete at any time. Names are one plain component; others
// are refused with a log line: nothing is read, written or deleted.
class CacheFiles {
public:
    virtual ~CacheFiles() = default;
    virtual bool Has(std::string_view name) = 0;
    virtual std::optional<std::string> Read(std::string_view name) = 0;
    virtual bool Write(std::string_view name, std::string_view bytes) = 0; // whole or not at all
    virtual void Delete(std::string_view name) = 0;
    virtual std::int64_t Size(std::string_view name) = 0; // 0 when absent
    virtual std::vector<std::string> Names() = 0;

protected:
    static bool IsAllowed(std::string_view name); // logs a refusal
};

// A clip. It is read while the game goes on; played before that, it is heard as soon as it is
// there.
class Sound {
public:
    virtual ~Sound() = default;
    // By its name in the game's content or an open bundle; none, with one logged error, if unknown.
    static std::shared_ptr<const Sound> Named(std::string_view name);
};
using SoundPtr = std::shared_ptr<const Sound>;

// Plays one clip at a time. Its fields may change while it plays; a new clip waits for Play.
class SoundPlayer {
public:
    virtual ~SoundPlayer() = default;
    SoundPtr clip;
    bool loops = false;
    float pitch = 1, volume = 1;
    virtual void Play() = 0; // from the start
    virtual void Stop() = 0;
    virtual bool IsPlaying() const = 0;
};

class SoundOutput {
public:
    virtual ~SoundOutput() = default;
    // `read` gives a WAV or OGG file, on any thread; anything else is logged and stays silent.
    virtual SoundPtr Load(const std::string& name, std::function<std::string()> read) = 0;
    virtual std::shared_ptr<SoundPlayer> MakePlayer() = 0;
    virtual void RunFrame() {} // applies what players were told since the last frame
};

struct Reminder {
    int id = 0;
    double delaySeconds = 0;
    std::string title, message;
    Color color;
    bool sound = true, vibrates = true, lights = true;
    std::string icon, soundName, channel;
    std::vector<std::string> actions;
};

class Reminders {
public:
    virtual ~Reminders() = default;
    virtual void Send(const Reminder& reminder) = 0; // one with the same id is replaced
    virtual void Cancel(int id) = 0;
    virtual void ClearShown() = 0;
};

// The platform's store. At each start it reports paid purchases that are not confirmed yet.
struct StoreProduct {
    std::string id;
    bool consumable = true;
    std::string priceText, title, description, currency;
    std::string price;                  // as a decimal text, "19.99"
    std::string transactionId, receipt; // of a purchase that waits to be confirmed
    bool available = false, hasReceipt = false;
};

class StoreListener : public Tracked {
public:
    virtual ~StoreListener() = default;
    virtual void OnStoreStarted() = 0;
    virtual void OnStoreFailed(const std::string& reason) = 0;
    // Whether the purchase is settled; otherwise the store waits for Confirm.
    virtual bool OnBought(const StoreProduct& product) = 0;
    virtual void OnPurchaseFailed(const std::string& productId, const std::string& reason) = 0;
};

class Store {
public:
    virtual ~Store() = default;
    virtual void Start(std::vector<StoreProduct> products, Ref<StoreListener> listener) = 0;
    virtual const std::vector<StoreProduct>& Products() = 0; // in the order given
    virtual void Buy(const std::string& productId) = 0;
    virtual void Confirm(const std::string& productId) = 0;
    virtual void Restore(Callback<void(bool)> done) = 0;
};

class Ads {
public:
    virtual ~Ads() = default;
    virtual void Start(const std::string& key) = 0;
    virtual void ShowBanner(bool on) = 0;
    virtual bool IsVideoReady() = 0;
    virtual void ShowVideo(const std::string& placement) = 0;
    virtual void SetPaused(bool paused) = 0;
    virtual void SetConsent(bool given) = 0;
    virtual void SetDoNotSell(bool on) = 0;
    Event<> opened, closed, rewarded; // the reward may come after the closing
    Event<std::string> showFailed;
};

// Events are held back until the service is started, then sent in order, or dropped when submission
// is off: no player is measured before he has agreed.
class Analytics {
public:
    virtual ~Analytics() = default;
    virtual void Start() = 0;
    virtual void SetSubmission(bool on) = 0;
    virtual void SetEngineAnalytics(bool on) = 0;
    virtual void Design(const std::string& name, std::optional<double> value = {}) = 0;
    enum class Flow { SOURCE, SINK }; // of a currency, told without its underscores
    virtual void Resource(Flow flow, const std::string& currency, double amount,
                          const std::string& type, const std::string& id) = 0;
    enum class Step { START, COMPLETE, FAIL };
    virtual void Progression(Step step, const std::string& first, const std::string& second = "",
                             const std::string& third = "", std::optional<int> score = {}) = 0;
    virtual void Business(const std::string& currency, int cents, const std::string& type,
                          const std::string& id, const std::string& cart,
                          const std::string& receipt) = 0;
    enum class Severity { DEBUG, INFO, WARNING, ERROR, CRITICAL };
    virtual void Error(Severity severity, const std::string& text) = 0;
    virtual void SetDimension(const std::string& value) = 0;
};

// Writes events as lines into a record, once it is started.
std::shared_ptr<Analytics> MakeRecordingAnalytics(std::shared_ptr<std::vector<std::string>> record);

class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    virtual void Start(Callback<> started) = 0;
    virtual void Activate() = 0;
    virtual void SetAutomaticEvents(bool on) = 0;
    virtual void SetAdvertiserId(bool on) = 0;
    virtual void LogEvent(const std::string& name, std::optional<double> value,
                          const Value& parameters) = 0;
    virtual void LogPurchase(double price, const std::string& currency,
                             const Value& parameters) = 0;
    struct LoginAnswer {
        bool cancelled = false;
        std::string error, token; // one of them when not cancelled
    };
    virtual void LogIn(const std::vector<std::string>& permissions,
                       Callback<void(LoginAnswer)> answer) = 0;
    virtual void LogOut() = 0;
    virtual std::string Token() = 0;  // "" when not logged in
    virtual std::string UserId() = 0; // the same
    virtual std::string AppId() = 0;
    struct TextAnswer {
        std::string error, text;
    };
    virtual void Query(const std::string& method, const std::string& path,
                       Callback<void(TextAnswer)> answer) = 0;
    virtual void Invite(const std::string& message, Callback<void(TextAnswer)> answer) = 0;
};

class GameServices {
public:
    virtual ~GameServices() = default;
    virtual void LogIn(Callback<void(bool)> answer) = 0;
    virtual bool IsLoggedIn() = 0;
    virtual std::string UserId() = 0;
    virtual std::string UserName() = 0;
    virtual void ShowLeaderboards() = 0;
    virtual void ShowAchievements() = 0;
    virtual void ReportScore(const std::string& board, std::int64_t score,
                             Callback<void(bool)> answer) = 0;
};

class AppleSignIn {
public:
    virtual ~AppleSignIn() = default;
    virtual bool IsSupported() = 0;
    struct Credential {
        bool cancelled = false;
        std::string error, userId, identityToken; // the last two when neither went wrong
    };
    // A quick one is for a player who has signed in before, and asks him nothing.
    virtual void SignIn(bool quick, Callback<void(Credential)> answer) = 0;
    enum class UserState { AUTHORISED, REVOKED, NOT_FOUND };
    virtual void StateOf(const std::string& userId, Callback<void(UserState)> answer) = 0;
};

// All services of one run.
struct Phone {
    std::shared_ptr<Kwy::Device> device;
    std::shared_ptr<Kwy::Preferences> preferences;
    std::shared_ptr<Kwy::Credentials> credentials;
    std::shared_ptr<Kwy::SaveStore> saves;
    std::shared_ptr<Kwy::CacheFiles> cache;
    std::shared_ptr<Kwy::Http> http;
    std::shared_ptr<Kwy::SoundOutput> sound;
    std::shared_ptr<Kwy::Reminders> reminders;
    std::shared_ptr<Kwy::Store> store;
    std::shared_ptr<Kwy::Ads> ads;
    std::shared_ptr<Kwy::Analytics> analytics;
    std::shared_ptr<Kwy::SocialNetwork> social;
    std::shared_ptr<Kwy::GameServices> gameServices;
    std::shared_ptr<Kwy::AppleSignIn> appleSignIn;

    // For answers of services: the call runs at the start of the next frame.
    void Later(std::function<void()> answer) { answers.push_back(std::move(answer)); }
    // Once a frame, before anything of the game runs.
    void RunFrame();

    static Phone& Current(); // that of the current run

private:
    std::vector<std::function<void()>> answers;
};

// Everything silent: stores in memory, no sound, no network. Most calls that would leave the game
// go into one record, in order: "Analytics.Design Kwy:GameLaunched". HTTP requests do not.
struct SilentPhone : Phone {
    SilentPhone();
    void Note(const std::string& call) { record->push_back(call); }
    std::shared_ptr<std::vector<std::string>> record;

    // What this phone pretends to be.
    struct Facts {
        float dotsPerInch = 0;
        int memoryMegabytes = 4096;
        std::string language = "English", region;
        std::optional<std::int64_t> freeBytes = std::int64_t(10) << 30;
        bool diskIsFull = false; // saves are refused
        // The player's account in the social network. If there is none, each login is cancelled.
        std::string networkUser, networkToken;
        bool isInNetwork = false;
        // The same for Sign in with Apple, which a phone without a user does not know.
        std::string appleUser, appleToken;
    };
    std::shared_ptr<Facts> facts;

    // A phone that dies loses the saves that were still on their way to the disk, and keeps nothing
    // more until it is switched on for the next run.
    void Die();
    void SwitchOn();
};

// The services of this machine, with everything that is kept in the folders that the XDG variables
// name. The store, the social network and Sign in with Apple are missing: app/startup adds them,
// since the game's own backend has to sign their receipts and logins. The window, if there is one,
// must outlive it.
class Window;
std::shared_ptr<Phone> MakeLocalPhone(Window* window = nullptr);

// Addresses, keys and patterns from the settings file that the game is shipped with. An absent key
// reads as empty and is logged once.
std::string Setting(std::string_view key);

} // namespace Kwy

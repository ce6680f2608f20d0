#include "base/Numbers.h"
#include "engine/App.h"
#include "engine/Phone.h"

#include <map>

namespace Kwy {

namespace {

// The services share the phone's record; they are owned by it and so never outlive it.
struct SilentDevice : Device {
    explicit SilentDevice(SilentPhone& phone) : phone(phone) {}
    float DotsPerInch() override { return phone.facts->dotsPerInch; }
    int MemoryMegabytes() override { return phone.facts->memoryMegabytes; }
    std::string Language() override { return phone.facts->language; }
    std::string Region() override { return phone.facts->region; }
    std::optional<std::int64_t> FreeBytes() override { return phone.facts->freeBytes; }
    void SetFrameRate(int rate) override {
        phone.Note("Device.SetFrameRate " + std::to_string(rate));
    }
    void SetRunInBackground(bool on) override {
        phone.Note(on ? "Device.SetRunInBackground on" : "Device.SetRunInBackground off");
    }
    void SetNeverSleep(bool on) override {
        phone.Note(on ? "Device.SetNeverSleep on" : "Device.SetNeverSleep off");
    }
    void OpenAddress(const std::string& address) override {
        phone.Note("Device.OpenAddress " + address);
    }
    void WriteMail(const std::string& to, const std::string& subject, const std::string&) override {
        phone.Note("Device.WriteMail " + to + " " + subject);
    }
    void OpenStorePage(const std::string& appId) override {
        phone.Note("Device.OpenStorePage " + appId);
    }
    void AskForTracking(Callback<void(bool)> answer) override {
        phone.Note("Device.AskForTracking");
        phone.Later([answer] { answer(true); });
    }
    SilentPhone& phone;
};

using Texts = std::map<std::string, std::string, std::less<>>;

std::optional<std::string> Find(const Texts& texts, std::string_view key) {
    const auto found = texts.find(key);
    return found == texts.end() ? std::nullopt : std::optional(found->second);
}

struct MemoryPreferences : Preferences {
    std::string Text(std::string_view key, std::string_view fallback) override {
        return Find(texts, key).value_or(std::string(fallback));
    }
    int Number(std::string_view key, int fallback) override {
        return TryParseInt(Find(texts, key).value_or("")).value_or(fallback);
    }
    void SetText(std::string_view key, std::string_view value) override {
        texts.insert_or_assign(std::string(key), std::string(value));
    }
    void SetNumber(std::string_view key, int value) override {
        SetText(key, std::to_string(value));
    }
    bool Has(std::string_view key) override { return texts.contains(key); }
    void Delete(std::string_view key) override { texts.erase(std::string(key)); }
    void DeleteAll() override { texts.clear(); }
    void Save() override {}
    Texts texts;
};

struct MemoryCredentials : Credentials {
    std::optional<std::string> Read(std::string_view name) override { return Find(texts, name); }
    bool Write(std::string_view name, std::string_view secret) override {
        texts.insert_or_assign(std::string(name), std::string(secret));
        return true;
    }
    bool Remove(std::string_view name) override {
        texts.erase(std::string(name));
        return true;
    }
    Texts texts;
};

struct MemorySaves : SaveStore {
    explicit MemorySaves(std::shared_ptr<SilentPhone::Facts> facts) : facts(std::move(facts)) {}

    std::optional<std::string> Read(std::string_view key) override { return Find(texts, key); }
    void Write(std::string_view key, std::string_view text) override {
        if (!isDead)
            texts.insert_or_assign(std::string(key), std::string(text));
    }
    bool Has(std::string_view key) override { return texts.contains(key); }
    void Remove(std::string_view key) override {
        if (!isDead)
            texts.erase(std::string(key));
    }
    std::vector<std::string> Keys(std::string_view prefix) override {
        std::vector<std::string> keys;
        for (auto text = texts.lower_bound(prefix);
             text != texts.end() && text->first.starts_with(prefix); ++text)
            keys.push_back(text->first);
        return keys;
    }

    std::uint64_t Frame() override { return frame; }
    Fate FateOf(std::uint64_t asked) override {
        if (asked <= keptFrame)
            return Fate::KEPT;
        return facts->diskIsFull ? Fate::REFUSED : Fate::WAITS;
    }
    void RunFrame() override { // the disk is one frame behind
        if (!facts->diskIsFull && !isDead) {
            onDisk = std::exchange(onTheWay, texts);
            keptFrame = std::exchange(lastOnTheWay, frame);
        }
        ++frame;
    }
    void Finish() override {
        if (facts->diskIsFull || isDead)
            return;
        onDisk = onTheWay = texts;
        keptFrame = lastOnTheWay = frame;
    }

    std::shared_ptr<SilentPhone::Facts> facts;
    Texts texts, onTheWay, onDisk; // as the game sees them, a frame ago, and what survives
    std::uint64_t frame = 1, lastOnTheWay = 0, keptFrame = 0;
    bool isDead = false;
};

struct MemoryCache : CacheFiles {
    bool Has(std::string_view name) override { return files.contains(name); }
    std::optional<std::string> Read(std::string_view name) override { return Find(files, name); }
    bool Write(std::string_view name, std::string_view bytes) override {
        if (!IsAllowed(name))
            return false;
        files.insert_or_assign(std::string(name), std::string(bytes));
        return true;
    }
    void Delete(std::string_view name) override { files.erase(std::string(name)); }
    std::int64_t Size(std::string_view name) override {
        return std::int64_t(Find(files, name).value_or("").size());
    }
    std::vector<std::string> Names() override {
        std::vector<std::string> names;
        for (const auto& [name, bytes] : files)
            names.push_back(name);
        return names;
    }
    Texts files;
};

struct NoHttp : Http {
    struct NoAnswer : HttpExchange {
        bool IsFinished() const override { return App::Current().FrameNumber() > sentIn; }
        void Abort() override {}
        float Progress() const override { return 0; }
        std::int64_t sentIn = App::Current().FrameNumber();
    };
    std::shared_ptr<HttpExchange> Send(HttpRequest) override {
        auto exchange = std::make_shared<NoAnswer>();
        exchange->errorText = "there is no network";
        return exchange;
    }
};

// Clips come to their end like loud ones, but by the game's clock.
struct SilentSound : SoundOutput {
    static constexpr double SECONDS = 1; // of every clip
    struct Player : SoundPlayer {
        void Play() override { endsAt = App::Current().RealTime() + (clip ? SECONDS / pitch : 0); }
        void Stop() override { endsAt = 0; }
        bool IsPlaying() const override {
            return endsAt > 0 && (loops || App::Current().RealTime() < endsAt);
        }
        double endsAt = 0;
    };
    SoundPtr Load(const std::string&, std::function<std::string()>) override {
        return std::make_shared<Sound>();
    }
    std::shared_ptr<SoundPlayer> MakePlayer() override { return std::make_shared<Player>(); }
};

struct SilentReminders : Reminders {
    explicit SilentReminders(SilentPhone& phone) : phone(phone) {}
    void Send(const Reminder& reminder) override {
        phone.Note("Reminders.Send " + std::to_string(reminder.id) + " in " +
                   NumberText(reminder.delaySeconds) + " " + reminder.title);
    }
    void Cancel(int id) override { phone.Note("Reminders.Cancel " + std::to_string(id)); }
    void ClearShown() override { phone.Note("Reminders.ClearShown"); }
    SilentPhone& phone;
};

// Sells nothing: every purchase fails, as without a connection.
struct SilentStore : Store {
    explicit SilentStore(SilentPhone& phone) : phone(phone) {}
    void Start(std::vector<StoreProduct> all, Ref<StoreListener> to) override {
        phone.Note("Store.Start");
        products = std::move(all);
        listener = std::move(to);
        phone.Later([listener = listener] {
            if (listener)
                listener->OnStoreStarted();
        });
    }
    const std::vector<StoreProduct>& Products() override { return products; }
    void Buy(const std::string& productId) override {
        phone.Note("Store.Buy " + productId);
        phone.Later([listener = listener, productId] {
            if (listener)
                listener->OnPurchaseFailed(productId, "there is no network");
        });
    }
    void Confirm(const std::string& productId) override {
        phone.Note("Store.Confirm " + productId);
    }
    void Restore(Callback<void(bool)> done) override {
        phone.Note("Store.Restore");
        phone.Later([done] { done(true); });
    }
    SilentPhone& phone;
    std::vector<StoreProduct> products;
    Ref<StoreListener> listener;
};

struct SilentAds : Ads {
    explicit SilentAds(SilentPhone& phone) : phone(phone) {}
    void Start(const std::string&) override { phone.Note("Ads.Start"); }
    void ShowBanner(bool on) override {
        phone.Note(on ? "Ads.ShowBanner on" : "Ads.ShowBanner off");
    }
    bool IsVideoReady() override { return false; }
    void ShowVideo(const std::string& placement) override {
        phone.Note("Ads.ShowVideo " + placement);
    }
    void SetPaused(bool) override {}
    void SetConsent(bool given) override {
        phone.Note(given ? "Ads.SetConsent yes" : "Ads.SetConsent no");
    }
    void SetDoNotSell(bool on) override {
        phone.Note(on ? "Ads.SetDoNotSell on" : "Ads.SetDoNotSell off");
    }
    SilentPhone& phone;
};

struct SilentSocialNetwork : SocialNetwork {
    explicit SilentSocialNetwork(SilentPhone& phone) : phone(phone) {}
    void Start(Callback<> started) override {
        phone.Note("SocialNetwork.Start");
        phone.Later([started] { started(); });
    }
    void Activate() override { phone.Note("SocialNetwork.Activate"); }
    void SetAutomaticEvents(bool on) override {
        phone.Note(on ? "SocialNetwork.SetAutomaticEvents on"
                      : "SocialNetwork.SetAutomaticEvents off");
    }
    void SetAdvertiserId(bool on) override {
        phone.Note(on ? "SocialNetwork.SetAdvertiserId on" : "SocialNetwork.SetAdvertiserId off");
    }
    void LogEvent(const std::string& name, std::optional<double>, const Value&) override {
        phone.Note("SocialNetwork.LogEvent " + name);
    }
    void LogPurchase(double price, const std::string& currency, const Value&) override {
        phone.Note("SocialNetwork.LogPurchase " + NumberText(price) + " " + currency);
    }
    void LogIn(const std::vector<std::string>&, Callback<void(LoginAnswer)> answer) override {
        phone.Note("SocialNetwork.LogIn");
        phone.facts->isInNetwork = !phone.facts->networkUser.empty();
        phone.Later([this, answer] { answer({Token().empty(), "", Token()}); });
    }
    void LogOut() override {
        phone.Note("SocialNetwork.LogOut");
        phone.facts->isInNetwork = false;
    }
    std::string Token() override {
        return phone.facts->isInNetwork ? phone.facts->networkToken : "";
    }
    std::string UserId() override {
        return phone.facts->isInNetwork ? phone.facts->networkUser : "";
    }
    std::string AppId() override { return ""; }
    void Query(const std::string& method, const std::string& path,
               Callback<void(TextAnswer)> answer) override {
        phone.Note("SocialNetwork.Query " + method + " " + path);
        phone.Later([answer] { answer({"there is no network", ""}); });
    }
    void Invite(const std::string&, Callback<void(TextAnswer)> answer) override {
        phone.Note("SocialNetwork.Invite");
        phone.Later([answer] { answer({"there is no network", ""}); });
    }
    SilentPhone& phone;
};

struct SilentGameServices : GameServices {
    explicit SilentGameServices(SilentPhone& phone) : phone(phone) {}
    void LogIn(Callback<void(bool)> answer) override {
        phone.Note("GameServices.LogIn");
        phone.Later([answer] { answer(false); });
    }
    bool IsLoggedIn() override { return false; }
    std::string UserId() override { return ""; }
    std::string UserName() override { return ""; }
    void ShowLeaderboards() override { phone.Note("GameServices.ShowLeaderboards"); }
    void ShowAchievements() override { phone.Note("GameServices.ShowAchievements"); }
    void ReportScore(const std::string& board, std::int64_t score,
                     Callback<void(bool)> answer) override {
        phone.Note("GameServices.ReportScore " + board + " " + std::to_string(score));
        phone.Later([answer] { answer(false); });
    }
    SilentPhone& phone;
};

struct SilentAppleSignIn : AppleSignIn {
    explicit SilentAppleSignIn(SilentPhone& phone) : phone(phone) {}
    bool IsSupported() override { return !phone.facts->appleUser.empty(); }
    void SignIn(bool quick, Callback<void(Credential)> answer) override {
        phone.Note(quick ? "AppleSignIn.Quick" : "AppleSignIn.SignIn");
        const SilentPhone::Facts& facts = *phone.facts;
        phone.Later([answer, given = Credential{facts.appleToken.empty(), "", facts.appleUser,
                                                facts.appleToken}] { answer(given); });
    }
    void StateOf(const std::string& userId, Callback<void(UserState)> answer) override {
        const UserState state =
            userId == phone.facts->appleUser ? UserState::AUTHORISED : UserState::NOT_FOUND;
        phone.Later([answer, state] { answer(state); });
    }
    SilentPhone& phone;
};

} // namespace

SilentPhone::SilentPhone()
    : record(std::make_shared<std::vector<std::string>>()), facts(std::make_shared<Facts>()) {
    device = std::make_shared<SilentDevice>(*this);
    preferences = std::make_shared<MemoryPreferences>();
    credentials = std::make_shared<MemoryCredentials>();
    saves = std::make_shared<MemorySaves>(facts);
    cache = std::make_shared<MemoryCache>();
    http = std::make_shared<NoHttp>();
    sound = std::make_shared<SilentSound>();
    reminders = std::make_shared<SilentReminders>(*this);
    store = std::make_shared<SilentStore>(*this);
    ads = std::make_shared<SilentAds>(*this);
    analytics = MakeRecordingAnalytics(record);
    social = std::make_shared<SilentSocialNetwork>(*this);
    gameServices = std::make_shared<SilentGameServices>(*this);
    appleSignIn = std::make_shared<SilentAppleSignIn>(*this);
}

void SilentPhone::Die() {
    auto& own = static_cast<MemorySaves&>(*saves);
    own.texts = own.onTheWay = own.onDisk;
    own.isDead = true;
}

void SilentPhone::SwitchOn() {
    static_cast<MemorySaves&>(*saves).isDead = false;
}

} // namespace Kwy

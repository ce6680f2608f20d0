#include "engine/phone/LocalServices.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/phone/LocalFolders.h"
#include "engine/phone/PhoneSheet.h"

#include <algorithm>
#include <cstdlib>
#include <map>

namespace Kwy {

namespace {

constexpr double VIDEO_READY_AFTER = 1, VIDEO_SECONDS = 5;
constexpr const char* PRICE_WITHOUT_LIST = "1.99";

Value ReadOr(const std::string& path, Value fallback) {
    try {
        return ParseJson(ReadFile(path));
    } catch (const Error&) {
        return fallback; // none yet
    }
}

std::string Filled(const char* textId, const std::string& value) {
    return ReplaceAll(App::Current().TextOf(textId), "{1}", value);
}

// Purchases that were paid for lie in a file until the game has confirmed them, so that they are
// reported again after anything that may happen in between.
class LocalStore : public Store, public Tracked {
public:
    explicit LocalStore(Phone& phone)
        : phone(phone), path(DataFolder() + "/purchases.json"),
          waiting(ReadOr(path, Value::Object())) {}

    void Start(std::vector<StoreProduct> all, Ref<StoreListener> to) override {
        products = std::move(all);
        listener = std::move(to);
        const Value prices =
            BuiltIn::Has("store.json") ? ParseJson(BuiltIn::Read("store.json")) : Value();
        for (StoreProduct& product : products) {
            product.price = prices[product.id].TextOr(PRICE_WITHOUT_LIST);
            product.currency = "EUR";
            product.priceText = product.price + " €";
            product.title = product.id;
            product.available = true;
            Recall(product);
        }
        phone.Later([this] {
            if (listener)
                listener->OnStoreStarted();
            for (const StoreProduct& product : products)
                if (product.hasReceipt)
                    Report(product.id);
        });
    }
    const std::vector<StoreProduct>& Products() override { return products; }

    void Buy(const std::string& productId) override {
        const StoreProduct* product = Find(productId);
        if (!product || !product->available) {
            phone.Later([this, productId] { Fail(productId, "there is no such product"); });
            return;
        }
        PhoneSheet::Ask(
            Filled("ID_PHONE_BUY_TITLE", product->title),
            Filled("ID_PHONE_BUY_TEXT", product->priceText),
            {"ID_PHONE_BUY", "ID_PHONE_BUY_REFUSED", "ID_CANCEL_BTN", "ID_PHONE_BUY_AND_DIE"},
            Bind([this, productId](int choice) { Decide(productId, choice); }));
    }

    void Confirm(const std::string& productId) override {
        if (!waiting.Remove(productId))
            return;
        Save();
        if (StoreProduct* product = Find(productId))
            product->hasReceipt = !product->consumable && product->hasReceipt;
    }

    void Restore(Callback<void(bool)> done) override {
        phone.Later([this, done] {
            for (const StoreProduct& product : products)
                if (product.hasReceipt)
                    Report(product.id);
            done(true);
        });
    }

private:
    StoreProduct* Find(const std::string& id) {
        const auto found = std::find_if(products.begin(), products.end(),
                                        [&id](const StoreProduct& one) { return one.id == id; });
        return found == products.end() ? nullptr : &*found;
    }
    void Recall(StoreProduct& product) const {
        const Value* paid = waiting.Find(product.id);
        product.hasReceipt = paid != nullptr;
        product.transactionId = paid ? (*paid)["transaction"].TextOr("") : "";
        product.receipt = paid ? (*paid)["receipt"].TextOr("") : "";
    }
    void Save() {
        try {
            WriteFile(path, WriteJson(waiting));
        } catch (const Error& error) {
            Log::Error("Store - a purchase may be lost: " + error.FullText());
        }
    }
    void Decide(const std::string& productId, int choice) {
        if (choice == 1 || choice == 2) {
            Fail(productId, choice == 1 ? "the payment was refused" : "cancelled");
            return;
        }
        const std::string transaction = NewId();
        Value receipt = Value::Object({{"product", productId}, {"transaction", transaction}});
        waiting.Set(productId,
                    Value::Object({{"transaction", transaction}, {"receipt", WriteJson(receipt)}}));
        Save();
        if (choice == 3)
            std::_Exit(0);
        if (StoreProduct* product = Find(productId))
            Recall(*product);
        Report(productId);
    }
    void Report(const std::string& productId) {
        const StoreProduct* product = Find(productId);
        if (product && listener && listener->OnBought(*product))
            Confirm(productId);
    }
    void Fail(const std::string& productId, const std::string& reason) {
        if (listener)
            listener->OnPurchaseFailed(productId, reason);
    }

    Phone& phone; // which owns this
    std::string path;
    Value waiting; // by product: transaction and receipt
    std::vector<StoreProduct> products;
    Ref<StoreListener> listener;
};

class LocalAds : public Ads, public Tracked {
public:
    void Start(const std::string&) override {
        readyAt = App::Current().RealTime() + VIDEO_READY_AFTER;
    }
    void ShowBanner(bool) override {} // there is nobody to advertise for
    bool IsVideoReady() override { return readyAt >= 0 && App::Current().RealTime() >= readyAt; }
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
        if (choice == 0)
            rewarded.Raise();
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

// Kept while the game runs; on a desktop none appears while it is closed.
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
    phone.store = std::make_shared<LocalStore>(phone);
    phone.ads = std::make_shared<LocalAds>();
    phone.gameServices = std::make_shared<LocalGameServices>();
    phone.reminders = std::make_shared<LocalReminders>();
    phone.analytics = MakeRecordingAnalytics(std::make_shared<std::vector<std::string>>());
}

} // namespace Kwy

#include "app/startup/LocalStore.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "base/Value.h"
#include "data/DecimalText.h"
#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/phone/PhoneSheet.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr const char* PURCHASES = "StorePurchases";
enum Choice { PAYS, IS_REFUSED, CANCELS, PAYS_AND_DIES };

// Purchases are kept until the game has confirmed them, and reported at each start. Non-consumable
// ones are kept for good.
class LocalStore : public Store, public Tracked {
public:
    LocalStore(Phone& phone, Vouch vouch, std::function<void()> die)
        : phone(phone), vouch(std::move(vouch)), die(std::move(die)) {
        try {
            purchases = ParseJson(phone.credentials->Read(PURCHASES).value_or("{}"));
        } catch (const Error& error) {
            Log::Error("Store - the purchases cannot be read: " + error.FullText());
        }
    }

    void Start(std::vector<StoreProduct> all, Ref<StoreListener> to) override {
        products = std::move(all);
        listener = std::move(to);
        shelf = ParseJson(BuiltIn::Read("store.json"));
        for (StoreProduct& product : products) {
            const Value& ware = shelf[product.id];
            product.available = ware.IsObject();
            product.price = ware["price"].TextOr("");
            product.currency = "EUR";
            Recall(product);
        }
        phone.Later([this, life = Life()] {
            if (!life.IsAlive() || !listener)
                return;
            listener->OnStoreStarted();
            ReportUnconfirmed();
        });
    }
    // The store starts before the game has loaded its texts, so titles are looked up here.
    const std::vector<StoreProduct>& Products() override {
        for (StoreProduct& product : products) {
            product.title = App::Current().TextOf(shelf[product.id]["title"].TextOr(product.id));
            product.description = App::Current().TextOf(shelf[product.id]["text"].TextOr(""));
            product.priceText = DecimalText(product.price) + " €";
        }
        return products;
    }

    void Buy(const std::string& productId) override {
        Products();
        const StoreProduct* product = Find(productId);
        if (!product || !product->available || product->hasReceipt) {
            const char* reason = product && product->hasReceipt ? "it is paid for already"
                                                                : "there is no such product";
            phone.Later(Guarded([this, productId, reason] { Fail(productId, reason); }));
        } else if (vouch("").empty()) {
            PhoneSheet::Ask(product->title, "ID_PHONE_BUY_NOT_HERE", {"ID_OK"},
                            Bind([this, productId] { Fail(productId, "nobody can pay here"); }));
        } else {
            PhoneSheet::Ask(
                Filled("ID_PHONE_BUY_TITLE", product->title),
                Filled("ID_PHONE_BUY_TEXT", product->priceText),
                {"ID_PHONE_BUY", "ID_PHONE_BUY_REFUSED", "ID_CANCEL_BTN", "ID_PHONE_BUY_AND_DIE"},
                Bind([this, productId](int choice) { Decide(productId, Choice(choice)); }));
        }
    }

    void Confirm(const std::string& productId) override {
        StoreProduct* product = Find(productId);
        if (!product || !purchases.Has(productId))
            return;
        if (product->consumable)
            purchases.Remove(productId);
        else
            purchases.Change(productId).Set("confirmed", true);
        Save();
        Recall(*product);
    }

    void Restore(Callback<void(bool)> done) override {
        phone.Later(Guarded([this, done] {
            ReportUnconfirmed();
            done(true);
        }));
    }

private:
    static std::string Filled(const char* textId, const std::string& value) {
        return ReplaceAll(App::Current().TextOf(textId), "{1}", value);
    }
    std::function<void()> Guarded(std::function<void()> answer) {
        return [life = Life(), answer] {
            if (life.IsAlive())
                answer();
        };
    }
    StoreProduct* Find(const std::string& id) { return FindBy(products, &StoreProduct::id, id); }
    void Recall(StoreProduct& product) const {
        const Value& paid = purchases[product.id];
        product.hasReceipt = paid.IsObject();
        product.transactionId = paid["transaction"].TextOr("");
        product.receipt = paid["receipt"].TextOr("");
    }
    void Save() {
        if (!phone.credentials->Write(PURCHASES, WriteJson(purchases)))
            Log::Warning("Store - a purchase may be lost: the disk is full");
    }

    void Decide(const std::string& productId, Choice choice) {
        if (choice == IS_REFUSED || choice == CANCELS) {
            Fail(productId, choice == IS_REFUSED ? "the payment was refused" : "cancelled");
            return;
        }
        const std::string transaction = NewId();
        purchases.Set(
            productId,
            Value::Object({{"transaction", transaction},
                           {"receipt", transaction + "." + vouch(productId + "/" + transaction)}}));
        Save();
        if (choice == PAYS_AND_DIES) {
            die();
            return;
        }
        StoreProduct* product = Find(productId);
        Recall(*product);
        Report(*product);
    }
    void ReportUnconfirmed() {
        const std::vector<StoreProduct> all = products;
        for (const StoreProduct& product : all)
            if (product.hasReceipt && !purchases[product.id]["confirmed"].BoolOr(false))
                Report(product);
    }
    void Report(StoreProduct product) {
        if (listener && listener->OnBought(product))
            Confirm(product.id);
    }
    void Fail(const std::string& productId, const std::string& reason) {
        if (listener)
            listener->OnPurchaseFailed(productId, reason);
    }

    Phone& phone; // it owns this object
    Vouch vouch;
    std::function<void()> die;
    Value purchases = Value::Object(); // by product: transaction, receipt, and whether confirmed
    std::vector<StoreProduct> products;
    Value shelf;
    Ref<StoreListener> listener;
};

} // namespace

std::shared_ptr<Store> MakeLocalStore(Phone& phone, Vouch vouch, std::function<void()> die) {
    return std::make_shared<LocalStore>(phone, std::move(vouch), std::move(die));
}

} // namespace Kwy

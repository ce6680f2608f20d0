#include "backend/client/EconomyRequests.h"

#include "backend/client/Criteria.h"
#include "backend/client/PlatformRequestFactory.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/model/Achievements.h"
#include "backend/model/Gacha.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/Transactions.h"

namespace Larkvane::Orbitune::Services {

using namespace Entities;
using namespace EntityFactories;
using Arg::AssertCollectionIsNotNullOrEmpty;
using Arg::AssertParameterIsNotNull;
using Arg::AssertParameterIsNotNullOrEmpty;

namespace {

class ExchangeRequestFactory : public IExchangeRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<BuyTransaction> PrepareBuyRequest(const BuyOrder& order,
                                                 const std::string& idempotencyId) override {
        AssertParameterIsNotNullOrEmpty("idempotencyId", idempotencyId);
        order.Validate();
        const auto request = PrepareCreateEntityRequest(
            UrlBuilder("/transactions").WithUrlParameters({"buy"}).BuildFullUrl(),
            order.ToDictionary(), buyTransactionFactory);
        SetIdempotencyHeader(*request->Handler(), idempotencyId);
        return request;
    }

private:
    std::shared_ptr<BuyTransactionFactory> buyTransactionFactory =
        std::make_shared<BuyTransactionFactory>();
};

class IAPRequestFactory : public IIAPRequestFactory, PlatformRequestFactory {
public:
    explicit IAPRequestFactory(const char* store) : store(store) {}

    RequestPtr<IAPTransaction> PrepareStartRequest(const std::string& profileId,
                                                   const std::string& packageId) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        AssertParameterIsNotNullOrEmpty("Package id", packageId);
        return PrepareCreateEntityRequest(Step("start"),
                                          IAPTransactionStart{profileId, packageId}.ToDictionary(),
                                          transactionFactory);
    }
    RequestPtr<IAPTransaction> PreparePurchaseRequest(const std::string& transactionId,
                                                      const std::string& productId,
                                                      const std::string& receipt,
                                                      const std::string& price) override {
        AssertParameterIsNotNullOrEmpty("Transaction id", transactionId);
        return PrepareCreateEntityRequest(Step("purchase"),
                                          Value::Object({{"transaction_id", transactionId},
                                                         {"product_id", productId},
                                                         {"receipt", receipt},
                                                         {"price", price}}),
                                          transactionFactory);
    }

private:
    std::string Step(const char* name) const {
        return UrlBuilder("iap").WithUrlParameters({store, name}).BuildFullUrl();
    }
    const char* store;
    std::shared_ptr<IAPTransactionFactory> transactionFactory =
        std::make_shared<IAPTransactionFactory>();
};

class InventoryRequestFactory : public IInventoryRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Inventory> PrepareGetInventoryRequest(const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareGetSingleEntityRequest(
            UrlBuilder("/profiles")
                .WithUrlParameters({Registry::ApplicationId(), profileId, "inventory"})
                .BuildFullUrl(),
            inventoryFactory, true, true);
    }
    Edit PrepareClaimRewardRequest(const std::string& rewardId,
                                   const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("Reward id", rewardId);
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareModificationRequest(
            HttpMethods::POST,
            UrlBuilder("/messages")
                .WithUrlParameters({Registry::ApplicationId(), rewardId, "claim"})
                .BuildFullUrl(),
            Value::Object({{"profile_id", profileId}}));
    }
    RequestPtr<Inventory> PrepareRefreshInventoryRequest(const std::string& profileId,
                                                         const Texts& itemLabels) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        AssertCollectionIsNotNullOrEmpty("Item Labels", !itemLabels.empty());
        return PrepareCreateEntityRequest(
            UrlBuilder("/inventory/refresh").BuildFullUrl(),
            Value::Object({{"items", Value::List({itemLabels.begin(), itemLabels.end()})},
                           {"profile_id", profileId}}),
            inventoryFactory, true, true);
    }
    RequestPtr<Inventory> PrepareModifyInventoryRequest(const ModificationOrder& order) override {
        order.Validate();
        Value body = Value::Object({{"profile_id", *order.ProfileId}});
        if (order.ToAdd)
            body.Set("to_add", order.ToAdd->ToDictionary());
        if (order.ToRemove)
            body.Set("to_remove", order.ToRemove->ToDictionary());
        const auto request = PrepareCreateEntityRequest(
            UrlBuilder("/inventory/modify").BuildFullUrl(), body, inventoryFactory, true, true);
        SetIdempotencyHeader(*request->Handler(), *order.IdempotencyId);
        return request;
    }

private:
    std::shared_ptr<InventoryFactory> inventoryFactory = std::make_shared<InventoryFactory>();
};

class ItemUpgradeRequestFactory : public IItemUpgradeRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<ItemUpgrade> PrepareStartUpgradeRequest(const UpgradeOrder& order,
                                                       const std::string& idempotencyId) override {
        order.Validate();
        const auto request = PrepareCreateEntityRequest(
            UrlBuilder("/upgrades").WithUrlParameters({"start"}).BuildFullUrl(),
            order.ToDictionary(), factory);
        SetIdempotencyHeader(*request->Handler(), idempotencyId);
        return request;
    }
    RequestPtr<ItemUpgradeTransaction>
    PrepareFinishUpgradeRequest(const std::string& upgradeId) override {
        AssertParameterIsNotNullOrEmpty("Upgrade Id", upgradeId);
        return PrepareCreateEntityRequest(
            UrlBuilder("/upgrades").WithUrlParameters({"finish"}).BuildFullUrl(),
            Value::Object({{"id", upgradeId}}), transactionFactory);
    }
    RequestPtr<ItemUpgradeTransaction>
    PrepareSpeedupUpgradeRequest(const std::string& upgradeId,
                                 const Price& maximumSpeedupPrice) override {
        AssertParameterIsNotNullOrEmpty("Upgrade Id", upgradeId);
        return PrepareCreateEntityRequest(
            UrlBuilder("/upgrades").WithUrlParameters({"speedup"}).BuildFullUrl(),
            Value::Object(
                {{"id", upgradeId}, {"speedup_price", maximumSpeedupPrice.ToDictionary()}}),
            transactionFactory);
    }
    RequestPtr<std::vector<ItemUpgrade>>
    PrepareGetOngoingItemUpgradesRequest(const CriteriaPtr& criteria) override {
        AssertParameterIsNotNull("Criteria", criteria != nullptr);
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/upgrades")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 factory);
    }

private:
    std::shared_ptr<ItemUpgradeFactory> factory = std::make_shared<ItemUpgradeFactory>();
    std::shared_ptr<ItemUpgradeTransactionFactory> transactionFactory =
        std::make_shared<ItemUpgradeTransactionFactory>();
};

template <typename T>
class TransactionRequestFactory : public ITransactionRequestFactory<T>, PlatformRequestFactory {
public:
    explicit TransactionRequestFactory(const char* typeIdentifier) : type(typeIdentifier) {}

    RequestPtr<std::vector<T>> PrepareGetPlayersTransactionsRequest(const std::string& profileId,
                                                                    CriteriaPtr criteria) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        if (!criteria)
            criteria = std::make_shared<Criteria>();
        criteria->SetFieldFilter(TransactionFields::ProfileId, profileId);
        if (type)
            criteria->SetFieldFilter(TransactionFields::Type, type);
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/transactions")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 transactionFactory);
    }

private:
    const char* type;
    std::shared_ptr<EntityFactory<T>> transactionFactory = std::make_shared<EntityFactory<T>>();
};

template <typename T>
void SetHistory(const TransactionSlot<T>& slot, const char* typeIdentifier) {
    slot.Set(std::make_shared<TransactionRequestFactory<T>>(typeIdentifier));
}

} // namespace

void EconomyRequests::Create() {
    Registry::ExchangeRequestFactory.Set(std::make_shared<ExchangeRequestFactory>());
    Registry::IAPAppleRequestFactory.Set(std::make_shared<IAPRequestFactory>("apple"));
    Registry::IAPGoogleRequestFactory.Set(std::make_shared<IAPRequestFactory>("google"));
    Registry::IAPAmazonRequestFactory.Set(std::make_shared<IAPRequestFactory>("amazon"));
    Registry::InventoryRequestFactory.Set(std::make_shared<InventoryRequestFactory>());
    Registry::ItemUpgradeRequestFactory.Set(std::make_shared<ItemUpgradeRequestFactory>());

    SetHistory(Registry::IAPPurchaseHistoryRequestFactory, IAPTransaction::TypeIdentifier);
    SetHistory(Registry::PurchaseHistoryRequestFactory, "Buy");
    SetHistory(Registry::SellHistoryRequestFactory, "Sell");
    SetHistory(Registry::AchievementRewardsHistoryRequestFactory, "AchievementReward");
    SetHistory(Registry::CreditHistoryRequestFactory, "Credit");
    SetHistory(Registry::DailyRewardHistoryRequestFactory, "DailyReward");
    SetHistory(Registry::GachaHistoryRequestFactory, "GachaDraw");
    SetHistory(Registry::HourlyRewardHistoryRequestFactory, "HourlyReward");
    SetHistory(Registry::ItemUpgradeHistoryRequestFactory, "ItemUpgrade");
    SetHistory(Registry::RefillAndProducerStatusRequestFactory, "RefillAndProducersStatus");
    SetHistory(Registry::GenericTransactionRequestFactory, nullptr);
}

} // namespace Larkvane::Orbitune::Services

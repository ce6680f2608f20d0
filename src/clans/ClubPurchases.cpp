#include "clans/ClubPurchases.h"

#include "backend/client/Criteria.h"
#include "backend/client/IRequest.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Message.h"
#include "base/Log.h"
#include "base/Value.h"
#include "clans/ClanSystem.h"
#include "clans/MemberCopies.h"
#include "data/DynamicData.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "runtime/Helpers.h"
#include "runtime/ServiceLocator.h"

#include <algorithm>

namespace Kwy {

using namespace Larkvane::Orbitune;
using namespace Larkvane::Orbitune::Services;

namespace {

constexpr int CLUB_IAP_MESSAGE_EXPIRATION_TIME_IN_DAYS = 7;
constexpr std::uint32_t MOST_GIFTS = 100;
constexpr const char *KIND = "me_type", *GIFT = "club_iap";

class ClubIAPRewardInfoService : public IClubIAPRewardInfoService {
public:
    bool ShouldClubIAPPromotionBeShown(const ClanIAPPromotionStaticData& promotion) override {
        const DateTime now = ServerTime::Now();
        const bool isFirst = promotion.AppearOnEntry && !clubPromotionShownOnLaunch;
        const bool isTime =
            appearCount < promotion.AppearCountPerSession &&
            lastAppearTime < now - TimeSpan::FromMinutes(promotion.AppearOnceEachXMinutes);
        if (!isFirst && !isTime)
            return false;
        clubPromotionShownOnLaunch = true;
        lastAppearTime = now;
        ++appearCount;
        return true;
    }

    void SendInfoToClubmates(const Profiles& members, int promotionId) override {
        const ClanIAPData gift{promotionId, ServerTime::Now(), *ClanSystem::myID,
                               *ClanSystem::myClansID, ""};
        for (const Entities::Profile& member : members)
            if (!IsPlayer(member))
                Run(SendMessage(member.Id.value_or(""), gift));
    }

    void Refresh(Callback<> done) override { Run(FetchClubIAPMessages(std::move(done))); }
    bool AnyInfoPending() const override { return !gifts.empty(); }
    const ClanIAPData* GetNext() const override { return gifts.empty() ? nullptr : &gifts.front(); }

    void ConfirmClaim(const ClanIAPData& gift, Callback<> done) override {
        const auto held = std::ranges::find_if(
            gifts, [&gift](const ClanIAPData& one) { return one.MessageId == gift.MessageId; });
        if (held == gifts.end())
            return done();
        const std::string id = held->MessageId;
        gifts.erase(held);
        Run(RemoveMessage(id, std::move(done)));
    }

    void Clear(bool removeMessages) override {
        for (const ClanIAPData& gift : std::exchange(gifts, {}))
            if (removeMessages)
                Run(RemoveMessage(gift.MessageId, {}));
    }

private:
    static void Run(Task task) { App::Current().Runner().Start(std::move(task)); }

    // Logs a failure. If `prepare` can't make a request, the error goes to the central handler.
    template <typename T, typename Prepare>
    static TaskOf<std::optional<T>> Ask(const char* what, Prepare prepare) {
        const std::string failed = std::string("ClubIAPRewardInfoService::") + what;
        RequestPtr<T> request;
        try {
            request = prepare();
        } catch (const Error& refused) {
            Log::Error(failed + refused.FullText());
            OrbituneManager::Instance().HandleErrors(std::make_shared<Error>(refused), {});
            co_return std::nullopt;
        }
        co_await request->Send();
        if (request->IsSuccessful())
            co_return request->Result();
        Log::Warning(failed + request->Error()->FullText());
        co_return std::nullopt;
    }

    static Task SendMessage(std::string receiver, ClanIAPData gift) {
        co_await Ask<Entities::Message>("SendMessage - error: ", [&] {
            MessageCreation message;
            message.SenderProfileId = gift.SenderPlayerId;
            message.Destination = receiver;
            message.Body = gift.GetJson();
            message.Properties = Value::Object({{KIND, GIFT}});
            message.Expires =
                gift.PurchaseData + TimeSpan::FromDays(CLUB_IAP_MESSAGE_EXPIRATION_TIME_IN_DAYS);
            return Registry::MessageRequestFactory().PrepareSendMessageRequest(message);
        });
    }

    Task FetchClubIAPMessages(Callback<> done) {
        const auto messages = co_await Ask<std::vector<Entities::Message>>(
            "FetchClubIAPMessages - NOT SUCCESSFUL, error: ", [] {
                const auto criteria = std::make_shared<Criteria>();
                criteria->SetFieldFilter(Entities::MessageFields::Destination, *ClanSystem::myID);
                criteria->SetPropertyFilter(KIND, GIFT);
                criteria->OrderBy = Larkvane::Orbitune::OrderBy(Entities::MessageFields::Created,
                                                                SortOrders::Descending);
                criteria->Limit = MOST_GIFTS;
                return Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(
                    criteria);
            });
        gifts.clear();
        if (messages)
            std::transform(messages->begin(), messages->end(), std::back_inserter(gifts),
                           ClanIAPData::Read);
        done();
    }

    static Task RemoveMessage(std::string id, Callback<> done) {
        co_await Ask<bool>("RemoveMessage - error: ", [&id] {
            return Registry::MessageRequestFactory().PrepareDeleteMessageRequest(id);
        });
        done();
    }

    std::vector<ClanIAPData> gifts; // from the last request, the newest first
    bool clubPromotionShownOnLaunch = false;
    int appearCount = 0;
    DateTime lastAppearTime = DateTime::From({2000, 1, 1});
};

} // namespace

std::string ClanIAPData::GetJson() const {
    return WriteJson(Value::Object({{"Id", std::to_string(ClanIAPPromotionId)},
                                    {"Date", Helpers::DateTimeToString(PurchaseData, false)},
                                    {"S", SenderPlayerId},
                                    {"C", ClanId}}));
}

ClanIAPData ClanIAPData::Read(const Entities::Message& message) {
    if (!message.Body) {
        Log::Warning("ClanIAPData::ClanIAPData - message or its properties are null or don't "
                     "contain data json!");
        return {};
    }
    const std::string id = message.Id.value_or("");
    Value body;
    try {
        body = ParseJson(*message.Body);
    } catch (const FormatError&) {
    }
    if (!body.IsObject()) {
        Log::Warning("ClanIAPData::LoadFromJson - hash is NULL - something went wrong");
        return {0, {}, "", "", id};
    }
    return {body["Id"].IntOr(-1),
            TryParseDate(body["Date"].TextOr("")).value_or(DateTime::From({2000, 1, 1})),
            body["S"].TextOr(""), body["C"].TextOr(""), id};
}

std::shared_ptr<IClubIAPRewardInfoService> MakeClubPurchases() {
    return std::make_shared<ClubIAPRewardInfoService>();
}

DYNAMIC_DATA(CLUB_PURCHASES) {
    if (const auto& gifts = ServiceLocator::Instance().ClubIAPInfo)
        gifts->Clear(false);
}

} // namespace Kwy

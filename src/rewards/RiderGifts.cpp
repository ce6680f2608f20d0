#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Message.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/TellInTurn.h"
#include "online/PlayerSide.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "player/StateRecord.h"
#include "rewards/RewardsService.h"
#include "rewards/SpecialEventCyclistRewardInfoModal.h"
#include "runtime/Answer.h"
#include "runtime/ServiceLocator.h"
#include "team/CyclistData.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

// Riders as presents: they come in messages from the backend itself, or from operators whom the
// settings name. Each time the menu opens, one of them is given. Its message is deleted once the
// rider has arrived, or if he never can.
namespace Kwy {

namespace {

using Larkvane::Orbitune::Criteria;
using Larkvane::Orbitune::Entities::Message;
using Larkvane::Orbitune::Services::Registry;
namespace MessageFields = Larkvane::Orbitune::Entities::MessageFields;

constexpr const char* NAME = "MainScreen::CheckForCustomRewardMessages - ";
constexpr std::uint32_t MOST_MESSAGES = 100;

struct Gift {
    CyclistPtr rider;
    int level = 0;
    std::string payment; // its name, so that the rider comes only once
};

// Other players must not be able to send riders, whatever they write.
bool IsFromOperator(const Message& message) {
    const std::string sender = message.Sender.value_or("");
    if (sender.empty())
        return true;
    const std::vector<std::string> operators = Split(Setting("Operators"), ' ');
    return Contains(operators, sender);
}

// None if the message can never give a rider.
std::optional<Gift> Read(const Message& message) {
    if (!IsFromOperator(message)) {
        Log::Warning(std::string(NAME) + "a gift from somebody who may send none");
        return {};
    }
    const std::string body = ReplaceAll(ReplaceAll(message.Body.value_or(""), "'c_id'", "\"c_id\""),
                                        "'c_lvl'", "\"c_lvl\"");
    const Value gift = Player::ReadInnerRecord(Value(body));
    const int id = gift["c_id"].IntOr(-1), level = gift["c_lvl"].IntOr(-1);
    const CyclistPtr rider = FindCyclistStaticData(id);
    if (id < 1 || level < 1 || !rider) {
        Log::Warning(
            fmt::format("{}wrong cyclist id: {} - or training level: {}", NAME, id, level));
        return {};
    }
    const auto& leagues = TrainingManager::Instance().TrainingStaticDataList;
    const std::size_t league = std::size_t(int(rider->LeagueLevel) - 1);
    if (league >= leagues.size() || std::size_t(level) > leagues[league].size()) {
        Log::Warning(fmt::format("{}no such training level: {}", NAME, level));
        return {};
    }
    // If the game ended while the gift was on its way, the start has paid it but not shown it.
    const std::string payment = "Message_" + message.Id.value_or("");
    if (PlayerInventory::Instance().GetOwnedCyclist(id) && !PlayerState().Owed.Knows(payment)) {
        Log::Info(fmt::format("{}player already has this cyclist: {}", NAME, id));
        return {};
    }
    return Gift{rider, level, payment};
}

void Show(const Gift& gift) {
    const auto tell = [gift] {
        const std::string text =
            Localized("ID_CUSTOM_REWARD_POPUP_DESCRIPTION",
                      {"\n" + EscapeMarkup(gift.rider->Name), std::to_string(gift.level)});
        if (const auto popup = KWYScreenManager::Instance()->SpecialEventCyclistRewardInfoModal()) {
            popup->Setup(gift.rider, true);
            popup->SetTrainedRiderState(Localized("ID_CUSTOM_REWARD_POPUP_TITLE"), text,
                                        gift.level);
        }
    };
    TellInTurn(tell, KWYScreenManager::Turn::RIDER_GIFT);
}

Task TakeGift() {
    const std::string player = PlayerSide::ProfileId();
    const auto criteria = std::make_shared<Criteria>();
    criteria->SetFieldFilter(MessageFields::Destination, player);
    criteria->SetPropertyFilter("me_type", "custom_reward");
    criteria->OrderBy = Larkvane::Orbitune::OrderBy(MessageFields::Created,
                                                    Larkvane::Orbitune::SortOrders::Descending);
    criteria->Limit = MOST_MESSAGES;
    const auto messages =
        Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(criteria);
    co_await messages->Send();
    if (!messages->IsSuccessful() || messages->Result().empty() ||
        PlayerSide::ProfileId() != player)
        co_return;
    const Message message = messages->Result().front();
    if (const std::optional<Gift> gift = Read(message)) {
        MixedReward reward;
        reward.cyclistId = gift->rider->CyclistId;
        reward.cyclistTrainingLevel = gift->level;
        Answer<> given;
        ServiceLocator::Instance().Rewards->GrantSpecificRewards(reward, given, given,
                                                                 gift->payment);
        try {
            co_await given;
        } catch (const FailedAnswer&) {
            co_return; // the message stays, so the gift comes later
        }
        Show(*gift);
    }
    const auto removed =
        Registry::MessageRequestFactory().PrepareDeleteMessageRequest(message.Id.value_or(""));
    co_await removed->Send();
}

} // namespace

OPENS_BY_ITSELF(RIDER_GIFT) {
    if (!PlayerSide::ProfileId().empty())
        App::Current().Runner().Start(TakeGift());
}

} // namespace Kwy

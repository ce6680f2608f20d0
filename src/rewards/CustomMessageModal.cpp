#include "rewards/CustomMessageModal.h"

#include "base/Find.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "online/SpriteLoader.h"
#include "player/Neighbours.h"
#include "player/PlayerProfile.h"
#include "rewards/RewardsService.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "runtime/SoundManager.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CustomMessageModal);

constexpr double LEAST_READING = 0.5; // seconds; an earlier tap was meant for the last message

static std::string PlayerCountry() {
    const std::string region = LowerCase(Phone::Current().device->Region());
    return region.size() == 2 ? region : "fr";
}

std::deque<CustomMessageData> MessagesValidToShow() {
    const DateTime now = ServerTime::Now();
    const PlayerProfile& profile = PlayerProfile::Instance();
    const std::map<int, int> seen = profile.GetSeenCustomMessages();
    const int daysPlayed = profile.GetNumberOfDaysFromProfileCreation();
    const std::string country = PlayerCountry();
    std::deque<CustomMessageData> valid;
    for (const CustomMessageData& message : GameDataManager::Instance().CustomMessagesData) {
        const auto times = seen.find(message.ID);
        const auto& countries = message.countryCodes;
        if (message.dateStart <= now && now <= message.dateEnd && message.fromDay <= daysPlayed &&
            (times == seen.end() ? 0 : times->second) < message.countOfDisplays &&
            (!countries || Contains(*countries, country)))
            valid.push_back(message);
    }
    return valid;
}

OPENS_BY_ITSELF(MESSAGES) {
    std::deque<CustomMessageData> messages = MessagesValidToShow();
    const auto popup = ModalManager::Find<CustomMessageModal>();
    if (popup && !messages.empty())
        popup->Setup(std::move(messages));
}

void CustomMessageModal::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(Title, Description, buttonLabel, softLabel, hardLabel, staminaLabel, packLabel, packImage,
         rewardArea, softReward, hardReward, bikeReward, bikeView, staminaReward, packReward,
         linkButton);
    w.Action("Confirm", &CustomMessageModal::OnConfirmClick);
    w.Action("OpenLink", &CustomMessageModal::OnOpenLinkButtonClick);
}

void CustomMessageModal::Setup(std::deque<CustomMessageData> newMessages) {
    messages = std::move(newMessages);
    ShowNext();
    Open();
}

void CustomMessageModal::ShowNext() {
    shownAt = SecondsSinceStart();
    const CustomMessageData& message = messages.front();
    Title->text = Localized(message.title);
    Description->text = Localized(message.bodyText);
    linkButton->SetActive(!message.link.empty());
    ShowRewards(message);
}

void CustomMessageModal::ShowRewards(const CustomMessageData& message) {
    const auto pack = ItemDatabase::Instance().FindShopPack(message.packNameLockID);
    parts.clear();
    if (message.bikeCount > 0)
        parts = BikeManager::RandomizeBikePartRewards({message.bikeCount, 1});
    const auto show = [](const Ref<Object>& tile, const Ref<Text>& label, int amount) {
        tile->SetActive(amount > 0);
        label->text = std::to_string(amount);
    };
    const int refill = GameDataManager::Instance().TourTicketStaticData.RefillAmountForB;
    show(softReward, softLabel, message.softCurrency);
    show(hardReward, hardLabel, message.hardCurrency);
    show(staminaReward, staminaLabel, message.staminaRefill ? refill : 0);
    bikeReward->SetActive(!parts.empty());
    if (!parts.empty() && parts.front().Item)
        bikeView->Show(parts.front());
    packReward->SetActive(pack != nullptr);
    if (pack) {
        packLabel->text = Localized(pack->NameLocId);
        SpriteLoader::LoadSprite(packImage, ShopPackItem::PACK_BUNDLE_NAME, pack->PackImageName);
    }
    const bool hasRewards = message.softCurrency > 0 || message.hardCurrency > 0 ||
                            message.staminaRefill || !parts.empty() || pack;
    rewardArea->SetActive(hasRewards);
    buttonLabel->text = Localized(hasRewards ? "ID_CLAIM" : "ID_CLOSE");
}

// The message's present is owed under its name, in the same frame in which the message counts as
// seen.
void CustomMessageModal::OnConfirmClick() {
    if (messages.empty() || SecondsSinceStart() - shownAt < LEAST_READING)
        return;
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    const CustomMessageData message = messages.front();
    messages.pop_front();
    PlayerProfile& profile = PlayerProfile::Instance();
    std::map<int, int> seen = profile.GetSeenCustomMessages();
    const int count = ++seen[message.ID];
    std::erase_if(seen, [](const auto& entry) {
        const auto& rows = GameDataManager::Instance().CustomMessagesData;
        return std::ranges::none_of(
            rows, [&entry](const CustomMessageData& row) { return row.ID == entry.first; });
    });
    profile.SetCustomMessagesSeen(seen);

    MixedReward reward;
    reward.softCurrency = message.softCurrency;
    reward.hardCurrency = message.hardCurrency;
    reward.bikeParts = parts;
    reward.packName = message.packNameLockID;
    if (message.staminaRefill)
        reward.stamina = GameDataManager::Instance().TourTicketStaticData.RefillAmountForB;
    reward.analyticEventType = "CustomMessage";
    if (rewardArea->IsSwitchedOn())
        ServiceLocator::Instance().Rewards->GrantSpecificRewards(
            reward, profile.Bind([] { Neighbours::RefreshTopBar(); }), profile.Bind([](ErrorPtr) {
                if (const auto menu = KWYScreenManager::Instance())
                    if (const auto popup = menu->DisappearingMessageModal())
                        popup->Setup(Localized("ID_REWARD_WAITS"));
            }),
            fmt::format("Message_{}_{}", message.ID, count));
    if (messages.empty())
        Close();
    else
        ShowNext();
}

void CustomMessageModal::OnOpenLinkButtonClick() {
    if (!messages.empty())
        Phone::Current().device->OpenAddress(messages.front().link);
    OnConfirmClick();
}

void CustomMessageModal::OnUpdate() {
    AbstractModalController::OnUpdate();
    if (HeardBack())
        OnConfirmClick();
}

} // namespace Kwy

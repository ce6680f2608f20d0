#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "modules/camp/CampConfig.h"
#include "modules/camp/CampEntryPoint.h"
#include "modules/framework/ModuleEntryPoint.h"
#include "modules/sponsors/IGameBridge.h"
#include "modules/sponsors/SponsorRewardPopup.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"

namespace Kwy::Sponsors {

// The one place in which sponsors and game know each other.
class SponsorsBridge : public IGameBridge {
public:
    std::string GetSignedSponsor() override;
    std::string GetLastSponsor() override;
    DateTime GetSignedSponsorshipEndDate() override;
    std::string GetLastEndDate() override;
    void SignSponsor(const std::string& label, DateTime end) override;
    void CancelSponsor() override;
    int GetSponsorActiveDayOfYear() override;
    int GetSponsorActiveDayOfYear_Count() override;
    void SetSponsorActiveDay(int dayOfYear, int count) override;
    bool CanPay(const ItemsCollection& price) override;
    void ShowReward(const std::string& sponsor, const ItemsCollection& rewards,
                    SponsoredAction action) override;
    void TellOfCost(const ItemsCollection& cost) override;
    bool DoesPlayerHaveBuildingOrHigher(const std::string& label) override;
    Modules::BundledDataConfig GetBuildingVisual(const std::string& label) override;
    std::string GetBuildingRequirementText(const std::string& label) override;
    void SponsorRequirementTapped(const std::string& label) override;
};

// Once a run.
void AddServices() {
    if (Gr::Instance().Exists(typeid(IGameBridge)))
        return;
    Gr::Add<IGameBridge>(std::make_shared<SponsorsBridge>());
    Modules::AddMessaging<SponsorsModule, IGameBridge>();
}

// --- The contract

std::string SponsorsBridge::GetSignedSponsor() {
    return PlayerProfile::Instance().GetSignedSponsor();
}
std::string SponsorsBridge::GetLastSponsor() {
    return PlayerProfile::Instance().GetPropertyAsString("SponsorS").value_or("");
}
DateTime SponsorsBridge::GetSignedSponsorshipEndDate() {
    return PlayerProfile::Instance().GetSignedSponsorshipEndDate();
}
std::string SponsorsBridge::GetLastEndDate() {
    return PlayerProfile::Instance().GetPropertyAsString("SponsorD").value_or("");
}
// Both stand on the phone at once, and reach the backend when they can.
void SponsorsBridge::SignSponsor(const std::string& label, DateTime end) {
    PlayerProfile::Instance().SignSponsor(label, end, {});
    NotificationScheduler::RescheduleLocalNotification();
}
void SponsorsBridge::CancelSponsor() {
    PlayerProfile::Instance().CancelSponsor({});
    Neighbours::RefreshTopBar(); // to leave has its price
    NotificationScheduler::RescheduleLocalNotification();
}
int SponsorsBridge::GetSponsorActiveDayOfYear() {
    return PlayerProfile::Instance().GetSponsorActiveDayOfYear();
}
int SponsorsBridge::GetSponsorActiveDayOfYear_Count() {
    return PlayerProfile::Instance().GetSponsorActiveDayOfYear_Count();
}
void SponsorsBridge::SetSponsorActiveDay(int dayOfYear, int count) {
    PlayerProfile::Instance().SetSponsorActiveDayOfYear(dayOfYear);
    PlayerProfile::Instance().SetSponsorActiveDayOfYear_Count(count);
}

static const bool remindsOfEnd = NotificationScheduler::Announce([] {
    const PlayerProfile& profile = PlayerProfile::Instance();
    const TimeSpan left = profile.GetSignedSponsorshipEndDate() - ServerTime::Now();
    return Announcement{profile.GetSignedSponsor().empty() ? 0 : int(left.TotalSeconds()),
                        Localized("ID_SPONSOR_LOCAL_NOTIFICATION_MESSAGE_TYPE1")};
});

// --- Money

bool SponsorsBridge::CanPay(const ItemsCollection& price) {
    for (const auto& [label, due] : price)
        if (PlayerInventory::Instance().GetAmountOfItems(label) < int(due)) {
            Helpers::ShowNotEnoughFundsPopup(label);
            return false;
        }
    return true;
}

static void Tell(const ItemsCollection& items, Analytics::Flow flow, const char* type,
                 const char* id) {
    for (const auto& [label, amount] : items)
        Phone::Current().analytics->Resource(flow, label, amount, type, id);
}

void SponsorsBridge::ShowReward(const std::string& sponsor, const ItemsCollection& rewards,
                                SponsoredAction action) {
    Tell(rewards, Analytics::Flow::SOURCE, "Reward", "Sponsors");
    if (const auto menu = KWYScreenManager::Instance())
        menu->InTurn(menu->Bind([=] {
            if (const auto popup = KWYScreenManager::Instance()->SponsorRewardPopup())
                popup->Setup(sponsor, rewards, action);
        }),
                     // Who has just signed gets his answer there and then.
                     action == SponsoredAction::SIGNING ? KWYScreenManager::Turn::LAST
                                                        : KWYScreenManager::Turn::SPONSORS);
}

void SponsorsBridge::TellOfCost(const ItemsCollection& cost) {
    Tell(cost, Analytics::Flow::SINK, "Sponsor", "SponsorCancel");
}

// --- The house that a sponsor wants to see

static CampBuilder::UpgradableEntityConfigPtr House(const std::string& label) {
    const auto& camp = ServiceLocator::Instance().Camp;
    return camp ? camp->GetBuildingConfig(label) : nullptr;
}

bool SponsorsBridge::DoesPlayerHaveBuildingOrHigher(const std::string& label) {
    return !House(label) || ServiceLocator::Instance().Camp->HasBuildingLevelOrHigher(label);
}
Modules::BundledDataConfig SponsorsBridge::GetBuildingVisual(const std::string& label) {
    const auto house = House(label);
    return house ? house->Visual : Modules::BundledDataConfig();
}
std::string SponsorsBridge::GetBuildingRequirementText(const std::string& label) {
    const auto house = House(label);
    return house ? Localized(house->NameLocId) + "\n" + Localized("ID_LEVEL") + "\u00A0" +
                       std::to_string(house->Level)
                 : "";
}
void SponsorsBridge::SponsorRequirementTapped(const std::string& label) {
    GoToCamp(label);
}

} // namespace Kwy::Sponsors

#include "camp/CampConfig.h"
#include "data/LocalizationManager.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "menu/TellInTurn.h"
#include "modules/ModuleEntryPoint.h"
#include "player/GainReports.h"
#include "player/Neighbours.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Helpers.h"
#include "runtime/NotificationScheduler.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "sponsors/IGameBridge.h"
#include "sponsors/SponsorRewardPopup.h"

namespace Kwy::Sponsors {

// None if there is no camp, or no such building.
static CampBuilder::UpgradableEntityConfigPtr House(const std::string& label) {
    const auto& camp = ServiceLocator::Instance().Camp;
    return camp ? camp->GetBuildingConfig(label) : nullptr;
}

// Connects the sponsors with the rest of the game.
class SponsorsBridge : public IGameBridge {
public:
    // --- The contract

    std::string GetSignedSponsor() override { return PlayerProfile::Instance().GetSignedSponsor(); }
    std::string GetLastSponsor() override {
        return PlayerProfile::Instance().GetPropertyAsString("SponsorS").value_or("");
    }
    DateTime GetSignedSponsorshipEndDate() override {
        return PlayerProfile::Instance().GetSignedSponsorshipEndDate();
    }
    std::string GetLastEndDate() override {
        return PlayerProfile::Instance().GetPropertyAsString("SponsorD").value_or("");
    }
    // Signing and cancelling count on the phone at once, and reach the backend when they can.
    void SignSponsor(const std::string& label, DateTime end) override {
        PlayerProfile::Instance().SignSponsor(label, end, {});
        NotificationScheduler::RescheduleLocalNotification();
    }
    void CancelSponsor() override {
        PlayerProfile::Instance().CancelSponsor({});
        Neighbours::RefreshTopBar(); // an early end has cost something
        NotificationScheduler::RescheduleLocalNotification();
    }
    int GetSponsorActiveDayOfYear() override {
        return PlayerProfile::Instance().GetSponsorActiveDayOfYear();
    }
    int GetSponsorActiveDayOfYear_Count() override {
        return PlayerProfile::Instance().GetSponsorActiveDayOfYear_Count();
    }
    void SetSponsorActiveDay(int dayOfYear, int count) override {
        PlayerProfile::Instance().SetSponsorActiveDayOfYear(dayOfYear);
        PlayerProfile::Instance().SetSponsorActiveDayOfYear_Count(count);
    }

    // --- Money

    bool CanPay(const ItemsCollection& price) override {
        for (const auto& [label, due] : price)
            if (PlayerInventory::Instance().GetAmountOfItems(label) < int(due)) {
                Helpers::ShowNotEnoughFundsPopup(label);
                return false;
            }
        return true;
    }

    void ShowReward(const std::string& sponsor, const ItemsCollection& rewards,
                    SponsoredAction action) override {
        ReportGained(rewards, "Sponsors");
        const auto tell = [=] {
            if (const auto popup = KWYScreenManager::Instance()->SponsorRewardPopup())
                popup->Setup(sponsor, rewards, action);
        };
        // After signing he gets his answer at once.
        TellInTurn(tell, action == SponsoredAction::SIGNING ? KWYScreenManager::Turn::LAST
                                                            : KWYScreenManager::Turn::SPONSORS);
    }

    void TellOfCost(const ItemsCollection& cost) override {
        for (const auto& [label, amount] : cost)
            Phone::Current().analytics->Resource(Analytics::Flow::SINK, label, amount, "Sponsor",
                                                 "SponsorCancel");
    }

    // --- The building that a sponsor requires

    bool DoesPlayerHaveBuildingOrHigher(const std::string& label) override {
        return !House(label) || ServiceLocator::Instance().Camp->HasBuildingLevelOrHigher(label);
    }
    Modules::BundledDataConfig GetBuildingVisual(const std::string& label) override {
        const auto house = House(label);
        return house ? house->Visual : Modules::BundledDataConfig();
    }
    std::string GetBuildingRequirementText(const std::string& label) override {
        const auto house = House(label);
        return house ? Localized(house->NameLocId) + "\n" + Localized("ID_LEVEL") + "\u00A0" +
                           std::to_string(house->Level)
                     : "";
    }
    void SponsorRequirementTapped(const std::string& label) override {
        Neighbours::GoToCamp(label);
    }
};

// Only once in each run.
void AddServices() {
    if (Gr::Instance().Exists(typeid(IGameBridge)))
        return;
    Gr::Add<IGameBridge>(std::make_shared<SponsorsBridge>());
    Modules::AddMessaging<SponsorsModule, IGameBridge>();
}

static const bool remindsOfEnd = NotificationScheduler::Announce([] {
    const PlayerProfile& profile = PlayerProfile::Instance();
    const TimeSpan left = profile.GetSignedSponsorshipEndDate() - ServerTime::Now();
    return Announcement{profile.GetSignedSponsor().empty() ? 0 : int(left.TotalSeconds()),
                        Localized("ID_SPONSOR_LOCAL_NOTIFICATION_MESSAGE_TYPE1")};
});

} // namespace Kwy::Sponsors

#include "camp/UpgradableEntityHandler.h"

#include "base/Log.h"
#include "camp/CampDataHandler.h"
#include "camp/CampWork.h"
#include "engine/App.h"
#include "player/DailyTasks.h"
#include "runtime/Answer.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::CampBuilder {

UpgradableEntityHandler::UpgradableEntityHandler(CampDataHandler& camp,
                                                 std::vector<UpgradableEntityConfigPtr> levels)
    : camp(&camp), levels(std::move(levels)) {}

void UpgradableEntityHandler::Setup(int ownedLevel, std::optional<ItemUpgrade> running) {
    owned = std::size_t(std::ranges::count_if(
        levels, [ownedLevel](const auto& one) { return one->Level <= ownedLevel; }));
    // If the player has reached the next level, its upgrade is over, even if an older answer still
    // contains it.
    const UpgradableEntityConfigPtr next = GetNextConfig();
    upgrade =
        next && running && running->ItemLabel == next->IdLabel ? std::move(running) : std::nullopt;
}

int UpgradableEntityHandler::GetLevel() const {
    return owned > 0 ? levels[owned - 1]->Level : 0;
}

const UpgradableEntityConfigPtr& UpgradableEntityHandler::GetConfig() const {
    return levels[owned > 0 ? owned - 1 : 0];
}

UpgradableEntityConfigPtr UpgradableEntityHandler::GetNextConfig() const {
    return owned < levels.size() ? levels[owned] : nullptr;
}

// --- The running upgrade

TimeSpan UpgradableEntityHandler::GetTimeLeft() const {
    const TimeSpan left = upgrade ? upgrade->EndDate - Bridge().GetCurrentTime() : TimeSpan();
    return std::max(left, TimeSpan());
}

bool UpgradableEntityHandler::IsCurrentlyUpgradedBy(const Modules::InventoryItem& worker) const {
    return upgrade && GetNextConfig()->GetUpgradedBy() == worker.GetIdLabel();
}

bool UpgradableEntityHandler::IsWaitingForClaim() const {
    return upgrade && GetTimeLeft() == TimeSpan();
}

float UpgradableEntityHandler::GetProgress() const {
    const double whole = upgrade ? (upgrade->EndDate - upgrade->StartDate).TotalSeconds() : 0;
    return whole > 0 ? std::clamp(1 - float(GetTimeLeft().TotalSeconds() / whole), 0.0f, 1.0f) : 1;
}

Price UpgradableEntityHandler::GetSpeedupCost() const {
    return upgrade && upgrade->UpgradePrice
               ? UpgradeHelper::GetUpgradeSpeedupCost(
                     *upgrade->UpgradePrice,
                     UpgradeHelper::GetUpgradeTimeLeft(*upgrade, Bridge().GetCurrentTime()))
               : Price();
}

bool UpgradableEntityHandler::StartUpgrade() {
    const UpgradableEntityConfigPtr next = GetNextConfig();
    if (isWaiting || upgrade || !next || !next->item->GetUpgradePrice() ||
        !CanPay(next->GetUpgradeCost()))
        return false;
    Bridge().RemoveLocally(next->GetUpgradeCost());
    Bridge().ShowWaitingForServer(true);
    Order(Start(next), "start");
    return true;
}

bool UpgradableEntityHandler::SpeedupUpgrade() {
    const Price price = GetSpeedupCost();
    if (isWaiting || !upgrade || !CanPay(price))
        return false;
    Bridge().RemoveLocally(price);
    Bridge().ShowWaitingForServer(true);
    Order(End(GetNextConfig(), price), "end");
    return true;
}

// --- Orders

void UpgradableEntityHandler::Order(Task order, const char* name) {
    isWaiting = true;
    App::Current().Runner().Start(
        Carry(shared_from_this(), camp->shared_from_this(), std::move(order), name));
}

// After the order, failed or not, the camp is read again. Only then does the building take taps
// again.
Task UpgradableEntityHandler::Carry(std::shared_ptr<UpgradableEntityHandler> self,
                                    std::shared_ptr<CampDataHandler> all, Task order,
                                    std::string name) {
    std::optional<FailedAnswer> failed;
    try {
        co_await all->BeSure();
        co_await order;
    } catch (const FailedAnswer& failure) {
        failed = failure;
    }
    all->OrderEnded();
    if (failed) {
        Log::Warning(fmt::format("UpgradableEntityHandler - could not {} {}: {}", name, GetType(),
                                 failed->error ? failed->error->FullText() : "no reason given"));
        Bridge().ShowErrorPopup();
    }
    co_await all->LookAgain();
    self->isWaiting = false;
    Bridge().ShowWaitingForServer(false);
    all->StateChanged.Raise();
}

Task UpgradableEntityHandler::Start(UpgradableEntityConfigPtr next) {
    if (upgrade || GetNextConfig() != next)
        co_return; // another phone was faster
    Answer<ItemUpgrade> started;
    Gr::Get<IUpgradeService>()->StartUpgrade(*next, started, started);
    co_await started;
    ReportStart(*next);
}

Task UpgradableEntityHandler::End(UpgradableEntityConfigPtr next, Price price) {
    if (!upgrade || GetNextConfig() != next)
        co_return;
    const int secondsLeft = int(GetTimeLeft().TotalSeconds());
    // Noted before the order is sent, since the game itself pays the rewards of the new level.
    co_await CampWork::Note(next->IdLabel);
    Answer<> ended;
    Gr::Get<IUpgradeService>()->SpeedUpOrFinishUpgrade(*upgrade, price, ended, ended);
    co_await ended;
    ReportEnd(*next, price.Empty() ? 0 : int(price.begin()->second), secondsLeft);
}

// --- Goods

static TimeSpan IntervalOf(const UpgradableEntityConfig& config) {
    const auto* made = config.item->GetProducerConfig();
    return made ? TimeSpan::FromSeconds(made->IntervalSeconds) : TimeSpan();
}

bool UpgradableEntityHandler::AreProducedItemsReady() const {
    return owned > 0 && GetConfig()->IsProducer() && !upgrade && !isWaiting &&
           Bridge().GetProductionCollectionTime(GetType(), IntervalOf(*GetConfig())) <=
               Bridge().GetCurrentTime();
}

bool UpgradableEntityHandler::ClaimProducedItems() {
    if (!AreProducedItemsReady())
        return false;
    Order(Claim(), "empty");
    return true;
}

Task UpgradableEntityHandler::Claim() {
    IGameBridge& bridge = Bridge();
    const TimeSpan interval = IntervalOf(*GetConfig());
    const DateTime before = bridge.GetProductionCollectionTime(GetType(), interval);
    bridge.SetProductionCollectionTime(GetType(), bridge.GetCurrentTime() + interval);
    const std::string goods = *GetConfig()->item->GetProducerConfig()->ProducedItemLabel;
    const int held = bridge.GetAmountOfPlayerItemsByLabel(goods);
    Answer<Inventory> claimed;
    Gr::Get<IProducersService>()->ClaimProducedItems(GetConfig()->IdLabel, claimed, claimed);
    std::optional<FailedAnswer> failed;
    try {
        const Inventory now = co_await claimed; // the answer does not tell what was produced
        const int made = int(now.Items ? now.Items->ValueOr(goods, 0) : 0) - held;
        DailyTasks::CountItems({{goods, std::uint32_t(std::max(0, made))}});
    } catch (const FailedAnswer& failure) {
        failed = failure;
    }
    if (!failed)
        co_return;
    bridge.SetProductionCollectionTime(GetType(), before);
    throw *failed;
}

// --- Analytics

void UpgradableEntityHandler::ReportStart(const UpgradableEntityConfig& next) const {
    IGameBridge& bridge = Bridge();
    const std::string family = Family() + ":", level = fmt::format("Level{}", next.Level);
    const int experience = bridge.GetPlayerXPLevel();
    bridge.SendAnalytics(family + "Upgrade:Generic:" + level);
    bridge.SendAnalytics(family + "Upgrade:" + next.Type + ":" + level);
    bridge.SendAnalytics(family + "UpgradeLevel:Generic", next.Level);
    bridge.SendAnalytics(family + "UpgradeLevel:" + next.Type, next.Level);
    bridge.SendAnalytics(family + "UpgradePlayerXPPerLevel:Generic" + level, experience);
    bridge.SendAnalytics(family + "UpgradePlayerXPPerLevel:" + next.Type + ":" + level, experience);
    bridge.SendAnalytics(family + "UpgradePlayerXP:Generic", experience);
    bridge.SendAnalytics(family + "UpgradePlayerXP:" + next.Type, experience);
    if (!next.IsTechnology())
        return;
    const int academy = camp->PlayerOwnedBuildingLevel(CAMP_ACADEMY_TYPE);
    bridge.SendAnalytics(family + "UpgradeAcademyLevel:Generic:" + level, academy);
    bridge.SendAnalytics(family + "UpgradeAcademyLevel:" + next.Type + ":" + level, academy);
    bridge.SendAnalytics(family + "Upgrade:" + next.Type + ":" + level);
    bridge.SendAnalytics(family + "UpgradeSpeedUp:Tier" + next.TierId + ":ALL");
}

void UpgradableEntityHandler::ReportEnd(const UpgradableEntityConfig& next, int cost,
                                        int secondsLeft) const {
    IGameBridge& bridge = Bridge();
    const std::string level = fmt::format("Level{}", next.Level);
    const std::string speedUp = Family() + ":UpgradeSpeedUp";
    const std::string tier = ":Tier" + next.TierId;
    if (cost > 0) {
        bridge.SendAnalytics(speedUp + ":Generic:" + level);
        bridge.SendAnalytics(speedUp + ":" + next.Type + ":" + level);
    }
    if (cost > 0 && next.IsTechnology())
        for (const auto& [event, value] : {std::pair(speedUp, -1), {speedUp + "Cost", cost}}) {
            bridge.SendAnalytics(event + tier + ":ALL", value);
            bridge.SendAnalytics(event + tier + ":Generic:" + level, value);
            bridge.SendAnalytics(event + tier + ":" + next.Type + ":" + level, value);
        }
    for (const auto& [event, value] :
         {std::pair(speedUp + "Cost", cost), {speedUp + "TimeLeft", secondsLeft}}) {
        bridge.SendAnalytics(event + ":Generic:" + level, value);
        bridge.SendAnalytics(event + ":" + next.Type + ":" + level, value);
        bridge.SendAnalytics(event + ":ALL-Generic", value);
        bridge.SendAnalytics(event + ":ALL-" + next.Type, value);
    }
}

} // namespace Kwy::CampBuilder

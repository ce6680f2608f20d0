#include "sponsors/SponsorsHandler.h"

#include "base/Find.h"
#include "engine/App.h"
#include "player/OwedRewards.h"
#include "runtime/Answer.h"
#include "runtime/DayOfYear.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServiceLocator.h"
#include "sponsors/IGameBridge.h"
#include "team/TeamFreshness.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::Sponsors {

constexpr int DAYS_BACK_IN_A_NEW_YEAR = 300;     // a clock that was set back goes less far
constexpr const char* LAST_DAYS = "SponsorEnd_"; // the beginning of the order's name

std::shared_ptr<SponsorsHandler> TheSponsors() {
    return std::static_pointer_cast<SponsorsHandler>(ServiceLocator::Instance().Sponsors);
}

SponsorsHandler::SponsorsHandler()
    : sponsors(ReadSponsors(Bridge().GetDatabaseItemsWithPrefix(SPONSORS_ITEMS_PREFIX))) {}

SponsorConfigPtr SponsorsHandler::GetSigned() const {
    return Find(Bridge().GetSignedSponsor());
}

SponsorConfigPtr SponsorsHandler::Find(const std::string& label) const {
    return FindBy(sponsors, &SponsorConfig::IdLabel, label);
}

int SponsorsHandler::GetAmountOfSponsorContractsThatCanBeSigned() const {
    return Bridge().GetSignedSponsor().empty() ? 1 : 0;
}

// --- Days

static int DaysUntil(DateTime date, const SponsorConfig& sponsor) {
    int days = DayOfYear(date) - Bridge().GetSponsorActiveDayOfYear();
    if (days <= -DAYS_BACK_IN_A_NEW_YEAR)
        days += DayOfYear(DateTime::From({date.Fields().year - 1, 12, 31}));
    return std::clamp(days, 0, sponsor.TimeLenghtInDays);
}

int SponsorsHandler::DaysPassed(const SponsorConfig& sponsor) const {
    return DaysUntil(Bridge().GetCurrentTime(), sponsor);
}

bool SponsorsHandler::IsItNewDayOfYearForSponsorContract() const {
    const SponsorConfigPtr sponsor = GetSigned();
    return sponsor && DaysPassed(*sponsor) > 0;
}

void SponsorsHandler::SetNewDayOfYearForSponsorContract() {
    const SponsorConfigPtr sponsor = GetSigned();
    if (sponsor)
        Bridge().SetSponsorActiveDay(
            DayOfYear(Bridge().GetCurrentTime()),
            DaysPassed(*sponsor) > 1 ? 0 : Bridge().GetSponsorActiveDayOfYear_Count() + 1);
}

// --- Rewards

ItemsCollection SponsorsHandler::GetRewardsFor(SponsoredAction action) const {
    const SponsorConfigPtr sponsor = GetSigned();
    if (!sponsor)
        return {};
    std::uint32_t amount = 0;
    if (action == SponsoredAction::SIGNING)
        amount = sponsor->RewardQuantity_Instant;
    if (action == SponsoredAction::DAILY_TASKS_DONE)
        amount = sponsor->RewardQuantity_EverydayDailyTask;
    if (action == SponsoredAction::LOGIN) {
        const int days = DaysPassed(*sponsor);
        amount = sponsor->RewardQuantity_EverydayAlways * std::uint32_t(std::max(1, days));
        const auto& inARow = sponsor->RewardQuantity_DayLogin;
        const int count = std::max(0, Bridge().GetSponsorActiveDayOfYear_Count());
        if (days <= 1)
            amount += inARow[std::min(std::size_t(count), inARow.size() - 1)];
    }
    return amount > 0 ? ItemsCollection{{sponsor->RewardType, amount}} : ItemsCollection();
}

void SponsorsHandler::GrantSponsorReward(SponsoredAction action) {
    Grant(action, "");
}

void SponsorsHandler::Grant(SponsoredAction action, const std::string& occasion) {
    const ItemsCollection rewards = GetRewardsFor(action);
    if (rewards.Empty())
        return;
    // The name has only the day of the contract's end: two phones may sign the same contract some
    // seconds apart, and it must be paid only once.
    Player::OwedReward reward{
        fmt::format("Sponsor_{}_{}_{}_{}{}", Bridge().GetSignedSponsor(),
                    Bridge().GetSignedSponsorshipEndDate().ticks / TimeSpan::FromDays(1).ticks,
                    int(action), DayOfYear(Bridge().GetCurrentTime()), occasion)};
    reward.items = rewards;
    reward.source = "Sponsor";
    reward.note =
        Value::Object({{"sponsor", Bridge().GetSignedSponsor()}, {"action", int(action)}});
    Player::Owe(std::move(reward));
}

void SponsorsHandler::PayLastDays() {
    const SponsorConfigPtr sponsor = Find(Bridge().GetLastSponsor());
    const DateTime end = Bridge().GetSignedSponsorshipEndDate();
    if (!sponsor || end > Bridge().GetCurrentTime())
        return;
    const std::uint32_t amount =
        sponsor->RewardQuantity_EverydayAlways * std::uint32_t(DaysUntil(end, *sponsor));
    if (amount > 0) {
        Player::OwedReward reward{LAST_DAYS + std::to_string(end.ticks)};
        reward.items = {{sponsor->RewardType, amount}};
        reward.source = "Sponsor";
        reward.note =
            Value::Object({{"sponsor", sponsor->IdLabel}, {"action", int(SponsoredAction::LOGIN)}});
        Player::Owe(std::move(reward));
    }
    Bridge().CancelSponsor();
}

WHEN_PAID("Sponsor") {
    co_await Until([] { return !RaceIsRunning(); }); // the player would not see it there
    Bridge().ShowReward(reward.note["sponsor"].TextOr(""), reward.items,
                        reward.name.starts_with(LAST_DAYS)
                            ? SponsoredAction::CONTRACT_OVER // the contract may have ended long ago
                            : SponsoredAction(reward.note["action"].IntOr(0)));
    co_return;
}

// --- The contract

void SponsorsHandler::Sign(const SponsorConfig& sponsor) {
    App::Current().Runner().Start(SignSurely(sponsor));
}

// The player may have signed another contract on another phone a moment ago, so this reads the
// present state first.
Task SponsorsHandler::SignSurely(SponsorConfig sponsor) {
    Helpers::ShowWaitingPopup(true);
    bool isFree = false;
    try {
        co_await TeamFreshness::Instance().BeSureOf({"Sponsor"});
        isFree = Bridge().GetSignedSponsor().empty();
    } catch (const FailedAnswer&) { // the offer stays
    }
    Helpers::ShowWaitingPopup(false);
    if (!isFree)
        co_return;
    // The player may end a contract and sign it again on the same day. The end of his last contract
    // makes the name of this payment unique, and it is the same on all his phones.
    const std::string lastEnd = Bridge().GetLastEndDate();
    PayLastDays();
    Bridge().SignSponsor(sponsor.IdLabel,
                         Bridge().GetCurrentTime() + TimeSpan::FromDays(sponsor.TimeLenghtInDays));
    Grant(SponsoredAction::SIGNING, lastEnd);
    const int slots = int(std::ranges::count_if(sponsors, [](const auto& one) {
        return Bridge().DoesPlayerHaveBuildingOrHigher(one->BuildingRequirement);
    }));
    Bridge().SendAnalytics("Sponsors:Signed:" + sponsor.IdLabel);
    Bridge().SendAnalytics("Sponsors:SignedWhenAmountOfSlots:" + sponsor.IdLabel, slots);
    Bridge().SendAnalytics(fmt::format("Sponsors:Signed:Slots{}:{}", slots, sponsor.IdLabel));
}

// The contract ends only when its price is paid. Otherwise the player could sign and cancel again
// and again, and be paid each time.
void SponsorsHandler::Cancel() {
    const SponsorConfigPtr sponsor = GetSigned();
    if (!sponsor || !sponsor->IsCancelable || !Bridge().CanPay(sponsor->CancelationPrice))
        return;
    const std::string contract = std::to_string(Bridge().GetSignedSponsorshipEndDate().ticks);
    Player::OwedReward order{"SponsorCancel_" + contract};
    order.price = sponsor->CancelationPrice;
    order.source = "SponsorCancel";
    order.note = contract;
    Player::Owe(std::move(order));
}

WHEN_PAID("SponsorCancel") {
    if (reward.note.ToText() == std::to_string(Bridge().GetSignedSponsorshipEndDate().ticks))
        Bridge().CancelSponsor();
    Bridge().TellOfCost(reward.price);
    co_return;
}

} // namespace Kwy::Sponsors

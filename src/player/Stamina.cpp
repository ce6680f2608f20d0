#include "base/Log.h"
#include "data/GameDataManager.h"
#include "data/NameHelpers.h"
#include "player/BuyStamina.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "team/Spending.h"

#include <algorithm>
#include <limits>

// Stamina in tickets: races cost some, and one comes back each period until there are enough.
namespace Kwy::Player {

namespace {

constexpr const char* REFILL = "Stamina"; // the source of its orders

const TicketsStaticData& TicketTable() {
    return GameDataManager::Instance().TourTicketStaticData;
}

TimeSpan Period() {
    return TimeSpan::FromMinutes(std::max(1, TicketTable().MinutesToRefill));
}

int Sum(int tickets, int amount) {
    return int(std::clamp<std::int64_t>(std::int64_t(tickets) + amount, 0,
                                        std::numeric_limits<int>::max()));
}

} // namespace

void PlayerStateData::SetTourTickets(int tickets) {
    Mark(tourTickets, tickets);
}

void PlayerStateData::SetTourTokenLastRefillTime(DateTime time) {
    Mark(tourTokenLastRefillTime, time);
}

// Only whole periods pay a ticket. The remaining time counts for the next one, so frequent checks
// lose nothing.
void PlayerStateData::CheckTourTicketRefill() {
    if (!ServerTime::IsUpdated())
        return;
    const DateTime now = ServerTime::Now();
    if (tourTokenLastRefillTime == DateTime()) {
        SetTourTokenLastRefillTime(now);
        return;
    }
    const std::int64_t periods = (now - tourTokenLastRefillTime).ticks / Period().ticks;
    if (periods < 0) {
        SetTourTokenLastRefillTime(now);
    } else if (periods > 0 && tourTickets < TicketTable().MaxTickets) {
        // Nothing to save: the old record gives the same result. A save from an open phone would
        // overwrite what the player has won on another one since.
        tourTokenLastRefillTime = tourTokenLastRefillTime + TimeSpan{periods * Period().ticks};
        tourTickets = int(std::min<std::int64_t>(tourTickets + periods, TicketTable().MaxTickets));
    }
}

bool PlayerStateData::IsTickesFull() const {
    return tourTickets >= TicketTable().MaxTickets;
}

TimeSpan PlayerStateData::GetTimeLeftForNextTourTicketTimeSpan() {
    CheckTourTicketRefill();
    if (tourTickets == TicketTable().MaxTickets)
        return {};
    return std::max(TimeSpan(), Period() - (ServerTime::Now() - tourTokenLastRefillTime));
}

float PlayerStateData::GetTicketsRefillTimePercentage() {
    if (IsTickesFull())
        return 1;
    return float(1 -
                 GetTimeLeftForNextTourTicketTimeSpan().TotalMinutes() / Period().TotalMinutes());
}

std::string PlayerStateData::GetTimeLeftForNextTourTicket() {
    return Helpers::GetTimeLeftString(GetTimeLeftForNextTourTicketTimeSpan());
}

void PlayerStateData::ConsumeTourTicket(int amount, bool save) {
    if (amount < 0) {
        Log::Error("PlayerStateData::ConsumeTourTicket - refused " + std::to_string(amount));
        return;
    }
    CheckTourTicketRefill();
    // Right after a pause the time is not known yet, but a race costs stamina at once. The refill
    // then begins at the next check that knows the time.
    if (tourTickets == TicketTable().MaxTickets)
        SetTourTokenLastRefillTime(ServerTime::IsUpdated() ? ServerTime::Now() : DateTime());
    SetTourTickets(Sum(tourTickets, -amount));
    Neighbours::StaminaSpent(amount);
    PlayerProfile::Instance().SavePlayerStateData({}, save);
}

void PlayerStateData::RefillTourTickets() {
    BuyStamina(TicketTable().RefillAmountForB, TicketTable().RefillPriceForB, "StaminaRefill");
}

void BuyStamina(int tickets, int price, const std::string& reportedAs) {
    Helpers::ShowWaitingPopup(true);
    Owe({"", {}, {{Globals::HARD_KEY, std::uint32_t(price)}}, REFILL, tickets},
        PlayerProfile::Instance().Bind([price, reportedAs](Payment payment) {
            Helpers::ShowWaitingPopup(false);
            if (payment == Payment::ARRIVED)
                ReportSpending(Globals::HARD_KEY, price, "Refill", reportedAs, "Refill");
            else if (payment == Payment::REFUSED) // another phone has spent the money
                Helpers::ShowNotEnoughFundsPopup(Globals::HARD_KEY);
        }));
}

WHEN_PAID(REFILL) {
    PlayerStateData& state = PlayerState();
    state.SetTourTickets(Sum(state.TourTickets(), reward.note.ToInt()));
    state.BoughtStaminaRefill = true;
    Neighbours::RefreshTopBar();
    co_return;
}

void PlayerStateData::RefillTourTickets(int amount) {
    if (amount < 0) {
        Log::Error("PlayerStateData::RefillTourTickets - refused " + std::to_string(amount));
        return;
    }
    SetTourTickets(Sum(tourTickets, amount));
    PlayerProfile::Instance().SavePlayerStateData(Bind([] { Neighbours::RefreshTopBar(); }));
}

void PlayerStateData::RefillTourTickets(int amount, bool clampToMax, Callback<> callback,
                                        ErrorCallback errorCallback) {
    const int sum = Sum(tourTickets, amount);
    // Stamina that he has bought above the maximum is not taken away.
    const int most = std::max(tourTickets, TicketTable().MaxTickets);
    SetTourTickets(clampToMax ? std::min(sum, most) : sum);
    Neighbours::RefreshTopBar();
    PlayerProfile::Instance().SavePlayerStateData(callback, true, errorCallback);
}

} // namespace Kwy::Player

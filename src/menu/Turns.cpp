#include "engine/Object.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "menu/TellInTurn.h"
#include "online/PlayerSide.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <algorithm>
#include <set>

// How popups that open by themselves wait for their turn: one at a time, and no more than a player
// wants to see.
namespace Kwy {

namespace {

using Turn = KWYScreenManager::Turn;

constexpr double BREATH = 0.3;           // seconds between two popups
constexpr double RESULT_WITHIN = 3;      // seconds since the menu has opened after a race
constexpr double OFFERS_AFTER = 5;       // seconds since the menu has opened after a race
constexpr double LONGEST_PAYMENT = 5;    // seconds that the hub waits for what is owed
const PerRun<std::set<Turn>> takenOnHub; // in this run
const PerRun<bool> anythingOpened;       // in this run
const PerRun<bool> isAnythingDue;

struct Arrival {
    std::function<void()> tell;
    Turn turn;
    std::string player;
    Ref<KWYScreenManager> waitsIn = {};
};
const PerRun<std::vector<std::shared_ptr<Arrival>>> arrivals; // that he has not been told of yet

bool IsOffer(Turn turn) {
    return turn >= Turn::RATING && turn <= Turn::STAMINA_OFFER;
}

bool IsOfHub(Turn turn) {
    return turn >= Turn::PAID_PURCHASES && turn <= Turn::NEW_EVENTS;
}

} // namespace

void KWYScreenManager::InTurn(Callback<> open, Turn turn) {
    const auto next =
        std::upper_bound(turns.begin(), turns.end(), turn,
                         [](Turn added, const Waiting& waiting) { return added < waiting.turn; });
    turns.insert(next, {turn, std::move(open)});
}

void TellInTurn(std::function<void()> tell, KWYScreenManager::Turn turn) {
    arrivals->push_back(
        std::make_shared<Arrival>(Arrival{std::move(tell), turn, PlayerSide::ProfileId()}));
}

bool IsMenuBusy() {
    return *isAnythingDue || ModalManager::WasAnyShown();
}

// Called when the menu opens. Popups that he missed by leaving the hub early come again.
void KWYScreenManager::OfferTurns() {
    menuOpened = SecondsSinceStart();
    const bool isBackFromRace = std::exchange(*SHOW_STAMINA_OFFER, false);
    for (int i = 0; i < int(Turn::LAST); ++i) {
        const Turn turn = Turn(i);
        if (*Hub::IS_QUIET && turn != Turn::WAITING_PACKS) // packs are the player's already
            continue;
        const bool isDue =
            IsOfHub(turn) ? !takenOnHub->contains(turn) : isBackFromRace || turn == Turn::RESULTS;
        if (const Hub::Opening open = Hub::FindOpening(turn); open && isDue)
            InTurn(Bind([open] { open(); }), turn);
    }
}

bool KWYScreenManager::IsPopupThere() {
    return Helpers::IsShowingWaitingPopup() ||
           std::ranges::any_of(interactiveElementsList, [](const Ref<InteractiveElement>& element) {
               const auto* popup = dynamic_cast<AbstractModalController*>(element.Get());
               return popup && popup->HoldsBack() && popup->object->IsActive();
           });
}

bool KWYScreenManager::MayTake(Turn turn) {
    const double secondsOpen = SecondsSinceStart() - menuOpened;
    // The result of a race comes first, and opens a moment after its screen.
    if (turn <= Turn::LEVEL_UP || turn == Turn::LAST)
        return turn == Turn::RESULTS || secondsOpen > RESULT_WITHIN ||
               !Neighbours::WaitsForResult();
    if (!ArePopupsAllowed() || (IsOfHub(turn) && !IsCurrent(MainScreen)))
        return false;
    if (IsOffer(turn))
        return secondsOpen > OFFERS_AFTER && !Neighbours::WaitsForResult();
    // Rewards still owed from a game that was killed must arrive first, or the popups would show
    // too little. A golden prize brings no items before the player claims it.
    return secondsOpen > LONGEST_PAYMENT ||
           std::ranges::all_of(PlayerState().Owed.entries, [](const Player::OwedReward& reward) {
               return reward.items.Empty();
           });
}

void KWYScreenManager::TakeTurns() {
    for (const auto& arrival : *arrivals)
        if (arrival->waitsIn != this && ArePopupsAllowed()) { // never during a lesson
            arrival->waitsIn = this;
            InTurn(Bind([arrival] {
                       std::erase(*arrivals, arrival);
                       if (arrival->player == PlayerSide::ProfileId())
                           arrival->tell();
                   }),
                   arrival->turn);
        }
    const auto next = std::ranges::find_if(
        turns, [this](const Waiting& waiting) { return MayTake(waiting.turn); });
    *isAnythingDue = next != turns.end();
    if (turns.empty())
        return;
    if (IsPopupThere()) {
        popupSeen = SecondsSinceStart();
        *anythingOpened = true;
        return;
    }
    if (next == turns.end() || Neighbours::IsCoachSpeaking() ||
        SecondsSinceStart() - popupSeen < BREATH)
        return;
    if (ModalManager::WasAnyShown()) { // popups of camp buildings are in a scene of their own
        popupSeen = SecondsSinceStart();
        return;
    }
    const Waiting taken = *next;
    turns.erase(next);
    if (IsOfHub(taken.turn) && taken.turn != Turn::RIDER_GIFT) // one gift each time the menu opens
        takenOnHub->insert(taken.turn);
    if ((taken.turn == Turn::SURVEY || taken.turn == Turn::NEW_EVENTS) && *anythingOpened)
        return;
    taken.open();
    if (IsOffer(taken.turn) && IsPopupThere())
        std::erase_if(turns, [](const Waiting& other) { return IsOffer(other.turn); });
}

} // namespace Kwy

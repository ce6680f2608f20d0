#include "player/OwedRewards.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "backend/model/Transactions.h"
#include "base/Ids.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/AmountLeft.h"
#include "player/DailyTasks.h"
#include "player/ItemSums.h"
#include "player/LocalRecords.h"
#include "player/PlayerInventory.h"
#include "player/PlayerIsThere.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/TryAgain.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

namespace Kwy::Player {

using Larkvane::Orbitune::PlatformException;
using Larkvane::Orbitune::PreconditionFailedException;
using Larkvane::Orbitune::Services::ModificationOrder;
using Larkvane::Orbitune::Services::Registry;

namespace {

std::map<std::string, WhenPaid, std::less<>>& Followers() {
    static std::map<std::string, WhenPaid, std::less<>> followers;
    return followers;
}

// Orders under way, with the callbacks that wait for their end. `unwritten` are those that only
// this run knows so far: if the game is killed after the payment, the next start must still find
// what has to follow. `refused` are those that the backend has refused: they are not tried again
// by themselves before the next start.
struct Tries {
    std::map<std::string, std::vector<Callback<void(Payment)>>> underWay;
    std::set<std::string> unwritten, refused;
    TryAgain again;
};
const PerRun<Tries> tries;

OwedList& Owed() {
    return PlayerState().Owed;
}

void SaveState() {
    PlayerProfile::Instance().SavePlayerStateData();
}

int StatusOf(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const PlatformException*>(error.get());
    return answer ? int(answer->StatusCode) : 0;
}

std::vector<int> HeldOf(const OwedReward& reward) {
    std::vector<int> amounts;
    for (const ItemsCollection* side : {&reward.items, &reward.price})
        for (const auto& [label, amount] : *side)
            amounts.push_back(PlayerInventory::Instance().GetAmountOfItems(label));
    return amounts;
}

// One attempt to pay a reward, with what its steps share.
struct Attempt {
    explicit Attempt(OwedReward owed) : reward(std::move(owed)) {}

    const OwedReward reward;
    const std::string player = PlayerSide::ProfileId();
    const std::vector<int> heldBefore = HeldOf(reward);
    // An earlier order may have arrived without its answer.
    const bool isAskedAgain = !tries->unwritten.contains(reward.name);
    Payment end = Payment::WAITS;

    bool IsPaid() const { return end == Payment::ARRIVED || end == Payment::CAME_BEFORE; }
    bool IsPlayerStillHere() const { return PlayerSide::ProfileId() == player; }
};

Task WriteDown(const Attempt& attempt) {
    const OwedReward& reward = attempt.reward;
    if (!tries->unwritten.contains(reward.name))
        co_return;
    co_await EndOfFrame(); // with all that its frame has changed
    co_await PlayerIsThere();
    if (attempt.IsPlayerStillHere() && !Owed().Knows(reward.name))
        Owed().Add(reward); // his record has been read again
    if (co_await SaveHelper::SaveSurely(PlayerProfile::PLAYER_STATE_SAVE_TAG))
        tries->unwritten.erase(reward.name);
}

// Nobody has this much, so an order with this price takes nothing. Its answer tells whether the
// backend has carried out one of the same name before.
ItemsCollection Unaffordable(ItemsCollection price) {
    for (auto& [label, amount] : price)
        amount = std::numeric_limits<std::uint32_t>::max();
    return price;
}

TaskOf<Payment> SendOrder(const Attempt& attempt) {
    const OwedReward& reward = attempt.reward;
    if (reward.items.Empty() && reward.price.Empty())
        co_return Payment::ARRIVED;
    if (tries->unwritten.contains(reward.name) || attempt.player.empty() ||
        !attempt.IsPlayerStillHere())
        co_return Payment::WAITS;
    ModificationOrder order;
    order.ProfileId = attempt.player;
    order.IdempotencyId = reward.name;
    if (!reward.items.Empty())
        order.ToAdd = reward.items;
    if (!reward.price.Empty()) // after a refusal the player does not expect to pay any more
        order.ToRemove = Owed().IsInDoubt(reward.name) ? Unaffordable(reward.price) : reward.price;
    // The backend may promise its answer for later and then know nothing of it (404), such as after
    // a restart. Sending the order again tells what became of it, but that answer may get lost in
    // the same way. If all do, the order waits: its price may have been taken.
    ErrorPtr error;
    int triesLeft = 5;
    do {
        const auto request =
            Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(order);
        co_await request->Send();
        error = request->Error();
    } while (StatusOf(error) == 404 && --triesLeft > 0);
    if (!error)
        co_return Payment::ARRIVED;
    if (IsA<PreconditionFailedException>(error))
        co_return Payment::CAME_BEFORE;
    if (StatusOf(error) == 400 || StatusOf(error) == 405) {
        Log::Warning("OwedRewards - the backend refuses " + reward.name + ": " + error->FullText());
        co_return Payment::REFUSED;
    }
    OrbituneManager::Instance().HandleErrors(error, {});
    co_return Payment::WAITS;
}

// The inventory is read after a refusal, too: another phone may have spent the money.
Task ReadInventory(Attempt& attempt) {
    const bool isEmpty = attempt.reward.items.Empty() && attempt.reward.price.Empty();
    if (attempt.end == Payment::WAITS || isEmpty)
        co_return;
    Answer<> loaded;
    PlayerInventory::Instance().LoadPlayerInventory(loaded, loaded);
    try {
        co_await loaded;
        co_return;
    } catch (const FailedAnswer&) { // a reward that was paid is his all the same
    }
    if (!attempt.IsPaid())
        co_return;
    const OwedReward& reward = attempt.reward;
    if (attempt.end == Payment::CAME_BEFORE || attempt.isAskedAgain ||
        HeldOf(reward) != attempt.heldBefore) {
        // Only the inventory tells whether the reward has arrived. Until it can be read the reward
        // stays owed. Otherwise the next pack could bring the same rider, and a booster could work
        // twice.
        attempt.end = Payment::WAITS;
    } else if (attempt.IsPlayerStillHere()) {
        PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(reward.items);
        PlayerInventory::Instance().RemoveItems_ImmediateOnlyLocal(reward.price);
    }
}

void Tell(const std::vector<Callback<void(Payment)>>& listeners, Payment end) {
    for (const auto& done : listeners)
        done.CallGuarded(end);
}

// Tries again by itself, but only after reading the inventory has shown that the backend answers.
// Otherwise a tap of the player could join an attempt that is sure to fail.
void PayLater() {
    const Component& runner = App::Current().Runner();
    tries->again.Later(runner.Bind([&runner] {
        const auto pay = runner.Bind([] {
            // Otherwise the next start pays, or the menu after the race, where the player sees it.
            if (GameDataManager::Instance().isDynamicDataLoaded && !RaceIsRunning())
                PayOwed();
        });
        PlayerInventory::Instance().LoadPlayerInventory(pay, runner.Bind(PayLater));
    }));
}

Task DoWhatFollows(const Attempt& attempt) {
    const OwedReward& reward = attempt.reward;
    co_await PlayerIsThere(); // WHEN_PAID changes his records, which a restart replaces
    const bool isStillHere = attempt.IsPlayerStillHere();
    Tell(std::exchange(tries->underWay[reward.name], {}),
         isStillHere ? attempt.end : Payment::WAITS);
    if (!isStillHere) { // the player's own records will ask again
        tries->underWay.erase(reward.name);
        co_return;
    }
    bool isDone = attempt.IsPaid();
    if (const auto follower = Followers().find(reward.source);
        isDone && follower != Followers().end())
        try {
            co_await follower->second(reward, attempt.end);
        } catch (const FailedAnswer&) { // the next PayOwed() tries again
            isDone = false;
        }
    const auto joined = tries->underWay.extract(reward.name); // callers that came meanwhile
    if (isDone) {
        Owed().MarkPaid(reward.name);
        SaveState();
    } else if (attempt.end == Payment::REFUSED && !reward.price.Empty()) {
        Owed().MarkRefused(reward.name);
        SaveState();
    } else if (attempt.end == Payment::REFUSED) {
        tries->refused.insert(reward.name);
    }
    // What is under way may wait for the player himself, such as a pack that he has not opened.
    const bool isAnyLeft = std::ranges::any_of(Owed().entries, [](const OwedReward& owed) {
        return !tries->refused.contains(owed.name) && !tries->underWay.contains(owed.name);
    });
    if (!isAnyLeft)
        tries->again.HasWorked();
    else if (!isDone && attempt.end != Payment::REFUSED)
        PayLater();
    Tell(joined.mapped(), isDone ? attempt.end : Payment::WAITS);
}

Task Pay(OwedReward reward) {
    // The backend would refuse the whole order for an amount of 0 in it.
    for (ItemsCollection* side : {&reward.items, &reward.price})
        AddItemsToItemCollection(*side, std::exchange(*side, {}));
    Attempt attempt(std::move(reward));
    co_await WriteDown(attempt);
    attempt.end = co_await SendOrder(attempt);
    co_await ReadInventory(attempt);
    co_await DoWhatFollows(attempt);
}

void Try(const OwedReward& reward, Callback<void(Payment)> done) {
    const auto [waiting, isFirst] = tries->underWay.try_emplace(reward.name);
    if (done)
        waiting->second.push_back(std::move(done));
    if (isFirst)
        App::Current().Runner().Start(Pay(reward));
}

// The name says which thing it is, never its price or something drawn at the tap. What comes once
// for ever is named after itself, so that every phone and every start forms the same name. What can
// be bought or sold again has none: another tap while the order still waits means that order.
std::string NameOf(const OwedReward& reward) {
    if (!reward.name.empty())
        return reward.name;
    for (const OwedReward& waiting : Owed().entries)
        if (waiting.source == reward.source && waiting.note == reward.note &&
            waiting.price == reward.price)
            return waiting.name;
    return NewId();
}

} // namespace

void Owe(OwedReward reward, Callback<void(Payment)> done) {
    OwedList& owed = Owed();
    reward.name = NameOf(reward);
    if (const OwedReward* before = owed.Find(reward.name)) {
        Try(*before, std::move(done));
    } else if (reward.price.Empty() && owed.Knows(reward.name)) {
        // What has a price is asked for again: older versions remembered refused orders as paid.
        done(Payment::CAME_BEFORE);
    } else {
        owed.Add(reward);
        tries->unwritten.insert(reward.name);
        // The record that owes the reward must be saved in the same frame as "claimed": alone,
        // "claimed" would mean that the player has the reward.
        PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                             PlayerProfile::Push::NONE);
        DailyTasks::CountItems(reward.items);
        Try(reward, std::move(done));
    }
}

Task Settle(OwedReward reward) {
    const std::string name = reward.name = NameOf(reward);
    Answer<Payment> paid;
    Owe(std::move(reward), paid);
    const Payment end = co_await paid;
    co_await Until([name] { return !tries->underWay.contains(name); });
    if (end == Payment::REFUSED || end == Payment::WAITS || IsOwed(name))
        throw FailedAnswer{std::make_shared<Error>("This is not paid yet: " + name)};
}

bool IsOwed(std::string_view name) {
    return Owed().Find(name) != nullptr;
}

int AmountLeft(std::string_view label) {
    int left = PlayerInventory::Instance().GetAmountOfItems(label);
    for (const OwedReward& owed : Owed().entries)
        left -= int(owed.price.ValueOr(label, 0));
    return std::max(0, left);
}

void PayOwed() {
    PlayerInventory& inventory = PlayerInventory::Instance();
    if (inventory.IsOutOfDate())
        inventory.LoadPlayerInventory();
    const std::vector<OwedReward> waiting = Owed().entries;
    for (const OwedReward& reward : waiting)
        if (!tries->refused.contains(reward.name))
            Try(reward, {});
}

bool AddWhenPaid(std::string_view source, WhenPaid task) {
    ASSERT(Followers().emplace(source, task).second, "two features follow the same payment");
    return true;
}

} // namespace Kwy::Player

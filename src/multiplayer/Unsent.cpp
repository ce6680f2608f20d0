#include "multiplayer/Unsent.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Boards.h"
#include "backend/model/Errors.h"
#include "backend/model/Message.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "online/PlayerSide.h"
#include "player/LocalRecords.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerIsThere.h"
#include "player/PlayerProfile.h"
#include "runtime/Coroutiner.h"
#include "runtime/ServerTime.h"
#include "runtime/TryAgain.h"

#include <algorithm>

namespace Kwy::Unsent {

using Larkvane::Orbitune::PlatformException;
using Larkvane::Orbitune::UndefinedObjectException;
using Larkvane::Orbitune::Services::MessageCreation;
using Larkvane::Orbitune::Services::Registry;

namespace {

constexpr const char *BOARD = "Board", *TOTAL = "Total", *PLUS = "Plus", *END = "Until";
constexpr const char *TO = "To", *MATCH = "Match", *STATE = "State";

struct Sending {
    bool isUnderWay = false;
    std::vector<Callback<>> listeners;
    Event<> allSent;
    TryAgain tryAgain;
};
const PerRun<Sending> sending;

MultiplayerStateData& Record() {
    return MultiplayerState();
}

std::vector<Value> Entries() {
    const Value& list = Record().Unsent;
    return list.IsList() ? list.Items() : std::vector<Value>();
}

void SetEntries(std::vector<Value> entries) {
    Record().Unsent = entries.empty() ? Value() : Value::List(std::move(entries));
    Record().SaveToProfile();
}

// The subject of an entry: there is only one entry for each.
std::string KeyOf(const Value& entry) {
    return entry.Has(BOARD) ? entry[BOARD].TextOr("")
                            : entry[TO].TextOr("") + " " + entry[MATCH].TextOr("");
}

void Keep(Value entry) {
    std::vector<Value> entries = Entries();
    std::erase_if(entries, [&](const Value& each) { return KeyOf(each) == KeyOf(entry); });
    entries.push_back(std::move(entry));
    SetEntries(std::move(entries));
}

void Forget(const Value& sent) {
    std::vector<Value> entries = Entries();
    // Removes an entry that was sent. If it has changed meanwhile, it stays.
    if (std::erase(entries, sent) > 0)
        SetEntries(std::move(entries));
}

// Whether the backend will never accept it. After a 403 it may: that only means that the session
// has ended.
bool IsRefused(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const PlatformException*>(error.get());
    return answer && answer->StatusCode >= 400 && answer->StatusCode < 500 &&
           answer->StatusCode != 401 && answer->StatusCode != 403 && answer->StatusCode != 408 &&
           answer->StatusCode != 429;
}

// Whether the entry is done with: sent, of no use any more, or replaced by one with the total.
TaskOf<bool> SendTotal(Value entry) {
    const std::string name = entry[BOARD].TextOr("");
    const auto end = TryParseDate(entry[END].TextOr(""));
    if (!end || (ServerTime::IsUpdated() && *end < ServerTime::Now()))
        co_return true;
    const auto board =
        Registry::LeaderboardRequestFactory().PrepareGetLeaderboardByNameRequest(name);
    co_await board->Send();
    if (!board->IsSuccessful() || !board->Result().Id)
        co_return IsA<UndefinedObjectException>(board->Error()); // there is no such ranking
    const std::string id = *board->Result().Id;
    if (entry.Has(PLUS)) {
        const auto held =
            Registry::ScoreRequestFactory().PrepareGetScoreRequest(id, PlayerSide::ProfileId());
        co_await held->Send();
        const bool isNone = IsA<UndefinedObjectException>(held->Error());
        if (!held->IsSuccessful() && !isNone)
            co_return false;
        // From now on the entry holds the total. Once that is saved, it can be sent any number of
        // times without counting twice.
        const int total = (isNone ? 0 : held->Result().Value.value_or(0)) + entry[PLUS].IntOr(0);
        std::vector<Value> entries = Entries();
        if (const auto same = std::ranges::find(entries, entry); same != entries.end()) {
            same->Remove(PLUS);
            same->Set(TOTAL, total);
            SetEntries(std::move(entries));
        }
        co_return true;
    }
    const auto sent = Registry::ScoreRequestFactory().PrepareSubmitScoreRequest(
        id, PlayerSide::ProfileId(), entry[TOTAL].IntOr(0));
    co_await sent->Send();
    co_return sent->IsSuccessful() || IsRefused(sent->Error());
}

TaskOf<bool> SendMatch(Value entry) {
    MessageCreation message;
    message.SenderProfileId = PlayerSide::ProfileId();
    message.Destination = entry[TO].TextOr("");
    message.Body = entry[STATE].TextOr("");
    message.Properties = Value::Object({{"me_type", "head_to_head"}});
    const auto sent = Registry::MessageRequestFactory().PrepareSendMessageRequest(message);
    co_await sent->Send();
    if (!sent->IsSuccessful())
        Log::Warning("OrbituneHeadToHeadManager::SendMessageWithUpdatedMatchState - error: " +
                     sent->Error()->FullText());
    co_return sent->IsSuccessful() || IsRefused(sent->Error());
}

Task SendAll() {
    const std::string player = PlayerSide::ProfileId();
    std::vector<Value> kept; // on the phone, or in the backend if the phone's disk is full
    for (bool isDone = !player.empty(); isDone;) {
        co_await Player::PlayerIsThere();
        const std::vector<Value> entries = Entries();
        if (entries.empty() || PlayerSide::ProfileId() != player)
            break;
        const Value& entry = entries.front();
        // A rival may answer at once. If the phone dies then, it must still know the player's own
        // race. So the entry is saved before it is sent.
        if (!Contains(kept, entry)) {
            co_await EndOfFrame(); // so that all changes of this frame are saved with it
            kept = Entries();
            isDone = co_await SaveHelper::SaveSurely(PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG);
            continue;
        }
        isDone = entry.Has(BOARD) ? co_await SendTotal(entry) : co_await SendMatch(entry);
        if (isDone && PlayerSide::ProfileId() == player)
            Forget(entry);
    }
    sending->isUnderWay = false;
    for (const Callback<>& listener : std::exchange(sending->listeners, {}))
        listener();
    if (IsWaiting()) {
        sending->tryAgain.Later(sending->tryAgain.Bind([] { Send(); }));
    } else {
        sending->tryAgain.HasWorked();
        sending->allSent.Raise();
    }
}

} // namespace

void AddPoints(const std::string& board, std::optional<int> known, int points, DateTime end) {
    Value entry = Value::Object({{BOARD, board}, {END, DateText(end)}});
    for (const Value& waiting : Entries())
        if (waiting[BOARD].TextOr("") == board) {
            if (waiting.Has(TOTAL))
                known = std::max(known.value_or(0), waiting[TOTAL].IntOr(0));
            else if (!known)
                points += waiting[PLUS].IntOr(0);
            else
                known = *known + waiting[PLUS].IntOr(0);
        }
    if (known)
        entry.Set(TOTAL, *known + points);
    else
        entry.Set(PLUS, points);
    Keep(std::move(entry));
}

std::optional<int> TotalOn(const std::string& board) {
    for (const Value& waiting : Entries())
        if (waiting[BOARD].TextOr("") == board && waiting.Has(TOTAL))
            return waiting[TOTAL].IntOr(0);
    return {};
}

void AddMatch(const std::string& destination, const std::string& match, const std::string& state) {
    Keep(Value::Object({{TO, destination}, {MATCH, match}, {STATE, state}}));
}

bool IsAnyMatchWaiting() {
    const std::vector<Value> entries = Entries();
    return std::ranges::any_of(entries, [](const Value& entry) { return entry.Has(TO); });
}

bool IsWaiting() {
    return !Record().Unsent.Empty();
}

Event<>& AllSent() {
    return sending->allSent;
}

void Send(Callback<> done) {
    if (!IsWaiting() && !sending->isUnderWay) {
        done();
        return;
    }
    if (done)
        sending->listeners.push_back(std::move(done));
    if (std::exchange(sending->isUnderWay, true))
        return;
    Coroutiner::StartCoroutine(SendAll());
}

// Of two totals the higher one counts; otherwise `own` does, which is mostly the later copy.
Value Merge(const Value& own, const Value& other) {
    std::vector<Value> entries = own.IsList() ? own.Items() : std::vector<Value>();
    if (other.IsList())
        for (const Value& entry : other.Items()) {
            auto* same =
                FindWhere(entries, [&](const Value& each) { return KeyOf(each) == KeyOf(entry); });
            if (!same)
                entries.push_back(entry);
            else if (same->Has(TOTAL) && entry[TOTAL].IntOr(0) > (*same)[TOTAL].IntOr(0))
                *same = entry;
        }
    return entries.empty() ? Value() : Value::List(std::move(entries));
}

} // namespace Kwy::Unsent

#include "localbackend/Messages.h"

#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/ClanLife.h"
#include "localbackend/ClanTalk.h"
#include "localbackend/Clans.h"
#include "localbackend/Computers.h"
#include "localbackend/Inventories.h"
#include "localbackend/Limits.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>

// Messages to a player or to a clan, with tags that the features read.
namespace Kwy::LocalBackend {

static const Tables MESSAGES_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS messages (
    id TEXT PRIMARY KEY, sender TEXT, destination TEXT NOT NULL, body TEXT NOT NULL,
    status TEXT NOT NULL, delivery_mode TEXT NOT NULL, created INTEGER NOT NULL, expires INTEGER,
    properties TEXT NOT NULL, claimed INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS messages_to ON messages (destination, created);
CREATE INDEX IF NOT EXISTS messages_by_end ON messages (expires) WHERE expires IS NOT NULL;
-- Riders that were sent as presents, so that none comes twice.
CREATE TABLE IF NOT EXISTS rider_gifts (
    profile TEXT, rider INTEGER, PRIMARY KEY (profile, rider)) WITHOUT ROWID;
)sql");

namespace {

const Listing MESSAGES{
    "messages",
    "id, sender, destination, body, status, delivery_mode, created, expires, properties",
    {{"id", "id"},
     {"sender", "sender"},
     {"body", "body"},
     {"status", "status"},
     {"destination", "destination"},
     {"expires", "expires", FieldKind::DATE},
     {"created", "created", FieldKind::DATE},
     {"creation_time", "created", FieldKind::DATE},
     {"delivery_mode", "delivery_mode"}},
    PROPERTY_IN_COLUMN};

std::string MessageText(const Call& call, const Rows& message) {
    ObjectText text;
    text.Add("id", message.Text(0))
        .Add("application_id", call.applicationKey)
        .Add("sender", message.Text(1))
        .Add("body", message.Text(3))
        .Add("status", message.Text(4))
        .Add("destination", message.Text(2))
        .AddDate("created", message.Date(6))
        .Add("delivery_mode", message.Text(5));
    if (message.Has(7))
        text.AddDate("expires", message.Date(7));
    return text.AddStored("properties", message.Text(8)).Text();
}

// What only the backend itself may send, because it is worth money.
bool IsGift(const Value& properties) {
    const auto is = [&](const char* key, const char* kind) {
        return properties[key].TextOr("") == kind;
    };
    return properties.Has("attachments") || is("type", "custom_reward") ||
           is("type", "league_reward") || is("me_type", "custom_reward") ||
           is("me_type", "league_reward");
}

bool IsProfile(Call& call, const std::string& id) {
    return call.db.Number("SELECT count(*) FROM profiles WHERE id = ?", {id}) != 0;
}

} // namespace

void SendGift(Call& call, const std::string& profile, const Value& properties, const Value& body) {
    call.db.Change("INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
                   "created, properties) VALUES (?, '', ?, ?, 'new', 'message', ?, ?)",
                   {call.NewId(), profile, WriteJson(body), call.now, WriteJson(properties)});
}

// Sends riders to a player after so many days: each once, even if its message is gone.
static void SendRiders(Call& call) {
    const Value& gifts = call.catalogue.Gifts();
    if (!gifts.IsList() || gifts.Empty())
        return;
    for (const Value& gift : gifts.Items()) {
        const Value &day = gift.At("day"), &rider = gift.At("rider");
        const DateTime latest = call.now - TimeSpan::FromDays(day.ToInt());
        if (call.db.Change("INSERT OR IGNORE INTO rider_gifts (profile, rider) "
                           "SELECT id, ? FROM profiles WHERE id = ? AND created <= ?",
                           {rider.ToInt(), call.profile, latest}))
            SendGift(call, call.profile, Value::Object({{"me_type", "custom_reward"}}),
                     Value::Object({{"c_id", rider}, {"c_lvl", gift.At("level")}}));
    }
}

static std::string SendMessage(Call& call) {
    const std::string& destination = call.Text("destination");
    const Value& properties = call.body["properties"];
    if (IsGift(properties))
        throw Refusal(NOT_YOURS, "Players send no gifts");
    const std::string& body = call.Text("body");
    const std::string mode = call.body["delivery_mode"].TextOr("message");
    const bool isToClan = !IsProfile(call, destination);
    Value named = properties.IsObject() ? properties : Value::Object();
    if (isToClan) // nobody speaks there under another name
        named.Set("message_name", NameOf(call, call.profile));
    const std::string tags = WriteJson(named);
    if (std::ranges::find(DELIVERY_MODES, mode) == std::end(DELIVERY_MODES))
        throw Refusal(INVALID_ARGUMENT, "There is no delivery mode \"" + mode + "\"");
    if (body.size() + tags.size() > LONGEST_MESSAGE)
        throw Refusal(INVALID_ARGUMENT, "The message is too long");
    // A player who was just removed from a clan may not know it yet, so this is no 403.
    if (isToClan && destination != ClanOf(call, call.profile))
        throw Refusal(NOT_ALLOWED, "There is no such player, and this is not the player's clan");
    const std::string id = call.NewId();
    call.db.Change("DELETE FROM messages WHERE expires <= ?", {call.now});
    call.db.Change("INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
                   "created, properties) VALUES (?, ?, ?, ?, 'new', ?, ?, ?)",
                   {id, call.profile, destination, body, mode, call.now, tags});
    if (const Value* expires = call.body.Find("expires"))
        call.db.Change("UPDATE messages SET expires = ? WHERE id = ?",
                       {ParseDate(expires->Text()), id});
    Rows message = Query().Find(call.db, MESSAGES, "id = ?", {id});
    message.Next();
    const std::string answer = MessageText(call, message);
    if (IsComputer(call, destination)) { // who reads at once and keeps no letters
        if (properties["me_type"].TextOr("") == "head_to_head")
            AnswerDuel(call, destination, body);
        call.db.Change("DELETE FROM messages WHERE id = ?", {id});
    } else if (isToClan) {
        AnswerChat(call, destination);
    }
    return answer;
}

// Those to the player and to his clan.
static std::string ListMessages(Call& call) {
    const std::string clan = ClanOf(call, call.profile);
    std::vector<std::string> wanted = call.query.Wanted("destination");
    for (const std::string& destination : wanted)
        if (destination != call.profile && IsProfile(call, destination))
            throw Refusal(NOT_YOURS, "These are the messages of somebody else");
    if (!clan.empty())
        AdvanceClan(call, clan);
    if (call.query.Filters("me_type"))
        ChallengePlayer(call);
    SendRiders(call);
    ListText messages;
    const Cells cells{call.profile, clan, call.now};
    for (Rows message = call.query.Find(
             call.db, MESSAGES,
             "destination IN (?1, ?2) AND created <= ?3 AND (expires IS NULL OR expires > ?3)",
             cells);
         message.Next();)
        messages.Add(MessageText(call, message));
    return messages.Text();
}

static std::string DeleteMessage(Call& call) {
    Rows message = call.db.Read("SELECT destination, sender FROM messages WHERE id = ?",
                                {call.Path("message")});
    if (!message.Next()) // gone already
        return YES;
    if (message.Text(0) != call.profile && message.Text(1) != call.profile)
        throw Refusal(NOT_YOURS, "This is the message of somebody else");
    call.db.Change("DELETE FROM messages WHERE id = ?", {call.Path("message")});
    return YES;
}

// Moves what is attached into the inventory, once.
static std::string ClaimMessage(Call& call) {
    const std::string& id = call.Path("message");
    Rows message = call.db.Read("SELECT destination, properties FROM messages WHERE id = ?", {id});
    if (!message.Next())
        throw Refusal(NOT_FOUND, "There is no such message");
    if (message.Text(0) != call.profile)
        throw Refusal(NOT_YOURS, "This is the message of somebody else");
    if (call.db.Change("UPDATE messages SET claimed = 1 WHERE id = ? AND claimed = 0", {id}))
        AddItems(call, call.profile, ReadAmounts(ParseJson(message.Text(1))["attachments"]));
    return YES;
}

static const Routes MESSAGES_ROUTES{
    {"POST", "/messages", "sender", CREATED, SendMessage},
    {"GET", "/messages/{application}", EVERY_SESSION, SHOWN, ListMessages},
    {"DELETE", "/messages/{message}", EVERY_SESSION, DONE, DeleteMessage},
    {"POST", "/messages/{application}/{message}/claim", "profile_id", DONE, ClaimMessage},
};

} // namespace Kwy::LocalBackend

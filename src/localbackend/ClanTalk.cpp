#include "localbackend/ClanTalk.h"

#include "base/Formats.h"
#include "base/Random.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"

namespace Kwy::LocalBackend {

namespace {

constexpr int REMEMBERED = 25; // messages in which no line comes twice
constexpr double ANSWERS = 0.6;

// One that has not been said lately, if there is any.
std::string NewLine(Call& call, const std::string& clan, const Value& lines,
                    const std::string& name) {
    std::string line;
    const std::size_t first = call.random.Index(lines.Size());
    for (std::size_t i = 0; i < lines.Size(); ++i) {
        line = lines[(first + i) % lines.Size()].Text();
        if (const std::size_t place = line.find("{0}"); place != std::string::npos)
            line.replace(place, 3, name);
        if (!call.db.Number("SELECT count(*) FROM (SELECT body FROM messages WHERE destination = ? "
                            "ORDER BY created DESC LIMIT ?) WHERE body = ?",
                            {clan, REMEMBERED, line}))
            break;
    }
    return line;
}

} // namespace

std::string NameOf(Call& call, const std::string& profile) {
    Rows row = call.db.Read("SELECT ifnull(team_name, name) FROM profiles WHERE id = ?", {profile});
    return row.Next() ? row.Text(0) : "";
}

bool Say(Call& call, const std::string& clan, const char* moment, const std::string& occasion,
         const std::string& name, DateTime when, const std::string& speaker) {
    const Value& lines = call.catalogue.Talk()[moment];
    const std::vector<std::string> computers =
        call.db.Texts("SELECT m.profile FROM members m JOIN profiles p ON p.id = m.profile "
                      "WHERE m.clan = ? AND p.computer = 1",
                      {clan});
    if (lines.Empty() || computers.empty() ||
        (!occasion.empty() &&
         call.db.Number("SELECT count(*) FROM messages WHERE destination = ? AND "
                        "properties ->> '$.occasion' = ?",
                        {clan, occasion})))
        return false;
    const std::string sender = speaker.empty() ? call.random.Choice(computers) : speaker;
    Value properties = Value::Object({{"message_name", NameOf(call, sender)}});
    if (!occasion.empty())
        properties.Set("occasion", occasion);
    call.db.Change("INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
                   "created, properties) VALUES (?, ?, ?, ?, 'new', 'message', ?, ?)",
                   {call.NewId(), sender, clan, NewLine(call, clan, lines, name), when,
                    WriteJson(properties)});
    return true;
}

void GreetMember(Call& call, const std::string& clan, const std::string& profile) {
    const std::string name = NameOf(call, profile);
    if (!name.empty())
        Say(call, clan, "greeting", "greeting/" + profile, name, call.now);
}

void AnswerChat(Call& call, const std::string& clan) {
    if (call.random.Chance(ANSWERS))
        Say(call, clan, "answer", "", NameOf(call, call.profile),
            call.now + TimeSpan::FromSeconds(call.random.Between(10, 90)));
}

} // namespace Kwy::LocalBackend

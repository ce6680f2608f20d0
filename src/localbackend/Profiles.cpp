#include "localbackend/Profiles.h"

#include "base/Find.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Computers.h"
#include "localbackend/Inventories.h"
#include "localbackend/Leagues.h"
#include "localbackend/Limits.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>

// What the game saves of a player: one profile an account, with a property for each matter.
namespace Kwy::LocalBackend {

static const Tables PROFILES_TABLES(R"sql(
-- Two properties are columns as well, because opponents and team names are looked for by them.
CREATE TABLE IF NOT EXISTS profiles (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, name TEXT, created INTEGER NOT NULL,
    updated INTEGER NOT NULL, team_name TEXT, team_rating INTEGER,
    computer INTEGER NOT NULL DEFAULT 0);
CREATE UNIQUE INDEX IF NOT EXISTS profile_of_account ON profiles (account);
CREATE INDEX IF NOT EXISTS profiles_by_update ON profiles (updated);
CREATE INDEX IF NOT EXISTS profiles_by_team ON profiles (team_name);
CREATE INDEX IF NOT EXISTS profiles_by_rating ON profiles (team_rating);
CREATE INDEX IF NOT EXISTS computers ON profiles (computer) WHERE computer = 1;
)sql");

namespace {

// The first two are properties that have a column as well: opponents are found by them.
const Listing PROFILES{"profiles",
                       "id, name, created, updated, account",
                       {{"UniqueTeamName", "team_name"},
                        {"TeamRating", "team_rating", FieldKind::NUMBER},
                        {"id", "id"},
                        {"name", "name"},
                        {"created", "created", FieldKind::DATE},
                        {"updated", "updated", FieldKind::DATE},
                        {"account_id", "account"}},
                       PROPERTY_OF_ID};

// The fields of a profile, all of them or those that a join names.
ObjectText Fields(const Call& call, const Rows& profile, const std::vector<std::string>* names) {
    const auto wanted = [&](std::string_view name) { return !names || Contains(*names, name); };
    ObjectText text;
    text.Add("id", profile.Text(0));
    if (wanted("name") && profile.Has(1))
        text.Add("name", profile.Text(1));
    if (wanted("created"))
        text.AddDate("created", profile.Date(2));
    if (wanted("updated"))
        text.AddDate("updated", profile.Date(3));
    if (wanted("is_active"))
        text.Add("is_active", true);
    if (wanted("account_id"))
        text.Add("account_id", profile.Text(4));
    if (wanted("application_id"))
        text.Add("application_id", call.applicationKey);
    return text;
}

std::string ProfileText(Call& call, const Rows& profile) {
    std::string properties = PropertiesText(call.db, profile.Text(0));
    if (call.query.Join("inventory")) // an inventory has the id of its profile
        properties.replace(properties.size() - 1, 1,
                           (properties.size() > 2 ? "," : "") +
                               ObjectText().Add("inventory_id", profile.Text(0)).Text().substr(1));
    return Fields(call, profile, nullptr).AddJson("properties", properties).Text();
}

std::string FindProfiles(Call& call, std::string_view condition, const Cells& cells) {
    ListText profiles;
    for (Rows profile = call.query.Find(call.db, PROFILES, condition, cells); profile.Next();)
        profiles.Add(ProfileText(call, profile));
    return profiles.Text();
}

// Updates the columns that repeat properties.
void Touch(Call& call, const std::string& profile) {
    constexpr const char* SQL =
        "UPDATE profiles SET updated = ?, team_name = (SELECT value ->> '$' FROM properties "
        "WHERE owner = id AND name = 'UniqueTeamName'), team_rating = (SELECT value ->> '$' "
        "FROM properties WHERE owner = id AND name = 'TeamRating') WHERE id = ?";
    call.db.Change(SQL, {call.now, profile});
}

} // namespace

void SaveProperties(Call& call, const std::string& profile, const Value& properties) {
    // The game asks before it takes a name; this is for two players who ask at the same time.
    if (const Value* name = properties.Find("UniqueTeamName");
        name && call.db.Number("SELECT count(*) FROM profiles WHERE team_name = ? AND id <> ?",
                               {name->ToText(), profile}))
        throw Refusal(INVALID_ARGUMENT, "Another team has this name");
    WriteProperties(call.db, profile, properties);
    if (call.db.Number("SELECT sum(length(value)) FROM properties WHERE owner = ?", {profile}) >
        LONGEST_PROFILE)
        throw Refusal(INVALID_ARGUMENT, "The profile is too large");
    if (const Value* score = properties.Find("LeagueLevel"))
        SetLeagueScore(call, profile, score->ToInt());
    Touch(call, profile);
}

std::string JoinedProfile(Call& call, const std::string& profile,
                          const std::vector<std::string>& names) {
    Rows row = Query().Find(call.db, PROFILES, "id = ?", {profile});
    if (!row.Next())
        return "{}";
    return Fields(call, row, &names)
        .AddJson("properties", PropertiesText(call.db, profile, names))
        .Text();
}

constexpr std::size_t PROFILE_ID = 14;

static std::string CreateProfile(Call& call) {
    if (call.body["account_id"].TextOr(call.account) != call.account)
        throw Refusal(NOT_YOURS, "This is the account of somebody else");
    // Each account has one profile. A request that is repeated after a lost answer gets the first
    // one.
    if (call.profile.empty()) {
        // Its last six signs are in the name of every new team, until the player gives it another.
        call.profile = call.NewId().substr(0, PROFILE_ID);
        call.db.Change(
            "INSERT INTO profiles (id, account, name, created, updated) VALUES (?, ?, ?, ?, ?)",
            {call.profile, call.account, call.body["name"].TextOr("None"), call.now, call.now});
        if (const Value* label = call.body.Find("profile_template")) {
            const Value& beginning = call.catalogue.Template(label->Text());
            AddItems(call, call.profile, ReadAmounts(beginning["items"]));
            SaveProperties(call, call.profile, beginning["properties"]);
        }
        if (const Value* properties = call.body.Find("properties"))
            SaveProperties(call, call.profile, *properties);
    }
    Rows profile = Query().Find(call.db, PROFILES, "id = ?", {call.profile});
    profile.Next();
    return ProfileText(call, profile);
}

static std::string ShowProfile(Call& call) {
    return FindProfiles(call, "id = ?", {call.Path("id")});
}

static std::string ListProfiles(Call& call) {
    // Each search for opponents finds others, and one for rivals finds some who have just played.
    const bool opponents = call.query.Filters("TeamRating"), rivals = call.query.Filters("updated");
    if (rivals)
        WakeComputers(call, Join(call.query.Wanted("LeagueInternalName"), ""));
    if (opponents || rivals)
        call.query.Shuffle(call.random.Between(1, 1 << 30));
    return FindProfiles(call, "1", {});
}

static std::string ChangeProfile(Call& call) {
    CheckSaveNumber(call.db, call.profile, call.body["properties"], call.saveNumber);
    if (const Value* name = call.body.Find("name"))
        call.db.Change("UPDATE profiles SET name = ? WHERE id = ?", {name->Text(), call.profile});
    if (const Value* names = call.body.Find("properties_to_remove"))
        RemoveProperties(call.db, call.profile, *names);
    const Value* properties = call.body.Find("properties");
    SaveProperties(call, call.profile, properties ? *properties : Value::Object());
    return YES;
}

static const Routes PROFILES_ROUTES{
    {"POST", "/profiles", EVERY_SESSION, CREATED, CreateProfile},
    {"GET", "/profiles/{application}/{id}", EVERY_SESSION, SHOWN, ShowProfile},
    {"GET", "/profiles/{application}", EVERY_SESSION, SHOWN, ListProfiles},
    {"PUT", "/profiles", "id", DONE, ChangeProfile},
};

} // namespace Kwy::LocalBackend

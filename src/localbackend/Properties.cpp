#include "localbackend/Properties.h"

#include "base/Database.h"
#include "localbackend/ObjectText.h"
#include "localbackend/Refusal.h"
#include "localbackend/Tables.h"

namespace Kwy::LocalBackend {

static const Tables PROPERTIES_TABLES(R"sql(
-- Properties of profiles and relation elements, one row each: they are many and large, and an
-- update names only a few. They keep the order in which they first came.
CREATE TABLE IF NOT EXISTS properties (owner TEXT NOT NULL, name TEXT NOT NULL, value TEXT NOT NULL);
CREATE UNIQUE INDEX IF NOT EXISTS property_of_owner ON properties (owner, name);

-- Saves may arrive after later ones. Each has a number that rises, and this is the last one of a
-- property; those without a number leave no row.
CREATE TABLE IF NOT EXISTS saves (
    owner TEXT, name TEXT, number INTEGER NOT NULL, PRIMARY KEY (owner, name)) WITHOUT ROWID;
)sql");

void WriteProperties(Database& db, const std::string& owner, const Value& properties) {
    for (const auto& [name, value] : properties.Pairs())
        db.Change("INSERT INTO properties (owner, name, value) VALUES (?, ?, ?) "
                  "ON CONFLICT (owner, name) DO UPDATE SET value = excluded.value",
                  {owner, name, WriteJson(value)});
}

void RemoveProperties(Database& db, const std::string& owner, const Value& names) {
    for (const Value& name : names.Items())
        db.Change("DELETE FROM properties WHERE owner = ? AND name = ?", {owner, name.Text()});
}

void CheckSaveNumber(Database& db, const std::string& owner, const Value& properties,
                     std::int64_t number) {
    if (number <= 0 || !properties.IsObject())
        return;
    for (const auto& [name, value] : properties.Pairs()) {
        const std::int64_t held =
            db.Number("SELECT number FROM saves WHERE owner = ? AND name = ?", {owner, name});
        if (held > number)
            throw Refusal(OVERTAKEN, std::to_string(held));
        db.Change("INSERT OR REPLACE INTO saves (owner, name, number) VALUES (?, ?, ?)",
                  {owner, name, number});
    }
}

// A property that the disk has damaged is left out, so that the others can still be read.
std::string PropertiesText(Database& db, const std::string& owner) {
    ObjectText properties;
    for (Rows row =
             db.Read("SELECT name, value FROM properties WHERE owner = ? AND json_valid(value) "
                     "ORDER BY rowid",
                     {owner});
         row.Next();)
        properties.AddJson(row.Text(0), row.Text(1));
    return properties.Text();
}

std::string PropertiesText(Database& db, const std::string& owner,
                           const std::vector<std::string>& names) {
    ObjectText properties;
    for (const std::string& name : names) {
        Rows row = db.Read(
            "SELECT value FROM properties WHERE owner = ? AND name = ? AND json_valid(value)",
            {owner, name});
        if (row.Next())
            properties.AddJson(name, row.Text(0));
    }
    return properties.Text();
}

} // namespace Kwy::LocalBackend

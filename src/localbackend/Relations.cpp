#include "localbackend/Relations.h"

#include "localbackend/Call.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>

// Lists of a player's larger records, such as bikes and trainings. Each element is found by the id
// of its relation and its own; only the account that wrote it sees it.
namespace Kwy::LocalBackend {

static const Tables RELATIONS_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS relations (
    id TEXT PRIMARY KEY, relation TEXT NOT NULL, element TEXT NOT NULL, type TEXT,
    account TEXT NOT NULL, ord INTEGER, created INTEGER NOT NULL);
CREATE UNIQUE INDEX IF NOT EXISTS relation_elements ON relations (relation, element);
-- A relation stays its owner's when its last element is gone. Older files lack this table.
CREATE TABLE IF NOT EXISTS relation_owners (relation TEXT PRIMARY KEY, account TEXT NOT NULL)
    WITHOUT ROWID;
INSERT OR IGNORE INTO relation_owners SELECT relation, account FROM relations;
)sql");

namespace {

const Listing RELATIONS{"relations",
                        "id, relation, element, type, ord, created",
                        {{"id", "id"},
                         {"relation_id", "relation"},
                         {"element_id", "element"},
                         {"account_id", "account"},
                         {"relation_type", "type"},
                         {"ord", "ord", FieldKind::NUMBER},
                         {"creation_time", "created", FieldKind::DATE}},
                        PROPERTY_OF_ID};

std::string ElementText(Call& call, const Rows& element) {
    ObjectText text;
    text.Add("id", element.Text(0))
        .Add("relation_id", element.Text(1))
        .Add("element_id", element.Text(2))
        .Add("account_id", call.account)
        .Add("application_id", call.applicationKey);
    if (element.Has(3))
        text.Add("relation_type", element.Text(3));
    if (element.Has(4))
        text.Add("ord", element.Number(4));
    return text.AddDate("creation_time", element.Date(5))
        .AddJson("properties", PropertiesText(call.db, element.Text(0)))
        .Text();
}

// Changes and deletions name an element by one of its fields: "?element_id=5".
std::vector<std::string> FindNamed(Call& call, const std::string& relation) {
    CheckRelation(call, relation);
    for (const auto& [key, value] : call.query.Others())
        for (const Field& field : RELATIONS.fields)
            if (field.key == key)
                return call.db.Texts("SELECT id FROM relations WHERE relation = ? AND " +
                                         std::string(field.column) + " = ?",
                                     {relation, value});
    throw Refusal(MISSING_ARGUMENT, "The address names no element");
}

} // namespace

void CheckRelation(Call& call, const std::string& relation) {
    if (call.db.Number("SELECT count(*) FROM relation_owners WHERE relation = ? AND account <> ?",
                       {relation, call.account}))
        throw Refusal(NOT_YOURS, "This relation is of somebody else");
}

static std::string CreateElement(Call& call) {
    const std::string id = call.NewId();
    const std::string relation =
        call.body.Has("relation_id") ? call.Text("relation_id") : call.NewId();
    const std::string& element = call.Text("element_id");
    CheckRelation(call, relation);
    call.db.Change("INSERT OR IGNORE INTO relation_owners (relation, account) VALUES (?, ?)",
                   {relation, call.account});
    // What is there already was made by the same request, whose answer was lost.
    const bool made = call.db.Change(
        "INSERT OR IGNORE INTO relations (id, relation, element, type, account, created) "
        "VALUES (?, ?, ?, ?, ?, ?)",
        {id, relation, element, call.body["relation_type"].TextOr(""), call.account, call.now});
    if (const Value* ord = call.body.Find("ord"); made && ord)
        call.db.Change("UPDATE relations SET ord = ? WHERE id = ?", {ord->ToInt(), id});
    if (const Value* properties = call.body.Find("properties"); made && properties)
        WriteProperties(call.db, id, *properties);
    Rows row =
        Query().Find(call.db, RELATIONS, "relation = ? AND element = ?", {relation, element});
    row.Next();
    return ElementText(call, row);
}

static std::string ListElements(Call& call) {
    CheckRelation(call, call.Path("relation"));
    ListText elements;
    for (Rows element =
             call.query.Find(call.db, RELATIONS, "relation = ?", {call.Path("relation")});
         element.Next();)
        elements.Add(ElementText(call, element));
    return elements.Text();
}

static std::string ChangeElement(Call& call) {
    const std::vector<std::string> ids = FindNamed(call, call.Text("relation_id"));
    if (ids.empty())
        throw Refusal(NOT_FOUND, "The relation has no such element");
    for (const std::string& id : ids) {
        CheckSaveNumber(call.db, id, call.body["properties"], call.saveNumber);
        if (const Value* names = call.body.Find("properties_to_remove"))
            RemoveProperties(call.db, id, *names);
        if (const Value* properties = call.body.Find("properties"))
            WriteProperties(call.db, id, *properties);
    }
    return YES;
}

static std::string DeleteElement(Call& call) {
    for (const std::string& id : FindNamed(call, call.Path("relation"))) {
        call.db.Change("DELETE FROM properties WHERE owner = ?", {id});
        call.db.Change("DELETE FROM saves WHERE owner = ?", {id});
        call.db.Change("DELETE FROM relations WHERE id = ?", {id});
    }
    return YES;
}

static const Routes RELATIONS_ROUTES{
    {"POST", "/relations", EVERY_SESSION, CREATED, CreateElement},
    {"GET", "/relations/{relation}", EVERY_SESSION, SHOWN, ListElements},
    {"PUT", "/relations", EVERY_SESSION, DONE, ChangeElement},
    {"DELETE", "/relations/{relation}", EVERY_SESSION, DONE, DeleteElement},
};

} // namespace Kwy::LocalBackend

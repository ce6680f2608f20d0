#include "localbackend/Catalogue.h"

#include "base/Dates.h"
#include "base/Formats.h"
#include "localbackend/Database.h"
#include "localbackend/Refusal.h"

#include <filesystem>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

namespace {

// The start-up pack and what its sections hold, unless an element names its own type.
constexpr const char* PACK_LABEL = "GAME_INITIALIZATION";
constexpr std::pair<const char*, const char*> SECTIONS[] = {
    {"currencies.json", "Currency"},
    {"items.json", "Item"},
    {"item_packages.json", "ItemPackage"},
    {"iap_packages.json", "IAPPackage"},
    {"settings.json", "Setting"},
    {"leagues_config.json", "LeaguesConfiguration"},
    {"other.json", ""},
};

// The day on which resources without a date of their own appeared.
constexpr const char* RELEASED = "2026-01-05T00:00:00.0000000+00:00";

const Value NONE;

Value ReadJson(const std::string& path) {
    return std::filesystem::exists(path) ? ParseJson(ReadFile(path)) : Value();
}

// A number that changes with the content and only with it.
std::int64_t VersionOf(const std::string& checksum) {
    return std::stoll(checksum.substr(0, 7), nullptr, 16);
}

void AddResource(Database& db, const Value& resource) {
    const DateTime date = ParseDate(resource["update_time"].TextOr(RELEASED));
    db.Change(
        "INSERT INTO resources (id, label, type, description, updated, version, path, mimetype, "
        "properties, json) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        {resource["id"].Text(), resource["label"].Text(), resource["resource_type"].TextOr(""),
         resource["description"].TextOr(""), date, resource["version"].LongOr(0),
         resource["path"].TextOr(""), resource["mimetype"].TextOr(""),
         resource["properties"].IsObject() ? WriteJson(resource["properties"]) : "{}",
         WriteJson(resource)});
}

} // namespace

Catalogue::Catalogue(Database& db, std::string folder) : folder(std::move(folder)) {
    db.Change("CREATE TEMP TABLE resources (id TEXT, label TEXT, type TEXT, description TEXT, "
              "updated INTEGER, version INTEGER, path TEXT, mimetype TEXT, properties TEXT, "
              "json TEXT)");
    db.Change("CREATE INDEX temp.resources_by_label ON resources (label)");
    if (this->folder.empty())
        return;

    std::vector<std::pair<std::string, std::string>> sections;
    for (const auto& [name, type] : SECTIONS)
        if (const Value elements = ReadJson(this->folder + "/pack/" + name); elements.IsList())
            sections.emplace_back(name, AddSection(db, elements, type));
    const std::string pack = MakeZip(sections), checksum = Md5(pack);
    files["pack.zip"] = pack;
    AddFile(db, Value::Object({{"label", PACK_LABEL},
                               {"path", "pack.zip"},
                               {"version", VersionOf(checksum)},
                               {"size", pack.size()},
                               {"checksum", checksum},
                               {"updated", RELEASED},
                               {"mime", "application/zip"}}));

    if (const Value list = ReadJson(this->folder + "/files.json"); list.IsList())
        for (const Value& file : list.Items())
            AddFile(db, file);
    templates = ReadJson(this->folder + "/backend/profiles.json");
    boards = ReadJson(this->folder + "/backend/boards.json");
}

// Gives the section as it goes into the pack. Ids follow from the labels, so that clients may name
// a resource by either.
std::string Catalogue::AddSection(Database& db, const Value& elements, const std::string& type) {
    Value complete = Value::List();
    for (Value element : elements.Items()) {
        const std::string& label = element.At("label").Text();
        if (!element.Has("resource_type") && !type.empty())
            element.Set("resource_type", type);
        const std::string kind = element["resource_type"].TextOr("");
        if (!element.Has("id"))
            element.Set("id", Md5(kind + "/" + label));
        contents[(kind == "Currency" ? "Item" : kind) + "/" + label] = element["content"];
        if (kind == "IAPPackage")
            storePackages[element["id"].Text()] = element["content"];
        AddResource(db, element);
        complete.Add(std::move(element));
    }
    return WriteJson(complete);
}

void Catalogue::AddFile(Database& db, const Value& file) {
    const std::string& path = file.At("path").Text();
    files.try_emplace(path);
    // The address is filled in as the caller knows it.
    AddResource(db,
                Value::Object({{"id", Md5("File/" + file.At("label").Text())},
                               {"label", file["label"]},
                               {"resource_type", "File"},
                               {"path", "{address}/files/" + path},
                               {"mimetype", file["mime"].TextOr("")},
                               {"version", file["version"]},
                               {"creation_time", RELEASED},
                               {"update_time", file["updated"]},
                               {"properties", Value::Object({{"file_size", file["size"]},
                                                             {"_checksum", file["checksum"]}})}}));
}

const Value& Catalogue::Content(std::string_view type, std::string_view label) const {
    const auto found = contents.find(std::string(type) + "/" + std::string(label));
    return found == contents.end() ? NONE : found->second;
}

const Value& Catalogue::StorePackage(const std::string& id) const {
    const auto found = storePackages.find(id);
    if (found == storePackages.end())
        throw Refusal(NOT_FOUND, "There is no store package " + id);
    return found->second;
}

const Value& Catalogue::Template(const std::string& label) const {
    const Value* found = templates.Find(label);
    if (!found)
        throw Refusal(NOT_FOUND, "There is no profile template " + label);
    return *found;
}

std::optional<std::string> Catalogue::Download(const std::string& path) const {
    const auto found = files.find(path);
    if (found == files.end())
        return std::nullopt;
    return found->second.empty() ? ReadFile(folder + "/" + path) : found->second;
}

} // namespace Kwy::LocalBackend

#include "localbackend/Catalogue.h"

#include "base/Database.h"
#include "base/Dates.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "localbackend/ObjectText.h"
#include "localbackend/Refusal.h"

#include <filesystem>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

namespace {

// The start-up pack.
constexpr const char* PACK_LABEL = "GAME_INITIALIZATION";
// These two tell clients whether anything has changed, and what they need to begin.
constexpr const char* VERSION_LABEL = "FilesVersionNumber";
constexpr const char* START_LABEL = "kwy2016_start_files";
constexpr std::string_view BUNDLE = "-Android_hd";
constexpr std::string_view TODAY = "today/"; // where files of the day are
// The sections of the pack, each with the type of its elements unless one names its own.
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

// Gives its text.
std::string AddResource(Database& db, const Value& resource) {
    std::string text = WriteJson(resource);
    const DateTime date = ParseDate(resource["update_time"].TextOr(RELEASED));
    db.Change(
        "INSERT INTO resources (id, label, type, description, updated, version, path, mimetype, "
        "properties, json) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        {resource["id"].Text(), resource["label"].Text(), resource["resource_type"].TextOr(""),
         resource["description"].TextOr(""), date, resource["version"].LongOr(0),
         resource["path"].TextOr(""), resource["mimetype"].TextOr(""),
         resource["properties"].IsObject() ? WriteJson(resource["properties"]) : "{}", text});
    return text;
}

// What the game loads when it starts: tables, trained networks and the bundles of its pictures. The
// sceneries of races are loaded with the first race in them.
void AddStartFile(Value& list, const Value& file) {
    const std::string &path = file["path"].Text(), &label = file["label"].Text();
    const auto add = [&](const char* type, const std::string& name) {
        list.Add(Value::Object({{"Type", type}, {"FileName", name}}));
    };
    if (path.starts_with("tables/") || path.starts_with("texts/") || path.starts_with(TODAY))
        add("Spreadsheet", label);
    else if (path.starts_with("networks/"))
        add("AINetwork", label);
    else if (path.starts_with("bundles/") && label.ends_with(BUNDLE) &&
             !label.starts_with("environment-"))
        add("AssetBundle", label.substr(0, label.size() - BUNDLE.size()));
}

// A file of the list as clients read it.
Value FileResource(const Value& file, const std::string& address) {
    const std::string &path = file.At("path").Text(), &label = file.At("label").Text();
    Value properties = file["properties"]; // such as the number of logos on a picture
    properties.Set("file_size", file["size"]);
    properties.Set("_checksum", file["checksum"]);
    if (path.starts_with("bundles/"))
        properties.Set("Platform", "Android");
    return Value::Object({{"id", Md5("File/" + label)},
                          {"label", label},
                          {"resource_type", "File"},
                          {"path", address + "/files/" + path},
                          {"mimetype", file["mime"].TextOr("")},
                          {"version", file["version"]},
                          {"creation_time", RELEASED},
                          {"update_time", file["updated"]},
                          {"properties", std::move(properties)}});
}

} // namespace

Catalogue::Catalogue(Database& db, std::string folder, const std::string& language)
    : folder(std::move(folder)), calendar(this->folder.empty() ? "" : this->folder + "/dated") {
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
    // The pack describes all files too, so that clients need not ask for each. Their addresses are
    // relative.
    const Value list = ReadJson(this->folder + "/files.json");
    Value described = Value::List();
    if (list.IsList())
        for (const Value& file : list.Items())
            described.Add(FileResource(file, ""));
    sections.emplace_back("files.json", WriteJson(described));
    const std::string pack = MakeZip(sections), checksum = Md5(pack);
    files["pack.zip"] = pack;
    AddFile(db, Value::Object({{"label", PACK_LABEL},
                               {"path", "pack.zip"},
                               {"version", VersionOf(checksum)},
                               {"size", pack.size()},
                               {"checksum", checksum},
                               {"updated", RELEASED},
                               {"mime", "application/zip"}}));

    if (list.IsList())
        for (const Value& file : list.Items()) {
            AddFile(db, file);
            AddStartFile(startFiles, file);
        }
    buildVersion = Md5(checksum + WriteJson(list)).substr(0, 8);
    templates = ReadJson(this->folder + "/backend/profiles.json");
    boards = ReadJson(this->folder + "/backend/boards.json");
    players = ReadJson(this->folder + "/backend/players.json");
    clans = ReadJson(this->folder + "/backend/clans.json");
    const Value translated = ReadJson(this->folder + "/backend/talk.json");
    talk = translated.Has(language) ? translated[language] : clans["lines"];
    gifts = ReadJson(this->folder + "/backend/gifts.json");
    weeklyPoints = ReadJson(this->folder + "/backend/weekly_points.json");
}

// Gives the section as it goes into the pack. Ids follow from the labels, so that clients may name
// a resource by either.
std::string Catalogue::AddSection(Database& db, const Value& elements, const std::string& type) {
    std::vector<std::string> complete;
    for (Value element : elements.Items()) {
        const std::string label = element.At("label").Text();
        if (!element.Has("resource_type") && !type.empty())
            element.Set("resource_type", type);
        const std::string kind = element["resource_type"].TextOr("");
        if (!element.Has("id"))
            element.Set("id", Md5(kind + "/" + label));
        contents[(kind == "Currency" ? "Item" : kind) + "/" + label] = element["content"];
        if (kind == "IAPPackage")
            storePackages[element["id"].Text()] = element["content"];
        complete.push_back(AddResource(db, element));
    }
    return "[" + Join(complete, ",") + "]";
}

void Catalogue::AddFile(Database& db, const Value& file) {
    files.try_emplace(file.At("path").Text());
    AddResource(db, FileResource(file, "{address}")); // filled in as the caller knows it
}

void Catalogue::OpenDay(Database& db, DateTime day, const std::string& address) {
    const DateTime midnight{day.Date().ticks, DateKind::UTC};
    const std::int64_t number = midnight.ticks / TimeSpan::FromDays(1).ticks;
    const std::string wanted = NumberText(number) + " " + address;
    if (folder.empty() || openDay == wanted)
        return;
    openDay = wanted;
    db.Change("DELETE FROM resources WHERE path LIKE '{address}/files/today/%'");
    Value start = startFiles;
    const auto add = [&](const std::string& label, std::string bytes) {
        const std::string path = std::string(TODAY) + label;
        const Value file = Value::Object({{"label", label},
                                          {"path", path},
                                          {"version", number},
                                          {"size", bytes.size()},
                                          {"checksum", Md5(bytes)},
                                          {"updated", WireDate(midnight)}});
        AddFile(db, file);
        files[path] = std::move(bytes);
        return file;
    };
    for (const auto& [label, rows] : calendar.Tables(midnight, address))
        AddStartFile(start, add(label, WriteJson(rows)));
    add(START_LABEL, WriteJson(start));
    add(VERSION_LABEL, buildVersion + " " + wanted);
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

std::optional<std::string> Catalogue::Picture(const std::string& name) const {
    const std::string path = folder + "/pictures/" + name;
    if (folder.empty() || !IsPlainFileName(name) || !std::filesystem::exists(path))
        return std::nullopt;
    return ReadFile(path);
}

} // namespace Kwy::LocalBackend

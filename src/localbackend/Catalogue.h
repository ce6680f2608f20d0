#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "localbackend/Calendar.h"

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Kwy {
class Database;
}

namespace Kwy::LocalBackend {

// What tools/pack.py wrote for all players alike: items and prices, settings, leagues, files to
// download, and how a new profile begins.
class Catalogue {
public:
    // Puts the resources into a table of their own in `db`, which lives as long as the connection.
    Catalogue(Database& db, std::string folder, const std::string& language);

    // What a resource holds; none for an unknown one. Types are "Item" (currencies too),
    // "ItemPackage", "IAPPackage", "Setting" and "LeaguesConfiguration".
    const Value& Content(std::string_view type, std::string_view label) const;
    const Value& Item(std::string_view label) const { return Content("Item", label); }
    const Value& StorePackage(const std::string& id) const; // a Refusal for an unknown one

    // How profiles of that template begin: "items" and "properties". A Refusal for an unknown one.
    const Value& Template(const std::string& label) const;
    const Value& Boards() const { return boards; }
    const Value& Players() const { return players; } // the properties of the computer players
    const Value& Clans() const { return clans; }     // and their clans
    const Value& Talk() const { return talk; }       // what they say there, by the moment
    const Value& Gifts() const { return gifts; }     // riders as presents, by the profile's age
    // What the best computer player wins in a weekly race, by stage: {"GREEN": 67, "POLKA": 3.6}.
    const Value& WeeklyPoints() const { return weeklyPoints; }

    // Puts the tables of that day among the files, and what tells clients to look for new ones.
    void OpenDay(Database& db, DateTime day, const std::string& address);
    const Calendar& Events() const { return calendar; }

    // The bytes of a file resource by the path that it names; none for anything else.
    std::optional<std::string> Download(const std::string& path) const;
    // Pictures that tables name by their address.
    std::optional<std::string> Picture(const std::string& name) const;

private:
    std::string AddSection(Database& db, const Value& elements, const std::string& type);
    void AddFile(Database& db, const Value& file);

    std::string folder;
    Calendar calendar;
    std::string openDay;
    std::string buildVersion; // changes with the content
    Value startFiles = Value::List();
    std::unordered_map<std::string, Value> contents; // by type and label, "Item/C_SOFT"
    std::unordered_map<std::string, Value> storePackages;
    std::unordered_map<std::string, std::string>
        files; // bytes made here, or none: they are in the folder
    Value templates, boards, players, clans, talk, gifts, weeklyPoints;
};

} // namespace Kwy::LocalBackend

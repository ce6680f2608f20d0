#pragma once

#include "base/Value.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kwy {
class Database;
}

namespace Kwy::LocalBackend {

// The properties of profiles and relation elements. Each is kept and replaced as a whole, with its
// numbers and the order of its keys as they came.
void WriteProperties(Database& db, const std::string& owner, const Value& properties);
void RemoveProperties(Database& db, const std::string& owner, const Value& names);
// Refuses a numbered save that arrives after a later one of the same property.
void CheckSaveNumber(Database& db, const std::string& owner, const Value& properties,
                     std::int64_t number);

std::string PropertiesText(Database& db, const std::string& owner); // a JSON object
// Only those of the names that there are.
std::string PropertiesText(Database& db, const std::string& owner,
                           const std::vector<std::string>& names);

// For lists of such owners, see Listing::property.
inline constexpr std::string_view PROPERTY_OF_ID =
    "SELECT value FROM properties WHERE owner = id AND name = ?";
// For lists with a JSON object in a column of their own.
inline constexpr std::string_view PROPERTY_IN_COLUMN = "properties -> ('$.\"' || ? || '\"')";

} // namespace Kwy::LocalBackend

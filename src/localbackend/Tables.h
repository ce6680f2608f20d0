#pragma once

#include "base/Database.h"

namespace Kwy::LocalBackend {

// Each part of the backend makes its own tables, in its own source:
//
//     static const Tables CLANS_TABLES("CREATE TABLE IF NOT EXISTS clans ...");
//
// Dates are ticks, ids hexadecimal digits; "properties" columns hold a JSON object as text.
// Players come with the tables of older versions: a new column needs a DEFAULT, unless it may be
// NULL, and whatever else changes in a table or an index that is there needs a higher version.
class Tables {
public:
    explicit Tables(const char* schema);

    static const DatabaseForm& Form(); // of the file that holds them all
};

} // namespace Kwy::LocalBackend

#pragma once

#include "base/Database.h"

namespace Kwy::LocalBackend {

// Each part of the backend makes its own tables, in its own source:
//
//     static const Tables CLANS_TABLES("CREATE TABLE IF NOT EXISTS clans ...");
//
// Dates are ticks, ids 32 hexadecimal digits; "properties" columns hold a JSON object as text.
class Tables {
public:
    explicit Tables(const char* schema);

    static const DatabaseForm& Form(); // of the file that holds them all
};

} // namespace Kwy::LocalBackend

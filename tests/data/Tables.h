#pragma once

#include "base/Texts.h"
#include "data/DownloadedSpreadsheetData.h"

#include <string>

namespace Kwy {

// Stores a table written as CSV; an empty cell means that the column is absent in that row.
inline void StoreTable(const std::string& name, const std::string& csv) {
    const std::vector<std::string> lines = SplitNonEmpty(csv, '\n');
    const std::vector<std::string> columns = Split(lines.front(), ',');
    std::vector<Value> rows;
    for (std::size_t i = 1; i < lines.size(); ++i) {
        const std::vector<std::string> cells = Split(lines[i], ',');
        Value row = Value::Object();
        for (std::size_t c = 0; c < cells.size(); ++c)
            if (!cells[c].empty())
                row.Set(columns.at(c), ReplaceAll(cells[c], ";", ","));
        rows.push_back(std::move(row));
    }
    DownloadedSpreadsheetData::SaveSpreadsheet(name, Value::List(std::move(rows)));
}

} // namespace Kwy

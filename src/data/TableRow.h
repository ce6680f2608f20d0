#pragma once

#include "base/Dates.h"
#include "base/Value.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Kwy {

// One row of a design table. A loader is a list of column rules: the column, the field that it
// fills, and what holds when the column is absent. The field's type says how the cell is read.
//
//     row("cyclist_id", rider.CyclistId);      // required
//     row("value", rider.EstimatedValue, 1000000);
//
// Errors name table, row, column and value. A default holds only for an absent column: a cell that
// is there must read.
class TableRow {
public:
    TableRow(std::string_view table, std::size_t number, const Value& cells)
        : table(table), number(number), cells(cells) {}

    template <typename T>
    void operator()(std::string_view column, T& field) const {
        Read(column, Cell(column), field);
    }
    template <typename T>
    void operator()(std::string_view column, T& field, std::type_identity_t<T> absent) const {
        if (const Value* cell = Find(column))
            Read(column, *cell, field);
        else
            field = std::move(absent);
    }

    // For what needs more than one column or a rule of its own.
    bool Has(std::string_view column) const { return Find(column) != nullptr; }
    template <typename T>
    T Get(std::string_view column) const {
        T field{};
        (*this)(column, field);
        return field;
    }
    template <typename T>
    T GetOr(std::string_view column, T absent) const {
        T field{};
        (*this)(column, field, std::move(absent));
        return field;
    }
    // Numbers in one cell; every piece must read.
    std::vector<int> Ints(std::string_view column, char separator) const;
    int HoursAsMinutes(std::string_view column) const;
    int HoursAsMinutes(std::string_view column, std::int64_t hours) const; // that were read already

    [[noreturn]] void Fail(std::string_view column, const std::string& reason) const;

private:
    const Value* Find(std::string_view column) const; // null counts as absent
    const Value& Cell(std::string_view column) const;

    void Read(std::string_view column, const Value& cell, std::string& field) const;
    void Read(std::string_view column, const Value& cell, int& field) const;
    void Read(std::string_view column, const Value& cell, std::int64_t& field) const;
    void Read(std::string_view column, const Value& cell, std::uint32_t& field) const;
    void Read(std::string_view column, const Value& cell, float& field) const;
    void Read(std::string_view column, const Value& cell, bool& field) const; // exactly 1 is yes
    void Read(std::string_view column, const Value& cell, DateTime& field) const;
    void Read(std::string_view column, const Value& cell, Color& field) const;
    void Read(std::string_view column, const Value& cell, std::vector<int>& field) const; // by ","
    template <typename T>
    void Read(std::string_view column, const Value& cell, std::optional<T>& field) const {
        Read(column, cell, field.emplace());
    }
    template <typename T>
    std::enable_if_t<std::is_enum_v<T>> Read(std::string_view column, const Value& cell,
                                             T& field) const {
        int number = 0;
        Read(column, cell, number);
        field = T(number);
    }

    std::string_view table;
    std::size_t number; // from 1
    const Value& cells;
};

// Amounts have no sign. Where they are shown or compared as plain numbers they stop at the highest.
constexpr int ShownAmount(std::uint32_t amount) {
    return int(std::min<std::uint32_t>(amount, std::numeric_limits<int>::max()));
}

// Takes a table out of the store and makes a record of each row, in order. Without the table the
// whole load fails, or there are no records where `missing` says so.
enum class Missing { FAILS, IS_EMPTY };
Value TakeTable(std::string_view table, Missing missing);

template <typename Make>
auto ReadTable(std::string_view table, Make make, Missing missing = Missing::FAILS) {
    std::vector<std::invoke_result_t<Make, const TableRow&>> records;
    const Value rows = TakeTable(table, missing);
    records.reserve(rows.Size());
    std::size_t number = 0;
    if (rows.IsList())
        for (const Value& cells : rows.Items())
            records.push_back(make(TableRow(table, ++number, cells)));
    return records;
}

} // namespace Kwy

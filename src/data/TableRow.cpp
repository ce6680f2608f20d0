#include "data/TableRow.h"

#include "base/Errors.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/DownloadedSpreadsheetData.h"

#include <cmath>
#include <limits>

namespace Kwy {

namespace {

// Tables write their numbers as texts, so nearly all cells are read without a copy.
template <typename Use>
auto WithText(const Value& cell, Use use) {
    return cell.IsText() ? use(std::string_view(cell.Text()))
                         : use(std::string_view(cell.ToText()));
}

} // namespace

void TableRow::Fail(std::string_view column, const std::string& reason) const {
    throw FormatError(std::string(table) + ", row " + std::to_string(number) + ", column " +
                      std::string(column) + ": " + reason);
}

const Value* TableRow::Find(std::string_view column) const {
    const Value* cell = cells.Find(column);
    return cell && !cell->IsNone() ? cell : nullptr;
}

const Value& TableRow::Cell(std::string_view column) const {
    const Value* cell = Find(column);
    if (!cell)
        throw MissingKeyError(std::string(table) + ", row " + std::to_string(number) +
                              ": there is no column " + std::string(column));
    return *cell;
}

void TableRow::Read(std::string_view, const Value& cell, std::string& field) const {
    field = cell.ToText();
}

void TableRow::Read(std::string_view column, const Value& cell, std::int64_t& field) const {
    const auto read = WithText(cell, [](std::string_view text) { return TryParseLong(text); });
    if (!read)
        Fail(column, "\"" + cell.ToText() + "\" is no whole number");
    field = *read;
}

void TableRow::Read(std::string_view column, const Value& cell, int& field) const {
    std::int64_t wide = 0;
    Read(column, cell, wide);
    field = int(wide);
    if (field != wide)
        Fail(column, cell.ToText() + " is too large");
}

void TableRow::Read(std::string_view column, const Value& cell, std::uint32_t& field) const {
    std::int64_t wide = 0;
    Read(column, cell, wide);
    if (wide < 0 || wide > std::numeric_limits<std::uint32_t>::max())
        Fail(column, cell.ToText() + " is no amount");
    field = std::uint32_t(wide);
}

void TableRow::Read(std::string_view column, const Value& cell, float& field) const {
    const auto read = WithText(cell, [](std::string_view text) { return TryParseDouble(text); });
    if (!read)
        Fail(column, "\"" + cell.ToText() + "\" is no number");
    field = float(*read);
    if (!std::isfinite(field))
        Fail(column, cell.ToText() + " is too large");
}

void TableRow::Read(std::string_view column, const Value& cell, bool& field) const {
    int number = 0;
    Read(column, cell, number);
    field = number == 1;
}

void TableRow::Read(std::string_view column, const Value& cell, DateTime& field) const {
    const auto read = WithText(cell, [](std::string_view text) { return TryParseDate(text); });
    if (!read)
        Fail(column, "\"" + cell.ToText() + "\" is no date");
    field = *read;
}

// Short ones are padded with zeros in front.
void TableRow::Read(std::string_view column, const Value& cell, Color& field) const {
    const std::string digits = ReplaceAll(cell.ToText(), "#", "");
    if (digits.empty() || digits.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        Fail(column, "\"" + cell.ToText() + "\" is no colour");
    field = Color::Hex(unsigned(std::stoul(digits.substr(0, 6), nullptr, 16)));
}

void TableRow::Read(std::string_view column, const Value&, std::vector<int>& field) const {
    field = Ints(column, ',');
}

std::vector<int> TableRow::Ints(std::string_view column, char separator) const {
    std::vector<int> numbers;
    for (const std::string& piece : Split(Cell(column).ToText(), separator))
        if (const auto number = TryParseInt(piece))
            numbers.push_back(*number);
        else
            Fail(column, "\"" + piece + "\" is no whole number");
    return numbers;
}

int TableRow::HoursAsMinutes(std::string_view column) const {
    return HoursAsMinutes(column, Get<int>(column));
}

int TableRow::HoursAsMinutes(std::string_view column, std::int64_t hours) const {
    if (std::abs(hours) > std::numeric_limits<int>::max() / 60)
        Fail(column, std::to_string(hours) + " hours are too long");
    return int(hours * 60);
}

Value TakeTable(std::string_view table, Missing missing) {
    Value rows = DownloadedSpreadsheetData::LoadSpreadsheet(table);
    DownloadedSpreadsheetData::RemoveSpreadsheet(table);
    if (rows.IsNone() && missing == Missing::FAILS)
        throw MissingKeyError("the table " + std::string(table) + " was not downloaded");
    return rows;
}

} // namespace Kwy

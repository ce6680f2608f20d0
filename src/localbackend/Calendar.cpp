#include "localbackend/Calendar.h"

#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"

#include <algorithm>
#include <filesystem>

namespace Kwy::LocalBackend {

namespace {

DateTime Begin(const Value& rule, std::int64_t period) {
    const DateTime first{ParseDate(rule["first"].Text()).ticks, DateKind::UTC};
    return first + TimeSpan::FromDays(double(period * rule["days"].ToLong()));
}

std::int64_t PeriodAt(const Value& rule, DateTime now) {
    return std::int64_t((now - Begin(rule, 0)).TotalDays() / rule["days"].ToDouble());
}

const std::vector<Value>& RowsOf(const Value& rule, std::int64_t period) {
    const auto& turns = rule["turns"].Items();
    return turns[std::size_t(period) % turns.size()].Items();
}

std::string Fill(const std::string& cell, std::int64_t period, const std::string& address) {
    return ReplaceAll(ReplaceAll(cell, "{n}", NumberText(period)), "{address}", address);
}

Value MakeRow(const Value& rule, const Value& pattern, std::int64_t period,
              const std::string& address) {
    Value row = Value::Object();
    for (const auto& [column, cell] : pattern.Pairs())
        row.Set(column, Fill(cell.Text(), period, address));
    for (const Value& column : rule["dates"].Items())
        if (const Value* days = row.Find(column.Text()))
            row.Set(column.Text(),
                    DateText(Begin(rule, period) + TimeSpan::FromDays(days->ToDouble())));
    return row;
}

} // namespace

Calendar::Calendar(const std::string& folder) {
    std::vector<std::string> paths;
    if (std::filesystem::exists(folder))
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            paths.push_back(entry.path());
    std::ranges::sort(paths); // folders have no order of their own
    for (const std::string& path : paths)
        rules.push_back(ParseJson(ReadFile(path)));
}

std::vector<std::pair<std::string, Value>> Calendar::Tables(DateTime day,
                                                            const std::string& address) const {
    std::vector<std::pair<std::string, Value>> tables;
    for (const Value& rule : rules) {
        Value rows = Value::List();
        const std::int64_t now = PeriodAt(rule, day);
        for (std::int64_t period = std::max<std::int64_t>(0, now - rule["before"].ToLong());
             period <= now + rule["after"].ToLong(); ++period)
            for (const Value& pattern : RowsOf(rule, period))
                rows.Add(MakeRow(rule, pattern, period, address));
        tables.emplace_back(rule["table"].Text(), std::move(rows));
    }
    return tables;
}

const Value* Calendar::RuleOf(std::string_view table) const {
    for (const Value& rule : rules)
        if (rule["table"].Text() == table)
            return &rule;
    return nullptr;
}

Value Calendar::RunningRow(std::string_view table, DateTime now) const {
    const Value* rule = RuleOf(table);
    if (!rule)
        return Value::Object();
    const std::int64_t period = PeriodAt(*rule, now);
    return MakeRow(*rule, RowsOf(*rule, period).front(), period, "");
}

std::optional<Calendar::Period> Calendar::Running(std::string_view table, DateTime now) const {
    const Value* rule = RuleOf(table);
    if (!rule)
        return std::nullopt;
    const std::int64_t period = PeriodAt(*rule, now);
    return Period{Begin(*rule, period), Begin(*rule, period + 1)};
}

static bool Names(const Value& row, const std::string& text, std::int64_t period) {
    return std::any_of(row.Pairs().begin(), row.Pairs().end(), [&](const auto& cell) {
        return Fill(cell.second.Text(), period, "") == text;
    });
}

std::optional<Calendar::Period> Calendar::Naming(const std::string& text, DateTime now) const {
    for (const Value& rule : rules) {
        const std::int64_t current = PeriodAt(rule, now);
        for (std::int64_t period = std::max<std::int64_t>(0, current - 1); period <= current + 1;
             ++period) {
            std::optional<Period> found;
            for (const Value& row : RowsOf(rule, period)) {
                if (!Names(row, text, period))
                    continue;
                const auto date = [&](std::size_t which) {
                    const Value& column = rule["dates"].Items()[which];
                    return Begin(rule, period) + TimeSpan::FromDays(row[column.Text()].ToDouble());
                };
                found = {found ? std::min(found->begin, date(0)) : date(0),
                         found ? std::max(found->end, date(1)) : date(1)};
            }
            if (found)
                return found;
        }
    }
    return std::nullopt;
}

} // namespace Kwy::LocalBackend

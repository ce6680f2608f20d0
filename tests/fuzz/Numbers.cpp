// Cells of tables: numbers and dates in whatever form somebody typed them.
#include "base/Numbers.h"

#include "base/Dates.h"
#include "base/Errors.h"

#include <cmath>

using namespace Kwy;

static void ReadNumber(std::string_view text) {
    const std::optional<std::int64_t> whole = TryParseLong(text);
    if (whole)
        ASSERT(TryParseLong(NumberText(*whole)) == whole, "a whole number written differently");
    if (const std::optional<int> small = TryParseInt(text))
        ASSERT(small == whole, "short and long disagree");
    const std::optional<double> number = TryParseDouble(text);
    ASSERT(number || !whole, "a whole number is a number");
    if (!number)
        return;
    ASSERT(std::isfinite(*number), "neither NaN nor infinity");
    const double again = ParseDouble(NumberText(*number));
    ASSERT(std::abs(again - *number) <= std::abs(*number) * 1e-14, "a number written differently");
    for (const int decimals : {0, 1, 3}) {
        const double fixed = ParseDouble(FixedText(*number, decimals));
        const double step = std::pow(10, -decimals);
        ASSERT(std::abs(fixed - *number) <= step * 0.51 + std::abs(*number) * 1e-14,
               "rounded too far");
        FixedText(float(*number), decimals);
    }
    GroupedText(Nearest(*number));
    PaddedText(Cut(*number), 3);
    CeilAmount(*number, 7);
}

static void ReadDate(std::string_view text) {
    const std::optional<DateTime> date = TryParseDate(text);
    if (!date)
        return;
    const DateTime again = ParseDate(DateText(*date));
    ASSERT(again <= *date && (*date - again).TotalSeconds() < 1, "a date written differently");
    ASSERT(DateTime::From(date->Fields()) == again, "its pieces disagree");
    for (const int months : {-13, 1, 1'000'000})
        DateText(date->AddMonths(months));
    DateText(*date + TimeSpan::FromDays(date->DayOfWeek() * 1e6));
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    ReadNumber(text);
    ReadDate(text);
    return 0;
}

#include "base/Numbers.h"

#include "base/Errors.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <locale.h>

namespace Kwy {

namespace {

enum class Reading { FINE, MALFORMED, TOO_LARGE };

bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}

// The number without blanks around it and without a plus, which the standard library does not read.
// "+-1" keeps its plus, and so is refused.
std::string_view BareNumber(std::string_view text) {
    constexpr std::string_view BLANKS = " \t\n\v\f\r";
    const std::size_t first = text.find_first_not_of(BLANKS);
    if (first == std::string_view::npos)
        return {};
    text = text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    return text;
}

std::int64_t Whole(double value) {
    constexpr double END = 9223372036854775808.0; // the first that no longer fits
    if (std::isnan(value))
        return 0;
    if (value >= END)
        return std::numeric_limits<std::int64_t>::max();
    if (value < -END)
        return std::numeric_limits<std::int64_t>::min();
    return std::int64_t(value);
}

template <typename T>
Reading ReadWhole(std::string_view text, T& result) {
    text = BareNumber(text);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), result);
    if (error == std::errc::invalid_argument || end != text.data() + text.size())
        return Reading::MALFORMED;
    return error == std::errc() ? Reading::FINE : Reading::TOO_LARGE;
}

// Checks the form of a decimal and drops what is only there for people: blanks, a plus, group
// separators. The text comes back as it is where nothing has to go, as in nearly every table cell.
std::optional<std::string_view> PlainDecimal(std::string_view text, std::string& buffer) {
    text = BareNumber(text);
    std::size_t at = text.starts_with('-') ? 1 : 0;
    const std::size_t first = at;
    std::size_t digits = 0;
    bool grouped = false;
    for (; at < text.size() && (IsDigit(text[at]) || (text[at] == ',' && at > first)); ++at) {
        digits += text[at] != ',';
        grouped |= text[at] == ',';
    }
    if (at < text.size() && text[at] == '.')
        for (++at; at < text.size() && IsDigit(text[at]); ++at)
            ++digits;
    if (digits == 0)
        return std::nullopt;
    if (at < text.size() && (text[at] == 'e' || text[at] == 'E')) {
        ++at;
        if (at < text.size() && (text[at] == '+' || text[at] == '-'))
            ++at;
        if (at == text.size() || !IsDigit(text[at]))
            return std::nullopt;
        while (at < text.size() && IsDigit(text[at]))
            ++at;
    }
    if (at != text.size())
        return std::nullopt;
    if (!grouped)
        return text;
    buffer = text;
    buffer.erase(std::remove(buffer.begin(), buffer.end(), ','), buffer.end());
    return buffer;
}

template <typename T>
Reading ReadDecimal(std::string_view text, T& result) {
    std::string buffer;
    const std::optional<std::string_view> plain = PlainDecimal(text, buffer);
    if (!plain)
        return Reading::MALFORMED;
    const auto [end, error] = std::from_chars(plain->data(), plain->data() + plain->size(), result);
    if (error == std::errc::result_out_of_range) {
        // The standard library reports too small and too large numbers alike. For us the first is
        // 0, the second an error.
        static const locale_t plainLocale = newlocale(LC_ALL_MASK, "C", nullptr);
        const double value = strtod_l(std::string(*plain).c_str(), nullptr, plainLocale);
        if (std::abs(value) > 1)
            return Reading::TOO_LARGE;
        result = T(value);
    }
    return Reading::FINE;
}

template <typename T>
T Checked(Reading reading, T result, std::string_view text, const char* wanted) {
    if (reading == Reading::MALFORMED)
        throw FormatError(fmt::format("\"{}\" is no {}", text.substr(0, 100), wanted));
    if (reading == Reading::TOO_LARGE)
        throw OverflowError(
            fmt::format("\"{}\" is too large for a {}", text.substr(0, 100), wanted));
    return result;
}

template <typename T>
std::string GeneralText(T value, int digits) {
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    return value == 0 ? "0" : fmt::format("{:.{}G}", value, digits);
}

// Rounds in decimal, as people do on paper: first to the digits that the type can promise, then,
// halves away from zero, to the wanted decimals.
template <typename T>
std::string RoundedText(T value, int decimals, int promised) {
    if (!std::isfinite(value))
        return GeneralText(value, promised);
    decimals = std::max(decimals, 0);
    const std::string scientific = fmt::format("{:.{}e}", std::abs(value), promised - 1);
    std::string digits = scientific.substr(0, 1) + scientific.substr(2, std::size_t(promised - 1));
    int whole = std::atoi(scientific.c_str() + promised + 2) + 1; // digits before the point
    if (whole < 1) {
        digits.insert(0, std::size_t(1 - whole), '0');
        whole = 1;
    }
    const std::size_t kept = std::size_t(whole) + std::size_t(decimals);
    const bool up = kept < digits.size() && digits[kept] >= '5';
    digits.resize(kept, '0');
    if (up) {
        std::size_t at = kept;
        while (at > 0 && digits[at - 1] == '9')
            digits[--at] = '0';
        if (at > 0) {
            ++digits[at - 1];
        } else {
            digits.insert(0, 1, '1');
            ++whole;
        }
    }
    const bool negative = value < 0 && digits.find_first_not_of('0') != std::string::npos;
    if (decimals > 0)
        digits.insert(std::size_t(whole), 1, '.');
    return negative ? "-" + digits : digits;
}

std::uint64_t Magnitude(std::int64_t value) {
    return value < 0 ? 0 - std::uint64_t(value) : std::uint64_t(value);
}

} // namespace

std::int64_t Nearest(double value) {
    return Whole(std::nearbyint(value));
}

std::int64_t Up(double value) {
    return Whole(std::ceil(value));
}

std::int64_t Cut(double value) {
    return Whole(value);
}

std::uint32_t CeilAmount(double factor, std::uint32_t amount) {
    return CeilAmount(factor * amount);
}

std::uint32_t CeilAmount(float factor, std::uint32_t amount) {
    double widened = 0;
    if (std::isfinite(factor))
        widened = ParseDouble(fmt::format("{}", factor));
    return CeilAmount(widened, amount);
}

std::uint32_t CeilAmount(double amount) {
    constexpr double HAIR = 0.000001; // absolute: a share of a large amount would be whole coins
    constexpr std::int64_t MOST = std::numeric_limits<std::uint32_t>::max();
    return std::uint32_t(std::clamp<std::int64_t>(Up(amount - HAIR), 0, MOST));
}

int ParseInt(std::string_view text) {
    int result = 0;
    const Reading reading = ReadWhole(text, result);
    return Checked(reading, result, text, "whole number");
}

std::int64_t ParseLong(std::string_view text) {
    std::int64_t result = 0;
    const Reading reading = ReadWhole(text, result);
    return Checked(reading, result, text, "long whole number");
}

std::optional<int> TryParseInt(std::string_view text) {
    int result = 0;
    return ReadWhole(text, result) == Reading::FINE ? std::optional(result) : std::nullopt;
}

std::optional<std::int64_t> TryParseLong(std::string_view text) {
    std::int64_t result = 0;
    return ReadWhole(text, result) == Reading::FINE ? std::optional(result) : std::nullopt;
}

float ParseFloat(std::string_view text) {
    float result = 0;
    const Reading reading = ReadDecimal(text, result);
    return Checked(reading, result, text, "decimal number");
}

double ParseDouble(std::string_view text) {
    double result = 0;
    const Reading reading = ReadDecimal(text, result);
    return Checked(reading, result, text, "decimal number");
}

std::optional<double> TryParseDouble(std::string_view text) {
    double result = 0;
    return ReadDecimal(text, result) == Reading::FINE ? std::optional(result) : std::nullopt;
}

std::string NumberText(float value) {
    return GeneralText(value, 7);
}

std::string NumberText(double value) {
    return GeneralText(value, 15);
}

std::string NumberText(std::int64_t value) {
    return fmt::to_string(value);
}

std::string FixedText(float value, int decimals) {
    return RoundedText(value, decimals, 7);
}

std::string FixedText(double value, int decimals) {
    return RoundedText(value, decimals, 15);
}

std::string PaddedText(std::int64_t value, int digits) {
    return fmt::format("{}{:0{}}", value < 0 ? "-" : "", Magnitude(value), std::max(digits, 1));
}

static std::string Grouped(std::string digits) {
    constexpr const char* THIN_SPACE = "\u2009";
    for (std::size_t at = digits.size(); at > 3;)
        digits.insert(at -= 3, THIN_SPACE);
    return digits;
}

std::string GroupedText(std::int64_t value) {
    return (value < 0 ? "-" : "") + Grouped(fmt::to_string(Magnitude(value)));
}

// Digits behind a point, a letter or the # of a colour are no whole number, and stay as they are.
std::string GroupedNumbers(std::string_view text) {
    constexpr std::string_view DIGITS = "0123456789";
    std::string grouped;
    while (!text.empty()) {
        const std::size_t number = std::min(text.find_first_of(DIGITS), text.size());
        grouped += text.substr(0, number);
        text.remove_prefix(number);
        const std::size_t end = std::min(text.find_first_not_of(DIGITS), text.size());
        const char before = grouped.empty() ? ' ' : grouped.back();
        const bool isWhole = !std::isalnum(static_cast<unsigned char>(before)) && before != '.' &&
                             before != ',' && before != '#';
        const std::string digits(text.substr(0, end));
        grouped += isWhole ? Grouped(digits) : digits;
        text.remove_prefix(end);
    }
    return grouped;
}

} // namespace Kwy

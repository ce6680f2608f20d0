#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy {

// From fractions to whole numbers. Values that are too large for the result give its largest or
// smallest one; NaN gives 0.
std::int64_t Nearest(double value); // halves to even
std::int64_t Up(double value);
std::int64_t Cut(double value); // toward zero

// For amounts of rewards: rounds up, but ignores a tiny excess that comes from rounding errors
// (110.00000001 gives 110). A float is read as its shortest decimal text first.
std::uint32_t CeilAmount(double factor, std::uint32_t amount);
std::uint32_t CeilAmount(float factor, std::uint32_t amount);
std::uint32_t CeilAmount(double amount);

// Whole numbers in texts: blanks around and a sign are allowed. The first kind throws a FormatError
// or OverflowError, the second gives none.
int ParseInt(std::string_view text);
std::int64_t ParseLong(std::string_view text);
std::optional<int> TryParseInt(std::string_view text);
std::optional<std::int64_t> TryParseLong(std::string_view text);

// Decimals in texts, whatever the device's language: "." is the point, "," groups (so "1,5" is 15),
// an exponent is allowed. Never gives NaN or infinity.
float ParseFloat(std::string_view text);
double ParseDouble(std::string_view text);
std::optional<double> TryParseDouble(std::string_view text);

// At most 7 digits: 0.1, 1234567, 1.234568E+07, 1E-05; -0 is written 0.
std::string NumberText(float value);
std::string NumberText(double value); // at most 15 digits
std::string NumberText(std::int64_t value);
inline std::string NumberText(int value) {
    return NumberText(std::int64_t(value));
}

// A fixed number of decimals, halves away from zero, judged on the decimal digits: 6.25 gives
// "6.3".
std::string FixedText(float value, int decimals);
std::string FixedText(double value, int decimals);
// Whole numbers padded with zeros to at least so many digits; the sign stands in front of them.
std::string PaddedText(std::int64_t value, int digits);
// "128 450": thin spaces between thousands, as labels show large numbers.
std::string GroupedText(std::int64_t value);
std::string GroupedNumbers(std::string_view text); // the same for those within a sentence

} // namespace Kwy

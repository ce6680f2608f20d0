#include "base/Numbers.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace Kwy {

constexpr double INFINITE = std::numeric_limits<double>::infinity();

TEST(Numbers, RoundsToWholeNumbers) {
    struct Case {
        double value;
        std::int64_t nearest, up, cut;
    };
    constexpr std::int64_t LEAST = std::numeric_limits<std::int64_t>::min();
    constexpr std::int64_t MOST = std::numeric_limits<std::int64_t>::max();
    const Case cases[] = {
        {2.5, 2, 3, 2},
        {3.5, 4, 4, 3},
        {-2.5, -2, -2, -2},
        {0.49, 0, 1, 0},
        {7, 7, 7, 7},
        {-0.5, 0, 0, 0},
        {NAN, 0, 0, 0},
        {1e300, MOST, MOST, MOST},
        {-1e300, LEAST, LEAST, LEAST},
        {INFINITE, MOST, MOST, MOST},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.value);
        EXPECT_EQ(Nearest(c.value), c.nearest);
        EXPECT_EQ(Up(c.value), c.up);
        EXPECT_EQ(Cut(c.value), c.cut);
    }
}

TEST(Numbers, RewardAmountsForgiveRoundingErrorsOnly) {
    EXPECT_EQ(CeilAmount(110.00000001), 110u);
    EXPECT_EQ(CeilAmount(110.001), 111u);
    EXPECT_EQ(CeilAmount(-3.0), 0u);
    EXPECT_EQ(CeilAmount(1e20), 4294967295u);
    EXPECT_EQ(CeilAmount(1.1f, 100), 110u); // 1.1f is 1.10000002
    EXPECT_EQ(CeilAmount(1.1, 100), 110u);
    EXPECT_EQ(CeilAmount(1.5f, 3), 5u);
    EXPECT_EQ(CeilAmount(1.1f, 2'000'000'000), 2'200'000'000u);
    EXPECT_EQ(CeilAmount(std::numeric_limits<float>::infinity(), 3), 0u);

    // Factors of one and two decimals, against the same product in whole numbers.
    for (std::uint32_t percent = 1; percent < 500; percent += 7)
        for (std::uint32_t amount = 1; amount < 3000; amount += 13)
            ASSERT_EQ(CeilAmount(float(percent) / 100, amount), (percent * amount + 99) / 100)
                << percent << " % of " << amount;
}

TEST(Numbers, ReadsWholeNumbers) {
    struct Case {
        const char* text;
        std::optional<int> value;
    };
    const Case cases[] = {
        {"42", 42},
        {" 42\n", 42},
        {"+7", 7},
        {"-7", -7},
        {"007", 7},
        {"-2147483648", -2147483647 - 1},
        {"2147483647", 2147483647},
        {"2147483648", {}},
        {"", {}},
        {" ", {}},
        {"1.0", {}},
        {"1,000", {}},
        {"+-1", {}},
        {"- 1", {}},
        {"1 2", {}},
        {"0x10", {}},
        {"+", {}},
        {"99999999999999999999999", {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(TryParseInt(c.text), c.value);
        EXPECT_EQ(TryParseLong(c.text).has_value(),
                  c.value.has_value() || std::string(c.text) == "2147483648");
    }
    EXPECT_THROW(ParseInt("abc"), FormatError);
    EXPECT_THROW(ParseInt("3000000000"), OverflowError);
    EXPECT_EQ(ParseLong("3000000000"), 3'000'000'000);
}

TEST(Numbers, ReadsDecimals) {
    struct Case {
        const char* text;
        std::optional<double> value;
    };
    const Case cases[] = {
        {"0.5", 0.5},     {"1,5", 15},   {"1,234,567.25", 1234567.25},
        {" -1.5 ", -1.5}, {"+2", 2},     {".5", 0.5},
        {"5.", 5},        {"1e3", 1000}, {"1E-3", 0.001},
        {"1e-999", 0},    {"0e999", 0},  {"1e999", {}},
        {"", {}},         {".", {}},     {"-", {}},
        {"+-1", {}},      {",5", {}},    {"1.5,5", {}},
        {"1e", {}},       {"1e+", {}},   {"1.2.3", {}},
        {"nan", {}},      {"inf", {}},   {"0x1p3", {}},
        {"1 000", {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(TryParseDouble(c.text), c.value);
    }
    EXPECT_EQ(ParseFloat("0.1"), 0.1f);
    EXPECT_THROW(ParseFloat("1e39"), OverflowError);
    EXPECT_EQ(ParseFloat("1e-60"), 0);
    EXPECT_THROW(ParseDouble("1e999"), OverflowError);
    EXPECT_THROW(ParseDouble("ten"), FormatError);
}

TEST(Numbers, WritesWithSevenDigits) {
    struct Case {
        float value;
        const char* text;
    };
    const Case cases[] = {
        {0.1f, "0.1"},
        {1234567, "1234567"},
        {12345678, "1.234568E+07"},
        {0.00001f, "1E-05"},
        {-0.0f, "0"},
        {0.0001f, "0.0001"},
        {-2.5f, "-2.5"},
        {1.0f / 3, "0.3333333"},
        {1e20f, "1E+20"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(NumberText(c.value), c.text);
    EXPECT_EQ(NumberText(0.1 + 0.2), "0.3");
    EXPECT_EQ(NumberText(-12), "-12");
}

TEST(Numbers, WritesFixedDecimals) {
    struct Case {
        double value;
        int decimals;
        const char* text;
    };
    const Case cases[] = {
        {6.25, 1, "6.3"},    {-6.25, 1, "-6.3"},         {2.5, 0, "3"},         {0.5, 0, "1"},
        {0.49, 0, "0"},      {9.96, 1, "10.0"},          {99.995, 2, "100.00"}, {2.675, 2, "2.68"},
        {-0.04, 1, "0.0"},   {0.001, 2, "0.00"},         {0.005, 2, "0.01"},    {0, 2, "0.00"},
        {1234.5, 0, "1235"}, {1e10, 1, "10000000000.0"}, {12, 3, "12.000"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(FixedText(c.value, c.decimals), c.text);
        EXPECT_EQ(FixedText(float(c.value), c.decimals), c.text);
    }
    EXPECT_EQ(FixedText(NAN, 1), "NaN");
}

TEST(Numbers, WritesPaddedAndGrouped) {
    EXPECT_EQ(PaddedText(5, 2), "05");
    EXPECT_EQ(PaddedText(-5, 2), "-05");
    EXPECT_EQ(PaddedText(123, 2), "123");
    EXPECT_EQ(PaddedText(0, 0), "0");
    EXPECT_EQ(GroupedText(128450), "128\u2009450");
    EXPECT_EQ(GroupedText(-1234567), "-1\u2009234\u2009567");
    EXPECT_EQ(GroupedText(999), "999");
    EXPECT_EQ(GroupedNumbers("+1350 coins, 0.1234, 12"), "+1\u2009350 coins, 0.1234, 12");
    EXPECT_EQ(GroupedNumbers("<color=#112233>7000</color>"), "<color=#112233>7\u2009000</color>");
    EXPECT_EQ(GroupedText(std::numeric_limits<std::int64_t>::min()),
              "-9\u2009223\u2009372\u2009036\u2009854\u2009775\u2009808");
}

} // namespace Kwy

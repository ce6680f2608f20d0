#include "base/Value.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kwy {

TEST(Value, ReadsJsonAndWritesItBack) {
    struct Case {
        const char* text;
        const char* written; // none: the same
    };
    const Case cases[] = {
        {"null", nullptr},
        {"[true,false,null]", nullptr},
        {"{\"b\":1,\"a\":{\"c\":[]}}", nullptr},            // keys keep their order
        {"{\"a\":1,\"b\":2,\"a\":3}", "{\"a\":3,\"b\":2}"}, // the first place, the later value
        {"[1.10,-0.0,1e2,3.0]", nullptr},                   // digits as written
        {"[18446744073709551615,123456789012345678901234567890]", nullptr},
        {"[9223372036854775807,-9223372036854775808]", nullptr},
        {" \n[ 1 , 2 ]\t", "[1,2]"},
        {"\xEF\xBB\xBF[1]", "[1]"},
        {"\"\\u00e9\\ud83d\\ude00\\n\\/\\u0001\"", "\"é😀\\n/\\u0001\""},
        {"\"a\xFFz\"", "\"a\uFFFDz\""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        const Value value = ParseJson(c.text);
        EXPECT_EQ(WriteJson(value), c.written ? c.written : c.text);
        EXPECT_EQ(ParseJson(WriteJson(value)), value);
    }
}

TEST(Value, RefusesWhatIsNoJson) {
    const std::string deepest = std::string(100, '[') + std::string(100, ']');
    EXPECT_EQ(WriteJson(ParseJson(deepest)), deepest);
    const std::string cases[] = {
        "",
        " ",
        "{",
        "[1,]",
        "{\"a\"}",
        "{a:1}",
        "01",
        "1.",
        "+1",
        "nan",
        "'a'",
        "\"\n\"",
        "[1] 2",
        "1e999",
        "\"\\ud800\"",
        "tru",
        "[1}",
        "/**/1",
        std::string("\0", 1),
        "[" + deepest + "]",
        std::string(1'000'000, '['),
    };
    for (const std::string& text : cases)
        EXPECT_THROW(ParseJson(text), FormatError) << text.substr(0, 50);
    try {
        ParseJson("[1,\n2,x]");
        FAIL();
    } catch (const FormatError& error) {
        EXPECT_NE(error.Message().find("line 2, column 3"), std::string::npos) << error.Message();
    }
}

TEST(Value, KeepsKindsApart) {
    EXPECT_EQ(ParseJson("3").Kind(), ValueKind::INTEGER);
    EXPECT_EQ(ParseJson("3.0").Kind(), ValueKind::DOUBLE);
    EXPECT_EQ(ParseJson("3e0").Kind(), ValueKind::DOUBLE);
    EXPECT_EQ(ParseJson("9223372036854775808").Kind(), ValueKind::DOUBLE);
    EXPECT_EQ(ParseJson("-9223372036854775809").Kind(), ValueKind::DOUBLE);
    EXPECT_FALSE(Value(3) == Value(3.0));
    EXPECT_EQ(Value(4294967295u).ToLong(), 4294967295);
    EXPECT_EQ(Value(18446744073709551615ull).ToText(), "18446744073709551615");
    EXPECT_EQ(Value(0.1f), Value(0.1));
    EXPECT_EQ(WriteJson(Value::List({3.0, 1e100, 0.1, 1e5, NAN})),
              "[3.0,1e+100,0.1,100000.0,null]");
}

// What each reader gives for each kind of value; "!" begins an error.
TEST(Value, ConvertsStrictlyAndTolerantly) {
    struct Case {
        const char* json;
        const char *flag, *whole, *decimal, *text; // "!type", "!format", "!overflow"
    };
    const Case cases[] = {
        {"null", "0", "0", "0", ""},
        {"true", "1", "1", "1", "True"},
        {"false", "0", "0", "0", "False"},
        {"7", "1", "7", "7", "7"},
        {"0", "0", "0", "0", "0"},
        {"2.5", "1", "2", "2.5", "2.5"},
        {"3.5", "1", "4", "3.5", "3.5"},
        {"1.10", "1", "1", "1.1", "1.10"},
        {"5000000000", "1", "!overflow", "5000000000", "5000000000"},
        {"1e30", "1", "!overflow", "1E+30", "1e30"},
        {"\" 7 \"", "!format", "7", "7", " 7 "},
        {"\"2.5\"", "!format", "!format", "2.5", "2.5"},
        {"\"1,5\"", "!format", "!format", "15", "1,5"},
        {"\" TRUE\"", "1", "!format", "!format", " TRUE"},
        {"\"yes\"", "!format", "!format", "!format", "yes"},
        {"\"\"", "!format", "!format", "!format", ""},
        {"\"5000000000\"", "!format", "!overflow", "5000000000", "5000000000"},
        {"[1]", "!type", "!type", "!type", "!type"},
        {"{}", "!type", "!type", "!type", "!type"},
    };
    const auto result = [](auto read) -> std::string {
        try {
            return Value(read()).ToText();
        } catch (const TypeError&) {
            return "!type";
        } catch (const FormatError&) {
            return "!format";
        } catch (const OverflowError&) {
            return "!overflow";
        }
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.json);
        const Value value = ParseJson(c.json);
        const bool none = value.IsNone();
        EXPECT_EQ(result([&] { return int(value.ToBool()); }), c.flag);
        EXPECT_EQ(result([&] { return value.ToInt(); }), c.whole);
        EXPECT_EQ(result([&] { return value.ToText(); }), c.text);
        if (c.decimal[0] == '!')
            EXPECT_EQ(result([&] { return value.ToDouble(); }), c.decimal);
        else
            EXPECT_EQ(value.ToDouble(), std::stod(c.decimal));
        EXPECT_EQ(value.IntOr(-9), c.whole[0] == '!' || none ? -9 : value.ToInt());
        EXPECT_EQ(value.DoubleOr(-9), c.decimal[0] == '!' || none ? -9 : value.ToDouble());
        EXPECT_EQ(value.BoolOr(true), c.flag[0] == '!' || none ? true : value.ToBool());
        EXPECT_EQ(value.TextOr("-"), value.IsText() ? value.Text() : "-");
    }
    EXPECT_THROW(Value(-1).ToUnsigned(), OverflowError);
    EXPECT_EQ(Value("4294967295").ToUnsigned(), 4294967295u);
    EXPECT_THROW(Value(1e39).ToFloat(), OverflowError);
    EXPECT_THROW(Value(7).Text(), TypeError);
}

TEST(Value, CopiesChangeByThemselves) {
    Value first = ParseJson("{\"list\":[1,{\"deep\":2}],\"x\":0}");
    const Value copy = first;
    first.Change("list").ChangeItem(1).Set("deep", 3);
    first.Change("list").Add("end");
    first.Remove("x");
    first.Set("new", nullptr);
    EXPECT_EQ(WriteJson(first), "{\"list\":[1,{\"deep\":3},\"end\"],\"new\":null}");
    EXPECT_EQ(WriteJson(copy), "{\"list\":[1,{\"deep\":2}],\"x\":0}");

    Value own = Value::Object();
    own.Set("self", own); // it holds a copy of its old state, not itself
    EXPECT_EQ(WriteJson(own), "{\"self\":{}}");
}

TEST(Value, FindsMembersAmongFewAndMany) {
    for (const int count : {3, 1000}) {
        Value object;
        for (int key = 0; key < count; ++key)
            object.Set("key " + std::to_string(key), key);
        object.Set("key 1", -1);
        EXPECT_TRUE(object.Remove("key 0"));
        EXPECT_FALSE(object.Remove("key 0"));
        EXPECT_EQ(object.Size(), std::size_t(count - 1));
        EXPECT_EQ(object.Pairs()[0].first, "key 1");
        EXPECT_EQ(object["key 1"].ToInt(), -1);
        EXPECT_EQ(object.At("key " + std::to_string(count - 1)).ToInt(), count - 1);
        EXPECT_TRUE(object["none"].IsNone());
        EXPECT_EQ(ParseJson(WriteJson(object)), object);
    }
    EXPECT_EQ(ParseJson("{\"a\":1,\"b\":2}"), ParseJson("{\"b\":2,\"a\":1}"));
    EXPECT_THROW(Value::Object().At("key"), MissingKeyError);
    EXPECT_THROW(Value::List({1})[1], ArgumentError);
    EXPECT_THROW(Value(1).Items(), TypeError);
    EXPECT_THROW(Value(1).Set("key", 2), TypeError);
}

} // namespace Kwy

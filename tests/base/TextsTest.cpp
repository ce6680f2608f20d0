#include "base/Texts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Kwy {

using testing::ElementsAre;

TEST(Texts, CountCharactersNotBytes) {
    EXPECT_EQ(Length("Łódź"), 4u);
    EXPECT_EQ(Length("😀"), 1u);
    EXPECT_EQ(FirstCharacters("Łódź", 2), "Łó");
    EXPECT_EQ(FirstCharacters("ab", 5), "ab");
    EXPECT_THAT(Characters("aé\xFF"), ElementsAre(U'a', U'é', 0xFFFD));
    EXPECT_EQ(FromCharacter(U'é'), "é");
    EXPECT_EQ(FromCharacter(0xD800), "\uFFFD");
    EXPECT_EQ(RepairUtf8("a\xC3"), "a\uFFFD");
    EXPECT_FALSE(IsUtf8("\xED\xA0\x80")); // half of a pair, alone
}

TEST(Texts, ChangeCaseInAllAlphabets) {
    struct Case {
        const char *lower, *upper;
    };
    const Case cases[] = {{"łódź", "ŁÓDŹ"}, {"привет", "ПРИВЕТ"}, {"île", "ÎLE"}, {"日本", "日本"}};
    for (const Case& c : cases) {
        EXPECT_EQ(UpperCase(c.lower), c.upper);
        EXPECT_EQ(LowerCase(c.upper), c.lower);
    }
    EXPECT_EQ(UpperCase("straße"), "STRASSE");
    EXPECT_TRUE(EqualsIgnoringCase("Content-Type", "content-type"));
    EXPECT_FALSE(EqualsIgnoringCase("a", "ab"));
    EXPECT_FALSE(EqualsIgnoringCase("[", "{"));
}

TEST(Texts, AreOrderedAsReadersExpect) {
    EXPECT_LT(CompareForReaders("Émile", "Zoe", "French"), 0);
    EXPECT_LT(CompareForReaders("Ärmel", "Bus", "German"), 0);
    EXPECT_GT(CompareForReaders("Ärmel", "Zug", "Swedish"), 0); // there Ä comes after Z
    EXPECT_LT(CompareForReaders("Łukasz", "Marek", "Polish"), 0);
    EXPECT_EQ(CompareForReaders("a", "a", "Klingon"), 0);
}

TEST(Texts, AreSplitAndJoined) {
    EXPECT_THAT(Split("a,,b,", ','), ElementsAre("a", "", "b", ""));
    EXPECT_THAT(Split("", ','), ElementsAre(""));
    EXPECT_THAT(SplitNonEmpty(",a,,b,", ','), ElementsAre("a", "b"));
    EXPECT_EQ(Join({"a", "", "b"}, ", "), "a, , b");
    EXPECT_EQ(Trim(" \t a b\u3000\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
    EXPECT_EQ(ReplaceAll("aaa", "aa", "b"), "ba");
    EXPECT_EQ(ReplaceAll("a-b-c", "-", "--"), "a--b--c");
    EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
}

TEST(Texts, FillPlaceholdersByPosition) {
    struct Case {
        const char *pattern, *text;
    };
    const Case cases[] = {
        {"{1} of {0}", "B of A"},   {"{0}{0}", "AA"},
        {"{2} stays", "{2} stays"}, {"{name} {} {0:00} {", "{name} {} {0:00} {"},
        {"{{0}}", "{A}"},           {"{99999999999999999999999}", "{99999999999999999999999}"},
        {"{-1}{0", "{-1}{0"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Format(c.pattern, {"A", "B"}), c.text);
    EXPECT_EQ(Format("{0} {1}", {"{1}", "B"}), "{1} B"); // what was put in is not filled again
}

} // namespace Kwy

#include "engine/text/strings.h"

#include <gtest/gtest.h>

TEST(Strings, CountsAndCutsIn16BitUnits)
{
    EXPECT_EQ(Length16("a검😀"), 4u);
    EXPECT_EQ(Cut16("😀a", 1), "");
    EXPECT_EQ(Cut16("검😀a", 3), "검😀");
    EXPECT_EQ(Cut16("ab", 5), "ab");
    EXPECT_EQ(Length16("\xE2\x82"), 1u); // a character cut off by somebody else
    EXPECT_EQ(Length16("\xED\xA0\x80\xC0\x80"), 3u);
}

TEST(Strings, TrimsUnicodeSpaces)
{
    EXPECT_EQ(Trim("\u3000\t a b\u00A0\r\n"), "a b");
    EXPECT_EQ(Trim(" \u2003 "), "");
}

TEST(Strings, HashesAsTheServiceDoes)
{
    EXPECT_EQ(Fnv1a16("a"), 0xE40C292C);
    EXPECT_EQ(Fnv1a16("guild-1"), 0xF838CD52);
}

TEST(Strings, ParsesNumbersStrictly)
{
    for (const char* good : {"12", " +12\t", "12 ", "012"})
        EXPECT_EQ(ParseInt(good), 12) << good;
    for (const char* bad : {"", " ", "+", "+-12", "1 2", "12x", "1,2", "1.0", "2147483648", "0x1"})
        EXPECT_FALSE(ParseInt(bad)) << bad;
    EXPECT_EQ(ParseLong("-9223372036854775808"), INT64_MIN);

    EXPECT_EQ(ParseFloat(" 1.5 "), 1.5f);
    EXPECT_EQ(ParseFloat("-.5e1"), -5.0f);
    EXPECT_EQ(ParseFloat("1e-60"), 0.0f);
    for (const char* bad : {"", "1,5", "1,000.0", "nan", "inf", "1e60", "e5", "1f"})
        EXPECT_FALSE(ParseFloat(bad)) << bad;
}

TEST(Strings, SplitsAndReplaces)
{
    EXPECT_EQ(Split("1//3", '/'), (std::vector<std::string_view>{"1", "", "3"}));
    EXPECT_EQ(Split("", '/').size(), 1u);
    EXPECT_EQ(ReplaceAll("a<br>b<br>", "<br>", "\n"), "a\nb\n");
}

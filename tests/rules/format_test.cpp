/*
 * Pins the text rules down by their results: placeholders filled by Format, number patterns
 * applied through FormatArgument::ToText, and the parsing and arithmetic of DateTime, BigInteger
 * and VersionNumber. Inputs and expected texts mostly stand in small tables that a loop walks. The
 * tests share no state and may run in any order.
 */
#include "rules/text/big_integer.h"
#include "rules/text/format.h"
#include "rules/text/version_number.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Format, Placeholders)
{
    // An index without an argument becomes empty text, not an error.
    EXPECT_EQ(Format("{0}/{1}", 3), "3/");
    EXPECT_EQ(Format("{", 1), "{");
    // A brace that opens no complete placeholder is copied as it stands. In "{0 {0}" the first
    // brace is given up and the inner {0} is still filled, which gives "{0 1".
    EXPECT_EQ(Format("{abc} {0 {0}{0:", 1), "{abc} {0 1{0:");
    // Inserted text isn't scanned again, so argument 0 keeps its own "{1}".
    EXPECT_EQ(Format("{1} {0} {1}", "{1}", std::string("b")), "b {1} b");
    EXPECT_EQ(Format("no arguments {0}"), "no arguments ");
    EXPECT_EQ(Format("{{0}}", 5), "{5}");
}

TEST(Format, Numbers)
{
    // Halves round away from zero, judged by the decimal digits: 1.005 gives 1.01 although the
    // nearest double lies just below it. A result that rounds to zero loses its minus sign.
    // Patterns with a colon fill their digits from the right, so 12345 in "0:00" is 123:45.
    const std::tuple<FormatArgument, const char*, const char*> cases[] = {
        {7, "", "7"},
        {0.1f, "", "0.1"},
        {1.0f, "", "1"},
        {127.99999f, "", "128"},
        {100000.0, "", "100000"},
        {INT64_MIN, "", "-9223372036854775808"},
        {5, "D2", "05"},
        {-5, "D2", "-05"},
        {123, "D2", "123"},
        {0.25, "F1", "0.3"},
        {1.005, "F2", "1.01"},
        {-0.04, "F1", "0.0"},
        {9.96f, "F1", "10.0"},
        {0.5f, "F0", "1"},
        {0.0004f, "F3", "0.000"},
        {3, "F2", "3.00"},
        {1234567, "N0", "1,234,567"},
        {-999.5, "N0", "-1,000"},
        {999, "N0", "999"},
        {0, "N0", "0"},
        {1e21, "N0", "1,000,000,000,000,000,000,000"},
        {7.4, "00:00", "00:07"},
        {90, "00:00", "00:90"},
        {100, "00:00", "01:00"},
        {1, "day|days", "day"},
        {2, "day|days", "days"},
        {12345, "0:00", "123:45"},
        {5, "0.#", "5"},
        {5.25, "0.#", "5.3"},
        {5, "0.0", "5.0"},
        {0, "#,0", "0"},
        {1234.5, "#,0", "1,235"},
        {7, "00", "07"},
    };
    for (const auto& [value, format, text] : cases)
        EXPECT_EQ(value.ToText(format), text) << format;
    EXPECT_EQ(Format("{0:N0}", BigInteger(INT64_MAX) * 1000), "9,223,372,036,854,775,807,000");
    EXPECT_EQ(Format("{0:F2}", NAN), "nan");
}

TEST(Format, Dates)
{
    const DateTime time(2024, 5, 1, 8, 30, 0, DateTime::Zone::Utc);
    EXPECT_EQ(Format("{0:o}", time), "2024-05-01T08:30:00.0000000Z");
    EXPECT_EQ(Format("{0:yyyyMMddHHmmss}|{0:M/d H:mm}", time), "20240501083000|5/1 8:30");
}

TEST(DateTime, Parses)
{
    const DateTime time(2024, 5, 1, 8, 30, 9);
    const auto exact = [](const char* text) { return DateTime::ParseExact(text, {"MM/dd/yyyy HH:mm:ss", "M/d/yyyy"}); };
    EXPECT_EQ(exact("05/01/2024 08:30:09"), time);
    EXPECT_EQ(exact("5/1/2024"), time.Date());
    for (const char* bad : {"", "02/30/2024 08:30:09", "05/01/2024 24:30:09", "05/01/2024 08:30:09 ", "5/1/24"})
        EXPECT_FALSE(exact(bad)) << bad;

    // All of these are 08:30:09 in UTC: 17:30 at +09:00 and 03:30 at -0500 are shifted, and a text
    // without a zone is taken as it is.
    for (const char* same : {"2024-05-01T08:30:09Z", "2024-05-01 08:30:09", "05/01/2024 08:30:09",
                             "2024-05-01T17:30:09.000000000+09:00", "2024-05-01T03:30:09-0500"})
        EXPECT_EQ(DateTime::Parse(same), time) << same;
    EXPECT_EQ(DateTime::Parse("2024-05-01T08:30:09.5Z")->Ticks(), time.Ticks() + TimeSpan::kSecond / 2);
    for (const char* bad : {"", "soon", "2024-05", "2024-13-01", "2024-05-01T8", "2024-05-01T08:30:09X"})
        EXPECT_FALSE(DateTime::Parse(bad)) << bad;
}

TEST(DateTime, Calendar)
{
    // That is 739,006 days since the first day of year 1, with 864,000,000,000 ticks to a day.
    EXPECT_EQ(DateTime(2024, 5, 1).Ticks(), 638'501'184'000'000'000);
    EXPECT_EQ(DateTime(2024, 5, 5).DayOfWeek(), 0);
    EXPECT_EQ(DateTime(2024, 2, 28).AddDays(1).Day(), 29);
    // Sums beyond either end of the calendar stop at that end instead of overflowing.
    EXPECT_EQ(DateTime::MaxValue().AddDays(1), DateTime::MaxValue());
    EXPECT_EQ(DateTime::MinValue() - TimeSpan::MaxValue(), DateTime::MinValue());
    EXPECT_EQ(DateTime::MaxValue().ToText("yyyy-MM-dd HH:mm:ss.fff"), "9999-12-31 23:59:59.999");
    EXPECT_EQ(DateTime::FromUnixMilliseconds(0), DateTime(1970, 1, 1));
    const TimeSpan span = TimeSpan::FromHours(25.5);
    EXPECT_EQ(std::tuple(span.Days(), span.Hours(), span.Minutes()), std::tuple(1, 1, 30));
}

TEST(BigInteger, AddsBeyondFloats)
{
    // This is the largest float, 2^128 - 2^104. A float would lose the 1 added below; the last
    // digit 1 shows that the sum is exact.
    const BigInteger largest = BigInteger::FromFloat(3.4028235e38f);
    EXPECT_EQ((largest + 1).ToText(), "340282346638528859811704183484516925441");
    EXPECT_EQ((largest + 1) % largest, 1);
    EXPECT_EQ(largest.ToLong(), INT64_MAX);
    EXPECT_EQ((BigInteger(0) - largest).ToLong(), INT64_MIN);
    EXPECT_EQ(BigInteger::FromFloat(-2.9), -2);
    EXPECT_LT(BigInteger(5), largest);
}

TEST(VersionNumber, ComparesByParts)
{
    const auto version = [](const char* text) { return VersionNumber::Parse(text); };
    // A missing part counts as less than a zero.
    EXPECT_LT(version("1.7"), version("1.7.0"));
    EXPECT_LT(version("1.2.3"), version("1.10.0"));
    for (const char* bad : {"", "1", "1.x", "1.-2", "1.2.3.4.5"})
        EXPECT_FALSE(version(bad)) << bad;
}

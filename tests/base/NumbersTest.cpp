/*
 * Pins how numbers become text and how text is read back. Writers are told the digits and the
 * separator, while ReadNumber takes point or comma, in several scripts, and gives nullopt for what
 * isn't wholly one number.
 */
#include "base/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Numbers, GeneralTextIsShortAndReadsBack) {
  const std::pair<double, const char*> cases[] = {
      {0, "0"},           {-0.0, "0"},
      {1000, "1000"},     {0.1 + 0.2, "0.3"},
      {-12.5, "-12.5"},   {0.00001, "0.00001"},
      {1.5e-7, "1.5E-7"}, {123456789012345, "123456789012345"},
      {2e20, "2E20"},     {25.4 / 3, "8.46666666666667"}};
  for (const auto& [value, text] : cases) {
    EXPECT_EQ(GeneralText(value, 15, '.'), text);
    // Fifteen digits can't hold every double, so the tolerance grows with the value; for 0 it is 0
    // and asks for equality.
    EXPECT_NEAR(ReadNumber(text).value(), value, std::abs(value) * 1e-14);
  }
  EXPECT_EQ(GeneralText(1234.5678, 6, ','), "1234,57");
}

TEST(Numbers, FixedTextRoundsAsPeopleDo) {
  // As a double, 1.005 lies slightly below its text, so rounding the bare binary value would give
  // 1.00.
  EXPECT_EQ(FixedText(1.005, 2, '.'), "1.01");
  EXPECT_EQ(FixedText(-2.5, 0, '.'), "-3");
  EXPECT_EQ(FixedText(-0.001, 2, '.'), "0.00");
  EXPECT_EQ(FixedText(1234.5, 3, ','), "1234,500");
}

TEST(Numbers, ReadsEitherSeparatorAndRefusesTheRest) {
  for (const char* text : {"1.5", "1,5", " 1.5 ", "15E-1"})
    EXPECT_EQ(ReadNumber(text), 1.5) << text;
  for (const char* text : {"", "-", "inf", "nan", "0x10", "1.5mm", "1,234.5", "1 5", "1e999"})
    EXPECT_EQ(ReadNumber(text), std::nullopt) << text;
  for (const char* text : {"١٫٥", "۱٫۵", "१.५", "１．５", "١،٥"})
    EXPECT_EQ(ReadNumber(text), 1.5) << text;
  // One separator before three last digits may be a decimal or a thousands sign: "1,200" could
  // mean 1.2 or 1200. The Arabic decimal sign below leaves no such doubt.
  for (const char* text : {"۱٬۲۰۰", "۱،۲۰۰", "1,200"}) EXPECT_TRUE(LooksGrouped(text)) << text;
  EXPECT_FALSE(LooksGrouped("۱٫۲۰۰"));
  for (const char* text : {"\u22125", "\uFF0D5"}) EXPECT_EQ(ReadNumber(text), -5) << text;
  EXPECT_EQ(ReadInteger("۳۰"), 30);
  EXPECT_EQ(ReadInteger("0x1F"), 31);
  EXPECT_EQ(ReadInteger("-7"), -7);
  for (const char* text : {"", "1.5", "99999999999", "0x"})
    EXPECT_EQ(ReadInteger(text), std::nullopt);
}

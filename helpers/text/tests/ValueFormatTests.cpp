/*
 * Pins down the exact output of the value formatters, their different treatment of zero, units and
 * rounding, and the parsing and rounding helpers beside them. FormatUnitText is driven by a table
 * of cases, the others by small lambdas that format into a shared buffer and return a copy.
 * Expected texts begin with the sign mark or a space, so a change in that first column fails too.
 */
#include "helpers/text/ValueFormat.h"

#include <gtest/gtest.h>

#include <cmath>

#include "platform/testing/PrintGbk.h"

struct UnitCase {
    double value;
    int64_t base;
    int64_t divisor;
    int decimals;
    unsigned flags;
    // When not 0, this picks the unit in place of the value: 345678912 with magnitude 5000 stays
    // without 亿.
    int64_t magnitude;
    const char* text;
};
class FormatUnit : public testing::TestWithParam<UnitCase> {};
TEST_P(FormatUnit, ShowsWhatATraderReads) {
    const UnitCase& c = GetParam();
    char out[64];
    EXPECT_TRUE(FormatUnitText(c.value, c.base, c.divisor, c.decimals, out, c.flags, c.magnitude));
    EXPECT_EQ(CString(out), CString(c.text));
}
// With two decimals 99999960 is 9999.996万, which would round to 10000.00万 and so moves up to
// 1.00亿; 99999940 stays 9999.99万. Without decimals a number in a unit is cut off, giving 9999万.
// The base is compared before dividing: 1050 against 1000 gives "+", then 10.50. With
// VF_MINUS_MARK the minus stands in the first column, otherwise after the space. A divisor of 0
// acts as 1.
INSTANTIATE_TEST_SUITE_P(
    , FormatUnit,
    testing::Values(
        UnitCase{-0.0, 0, 1, 2, VF_ZERO_BLANK, 0, " -"}, UnitCase{0, 0, 1, 2, 0, 0, " 0"},
        UnitCase{0, 0, 1, 2, VF_PERCENT, 0, " 0.00%"}, UnitCase{0, 0, 1, 2, VF_ZERO_DASH | VF_PERCENT, 0, " -"},
        UnitCase{0, 0, 1, 2, VF_ZERO_DASH | VF_ZERO_DECIMALS, 0, " 0.00"},
        UnitCase{345678912, 0, 1, 2, VF_AUTO_UNIT, 0, " 3.46亿"},
        UnitCase{345678912, 0, 1, 2, VF_AUTO_UNIT, 5000, " 345678912"},
        UnitCase{2.5e12, 0, 1, 2, VF_AUTO_UNIT, 0, " 2.50万亿"},
        UnitCase{99999960, 0, 1, 2, VF_AUTO_UNIT, 0, " 1.00亿"},
        UnitCase{99999940, 0, 1, 2, VF_AUTO_UNIT, 0, " 9999.99万"},
        UnitCase{99999960, 0, 1, 0, VF_AUTO_UNIT, 0, " 9999万"},
        UnitCase{999999960000, 0, 1, 2, VF_AUTO_UNIT, 0, " 1.00万亿"},
        UnitCase{9999.6, 0, 1, 2, VF_AUTO_UNIT, 0, " 1.00万"}, UnitCase{9999.6, 0, 1, 0, VF_AUTO_UNIT, 0, " 10000"},
        UnitCase{-0.004, 0, 1, 2, VF_PERCENT, 0, " 0.00%"}, UnitCase{12345, 0, 1, 0, VF_AUTO_UNIT, 0, " 1万"},
        UnitCase{5e9, 0, 1, 0, 0, 0, " 5000000000"}, UnitCase{1050, 1000, 100, 2, VF_PLUS_MARK, 0, "+10.50"},
        UnitCase{999.9, 1000, 1, 1, VF_MINUS_MARK, 0, "-999.9"}, UnitCase{-500, 0, 100, 2, VF_MINUS_MARK, 0, "-5.00"},
        UnitCase{-500, 0, 100, 2, 0, 0, " -5.00"}, UnitCase{42, 0, 1, -6, 0, 0, " 000042"},
        UnitCase{1e80, 0, 1, 2, 0, 0, " -"}, UnitCase{NAN, 0, 1, 2, 0, 0, " -"},
        UnitCase{123456, 0, 1, 2, VF_UNIT_100M, 0, " 123456.00"},
        UnitCase{123456, 0, 0, 1, VF_UNIT_10K, 0, " 12.3万"}));

TEST(ValueFormat, TheOtherFormattersKeepTheirWays) {
    char out[64];
    // The comma operator fills the buffer first and copies it afterwards.
    const auto amount = [&](double value) { return FormatAmountText(value, 2, out), CString(out); };
    // Larger numbers get fewer decimals than asked for: one at 2000亿, none at 200万亿.
    EXPECT_EQ(amount(2e11), " 2000.0亿");
    EXPECT_EQ(amount(2e14), " 200万亿");
    EXPECT_EQ(amount(0), " -");

    const auto number = [&](int value, int decimals, unsigned flags) {
        return FormatLongText(value, 0, 100, decimals, out, flags), CString(out);
    };
    EXPECT_EQ(number(1234, 11, VF_PLUS_MARK), "+12.34");
    EXPECT_EQ(number(-1234, 2, VF_MINUS_MARK | VF_PERCENT), "-12.34%");
    EXPECT_EQ(number(0, 2, VF_ZERO_DECIMALS), " 0.00");
    // Zero without flags is a dash here, whereas FormatUnitText writes 0.
    EXPECT_EQ(number(0, 2, 0), " -");

    const auto traditional = [&](double value, int decimals, unsigned flags) {
        return FormatDoubleText(value, 1, decimals, out, flags), CString(out);
    };
    // 千億 is 1e11, so 2.5e12 gives 25.00. Without decimals the unit is 萬億 and 2.5 is cut to 2.
    EXPECT_EQ(traditional(2.5e12, 2, VF_AUTO_UNIT), " 25.00千億");
    EXPECT_EQ(traditional(2.5e12, 0, VF_AUTO_UNIT), " 2萬億");
    EXPECT_EQ(traditional(99999960, 2, VF_AUTO_UNIT), " 1.00億");
    EXPECT_EQ(traditional(5e9, 0, 0), " 5000000000");
    EXPECT_EQ(traditional(0, 0, VF_ZERO_BLANK), " ");
}

TEST(ValueFormat, ReadsBackWhatItWrote) {
    EXPECT_EQ(ParseScaledText("1.25", 0, 100, 2), 125);
    // Missing decimals are filled up: 12.5 counts as 12.50.
    EXPECT_EQ(ParseScaledText("12.5", 0, 100, 2), 1250);
    EXPECT_EQ(ParseScaledText("0.05", 0, 100, 2), 5);
    // The quotient is -3.5: nearest goes away from zero to -4, up gives -3, down gives -4.
    EXPECT_EQ(DivideRounded(-7, 2, 0), -4);
    EXPECT_EQ(DivideRounded(-7, 2, 1), -3);
    EXPECT_EQ(DivideRounded(-7, 2, -1), -4);
    // Adding b - 1 to a before dividing would overflow 32 bits here.
    EXPECT_EQ(CeilDiv(0xFFFFFFFF, 2), 0x80000000u);
    // The double nearest to 1.005 lies just below it, so plain scaling and rounding could yield
    // 1.00.
    EXPECT_DOUBLE_EQ(RoundToDecimals(1.005, 2), 1.01);
    EXPECT_DOUBLE_EQ(RoundToDecimals(-2.345, 2), -2.35);
}

// A run of skipped places is spoken as a single 零, also across the groups of four digits:
// 100000001 is 一亿零一. In the last case the 亿 group is 10200 and so contains a 万 of its own.
TEST(ValueFormat, SaysNumbersInChinese) {
    const std::pair<double, const char*> cases[] = {{0, "零"},
                                                    {105.2, "一百零五点二"},
                                                    {10, "一十"},
                                                    {10010, "一万零一十"},
                                                    {100000001, "一亿零一"},
                                                    {100010000, "一亿零一万"},
                                                    {0.05, "零点零五"},
                                                    {123400000000, "一千二百三十四亿"},
                                                    {1020034005678., "一万零二百亿三千四百万五千六百七十八"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(FormatChineseNumber(value), text) << value;
}

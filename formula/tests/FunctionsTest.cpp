/*
 * Checks the functions and operators of the formula language against figures worked out by hand,
 * and against plain loops or fixed counts where a table row is not enough. Each row goes through
 * one parameterised test, which compiles the source, calculates it over day bars made from the
 * closes and compares the result bar by bar. The later tests call the same fixture directly for
 * windows of many lengths, rounding over thousands of bars, counts that change and counts that are
 * refused. Calc files every source under one name and overwrites m_failed, so that member speaks
 * only of the latest call.
 */
#include <cmath>

#include "formula/engine/PeriodCodes.h"
#include "formula/tests/FormulaFixture.h"

namespace {

// One row: a formula, the closes it runs over and what its last line must give.
struct FunctionCase {
    const char* source;
    std::vector<double> closes;  // of the bars; 0 stands for a false condition
    // Needs one value per bar, as ExpectValues stops at a different length. NONE must match
    // exactly, other figures within 1e-9, taken relative to the expected one where that is above
    // 1.
    std::vector<double> expected;
};

// Joins the calculator of the fixture to a row. Googletest builds a new object for each row, so no
// formula or failed line carries over to the next.
class Functions : public FormulaFixture, public testing::WithParamInterface<FunctionCase> {};

// The four prices of a bar are equal, so C carries the whole input and serves as price, count or
// condition as the row needs.
TEST_P(Functions, GiveWhatIsWorkedOutByHand) {
    const FunctionCase& test = GetParam();
    ExpectValues(Calc(test.source, BarsOf(test.closes)), test.expected, test.source);
}

// MA is missing until its window is full, while XMA looks both ways and averages what it finds:
// with 3 the first bar gives (1+2)/2 = 1.5. A count of 2.5 takes three bars but divides by 2.5, so
// 6/2.5 = 2.4. A missing value adds nothing yet stays in the divisor: (1+3)/3. EMA starts from the
// first close, MEMA from a mean: (1+2+3)/3 = 2, then (5+2*2)/3 = 3. SMA with a weight above its
// count gives nothing.
INSTANTIATE_TEST_SUITE_P(
    Averages, Functions,
    testing::Values(
        FunctionCase{"MA(C,3)", {1, 2, 3, 4}, {NONE, NONE, 2, 3}},
        FunctionCase{"MA(C,2.5)", {1, 2, 3, 4}, {NONE, NONE, 2.4, 3.6}},
        FunctionCase{"MA(IF(C=2,DRAWNULL,C),3)", {1, 2, 3, 4}, {NONE, NONE, 4 / 3.0, 7 / 3.0}},
        FunctionCase{"MA(C,C)", {1, 2, 3, 1}, {1, 1.5, 2, 1}}, FunctionCase{"MA(C,0)", {1, 2}, {NONE, NONE}},
        FunctionCase{"WMA(C,3)", {1, 2, 3, 5}, {NONE, NONE, 14 / 6.0, 23 / 6.0}},
        FunctionCase{"XMA(C,3)", {1, 2, 3, 10}, {1.5, 2, 5, 6.5}},
        FunctionCase{"XMA(C,4)", {1, 2, 3, 10}, {1.5, 2, 4, 5}},
        FunctionCase{"EMA(C,3)", {1, 3, 5, 1}, {1, 2, 3.5, 2.25}},
        FunctionCase{"EXPMEMA(C,3)", {1, 2, 3, 4}, {NONE, NONE, 2, 3}},
        FunctionCase{"EXPMEMA(IF(C=2,DRAWNULL,C),IF(C=1,5,1))", {1, 2, 3}, {NONE, NONE, 3}},
        FunctionCase{"MEMA(C,3)", {1, 2, 3, 5}, {NONE, NONE, 2, 3}}, FunctionCase{"SMA(C,3,1)", {3, 6, 4}, {3, 4, 4}},
        FunctionCase{"SMA(C,3,5)", {3, 6, 4}, {NONE, NONE, NONE}}, FunctionCase{"DMA(C,0.5)", {2, 4, 9}, {2, 3, 6}},
        FunctionCase{"DMA(C,1)", {2, 4, 9}, {2, 4, 9}}, FunctionCase{"TMA(C,1,1)", {2, 4, 9}, {2, 6, 15}}));

// A count of 0 means all bars so far, and a window that is not full uses those it has. Ties
// differ: HHVBARS and FINDHIGHBARS count from the earlier of two equal highs, FINDLOWBARS from the
// later of two equal lows. TOPRANGE and LOWRANGE stop at an equal price, so the second 2 in 5, 2,
// 4, 2 gives 1. FINDHIGH(C,1,3,1) leaves out the current bar and searches the three before it. An
// infinite count gives no value.
INSTANTIATE_TEST_SUITE_P(Extremes, Functions,
                         testing::Values(FunctionCase{"HHV(C,3)", {1, 5, 3, 2, 4}, {1, 5, 5, 5, 4}},
                                         FunctionCase{"HHV(C,0)", {1, 5, 3, 2, 4}, {1, 5, 5, 5, 5}},
                                         FunctionCase{"LLV(C,2)", {4, 5, 3, 6, 7}, {4, 4, 3, 3, 6}},
                                         FunctionCase{"HHVBARS(C,0)", {1, 5, 5, 2, 4}, {0, 0, 1, 2, 3}},
                                         FunctionCase{"LLVBARS(C,3)", {1, 5, 5, 2, 4}, {0, 1, 2, 0, 1}},
                                         FunctionCase{"HOD(C,3)", {1, 5, 3, 2, 4}, {1, 1, 2, 3, 1}},
                                         FunctionCase{"LOD(C,0)", {1, 5, 3, 2, 4}, {1, 2, 2, 2, 4}},
                                         FunctionCase{"TOPRANGE(C)", {1, 2, 4, 2, 3}, {0, 1, 2, 0, 1}},
                                         FunctionCase{"LOWRANGE(C)", {5, 2, 4, 2, 1}, {0, 1, 0, 1, 4}},
                                         FunctionCase{"FINDHIGH(C,1,3,1)", {1, 5, 3, 2, 4}, {NONE, 1, 5, 5, 5}},
                                         FunctionCase{"FINDHIGH(C,0,POW(10,300)*POW(10,300),1)", {1, 5}, {NONE, NONE}},
                                         FunctionCase{"FINDHIGHBARS(C,0,3,1)", {5, 5, 3, 2, 4}, {0, 1, 2, 2, 0}},
                                         FunctionCase{"FINDLOW(C,1,3,2)", {1, 5, 3, 2, 4}, {NONE, 1, 5, 3, 3}},
                                         FunctionCase{"FINDLOWBARS(C,0,5,1)", {5, 2, 3, 2, 4}, {0, 0, 1, 0, 1}}));

// A count of 0 covers everything for SUM but nothing for COUNT. Before the first hit BARSLAST
// counts the bars so far, while BARSSINCE says -1. The SUM over 1e17 and 1 guards against a
// running total: 1e17 + 1 is 1e17 in a double, so taking 1e17 off again would leave 0 instead of
// 1. SUMBARS(C,4) at the third bar needs 3+2 and so goes 1 back. Past the last bar REFX has no
// value, where REFXV keeps the last one.
INSTANTIATE_TEST_SUITE_P(Counts, Functions,
                         testing::Values(FunctionCase{"BARSCOUNT(C)", {0, 1, 0, 1}, {0, 1, 1, 2}},
                                         FunctionCase{"BARSLAST(C)", {0, 0, 1, 0}, {1, 2, 0, 1}},
                                         FunctionCase{"BARSLASTCOUNT(C)", {0, 0, 1, 0}, {1, 2, 1, 2}},
                                         FunctionCase{"BARSNEXT(C)", {0, 0, 1, 0}, {2, 1, 0, NONE}},
                                         FunctionCase{"BARSSINCE(C)", {0, 1, 0, 1}, {-1, 0, 1, 2}},
                                         FunctionCase{"BARSSINCEN(C,2)", {1, 0, 0, 1, 1}, {0, 1, -1, 0, 1}},
                                         FunctionCase{"COUNT(C,2)", {1, 1, 0, 1}, {1, 2, 1, 1}},
                                         FunctionCase{"COUNT(C,0)", {1, 1, 0, 1}, {0, 0, 0, 0}},
                                         FunctionCase{"COUNT(C,REVERSE(1))", {1, 1, 0, 1}, {1, 2, 2, 3}},
                                         FunctionCase{"SUM(C,3)", {1, 2, 3, 4, 5}, {1, 3, 6, 9, 12}},
                                         FunctionCase{"SUM(C,0)", {1, 2, 3, 4, 5}, {1, 3, 6, 10, 15}},
                                         FunctionCase{"SUM(C,2)", {1e17, 1, 0, 0}, {1e17, 1e17, 1, 0}},
                                         FunctionCase{"SUMBARS(C,4)", {1, 2, 3, 4}, {NONE, NONE, 1, 0}},
                                         FunctionCase{"MULAR(C,2)", {2, 3, 0, 4}, {NONE, 6, 0, 0}},
                                         FunctionCase{"MULAR(C/REF(C,1),0)", {2, 4, 5, 4}, {NONE, 2, 2.5, 2}},
                                         FunctionCase{"REF(C,1)", {1, 2, 3}, {NONE, 1, 2}},
                                         FunctionCase{"REF(C,C)", {1, 2, 1, 2}, {NONE, NONE, 2, 2}},
                                         FunctionCase{"REFV(C,C)", {1, 2, 1, 9}, {NONE, NONE, 2, NONE}},
                                         FunctionCase{"REFX(C,1)", {1, 2, 3}, {2, 3, NONE}},
                                         FunctionCase{"REFXV(C,1)", {1, 2, 3}, {2, 3, 3}}));

// A cross needs a bar before it that was not above, so the 3 at the start is none, but rising from
// an equal 2 to 3 is one. LONGCROSS is stricter: at the last bar the two before are 2 and 1, and 2
// is not below 2. IF and NOT take 0.000001 for false. After a hit FILTER drops the next two bars,
// while FILTERX works back from the end. LAST(C,2,1) asks about the bars two and one back, not the
// current one.
INSTANTIATE_TEST_SUITE_P(Conditions, Functions,
                         testing::Values(FunctionCase{"CROSS(C,2)", {3, 2, 3, 4, 1}, {0, 0, 1, 0, 0}},
                                         // Averages of a price that stands still.
                                         FunctionCase{"CROSS(SMA(C,6,1),SMA(C,3,1))", {10.45, 10.45, 10.45}, {0, 0, 0}},
                                         FunctionCase{"CROSS(EMA(C,10),EMA(C,5))", {10.45, 10.45, 10.45}, {0, 0, 0}},
                                         FunctionCase{"LONGCROSS(C,2,2)", {1, 1, 3, 2, 1, 3}, {0, 0, 1, 0, 0, 0}},
                                         FunctionCase{"UPNDAY(C,2)", {1, 2, 3, 3, 4, 5}, {0, 0, 1, 0, 0, 1}},
                                         FunctionCase{"DOWNNDAY(C,1)", {1, 2, 1, 1}, {0, 0, 1, 0}},
                                         FunctionCase{"NDAY(C,1,2)", {2, 2, 1, 2, 2}, {0, 1, 0, 0, 1}},
                                         FunctionCase{"EXIST(C,2)", {1, 0, 0, 1}, {1, 1, 0, 1}},
                                         FunctionCase{"EVERY(C,2)", {1, 1, 0, 1}, {1, 1, 0, 0}},
                                         FunctionCase{"LAST(C,2,1)", {1, 1, 0, 1, 1}, {0, 0, 1, 0, 0}},
                                         FunctionCase{"LAST(C,1,2)", {1, 1}, {NONE, NONE}},
                                         FunctionCase{"IF(C,1,2)", {0.000001, 0.1}, {2, 1}},
                                         FunctionCase{"NOT(C)", {0.000001, 0.1}, {1, 0}},
                                         FunctionCase{"RANGE(C,1,3)", {1, 2, 3}, {0, 1, 0}},
                                         FunctionCase{"BACKSET(C,2)", {0, 0, 1, 0}, {0, 1, 1, 0}},
                                         FunctionCase{"FILTER(C,2)", {1, 1, 0, 1, 1, 0, 1}, {1, 0, 0, 1, 0, 0, 1}},
                                         FunctionCase{"FILTERX(C,5)", {1, 0, 0, 1, 0, 0, 1}, {0, 0, 0, 0, 0, 0, 1}},
                                         FunctionCase{"TFILTER(C>2,C<2,0)", {3, 3, 1, 1, 2, 3}, {1, 0, 2, 0, 0, 1}},
                                         FunctionCase{"TFILTER(C>2,C<2,1)", {3, 3, 1, 3}, {1, 0, NONE, 1}},
                                         FunctionCase{"TFILTER(C>2,C<2,2)", {1, 1, 3, 1}, {2, 0, NONE, 2}}));

// 0.1 + 0.2 is more than 0.3 in its last digit, 0.7 + 0.1 less than 0.8.
INSTANTIATE_TEST_SUITE_P(EqualFigures, Functions,
                         testing::Values(FunctionCase{"CROSS(C+0.2,0.3)", {0, 0.1, 0.2}, {0, 0, 1}},
                                         FunctionCase{"CROSS(0.8,C+0.1)", {0.8, 0.7, 0.6}, {0, 0, 1}},
                                         FunctionCase{"LONGCROSS(C+0.2,0.3,1)", {0, 0.1, 0.2}, {0, 0, 0}},
                                         FunctionCase{"UPNDAY(MAX(C+0.2,0.3),1)", {0, 0.1, 0.2}, {0, 0, 1}},
                                         FunctionCase{"DOWNNDAY(MAX(C+0.2,0.3),1)", {0.2, 0.1, 0}, {0, 1, 0}},
                                         FunctionCase{"NDAY(C+0.2,0.3,1)", {0, 0.1, 0.2}, {0, 0, 1}},
                                         FunctionCase{"RANGE(C+0.2,0.3,1)", {0, 0.1, 0.2}, {0, 0, 1}},
                                         FunctionCase{"BETWEEN(C+0.2,0,0.3)", {0, 0.1, 0.2}, {1, 1, 0}},
                                         FunctionCase{"HHVBARS(MAX(C+0.2,0.3),0)", {0, 0.1, 0, 0.2}, {0, 1, 2, 0}},
                                         FunctionCase{"LLVBARS(MAX(C+0.2,0.3),2)", {0.1, 0, 0.1, 0.2}, {0, 1, 1, 1}},
                                         FunctionCase{
                                             "HHVBARS(MAX(C+0.2,0.3),IF(ISLASTBAR,4,2))", {0, 0.1, 0, 0}, {0, 1, 1, 3}},
                                         FunctionCase{"HOD(MAX(C+0.2,0.3),0)", {0.1, 0, 0.2}, {1, 1, 1}},
                                         FunctionCase{"TOPRANGE(MAX(C+0.2,0.3))", {0, 0.1, 0.2}, {0, 0, 2}},
                                         FunctionCase{"LOWRANGE(MAX(C+0.2,0.3))", {0.2, 0.1, 0}, {0, 1, 0}},
                                         FunctionCase{"SUMBARS(C,0.8)", {0.1, 0.7}, {NONE, 1}}));

// As the turnover of a minute.
INSTANTIATE_TEST_SUITE_P(SmallFigures, Functions,
                         testing::Values(FunctionCase{"CROSS(C,0.0002)", {0.0001995, 0.0002005}, {0, 1}},
                                         FunctionCase{"C=0.0002", {0.0001995, 0.0002}, {0, 1}},
                                         FunctionCase{"HHVBARS(C,0)", {0.0001995, 0.0002, 0.0001}, {0, 0, 1}},
                                         FunctionCase{"CROSS(C+0.2-0.3,0)", {0, 0.1, 0.2}, {0, 0, 1}}));

// 4.35*100 is less than 435, 1.1*100 more than 110.
INSTANTIATE_TEST_SUITE_P(WholeCents, Functions,
                         testing::Values(FunctionCase{"INTPART(C*100)", {4.35, 8.2}, {435, 820}},
                                         FunctionCase{"FLOOR(C*100)", {4.35, 8.2}, {435, 820}},
                                         FunctionCase{"CEILING(C*100)", {1.1, 8.2}, {110, 820}},
                                         FunctionCase{"FRACPART(C*100)", {4.35, 1.1}, {0, 0}},
                                         FunctionCase{"MOD(C*100,10)", {8.2, 4.35}, {0, 5}},
                                         FunctionCase{"MOD(C,0.05)", {1.15, 1.17}, {0, 0.02}},
                                         FunctionCase{
                                             "C>=ROUND(REF(C,1)*110)/100", {16.15, 17.76, 19.54}, {NONE, 0, 1}},
                                         FunctionCase{"PEAK(3,10,1)", {3, 3.3, 2.8}, {3, 3.3, 3.3}},
                                         FunctionCase{"TROUGH(3,10,1)", {3, 2.7, 3}, {3, 2.7, 2.7}}));

// STD, VAR and COVAR divide by one less than the count, STDP and VARP by the count: 1, 2, 6 have
// the mean 3 and the squares 4+1+9 = 14, which gives 7 or 14/3. With a count of 1 that first
// divisor would be 0, so STD has no value. FORCAST is the fitted line at the current bar: the mean
// 7/3 plus one step of the slope 1.5 makes 23/6.
INSTANTIATE_TEST_SUITE_P(Statistics, Functions,
                         testing::Values(FunctionCase{"STD(C,3)", {1, 2, 6, 4}, {NONE, NONE, std::sqrt(7.0), 2}},
                                         FunctionCase{"STD(C,1)", {1, 2}, {NONE, NONE}},
                                         FunctionCase{"STDP(C,2)", {1, 3, 3}, {NONE, 1, 0}},
                                         FunctionCase{"VAR(C,3)", {1, 2, 6}, {NONE, NONE, 7}},
                                         FunctionCase{"VARP(C,3)", {1, 2, 6}, {NONE, NONE, 14 / 3.0}},
                                         FunctionCase{"DEVSQ(C,3)", {1, 2, 6}, {NONE, NONE, 14}},
                                         FunctionCase{"AVEDEV(C,3)", {1, 2, 6}, {NONE, NONE, 2}},
                                         FunctionCase{"COVAR(C,C*2,3)", {1, 2, 6}, {NONE, NONE, 14}},
                                         FunctionCase{"SLOPE(C,3)", {1, 2, 4}, {NONE, NONE, 1.5}},
                                         FunctionCase{"FORCAST(C,3)", {1, 2, 4}, {NONE, NONE, 23 / 6.0}},
                                         FunctionCase{"SLOPE(C,1)", {1, 2}, {NONE, NONE}}));

// INTPART cuts towards zero where FLOOR goes down, and ROUND takes halves away from zero. LN must
// give 1 for 2.71828 itself; the true natural logarithm is about 0.9999993, outside the tolerance
// of ExpectValues. MOD keeps the sign of its first argument. BETWEEN takes its limits in either
// order and includes them. One missing argument makes MAX6 missing.
INSTANTIATE_TEST_SUITE_P(
    Mathematics, Functions,
    testing::Values(
        FunctionCase{"CEILING(C)", {-3.5, 2.1}, {-3, 3}}, FunctionCase{"FLOOR(C)", {-3.5, 2.1}, {-4, 2}},
        FunctionCase{"INTPART(C)", {-3.5, 2.1}, {-3, 2}}, FunctionCase{"FRACPART(C)", {-3.5, 2.5}, {-0.5, 0.5}},
        FunctionCase{"ROUND(C)", {-3.5, 2.5}, {-4, 3}}, FunctionCase{"SIGN(C)", {0.000005, -0.00002}, {0, -1}},
        FunctionCase{"SQRT(C)", {4, -1}, {2, NONE}}, FunctionCase{"LOG(C)", {100, -1}, {std::log(100.0), NONE}},
        FunctionCase{"LN(C)", {1, 2.71828}, {0, 1}}, FunctionCase{"MOD(C,3)", {5, -5}, {2, -2}},
        FunctionCase{"BETWEEN(C,10,1)", {5, 10, 11}, {1, 1, 0}}, FunctionCase{"MAX6(C,2,3,4,5,DRAWNULL)", {1}, {NONE}},
        FunctionCase{"MIN6(6,5,4,3,2,C)", {1}, {1}}, FunctionCase{"RAND(1)", {7, 7}, {0, 0}}));

// Comparisons treat figures as equal when they differ by 0.0000009, but not by 0.000002. AND, OR
// and division have no such margin: 0.0000001 is true and may be divided by. The power binds
// tighter than the minus sign. The last row gives each sum its own weight, so that a result reused
// for the wrong arguments would show: the first bar is 1 + 2*10 + 1*100 + 1 = 122.
INSTANTIATE_TEST_SUITE_P(
    Operators, Functions,
    testing::Values(FunctionCase{"C/0", {5}, {NONE}}, FunctionCase{"5/0.0000001", {5}, {5e7}},
                    FunctionCase{"C=1", {1.0000009, 1.000002}, {1, 0}},
                    FunctionCase{"C>1", {1.0000005, 1.000002}, {0, 1}},
                    FunctionCase{"C<>1", {1.0000005, 1.000002}, {0, 1}},
                    FunctionCase{"C<=1", {1.0000005, 1.000002}, {1, 0}},
                    FunctionCase{"C AND 1", {0.0000001, 0}, {1, 0}}, FunctionCase{"C OR 0", {0.0000001, 0}, {1, 0}},
                    FunctionCase{"!C", {0.5, 0}, {0, 1}}, FunctionCase{"|C|", {-2}, {2}},
                    FunctionCase{"-2^2", {1}, {-4}}, FunctionCase{"A:=C*2;B:=A+1;A+B", {1, 2}, {5, 9}},
                    FunctionCase{"A:=C*2;SUM(C,2)+SUM(A,2)*10+SUM(C,2)*100+SUM(C,3)", {1, 2, 3}, {122, 366, 611}}));

// A single bar is first and last at once and reports 2, the status of the last. DATE counts years
// from 1900, so 20240102 becomes 1240102; REFDATE takes that form, TFILT the full one. The bars
// start on a Tuesday and run through the weekend, hence weekdays 2 to 7 and then 1. REFCR
// therefore has no week before until 8 January, and then gives 6, the close of 7 January.
INSTANTIATE_TEST_SUITE_P(
    Bars, Functions,
    testing::Values(
        FunctionCase{"BARSTATUS", {1, 1, 1}, {1, 0, 2}}, FunctionCase{"BARSTATUS", {1}, {2}},
        FunctionCase{"CURRBARSCOUNT", {1, 1, 1}, {3, 2, 1}}, FunctionCase{"ISLASTBAR", {1, 1}, {0, 1}},
        FunctionCase{"TOTALBARSCOUNT", {1, 1}, {2, 2}}, FunctionCase{"CONST(C)", {1, 2, 3}, {3, 3, 3}},
        FunctionCase{"DATE", {1, 1}, {1240102, 1240103}}, FunctionCase{"YEAR*100+MONTH", {1}, {202401}},
        FunctionCase{"WEEKDAY", {1, 1, 1, 1, 1, 1, 1}, {2, 3, 4, 5, 6, 7, 1}}, FunctionCase{"HOUR+MINUTE", {1}, {0}},
        FunctionCase{"PERIOD", {1}, {5}}, FunctionCase{"REFDATE(C,1240103)", {1, 2, 3}, {2, 2, 2}},
        FunctionCase{"REFDATE(C,1991231)", {1, 2}, {NONE, NONE}},
        FunctionCase{"TFILT(C,20240103,0,20240104,0)", {1, 2, 3, 4}, {NONE, 2, 3, NONE}},
        FunctionCase{"REFCR(C,1,'WEEK')", {1, 2, 3, 4, 5, 6, 7, 8}, {NONE, NONE, NONE, NONE, NONE, NONE, 6, 6}},
        FunctionCase{"X:C;TESTSKIP(C>1);C", {1, 2}, {NONE, NONE}}, FunctionCase{"TESTSKIP(C>0);C", {1, 2}, {1, 2}}));

// The second argument is the turn in percent: from 12 to 10 is more than 5, so 12 is a peak, and
// it shows from its own bar on. PEAKBARS counts the bars since then. Asking for the second peak
// where there is one gives nothing after the first bar, nor does an infinite number. In the SARTDX
// row 1.4 is 1 plus a fifth of the way to 3; the fall to 1 then turns it to the high of 3.
INSTANTIATE_TEST_SUITE_P(
    Indicators, Functions,
    testing::Values(FunctionCase{"ZIG(3,5)", {10, 11, 12, 10, 12.7}, {10, 11, 12, 10, 12.7}},
                    FunctionCase{"ZIG(3,50)", {10, 11, 12, 11}, {10, 11, 12, 11}},
                    FunctionCase{"PEAK(3,5,1)", {10, 12, 10, 13, 10, 10.1}, {10, 12, 12, 13, 13, 13}},
                    FunctionCase{"PEAKBARS(3,5,1)", {10, 12, 10, 13, 10, 10.1}, {NONE, 0, 1, 0, 1, 2}},
                    FunctionCase{"TROUGH(3,5,1)", {10, 12, 10, 13, 10, 10.1}, {10, NONE, 10, 10, 10, 10}},
                    FunctionCase{"PEAKBARS(3,5,POW(10,300)*POW(10,300))", {10, 12, 10}, {NONE, NONE, NONE}},
                    FunctionCase{"PEAK(3,5,2)", {10, 12, 10, 10.1}, {10, NONE, NONE, NONE}},
                    FunctionCase{"SAR(2,2,20)", {1, 2, 3}, {NONE, NONE, 3}},
                    FunctionCase{"SARTURN(2,2,20)", {3, 2, 1, 2}, {0, 0, 1, 0}},
                    FunctionCase{"SARTDX(2,10,20)", {1, 2, 3, 1}, {NONE, 1, 1.4, 3}}));

// Windows slide; they must give what a walk over each of them gives, whatever their length.
TEST_F(FormulaFixture, SlidingWindowsAgreeWithWalkingOverThem) {
    // The wave brings new highs in and out of the windows, and the small step that repeats every
    // seven bars varies it.
    std::vector<double> closes;
    for (int i = 0; i < 60; ++i)
        closes.push_back(10 + 3 * std::sin(i * 1.7) + (i % 7) * 0.1);
    // 59, 60 and 61 lie around the number of bars: with 61 no window ever fills, so MA and STDP
    // stay missing while HHV and SUM still have values.
    for (const int n : {1, 2, 3, 7, 20, 59, 60, 61}) {
        std::vector<double> mean(60, NONE), high(60), sum(60), deviation(60, NONE);
        for (int i = 0; i < 60; ++i) {
            // Cuts the window at the first bar; with n = 7 the bar at index 3 covers indexes 0 to
            // 3.
            const int first = std::max(i - n + 1, 0);
            high[i] = *std::max_element(closes.begin() + first, closes.begin() + i + 1);
            for (int k = first; k <= i; ++k)
                sum[i] += closes[k];
            // The high and the sum are already set for short windows; the mean and the deviation
            // keep NONE until n bars are there.
            if (i + 1 < n)
                continue;
            mean[i] = sum[i] / n;
            double squares = 0;
            for (int k = first; k <= i; ++k)
                squares += (closes[k] - mean[i]) * (closes[k] - mean[i]);
            // Divides by n, as STDP does, not by n - 1 as STD would.
            deviation[i] = std::sqrt(squares / n);
        }
        const auto source = [n](const char* function) {
            CString text;
            text.Format("%s(C,%d)", function, n);
            return text;
        };
        ExpectValues(Calc(source("MA"), BarsOf(closes)), mean, source("MA"));
        ExpectValues(Calc(source("HHV"), BarsOf(closes)), high, source("HHV"));
        ExpectValues(Calc(source("SUM"), BarsOf(closes)), sum, source("SUM"));
        const CCalcSeries spread = Calc(source("STDP"), BarsOf(closes));
        // Compared here instead of in ExpectValues because a root magnifies rounding near zero:
        // 1e-14 left over in a variance of 0 becomes 1e-7.
        for (int i = 0; i < 60; ++i)
            EXPECT_NEAR(spread[i], deviation[i], 1e-7) << n << " at bar " << i;
    }
}

// OR asks for exactly 0, as a division does.
TEST_F(FormulaFixture, APriceThatStandsStillShowsNoMovement) {
    // 1599.99 has no exact binary form, and 12000 bars give the rounding of a running calculation
    // time to pile up.
    const std::vector<common::KlineBar> bars = BarsOf(std::vector<double>(12000, 1599.99));
    for (const char* source :
         {"SLOPE(C,2)<>0", "FORCAST(C,5)-C<>0", "MA(C,23)-C OR 0", "WMA(C,23)-C OR 0", "XMA(C,23)-C OR 0",
          "EXPMEMA(C,23)-C OR 0", "MEMA(C,23)-C OR 0", "AVEDEV(C,23) OR 0", "DEVSQ(C,23) OR 0"}) {
        const std::vector<double> moves = Calc(source, bars).TakeValues();
        // A 1 marks a bar where the formula saw movement. Bars without a value, before a window is
        // full, do not count.
        EXPECT_EQ(std::ranges::count(moves, 1), 0) << source;
    }
}

// Each bar must use its own count, even when the function slides its window along. With SUM and
// the condition C=8 the fifth bar takes two bars, 2+8 = 10, and the sixth again three, 2+8+3 = 13.
TEST_F(FormulaFixture, ACountThatChangesIsInForceFromBarToBar) {
    const std::vector<common::KlineBar> bars = BarsOf({5, 1, 4, 2, 8, 3, 7, 6});
    for (const char* function :
         {"MA(C,%s)", "WMA(C,%s)", "HHV(C,%s)", "LLV(C,%s)", "HHVBARS(C,%s)", "SUM(C,%s)", "COUNT(C>3,%s)", "REF(C,%s)",
          "EXIST(C>6,%s)", "EVERY(C>2,%s)", "STD(C,%s)", "AVEDEV(C,%s)", "SLOPE(C,%s)"}) {
        // Puts the count, a number or a whole expression, into the %s of the function.
        const auto calc = [&](const char* count) {
            CString source;
            source.Format(function, count);
            return Calc(source, bars);
        };
        // The results for fixed counts are the yardstick; at each bar the mixed formula must equal
        // one of them.
        const CCalcSeries one = calc("2"), other = calc("3");
        // At the end only, at the beginning only, in between, at every other bar.
        for (const char* when : {"ISLASTBAR", "C=5", "C=8", "MOD(CURRBARSCOUNT,2)=1"}) {
            const CCalcSeries isOne = Calc(when, bars);
            std::vector<double> expected;
            // Picks the fixed result by the same condition that chooses the count in the formula
            // below, so both must keep 2 for true and 3 for false.
            for (int i = 0; i < isOne.Count(); ++i)
                expected.push_back(isOne[i] != 0 ? one[i] : other[i]);
            CString count;
            count.Format("IF(%s,2,3)", when);
            ExpectValues(calc(count), expected, CString(function) + " " + when);
        }
    }
}

// Such a count still fits an int, but must neither be walked over nor used to reserve memory.
// Being longer than the data is not the reason for refusal: above, HHV with 61 over 60 bars has
// values.
TEST_F(FormulaFixture, RefusesCountsThatNoSecurityHas) {
    const std::vector<common::KlineBar> bars = BarsOf({1, 2, 3});
    for (const char* source : {"MA(C,2000000000)", "REF(C,2000000000)", "REFX(C,2000000000)", "HHV(C,2000000000)",
                               "PEAK(3,5,2000000000)", "BACKSET(C,2000000000)", "FILTER(C,2000000000)"}) {
        ExpectValues(Calc(source, bars), {NONE, NONE, NONE}, source);
        // The refusal is reported as one failed line as well as by missing values. Calc sets
        // m_failed, so this check has to follow it.
        EXPECT_EQ(m_failed.size(), 1u) << source;
    }
}

}  // namespace

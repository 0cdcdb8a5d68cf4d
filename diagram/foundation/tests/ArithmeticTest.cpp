/*
 * Checks the quote arithmetic, the diagram registry and the typed parameters without opening a
 * window. Prices and reference prices are in thousandths, so 10500 stands for 10.50, while the
 * changes that come back are in whole units and the rates are fractions. Most figures are tested
 * twice, as the returned number and as the text written into the caller's buffer, since the two
 * round differently.
 */
#include <gtest/gtest.h>

#include "diagram/foundation/DrawBase.h"
#include "diagram/foundation/QXCalculate.h"

namespace {

TEST(QuoteArithmetic, ShowsChangesAgainstThePreviousClose) {
    common::CodeProperty code;
    code.preClose = 10000;
    struct Case {
        double price, reference, change, rate;
        const char *changeText, *rateText;
    };
    // 10500 against 10000 is 500 thousandths, so 0.5 and 5%. A reference of 0 gives dashes and
    // does not fall back on preClose. 34159.99985 counts as equal to 34160, and a fall of 0.0025%
    // shows as 0.00% without a minus sign.
    for (const Case& c :
         {Case{10500, 10000, 0.5, 0.05, "0.50", "5.00%"}, Case{9500, 10000, -0.5, -0.05, "-0.50", "-5.00%"},
          Case{10500, 0, 0, 0, "--", "--"}, Case{34159.99985, 34160, 0, 0, "0.00", "0.00%"},
          Case{399990, 400000, -0.01, -0.000025, "-0.01", "0.00%"}}) {
        char text[64];
        EXPECT_DOUBLE_EQ(CQXCalculate::GetZhangdie(c.price, code, text, c.reference), c.change);
        EXPECT_STREQ(text, c.changeText);
        EXPECT_DOUBLE_EQ(CQXCalculate::GetFudu(c.price, code, text, c.reference), c.rate);
        EXPECT_STREQ(text, c.rateText);
    }
    // Without a reference the code's preClose of 10000 is used.
    EXPECT_DOUBLE_EQ(CQXCalculate::GetFudu(10500, code), 0.05);
    EXPECT_DOUBLE_EQ(CQXCalculate::GetZhenFu(11000, 9000, 10000), 0.2);
    EXPECT_EQ(CQXCalculate::Round(2.5), 3);
    EXPECT_EQ(CQXCalculate::Round(-2.5), -3);
    // An amount over a volume, already in whole units: 123400 / 10000.
    EXPECT_DOUBLE_EQ(CQXCalculate::GetJunjia(123400, 10000, code), 12.34);
    EXPECT_EQ(CQXCalculate::GetJunjia(123400, 0, code), 0);
    char text[64];
    // Volumes are shown in hundreds: 250 is 2.5, whose text drops the fraction, and 1234500 is
    // 12345, or 1.23 ten-thousands.
    EXPECT_DOUBLE_EQ(CQXCalculate::GetXianshou(250, code, text), 2.5);
    EXPECT_STREQ(text, "2");
    CQXCalculate::GetZongshou(1234500, code, text);
    EXPECT_STREQ(text, "1.23万");
}

TEST(QuoteArithmetic, PricesOfSinglePrecisionAreTheSameUpToTheirLeastStep) {
    const struct {
        double price, step;
    } cases[] = {{1.234, 0.001}, {34.16, 0.01}, {102.345, 0.001}, {1700.01, 0.01}, {13773.8, 0.01}};
    for (const auto& [price, step] : cases) {
        // Floats near 13773.8 lie about 0.001 apart, so a received price can be off by nearly half
        // a thousandth. Compare must overlook that and still see a step of one thousandth at
        // 1.234.
        const auto received = [](double value) { return double(static_cast<float>(value)) * 1000; };
        EXPECT_EQ(CQXCalculate::Compare(received(price), price * 1000), 0) << price;
        EXPECT_EQ(CQXCalculate::Compare(received(price + step), price * 1000), 1) << price;
        EXPECT_EQ(CQXCalculate::Compare(received(price - step), price * 1000), -1) << price;
    }
}

TEST(QuoteArithmetic, ReadsEachFigureOfTheReport) {
    common::FinanceData data;
    data.total_assets = 5000;
    data.roe = 0.12;
    char text[64];
    CQXCalculate::GetTextByID(50015, &data, text);
    // 5000 is shown in thousands; the 0.12 of roe below is a fraction, shown times 100.
    EXPECT_STREQ(text, "5.00千元");
    CQXCalculate::GetTextByID(50006, &data, text);
    EXPECT_STREQ(text, "12.00%");
    for (int id : {50036, 39999, 50016}) {
        EXPECT_EQ(CQXCalculate::GetDataByID(id, &data), 0);
        CQXCalculate::GetTextByID(id, &data, text);
        EXPECT_STREQ(text, "");
    }
    CQXCalculate::GetTextByID(50015, nullptr, text);
    EXPECT_STREQ(text, "");
}

TEST(Diagram, IsFoundByItsNumberWhileItLives) {
    auto* first = new CDrawBase;
    CDrawBase second;
    EXPECT_NE(first->GetDiagramId(), second.GetDiagramId());
    // Taken while the object lives, since the pointer must not be used after Release.
    const int id = first->GetDiagramId();
    EXPECT_EQ(CDrawBase::FindDiagram(id), first);
    first->Release();
    EXPECT_EQ(CDrawBase::FindDiagram(id), nullptr);
}

TEST(DiagramParameters, KeepTheTypeOfACode) {
    CDrawBaseParam param;
    common::CodeID index{common::TYPE_INDEX, common::MARKET_SH, "000001"}, read;
    param.SetCodeID(index);
    EXPECT_TRUE(param.GetCodeID(read).ok);
    EXPECT_EQ(read, index);
    param.SetString("code", "-1");
    EXPECT_FALSE(param.GetCodeID(read).ok);
    // The failed read also clears the code left in it by the successful one.
    EXPECT_TRUE(read.code.empty());
    param.SetString("count", "");
    EXPECT_EQ(param.GetInt("count", 7), 7);
}

}  // namespace

/*
 * Checks the column definitions and the user's display lists on small documents. A display list is
 * a flat array of column id and width in turn, kept by set and group, and the tests save such
 * lists, restart and compare them as text. They also cover a refused name, a broken list and a
 * save that changes nothing and so must leave no file.
 */
#include "config/ReportColumn.h"

#include "config/tests/TestInstallation.h"

namespace {

class ReportColumn : public TestInstallation {
protected:
    ReportColumn() {
        // CellMask is read as hexadecimal, so '30' is 0x30, or 48.
        Default(3024,
                "<ColumnProperty><StockQuote name='基本'><Item id='1' name='序' CellMask='00' width='42'/>"
                "<Item id='9' name='现价' CellMask='30' width='64'/></StockQuote><Depth name='深度'>"
                "<Item id='80001' name='收益' CellMask='30' width='120'/></Depth></ColumnProperty>");
        Default(3025,
                "<DispColumn name='default'><ColumnGroup name='行情'><Item ColumnID='1' ColumnWidth='42'/>"
                "<Item ColumnID='9' ColumnWidth='64'/></ColumnGroup><ColumnGroup name='财务'/></DispColumn>"
                "<DispColumn name='index'><ColumnGroup name='行情'/></DispColumn>");
        Install("system/lmrsetting/quote_extend_config.xml",
                "<extend_config><code code='T1' market='0x4100'><quote_unit>元/吨</quote_unit>"
                "<trading_unit>手</trading_unit></code></extend_config>");
    }
    IQxReportColProp& Columns() { return *Settings().GetColumnProperty(); }
    // Tells a missing group (a negative result, "none") from a group that exists but has no
    // columns (an empty string).
    CString Pairs(const char* set, const char* group) {
        CUIntArray* pairs = nullptr;
        if (Columns().GetDispColumnWidths(set, group, &pairs) < 0)
            return "none";
        CString text;
        for (UINT entry : *pairs)
            text.AppendFormat("%u ", entry);
        return text;
    }
    CUIntArray Wanted(std::initializer_list<UINT> entries) {
        CUIntArray pairs;
        for (UINT entry : entries)
            pairs.Add(entry);
        return pairs;
    }
};

TEST_F(ReportColumn, KnowsColumnsByTheirFullNumber) {
    EXPECT_EQ(Columns().GetColumnCellMask(9), 0x30);
    EXPECT_EQ(Columns().GetColumnWidth(80001), 120);
    EXPECT_EQ(Columns().GetColumnInfo(14465), nullptr);  // 80001 in 16 bits
    EXPECT_EQ(Columns().GetColumnWidth(21), -1);
    // The key is the code followed by the market in hexadecimal without 0x: T1 and 0x4100 give
    // T14100.
    EXPECT_EQ(Columns().GetQuoteExtendUnit("T14100")->quoteUnit, "元/吨");
    EXPECT_EQ(Texts([&](auto* out) { Columns().GetColumnGroups(out); }), "基本 深度");
    EXPECT_EQ(Columns().GetGroupColumns("基本")->GetSize(), 2);
}

TEST_F(ReportColumn, TheUsersOrderAndWidthsAreFoundAgain) {
    // The odd list has an id without a width; after the restart its group must read as empty, not
    // as half a pair.
    const CUIntArray wanted = Wanted({9, 70, 1, 42}), odd = Wanted({9});
    Columns().SaveDispColumns("default", "行情", &wanted);
    Columns().SaveDispColumns("default", "财务", &odd);
    // The quotation mark has to be escaped in the XML file and come back unchanged.
    EXPECT_EQ(Columns().AddDispColumnGroup("default", "我的\"", &wanted), 1);
    // A name already in the set is refused with 0.
    EXPECT_EQ(Columns().AddDispColumnGroup("default", "行情", &wanted), 0);
    NextStart();
    EXPECT_EQ(Pairs("default", "行情"), "9 70 1 42 ");
    EXPECT_EQ(Pairs("default", "我的\""), "9 70 1 42 ");
    EXPECT_EQ(Pairs("default", "财务"), "");
    // The set index has a group of the same name, which must not pick up the change.
    EXPECT_EQ(Pairs("index", "行情"), "");
    EXPECT_EQ(Texts([&](auto* out) { Columns().GetDispColumnGroups("default", out); }), "行情 财务 我的\"");
    // Asked twice, because a list that grew with each call would show names double.
    EXPECT_EQ(Texts([&](auto* out) { Columns().GetDispColumnGroups("default", out); }), "行情 财务 我的\"");

    EXPECT_EQ(Columns().RemoveDispColumnGroup("default", "我的\""), 1);
    NextStart();
    EXPECT_EQ(Pairs("default", "我的\""), "none");
}

TEST_F(ReportColumn, EqualColumnsAreNotWritten) {
    const CUIntArray same = Wanted({1, 42, 9, 64});
    Columns().SaveDispColumns("default", "行情", &same);
    EXPECT_EQ(Columns().IsModified(), 0);
    EXPECT_FALSE(files::Exists("system/lmrconfig/DispColumnUser.xml"));
}

}  // namespace

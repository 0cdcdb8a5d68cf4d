#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/user/Dialog.h"
#include "platform/user/Window.h"
#include "trade/Basket.h"
#include "trade/Combine.h"
#include "trade/LoadExcel.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/logic/spreadsheet/Workbook.h"
#include "trade/model/DataItem.h"

namespace {

struct Columns final : IExportColumnSet {
    struct Column final : IExportColumn {
        Column(const char* field, const char* caption) : field(field), caption(caption) {}
        CString GetFieldName() override { return field; }
        IExportFormatter* GetFormatter() override { return nullptr; }
        CString GetCaption() override { return caption; }
        CString field, caption;
    };

    Columns(std::initializer_list<Column> columns) : columns(columns) {}
    int GetColumnCount() override { return static_cast<int>(columns.size()); }
    IExportColumn* GetColumn(int index) override { return &columns[index]; }
    std::vector<Column> columns;
};

class Spreadsheet : public CoreFixture {
protected:
    static ILoadExcel& Excel(const char* path) {
        GetOrderix()->GetLoadExcel()->AnswerNextDialog(path);
        return *GetOrderix()->GetLoadExcel();
    }

    // Types the name into the file dialog that is about to open.
    static void Choose(const char* title, const std::string& name) {
        hand::Meanwhile([=] {
            HWND dialog = nullptr;
            EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowVisible(dialog = FindWindow("#32770", title)); }, 20000));
            SetDlgItemText(dialog, CFileDialog::c_nameId, name.c_str());
            hand::Click(GetDlgItem(dialog, IDOK));
        });
    }

    Columns m_columns{{"StockCode", "代码"}, {"StockName", "名称"}, {"ExchangeType", "市场"}, {"Amount", "数量"},
                      {"Ratio", "权重"},     {"AbsRatio", "比例"},  {"EntrustBS", "买卖"}};
};

TEST_F(Spreadsheet, BasketComesBackUnchanged) {
    const struct {
        const char *code, *name;
        int market;
        int64_t amount;
    } rows[] = {
        {"000001", "昞'\",;\r\n", 0x1201, 5000000000}, {"019400", "=1+1", 0x1103, 10}, {"510300", "", 0x1104, 0}};
    IBasketDetailList basket, read;
    for (const auto& row : rows) {
        IBasketDetailItem& detail = *basket.AddCopy({});
        detail.SetStockCode(row.code);
        detail.SetStockName(row.name);
        detail.SetExchangeType(row.market);
        detail.SetEntrustAmount(row.amount);
        detail.SetRatio(3);
        detail.SetAbsRatio(0.125);
        detail.SetEntrustBS(EntrustSide_Sell);
    }
    Choose("另存为", Servers().Folder() + "/篮子");
    EXPECT_TRUE(Excel("").ExportBasketDetails(&m_columns, &basket, "a/b"));
    hand::Settle();
    Choose("打开", Servers().Folder() + "/篮子.xls");
    EXPECT_TRUE(Excel("").ImportBasketDetails(&m_columns, &read));
    hand::Settle();

    const auto values = [](const CConstituent& one) {
        return std::tuple(one.GetStockCode(), one.GetStockName(), one.GetExchangeType(), one.GetEntrustAmount(),
                          one.GetRatio(), one.GetAbsRatio(), one.GetEntrustBS());
    };
    ASSERT_EQ(read.GetCount(), basket.GetCount());
    for (int i = 0; i < read.GetCount(); ++i)
        EXPECT_EQ(values(*read.GetAt(i)), values(*basket.GetAt(i)));
}

TEST_F(Spreadsheet, ReadsFieldNamesSidesAndEachCodeOfACombinationOnce) {
    files::Write("in.xls",
                 MakeWorkbook({{.header = {"StockCode", "amount", "买卖", "other"},
                                .rows = {{"1", "300", "卖出", "x"}, {"", "", "", ""}, {"000001", "1", "B", ""}}}}));
    ICombineDetailList combination;
    IBasketDetailList basket;
    EXPECT_TRUE(Excel("in.xls").ImportCombineDetails(&m_columns, &combination));
    EXPECT_TRUE(Excel("in.xls").ImportBasketDetails(&m_columns, &basket));
    ASSERT_EQ(combination.GetCount(), 1);
    EXPECT_EQ(combination.GetAt(0)->GetAmount(), 300);
    EXPECT_EQ(combination.GetAt(0)->GetEntrustBS(), EntrustSide_Sell);
    ASSERT_EQ(basket.GetCount(), 2);
    EXPECT_EQ(basket.GetAt(1)->GetEntrustBS(), EntrustSide_None);
}

TEST_F(Spreadsheet, TextTableIsQuotedAndAFailureKeepsTheOldFile) {
    Columns columns{{"a", ""}, {"b", "B,"}};
    CDataItem first, second;
    first.SetString("a", "-1,234.50");
    first.SetString("b", "昞\"");
    second.SetString("a", "=cmd");
    const ILoadExcel::Items items{&first, &second};
    EXPECT_TRUE(Excel("out.xls.csv").ExportItems(&columns, &items, ""));
    EXPECT_EQ(files::Read("out.xls.csv"), u8"\uFEFFNone_0,\"B,\",\r\n-1234.50,\"昞\"\"\",\r\n'=cmd,,\r\n");
    IBasketDetailList basket;
    EXPECT_FALSE(Excel("out.xls.csv").ImportBasketDetails(&columns, &basket));

    EXPECT_TRUE(Excel("out.XLS").ExportItems(&columns, &items, ""));
    second.SetString("b", CString('x', 256));
    EXPECT_FALSE(Excel("out.XLS").ExportItems(&columns, &items, ""));
    EXPECT_EQ(ReadFirstSheet("out.XLS").value().rows.at(1).at(0), "=cmd");
}

// From 7 MB on the file's header cannot name all sectors of its allocation table.
TEST_F(Spreadsheet, LargeWorkbookIsReadWhole) {
    ExcelSheet sheet{.name = "Table", .header = {"n", "text"}};
    for (int i = 0; i < 16000; ++i)
        sheet.rows.push_back({std::to_string(i), CString('x', 250)});
    files::Write("large.xls", MakeWorkbook({sheet, {.name = "table", .header = {"second"}}}));
    EXPECT_TRUE(ReadFirstSheet("large.xls").value().rows == sheet.rows);
}

}  // namespace

#pragma once

#include <gtest/gtest.h>

#include "diagram/foundation/DrawTableBase.h"
#include "diagram/foundation/tests/HostWindow.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "reports/tests/Installation.h"
#include "reports/tests/StandIns.h"

// Notes what its diagram says.
struct ListeningHost : HostWindow {
    using HostWindow::HostWindow;

    void SendLayoutNotify(UINT id, IDrawBaseParam* param) override { Note(id, param); }
    void PostDiagramMsg(UINT id, IDrawBaseParam* param, const CString&, const CString&, const CString&, BOOL) override {
        Note(id, param);
    }
    void SetStockList(const CCodePropertyArray& list) override { stocks.Copy(list); }
    BOOL SetLayerParam(const CString& key, const CString& value) override {
        page[key.Str()] = value.Str();
        return TRUE;
    }
    void Note(UINT id, IDrawBaseParam* param) {
        // A message without parameters still counts, as an empty string. Codes are cut to six
        // characters, so tests compare "600006" without what follows it.
        said[id].push_back(param ? param->GetString("code", "").Left(6).Str() : "");
        // Each message overwrites this, so one without a page name empties it again.
        opened = param ? param->GetString("diagram_layout_name", "").Str() : "";
    }

    std::map<UINT, std::vector<std::string>> said;  // the codes of each message
    CCodePropertyArray stocks;
    std::map<std::string, std::string> page;  // what it was told
    std::string opened;                       // the page that the last message names
};

// No figure is another one's, so a place that shows the wrong one is seen.
inline common::TableQuote DifferentFigures(const common::CodeID& code) {
    // Prices are in thousandths and volumes are shown in hundreds: latest 10300 reads 10.30,
    // volume 3800 reads 38. The change is 310 although latest less preClose is 300, so a cell that
    // reckons it instead of showing what was sent is noticed.
    return {.code = code,
            .preClose = 10000,
            .limitUpPrice = 11000,
            .limitDownPrice = 9000,
            .lastVolume = 1700,
            .outerVolume = 1900,
            .innerVolume = 1800,
            .open = 10010,
            .high = 10600,
            .low = 9700,
            .latest = 10300,
            .volume = 3800,
            .amount = 39000,
            .change = 310,
            .changeRate = 3.2,
            .buyPrice = {10290, 10280, 10270, 10260, 10250},
            .buyVolume = {2100, 2200, 2300, 2400, 2500},
            .sellPrice = {10310, 10320, 10330, 10340, 10350},
            .sellVolume = {3100, 3200, 3300, 3400, 3500},
            .totalBuyVolume = 11500,
            .totalSellVolume = 16500,
            .orderRatio = -17.9,
            .orderDiff = -51,
            .volumeRatio = 1.4,
            .averagePrice = 10150,
            .turnoverRate = 4.1,
            .riseSpeed = 0.6,
            .pbRatio = 1.2,
            .peRatio = 27.5,
            .amplitude = 9.3,
            .totalMarketValue = 8e9,
            .floatMarketValue = 6e9,
            .upCount = 61,
            .downCount = 62,
            .flatCount = 63,
            .iopv = 1.7,
            .leadingCode = StandInMarket::Stock(1),
            .leadingChangeRate = 7.7,
            .laggingCode = StandInMarket::Stock(2),
            .laggingChangeRate = -6.6,
            .limitUpCount = 64,
            .limitDownCount = 65,
            .leadingName = "leader",
            .laggingName = "last"};
}

using Params = std::initializer_list<std::pair<const char*, const char*>>;

// One table in a window that has room for a header and 30 rows.
template <class Table>
class TableTest : public testing::Test {
protected:
    // The installation comes first because modules keep what they have read. Tests of scrolling
    // and of whole lists count on the 500 securities.
    TableTest() {
        UseTestInstallation();
        market.Reset(500);
        table = std::make_unique<Table>();
    }
    // The window must forget the table before it is destroyed. Only afterwards can the market show
    // whether the table ended its requests and took back its listeners.
    ~TableTest() override {
        host.diagram = nullptr;
        table.reset();
        EXPECT_TRUE(market.open.empty());
        EXPECT_TRUE(market.listeners.empty());
    }

    static void Fill(CDrawBaseParam& set, Params params) {
        for (const auto& [key, value] : params)
            set.SetString(key, value);
    }
    // A failed Create leaves only this helper; the calling test goes on.
    void Open(Params params) {
        CDrawBaseParam set;
        Fill(set, params);
        ASSERT_TRUE(table->Create(&set));
        host.Show(table.get());
        table->GetRequestData(nullptr, nullptr, TRUE);
        hand::Settle();
    }
    // Does not settle, so a test can look at the table between a message and the answer to it.
    void Tell(UINT id, Params params) {
        CDrawBaseParam set;
        Fill(set, params);
        table->OnLayoutNotify(id, &set);
    }
    // Without an id, or with 0, the latest request is answered.
    void Answer(const std::vector<int>& stocks, int id = 0) {
        std::vector<common::TableQuote> rows;
        for (const int stock : stocks)
            rows.push_back(StandInMarket::Quote(stock));
        market.Answer(id ? id : market.lastId, rows);
        hand::Settle();
    }
    std::string Text(int column, int row, int item = 0) {
        CString text;
        table->GetCellText(table->PointToIndex(column, row), item, text);
        return text.Str();
    }
    std::vector<uint32_t> Picture() {
        const gdi::PixelsPtr pixels = hand::Picture(host);
        std::vector<uint32_t> all;
        for (int y = 0; y < pixels->Height(); ++y)
            all.insert(all.end(), pixels->Row(y), pixels->Row(y) + pixels->Width());
        return all;
    }
    // Depends on the current scroll position, so ask again after scrolling.
    CPoint Place(int column, int row) { return table->GetCellRect(table->PointToIndex(column, row)).CenterPoint(); }

    StandInMarket& market = StandInMarket::Get();
    // 31 rows of 22 pixels, the header among them, and 7 pixels over.
    ListeningHost host{CSize(900, 7 + 31 * 22)};
    std::unique_ptr<Table> table;
};

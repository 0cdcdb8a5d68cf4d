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
        said[id].push_back(param ? param->GetString("code", "").Left(6).Str() : "");
    }

    std::map<UINT, std::vector<std::string>> said;  // the codes of each message
    CCodePropertyArray stocks;
    std::map<std::string, std::string> page;  // what it was told
};

using Params = std::initializer_list<std::pair<const char*, const char*>>;

// One table in a window that has room for a header and 30 rows.
template <class Table>
class TableTest : public testing::Test {
protected:
    TableTest() {
        UseTestInstallation();
        market.Reset(500);
        table = std::make_unique<Table>();
    }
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
    void Open(Params params) {
        CDrawBaseParam set;
        Fill(set, params);
        ASSERT_TRUE(table->Create(&set));
        host.Show(table.get());
        table->GetRequestData(nullptr, nullptr, TRUE);
        hand::Settle();
    }
    void Tell(UINT id, Params params) {
        CDrawBaseParam set;
        Fill(set, params);
        table->OnLayoutNotify(id, &set);
    }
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
    CPoint Place(int column, int row) { return table->GetCellRect(table->PointToIndex(column, row)).CenterPoint(); }

    StandInMarket& market = StandInMarket::Get();
    ListeningHost host{CSize(900, 7 + 31 * 22)};
    std::unique_ptr<Table> table;
};

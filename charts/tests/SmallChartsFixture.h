#pragma once

#include "charts/composition/MultiStockPeriodMgr.h"
#include "charts/tests/DiagramFixture.h"
#include "outside/sharedon/ChinaTime.h"

// Also remembers which securities were asked for, and who wants trades.
class CellQuotes : public Quotes {
public:
    Result requestTimeShareData(int id, const common::TimeShareRequest& request) override {
        codes[id] = request.code.code;
        return Quotes::requestTimeShareData(id, request);
    }
    Result requestDealTickData(int id, const common::TimeShareRequest& request) override {
        minutes[id] = request.callback;
        return {};
    }

    std::map<int, std::string> codes;
};

// A region with a list of securities, which keeps the last message for its page.
class ListRegion : public HostWindow {
public:
    ListRegion(CSize size, int count) : HostWindow(size) {
        for (int i = 0; i < count; ++i)
            stocks.push_back(Stock(std::to_string(600000 + i).c_str(), "股票"));
    }
    int GetStockList(CCodePropertyArray& list) override {
        for (const common::CodeProperty& stock : stocks)
            list.Add(stock);
        return 1;
    }
    void PostDiagramMsg(UINT, IDrawBaseParam* param, const CString&, const CString&, const CString&, BOOL) override {
        common::CodeID code;
        param->GetCodeID(code);
        opened = code.code + ":" + std::to_string(param->GetInt("tech_type", 0));
    }

    std::vector<common::CodeProperty> stocks;
    std::string opened;  // such as "600000:130"
};

// From the opening on, a hundred shares each.
inline common::HistoryMinutes MinutesAt(int date, int count, double price, double preClose) {
    common::HistoryMinutes day;
    day.date = date;
    for (int i = 0; i < count; ++i) {
        const int minute = (i <= 120 ? 570 : 660) + i;
        const uint64_t time = uint64_t(date) * china::DATE_UNIT + (minute / 60 * 100 + minute % 60) * 100000;
        day.points.push_back({time, price, 100, price, price / 10, 0, preClose});
    }
    return day;
}

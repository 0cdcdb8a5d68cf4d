/*
 * Lets tests work a K-line diagram whose data comes from the test itself. A fake quote source
 * files requests for bars, minutes, ticks and tables under their ids, and nothing is delivered
 * until a test calls Answer, Push or Send with such an id, normally the one in lastId. The fixture
 * makes the diagram, gives it 900 by 600 pixels and shows a first security, so a request for bars
 * is already waiting when a test begins. Replies are worked off on another thread, so Settle has
 * to stand between a reply and the first look at the diagram.
 */
#pragma once

#include <gmock/gmock.h>

#include <future>

#include "charts/kline/TechKLineMgr.h"
#include "charts/tests/ChartFixture.h"
#include "diagram/foundation/tests/HostWindow.h"
#include "platform/testing/Hand.h"

using common::Result;

// Answers when the test says so.
class Quotes : public IQuoteWrapper {
public:
    int newRequestID() override { return ++lastId; }
    Result requestKlineData(int id, const common::KlineRequest& request) override {
        // The request is filed before the hook runs, so onKline may answer it at once, while the
        // diagram is still inside its call. With refuse set the request is filed all the same and
        // only the result says no.
        klines[id] = request;
        if (onKline)
            onKline(id);
        return {!refuse, "", 0};
    }
    // Only the id is noted: the entry in klines stays, so a test can still answer a request that
    // was given up.
    Result cancelKlineData(int id) override { return cancelled.push_back(id), Result(); }
    Result requestTimeShareData(int id, const common::TimeShareRequest& request) override {
        days[id] = request.date;
        minutes[id] = request.callback;
        return {};
    }
    Result requestHisTimeShareData(int id, const HisTimeShareRequest& request) override {
        days[id] = request.dates.at(0);
        minutes[id] = request.callback;
        return {};
    }
    Result cancelTimeShareData(int id) override { return cancelled.push_back(id), Result(); }
    Result requestDealTickData(int id, const common::TimeShareRequest& request) override {
        ticks[id] = request.callback;
        return {};
    }
    Result cancelDealTickData(int) override { return {}; }
    Result requestCallAuctionData(int id, const common::TimeShareRequest&) override {
        return auctions.push_back(id), Result();
    }
    Result cancelCallAuctionData(int) override { return {}; }
    Result requestShortTermData(int, const common::ShortTermRequest&) override { return {}; }
    Result cancelShortTermData(int) override { return {}; }
    std::vector<common::KlineBar> subscribeKlineData(int, const common::KlineRequest&) override { return {}; }
    std::vector<common::TableQuote> subscribeQuoteTableBatch(int, const common::RTableQuoteSubscribe&) override {
        return {};
    }
    common::DealTick subscribeDealTick(int, const common::TimeShareRequest&) override { return {}; }
    Result requestQuoteTable(int id, const QuoteTableRequest& request) override {
        return tables[id] = request, Result();
    }
    Result requestAfterHoursQuote(int, const QuoteTableRequest&) override { return {}; }
    Result cancelQuoteTable(int) override { return {}; }
    Result cancelAfterHoursQuote(int) override { return {}; }
    TableQuoteEx getTableQuote(const common::CodeID&) override { return {}; }
    Result requestHisQuoteData(int, const common::CostDistributionRequest&) override { return {}; }
    Result cancelHisQuoteData(int) override { return {}; }

    // An id that was never requested makes at() throw, which ends the test rather than letting a
    // wrong reply pass unseen.
    void Answer(int id, CKLineData::Bars bars, Result result = {}) {
        IndicatorMap none;
        klines.at(id).callback->onHistoryKline(id, result, bars, none);
    }

    void Push(int id, const common::KlineBar& bar) { klines.at(id).callback->onRealTimeKline(id, {}, bar, {}); }

    void Send(int id, common::QuoteRecord record) { common::HandOn(*minutes.at(id), id, {}, record); }

    int lastId = 0;
    bool refuse = false;
    std::function<void(int)> onKline;
    std::map<int, common::KlineRequest> klines;
    std::map<int, int> days;
    std::map<int, std::shared_ptr<common::QuoteDataCallBacker>> minutes, ticks;
    std::map<int, QuoteTableRequest> tables;
    std::vector<int> cancelled, auctions;
};

inline common::CodeProperty Stock(const char* code, const char* name, int type = common::TYPE_STOCK) {
    common::CodeProperty property;
    property.code = {type, common::MARKET_SH, code};
    property.name = name;
    // Prices are in thousandths, so this is 12.30.
    property.preClose = 12300;
    return property;
}

// The work of replies and pushes runs on a thread of its own.
inline void FinishChartTasks() {
    const auto all = std::make_shared<COwnedTasks>("KLINE");
    for (int i = 0; i < 2; ++i) {  // the update is posted by the first round
        // Shared with the task, so the promise outlives set_value even when the waiting side wakes
        // first and lets go of its own pointer.
        const auto done = std::make_shared<std::promise<void>>();
        all->Post([done] { done->set_value(); });
        done->get_future().wait();
    }
}

class KLineDiagram : public testing::Test {
protected:
    KLineDiagram() : KLineDiagram(std::make_shared<Quotes>()) {}
    explicit KLineDiagram(std::shared_ptr<Quotes> source, CTechKLineMgr* made = nullptr) : quotes(std::move(source)) {
        // Whatever is passed in belongs to the fixture from here on and is released by its
        // destructor.
        Open(made ? made : new CTechKLineMgr(CTechKLineMgr::normal, quotes));
    }
    void Open(CTechKLineMgr* made) {
        diagram = made;
        CDrawBaseParam param;
        param.SetInt("tech_type", CHART_KLINE);
        diagram->Create(&param);
        diagram->CollapseToolBar(true);  // the panes begin at 0
        diagram->SetRect({0, 0, 900, 600});
        Show(Stock("600000", "浦东银行"));
    }
    ~KLineDiagram() override {
        if (diagram)
            diagram->Release();
    }
    void Show(const common::CodeProperty& code) {
        diagram->SetCodeProperty(&code);
        diagram->GetRequestData(nullptr, &code, TRUE);
    }
    void Settle() {
        // The worker has to be done first; a snapshot taken before that would miss the reply.
        FinishChartTasks();
        diagram->TakeSnapshot();
    }
    void Answer(int count) {
        quotes->Answer(quotes->lastId, WanderingBars(count));
        Settle();
    }
    std::pair<int, int> Visible() {
        std::pair<int, int> range;
        // The second number is one past the last bar: 300 bars seen to the newest give second ==
        // 300.
        diagram->GetVisibleRange(&range.first, &range.second);
        return range;
    }

    std::shared_ptr<Quotes> quotes;
    CTechKLineMgr* diagram;
};

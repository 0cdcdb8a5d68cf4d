/*
 * Answers the market data interfaces from memory, so that reports can be tested without servers.
 * Five of the services share one StandInMarket, which a test fills through Reset and the public
 * fields; the fund service looks at a static flag instead. Quote requests are not answered on the
 * spot: their callbacks are kept, and the test calls them when it likes, with Answer for tables
 * and through the Asked records for the rest. Reports reach each service by the instance() of its
 * interface, defined near the end. The market starts empty, so Reset comes first in a test.
 */
#include "reports/tests/StandIns.h"

#include <algorithm>
#include <utility>

#include "common/QuoteDataCallBacker.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IFundFlowMgr.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"

using namespace common;

namespace {

using Codes = StandInMarket::Codes;

StandInMarket& State() {
    return StandInMarket::Get();
}

// Every refusal below is this same Result, so the text does not tell one reason from another.
Result Refused() {
    return {false, "不行"};
}

// Knows the securities in the properties map; a lookup of one that neither Reset nor the test put
// there is refused.
struct Properties : ICodePropertyMng {
    Result init() override { return {}; }
    Result getCodeProperty(const CodeID& code, std::shared_ptr<CodeProperty>& out) override {
        const auto found = State().properties.find(code);
        if (found == State().properties.end())
            return Refused();
        out = found->second;
        return {};
    }
    // Accepts the bare code and both longer spellings. It walks the map, so if one text fits
    // several codes, the first in map order wins.
    Result getCodeIDByCode(const std::string& text, CodeID& out) override {
        for (const auto& [code, property] : State().properties) {
            if (text == code.code || text == code.toString() || text == code.toFullString()) {
                out = code;
                return {};
            }
        }
        return Refused();
    }
    // Adds to the list without clearing it. The map may hold other types too, hence the check of
    // the type.
    Result getStockCodeProperty(List& out) override {
        for (const auto& [code, property] : State().properties) {
            if (code.type == TYPE_STOCK)
                out.push_back(property);
        }
        return {};
    }
    // The lists of other kinds succeed and add nothing, which is not the same to a caller as a
    // refusal.
    Result getIndexCodeProperty(List&) override { return {}; }
    Result getFundCodeProperty(List&) override { return {}; }
    Result getBondCodeProperty(List&) override { return {}; }
    Result getSysBlockCodeProperty(List&) override { return {}; }
    // One object serves all securities and calls, so a change made through the pointer would show
    // up everywhere. The values are given by position and must follow the order of the fields in
    // FinanceData. No two are equal, so a cell that takes the wrong field can be noticed.
    Result getStockFinanceData(const CodeID&, std::shared_ptr<FinanceData>& out) override {
        static const auto figures = std::make_shared<FinanceData>(FinanceData{
            "一季报", 2e8,   3e8,   4e8,   5e8,   6e8,   7e8,   8e8,   9e8,   10000, 11000, 12000, 13000, 14000, 15000,
            16000,    17000, 18000, 19000, 20000, 21000, 22000, 23000, 24000, 25,    26,    0.27,  28,    29,    0.3});
        out = figures;
        return {};
    }
    Result getExitRightInfo(const CodeID&, std::vector<ExcludeRightInfo>&) override { return Refused(); }
    Result getDepthData(const CodeID&, DepthData& out) override {
        // Read once, so that the check and the use below see the same field even if the test
        // changes it on another thread.
        const auto figure = StandInMarket::depthFigure.load();
        if (!figure)
            return Refused();
        out = {};
        // The pointer to member picks the field: that one becomes 88, and the rest keep the
        // defaults set just above.
        out.*figure = 88;
        return {};
    }
};

struct Blocks : ISystemBlockManager {
    Result getStockBusinessBlockInfo(const CodeID& stock, CodeID& block) override {
        // Looked up with contains first, because operator[] alone would add an empty industry for
        // an unknown stock.
        if (!State().industries.contains(stock))
            return Refused();
        block = State().industries[stock];
        return {};
    }
    Result getStockBlockInfo(const CodeID&, Codes&) override { return Refused(); }
    // The category is ignored: each one has the same blocks, and an empty list counts as a
    // refusal.
    Result getBlockList(unsigned, Codes& blocks) override {
        blocks = State().blocks;
        return blocks.empty() ? Refused() : Result();
    }
    // Whatever block is asked for, its stocks are the members of the market.
    Result getBlockStock(const CodeID&, Codes& stocks) override {
        stocks = State().members;
        return {};
    }
    Result getAllBlockList(Codes&) override { return Refused(); }
    Result reserved() override { return {}; }
};

// Keeps the user's groups as lists of codes by name. Its edits do not tell the listeners; they
// hear when groups come from the server or when the test calls ChangedGroups.
struct Groups final : ISelfBlockManager {
    // An empty name means the default group. A name not yet known gets an empty group here, which
    // addGroup relies on, so check isGroupExist first where a lookup must not create one.
    static Codes& Of(const CString& group) { return State().groups[group.IsEmpty() ? "默认分组" : group.Str()]; }

    void registerCallBacker(ISelfBlockCallBacker* who) override { State().listeners.insert(who); }
    void unregisterCallBacker(ISelfBlockCallBacker* who) override { State().listeners.erase(who); }
    void updateSelfBlockFromServer(const CString&) override {
        if (State().groupsOnServer.empty())
            return;
        // The groups are replaced as a whole, and the pending ones are emptied before the
        // listeners run. A listener that asks for an update again therefore finds nothing new and
        // does not start a loop.
        State().groups = std::exchange(State().groupsOnServer, {});
        State().ChangedGroups();
    }
    Result getGroupNames(std::vector<std::string>& out) override {
        for (const auto& [name, codes] : State().groups)
            out.push_back(name);
        // The names are filled in before this check, so even a refused call leaves those known so
        // far in the list.
        return State().knowsGroups ? Result() : Refused();
    }
    std::vector<SelfGroupInfo> getGroupList() override {
        std::vector<SelfGroupInfo> list;
        for (const auto& [name, codes] : State().groups)
            list.push_back({name, static_cast<int>(codes.size())});
        return list;
    }
    Result getGroupStocks(const CString& group, Codes& out) override {
        if (!isGroupExist(group))
            return Refused();
        out = Of(group);
        return {};
    }
    int getGroupStockCount(const std::string& group) override { return static_cast<int>(Of(group).size()); }
    int getGroupUpperLimit() override { return State().groupLimit; }
    // Searches without Of, so asking does not create the group.
    bool isGroupExist(const char* name) override { return State().groups.contains(*name ? name : "默认分组"); }
    bool isSelfStock(const CodeID& code) override {
        return std::ranges::any_of(State().groups,
                                   [&](const auto& one) { return std::ranges::count(one.second, code); });
    }
    bool isStockInGroup(const CodeID& code, const CString& group) override {
        return std::ranges::count(Of(group), code) > 0;
    }
    Result addGroup(const CString& name) override {
        if (name.Find('/') >= 0)
            return Refused();
        Of(name);
        return {};
    }
    Result deleteGroup(const CString&) override { return Refused(); }
    // The limit is checked before adding: with a limit of 100, the hundredth code goes in and the
    // next is refused. A code already in the group is added once more.
    Result addStockToGroup(const CString& group, const CodeID& code) override {
        if (getGroupStockCount(group.Str()) >= getGroupUpperLimit())
            return Refused();
        Of(group).push_back(code);
        return {};
    }
    // Stops at the first refusal and keeps what was added before it. With 98 codes and a limit of
    // 100, a batch of five adds two and returns a refusal.
    Result addStocksToGroup(const CString& group, const CArray<CodeID>& codes) override {
        Result result;
        for (int i = 0; i < codes.GetSize() && result.ok; ++i)
            result = addStockToGroup(group, codes.GetAt(i));
        return result;
    }
    Result deleteStockFromGroup(const CString& group, const CodeID& code) override {
        // Erases each copy of the code and refuses if there was none; the methods below that
        // delete several codes or search all groups succeed either way.
        return std::erase(Of(group), code) > 0 ? Result() : Refused();
    }
    Result deleteStocksFromGroup(const CString& group, const CArray<CodeID>& codes) override {
        for (int i = 0; i < codes.GetSize(); ++i)
            std::erase(Of(group), codes.GetAt(i));
        return {};
    }
    Result deleteStockFromAllGroups(const CodeID& code) override {
        for (auto& [name, codes] : State().groups)
            std::erase(codes, code);
        return {};
    }
    // The new list takes the place of the old one in the given order, without a check of the
    // limit. When edits are refused, the group stays as it was.
    Result editGroupStocks(const CString& group, const CArray<CodeID>& codes, int) override {
        if (State().refusesEdits)
            return Refused();
        Of(group).assign(codes.GetData(), codes.GetData() + codes.GetSize());
        return {};
    }
    void switchCodeGroup(const std::string& from, const std::string& to, std::list<CodeID> codes) override {
        for (const CodeID& code : codes) {
            // Erasing comes before adding, so a move within one group puts the code at its end
            // instead of doubling it.
            std::erase(Of(from), code);
            Of(to).push_back(code);
        }
    }
    Result getStockDingPanData(const CodeID&, DingPanData&) override { return Refused(); }
    void updateStockDingPanData(const CodeID&) override {}
    // Adds one state per code in the order asked: if only B is watched, A and B give 0 and 1. An
    // unset list is refused, while an empty one gives 0 for each code.
    Result getStocksDingPanStateCache(const Codes& codes, std::vector<int>& states) override {
        if (!State().watched)
            return Refused();
        for (const CodeID& code : codes)
            states.push_back(std::ranges::count(*State().watched, code) > 0);
        return {};
    }
    Result refreshStockDingPanState(const CodeID&, int&) override { return Refused(); }
    Result deleteFocusStock(const CString&, const CodeID&) override { return Refused(); }
};

// Records subscriptions for the test. The open set holds the ids still subscribed, so a test can
// see whether a report has closed what it opened.
struct Quotes : IRealTimeQuote {
    // Takes the id out of the open set but keeps the recorded request, so a test can still play an
    // answer that comes too late. An unknown id does no harm.
    static Result Close(int id) {
        State().open.erase(id);
        return {};
    }

    // Counts from 1 and is not set back by Reset, so ids stay different across tests in one run.
    int generateRequestID() override { return ++ids; }
    Result subscribeRTableQuoteBatch(int id, const RTableQuoteSubscribe& subscription) override {
        // Tables are kept by id, so several can be answered in any order; lastId is what Last()
        // looks up.
        State().asked[State().lastId = id] = subscription;
        State().open.insert(id);
        return {};
    }
    Result subscribeAfterHoursQuote(int id, const AfterHoursQuoteSubscribe& subscription) override {
        // Just the latest request of this kind is kept, though the ids of earlier ones stay open
        // until they are closed.
        State().afterHours = {id, subscription.callback, subscription.codes};
        State().open.insert(id);
        return {};
    }
    Result unsubscribeRTableQuoteBatch(int id) override { return Close(id); }
    Result unsubscribeAfterHoursQuote(int id) override { return Close(id); }
    Result subscribeKline(int, const KlineSubscribe&) override { return Refused(); }
    Result unsubscribeKline(int) override { return {}; }
    Result subscribeTimeShare(int, const TimeShareSubscribe&) override { return Refused(); }
    Result unsubscribeTimeShare(int) override { return {}; }
    Result subscribeDealTick(int id, const TimeShareSubscribe& subscription) override {
        State().liveTrades = {id, subscription.callback};
        State().open.insert(id);
        return {};
    }
    Result unsubscribeDealTick(int id) override { return Close(id); }
    Result subscribeCallAuction(int, const TimeShareSubscribe&) override { return Refused(); }
    Result unsubscribeCallAuction(int) override { return {}; }
    Result subscribeShortTerm(int id, const TimeShareSubscribe& subscription) override {
        State().liveEvents = {id, subscription.callback};
        State().open.insert(id);
        return {};
    }
    Result unsubscribeShortTerm(int id) override { return Close(id); }

    int ids = 0;
};

// Keeps the last request for past trades and past events. These ids do not enter the open set, and
// cancelling leaves the record in place, so the callback can still be called.
struct History : IHistoryQuote {
    // Shares the counter of the live quotes, so a past and a live request cannot get the same id.
    int generateRequestID() override { return IRealTimeQuote::instance()->generateRequestID(); }
    Result requestDealTickData(int id, const TimeShareRequest& request) override {
        State().pastTrades = {id, request.callback};
        State().tradesDate = request.date;
        return {};
    }
    Result cancelDealTickDataRequest(int) override { return {}; }
    Result requestKlineData(int, const KlineRequest&) override { return Refused(); }
    Result cancelKlineDataRequest(int) override { return {}; }
    Result requestTimeShareData(int, const TimeShareRequest&) override { return Refused(); }
    Result cancelTimeShareDataRequest(int) override { return {}; }
    Result requestCallactionData(int, const TimeShareRequest&) override { return Refused(); }
    Result cancelCallactionDataRequest(int) override { return {}; }
    Result requestShortTermData(int id, const ShortTermRequest& request) override {
        State().pastEvents = {id, request.callback};
        return {};
    }
    Result cancelShortTermDataRequest(int) override { return {}; }
    Result requestCostDistributionData(int, const CostDistributionRequest&) override { return Refused(); }
    Result cancelCostDistributionDataRequest(int) override { return {}; }
};

// Gives the same ranking to all four queries. It reads an atomic flag and makes its codes itself,
// without the shared maps, so it can run in the background while a test changes the market.
struct FundService : IFundFlowMgr {
    static Result Answer(List& list, int& total) {
        if (!StandInMarket::hasFundService)
            return Refused();
        // The caller's total is the loop counter: it numbers stocks 0 to 2 and ends at 3, the
        // count of rows added.
        for (total = 0; total < 3; ++total)
            list.push_back({.code = StandInMarket::Stock(total)});
        return {};
    }
    Result queryBlockFundFlow(int, const FundFlowQuery&, List& list, int& total) override {
        return Answer(list, total);
    }
    Result queryStockFundFlow(const std::string&, const FundFlowQuery&, List& list, int& total) override {
        return Answer(list, total);
    }
    Result queryBlockComponentFundFlow(const std::string&, const std::string&, const FundFlowQuery&, List& list,
                                       int& total) override {
        return Answer(list, total);
    }
    Result querySelfStockFundFlow(const FundFlowQuery&, List& list, int& total) override { return Answer(list, total); }
};

}  // namespace

IFundFlowMgr* IFundFlowMgr::instance() {
    static FundService service;
    return &service;
}

ICodePropertyMng* ICodePropertyMng::instance() {
    // Not deleted on purpose of lifetime: destructors that run at exit can still call it. The
    // blocks, the groups and the market are kept the same way.
    static auto* const properties = new Properties;
    return properties;
}

ISystemBlockManager* ISystemBlockManager::instance() {
    static auto* const blocks = new Blocks;
    return blocks;
}

ISelfBlockManager* ISelfBlockManager::instance() {
    static auto* const groups = new Groups;
    return groups;
}

std::shared_ptr<IRealTimeQuote> IRealTimeQuote::instance() {
    static const auto quotes = std::make_shared<Quotes>();
    return quotes;
}

std::shared_ptr<IHistoryQuote> IHistoryQuote::instance() {
    static const auto history = std::make_shared<History>();
    return history;
}

StandInMarket& StandInMarket::Get() {
    static auto* const market = new StandInMarket;
    return *market;
}

// Number 3 gives the Shanghai stock 600003.
CodeID StandInMarket::Stock(int number) {
    return {TYPE_STOCK, MARKET_SH, std::to_string(600000 + number)};
}

TableQuote StandInMarket::Quote(int number, double latest) {
    TableQuote quote;
    quote.code = Stock(number);
    quote.preClose = 10000;
    quote.latest = latest;
    quote.change = latest - quote.preClose;
    // Dividing by 100 gives percent because the previous close is 10000: a latest of 10500 is a
    // change of 500, or 5 percent.
    quote.changeRate = quote.change / 100;
    return quote;
}

// Puts each field back to its default, listeners and open ids included, so objects that registered
// earlier hear no more. The static atomics are not part of the object and must be set back by the
// test.
void StandInMarket::Reset(int stocks) {
    *this = {};
    for (int number = 0; number < stocks; ++number) {
        members.push_back(Stock(number));
        auto& property = properties[Stock(number)] = std::make_shared<CodeProperty>();
        property->code = Stock(number);
        property->name = "股票" + std::to_string(number);
    }
    // These four are in the group even if fewer stocks were asked for; the extra ones then have no
    // property.
    groups["默认分组"] = {Stock(0), Stock(1), Stock(2), Stock(3)};
}

// The id must belong to a table subscription made since the last Reset, otherwise at() throws.
void StandInMarket::Answer(int id, const std::vector<TableQuote>& rows, const Result& result) {
    asked.at(id).callback->onRealTimeQuoteTable(id, result, rows);
}

// A listener must not unregister itself while it is called, since that would erase the element the
// loop stands on.
void StandInMarket::ChangedGroups() {
    for (ISelfBlockCallBacker* listener : listeners)
        listener->onSelfBlockChanged();
}

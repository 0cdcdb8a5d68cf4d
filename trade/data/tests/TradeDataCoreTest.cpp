#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "app/MainWnd.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/data/TradeDataCore.h"
#include "trade/model/Catalogue.h"
#include "trade/model/tests/Rows.h"

namespace {

using Texts = std::vector<std::string>;

// A broker with the rows 1 to `rows`, who answers asynchronous queries when the test says so.
struct Line : IQueryLine {
    int Execute(ICommQuery* query) override {
        if (!online)
            return 0;
        asked.push_back(Text(*query));
        if (query->IsSync())
            PutPage(*query);
        else
            waiting.emplace_back(query);
        return 1;
    }
    void GiveUp() override { online = false; }
    void Forget(IVQNotify*) override { waiting.clear(); }
    bool IsOnline() override { return online; }
    int GetPageSize() override { return 2; }
    DWORD Now() override { return now; }

    void PutPage(ICommQuery& query) {
        query.SetAnswerList(NewAnswerList(query.GetRequestNo()));
        const int from = ignoresPosition ? 0 : query.GetInt("position_str");
        for (int row = from + 1; row <= std::min(rows, from + query.GetRequestNum()); ++row)
            Fill(*query.GetAnswerList(), {"position_str=" + std::to_string(row)});
    }
    void Finish(const std::function<void(ICommQuery&)>& fill) {
        ASSERT_FALSE(waiting.empty());
        ICommQuery* query = waiting.front().release();
        waiting.pop_front();
        fill(*query);
        query->GetNotifyCallback()->OnVQNotify(query->GetNotifyParam(), NotifyValueOf(query));
    }
    void Answer() {
        Finish([&](ICommQuery& query) { PutPage(query); });
    }
    void Answer(const Texts& with) {
        Finish([&](ICommQuery& query) {
            query.SetAnswerList(NewAnswerList(query.GetRequestNo()));
            Fill(*query.GetAnswerList(), with);
        });
    }
    void Fail(const char* code, const char* text = "") {
        Finish([&](ICommQuery& query) {
            query.SetResult(0);
            query.SetResultCode(code);
            query.SetResultText(text);
        });
    }

    int rows = 1;
    bool online = true;
    bool ignoresPosition = false;
    DWORD now = 0xFFFFFF00;  // about to wrap
    Texts asked;
    std::deque<Held<ICommQuery>> waiting;
};

struct Listener : ITradeDataCallBack {
    explicit Listener(int mask) : mask(mask) {}
    int GetDataMask() override { return mask; }
    void OnDataList(IDataList* list, int kind, IAccount*) override {
        heard.push_back(std::to_string(kind) + ":" + (list ? std::to_string(list->GetCount()) : "null"));
        if (then)
            then();
    }
    void OnDataItem(IDataItem* item, int updated, int kind, IAccount*) override {
        heard.push_back(std::to_string(kind) + (updated ? " changed " : " added ") + Text(*item));
    }
    Texts Take() { return std::exchange(heard, {}); }

    int mask;
    Texts heard;
    std::function<void()> then;
};

class TradeData : public CoreFixture {
protected:
    ~TradeData() override { core->Destroy(); }

    bool AsksAgainAfterThePause() {
        line->now += 1000;
        return PumpUntil([&] { return !line->waiting.empty(); });
    }

    Line* line = new Line;
    ITradeDataCore* core = new CTradeDataCore(nullptr, std::unique_ptr<IQueryLine>(line));
};

TEST_F(TradeData, AListComesInPagesAndShowsOnlyWhenWhole) {
    Listener listener(TradeData_StockEntrust);
    core->AddCallBack(&listener);
    line->rows = 4;
    EXPECT_EQ(core->RequestData(TradeData_StockEntrust, 0), 1);
    line->Answer();
    line->Answer();
    EXPECT_EQ(core->GetStockEntrustList()->GetCount(), 0);
    line->Answer();
    EXPECT_EQ(line->asked,
              (Texts{"request_num=2 position_str=", "request_num=2 position_str=2", "request_num=2 position_str=4"}));
    EXPECT_EQ(Text(*core->GetStockEntrustList()), "position_str=1|position_str=2|position_str=3|position_str=4");
    EXPECT_EQ(listener.Take(), (Texts{"4:0", "4:4"}));
}

TEST_F(TradeData, APositionThatRepeatsEndsTheLoadAndKeepsTheFormerList) {
    line->rows = 3;
    EXPECT_EQ(core->RequestData(TradeData_GatexMainQuery, 1), 1);
    line->ignoresPosition = true;
    EXPECT_EQ(core->RequestData(TradeData_GatexMainQuery, 1), 0);
    EXPECT_EQ(core->GetGatexMainQueryList()->GetCount(), 3);
}

TEST_F(TradeData, APageOfALoadThatWasGivenUpIsNotTaken) {
    core->RequestData(TradeData_Fund, 0);
    line->now += 30001;
    core->RequestData(TradeData_Fund, 0);
    line->Answer({"old=1"});
    EXPECT_EQ(core->GetFundList()->GetCount(), 0);
    line->Answer({"new=1"});
    EXPECT_EQ(Text(*core->GetFundList()), "new=1");
}

TEST_F(TradeData, WishesThatComeTooSoonAreMadeUpForOnce) {
    core->RequestData(TradeData_StockHold, 1);
    line->now += 999;
    EXPECT_EQ(core->RequestData(TradeData_StockHold, 0), 1);
    EXPECT_EQ(core->RequestData(TradeData_StockHold, 1), 1);
    EXPECT_EQ(line->asked.size(), 1u);
    EXPECT_TRUE(AsksAgainAfterThePause());
    EXPECT_EQ(line->asked.size(), 2u);

    core->RequestData(TradeData_StockHold, 0);  // while that one runs
    EXPECT_EQ(line->asked.size(), 2u);
    line->Answer();
    EXPECT_TRUE(AsksAgainAfterThePause());
}

TEST_F(TradeData, APushDuringALoadIsNotLostWithTheFormerList) {
    core->RequestData(TradeData_StockEntrust, 0);
    core->NotifyItem(core->GetStockEntrustList()->AddNew(), 0, TradeData_StockEntrust);
    line->Answer();
    EXPECT_TRUE(AsksAgainAfterThePause());
}

TEST_F(TradeData, AFailureDoesNotBlockTheNextLoadAndALostAnswerIsAskedForAgain) {
    line->online = false;
    EXPECT_EQ(core->RequestData(TradeData_StockDeal, 0), 0);
    line->online = true;
    core->RequestData(TradeData_StockDeal, 0);
    line->Fail("-51");
    core->RequestData(TradeData_StockDeal, 0);
    for (int lost = 0; lost < 4; ++lost) {
        line->Fail("");
        ASSERT_TRUE(AsksAgainAfterThePause());
    }
    line->Answer();
    EXPECT_EQ(core->GetStockDealList()->GetCount(), 1);
    EXPECT_EQ(core->RequestData(TradeData_FuturesHold, 0), 0);
}

TEST_F(TradeData, SingleOrdersJoinTheListByNumberAndUnit) {
    Listener listener(TradeData_StockEntrust);
    Fill(*core->GetStockEntrustList(), {"entrust_no=7 trade_unit=a kept=1"});
    core->AddCallBack(&listener);
    core->GetStockEntrustMng()->QueryEntrust("7", "1", "a");
    core->GetStockEntrustMng()->QueryEntrustByLocate("8", "a");
    EXPECT_EQ(line->asked, (Texts{"entrust_no=7 locate_entrust_no=7 trade_unit=a exchange_type=1",
                                  "query_kind=2 locate_entrust_no=8 trade_unit=a"}));
    line->Answer({"entrust_no=7 trade_unit=b", "entrust_no=7 trade_unit=a entrust_status=8"});
    line->Fail("-51");
    EXPECT_EQ(listener.Take(), (Texts{"4:1", "4 added entrust_no=7 trade_unit=b",
                                      "4 changed entrust_no=7 trade_unit=a kept=1 entrust_status=8"}));
    EXPECT_EQ(core->GetStockEntrustList()->GetCount(), 2);
}

TEST_F(TradeData, AListenerGetsWhatThereIsOfItsMask) {
    core->RequestData(TradeData_GatexWorkFlow, 1);
    core->RequestData(TradeData_StockDealEx, 1);
    Listener listener(TradeData_GatexWorkFlow | TradeData_StockDealEx | TradeData_FuturesHold | TradeData_Fund);
    core->AddCallBack(&listener);
    listener.Take();
    core->AddCallBack(&listener);
    EXPECT_EQ(listener.Take(), (Texts{"1:0", "32768:1", "8192:1"}));

    auto item = Row<CDataItem>("a=1");
    core->NotifyItem(&item, 1, TradeData_FuturesHold);  // there is no such list yet
    core->SetFuturesHoldList(new CFuturesHoldList);
    core->NotifyItem(&item, 1, TradeData_FuturesHold | TradeData_StockHold);
    core->NotifyItem(&item, 1, TradeData_FuturesHold | TradeData_Fund);
    core->NotifyItem(&item, 0, TradeData_GatexWorkFlow);
    core->SetFuturesHoldList(nullptr);
    EXPECT_EQ(listener.Take(), (Texts{"256:0", "256 changed a=1", "8192 added a=1", "256:null"}));
}

TEST_F(TradeData, ListenersMayLeaveWhileTheyAreTold) {
    const int mask = TradeData_Fund | TradeData_StockHold;
    Listener first(mask), second(mask), third(mask);
    for (Listener* listener : {&first, &second, &third}) {
        core->AddCallBack(listener);
        listener->Take();
    }
    first.then = [&] {
        core->RemoveCallBack(&first);
        core->RemoveCallBack(&second);
    };
    core->NotifyAll(mask);
    EXPECT_EQ(first.Take(), Texts{"1:0"});
    EXPECT_EQ(second.Take(), Texts{});
    EXPECT_EQ(third.Take(), (Texts{"1:0", "2:0"}));
}

TEST_F(TradeData, AccountListsAreHeldAndLookedInto) {
    core->SetStockAccountList(
        Rows<CStockAccountList>({"type=2 account=S", "type=1 account=A", "type=1 account=B"}).get());
    core->SetStockAccountList(core->GetStockAccountList());
    EXPECT_EQ(core->FindAccountValue("StockAccountList", "account", "1", "type").Str(), "A");
    EXPECT_EQ(core->FindAccountValue("StockAccountList", "account", "", "").Str(), "");
    EXPECT_EQ(core->FindAccountValue("CreditAccountList", "account", "1", "type").Str(), "");
}

using AccountData = CoreFixture;

TEST_F(AccountData, PagesHaveTheAccountsSizeAndALoadMayOutliveTheAccount) {
    IAccount* account = LogIn();
    ITradeDataCore* data = account->GetTradeDataCore();
    account->SetRecordValue("request_num", "3");
    ASSERT_EQ(data->RequestData(TradeData_StockHold, 1), 1);
    EXPECT_GT(data->GetStockHoldList()->GetCount(), 3);

    ASSERT_EQ(data->RequestData(TradeData_Fund, 0), 1);
    EXPECT_TRUE(PumpUntil([&] { return data->GetFundList()->FindByMoneyType(0); }));

    ASSERT_EQ(data->RequestData(TradeData_StockDeal, 0), 1);
    Accounts().RemoveAccount(account);
    LogIn();
    PumpFor(50);
}

TEST_F(AccountData, APasswordThatWasChangedElsewhereIsNotTriedAgainAndAgain) {
    IAccount* account = LogIn();
    ITradeDataCore* data = account->GetTradeDataCore();
    const CString password = account->GetPassword();
    account->SetPassword("former");
    EXPECT_EQ(data->RequestData(TradeData_Fund, 0), 1);
    EXPECT_TRUE(PumpUntil([&] { return !account->IsLoggedIn(); }));
    account->SetPassword(password);
    EXPECT_EQ(data->RequestData(TradeData_StockHold, 1), 0) << "not asked";
    CString text;
    EXPECT_TRUE(account->Login(text, 0, 1, "")) << text;
    EXPECT_EQ(data->RequestData(TradeData_StockHold, 1), 1);
}

}  // namespace

#pragma once

#include <map>
#include <string>

#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/TradeData.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/model/BatchRequests.h"
#include "trade/model/Catalogue.h"
#include "trade/model/StockLists.h"
#include "trade/model/StockRequests.h"

// An order as the played broker's own book has it.
struct BookedOrder {
    std::string mark, code, status;
    int side = 0, amount = 0, dealt = 0;
};
using Book = std::map<std::string, BookedOrder>;  // by number

// What comes in the middle of an event.
enum class Meanwhile { Nothing, Restart, BrokenLine };

// A running core with the stock account 10001 logged in and its lists loaded. The broker begins with an empty day and
// matches by hand only; the logic's pauses are short.
class StockDay : public CoreFixture {
protected:
    static constexpr int c_buy = 1, c_sell = 2;
    static constexpr char c_starStock[] = "688981";  // of the STAR market

    StockDay();
    ~StockDay() override;
    void SetUp() override { ASSERT_TRUE(Begin("10001", "1")); }

    bool Begin(const char* account, const char* site);
    ITradeDataCore& Data() const { return *m_account->GetTradeDataCore(); }
    virtual void Restart();  // the account and all that it holds in memory end; a new one logs in
    virtual bool AwaitOnline() const;

    // Commands to the broker, of which the client hears at once, after a restart, or after a break.
    void Let(Meanwhile meanwhile, const std::vector<std::string>& commands);
    void PassNight(Meanwhile meanwhile);  // for the client's clock, and for the broker

    static double PriceOf(const char* code);  // one that the broker takes
    Held<IReqStockEntrust> NewOrder(int side, int amount, const char* code = "600000") const;
    std::string Place(int side, int amount, const char* code = "600000");  // its number, once it is in the list
    static void AddRow(IReqStockBatchEntrust& batch, int64_t amount, const char* code = "600000");
    static void Fill(const std::string& number, int amount);

    static Book BrokersBook();
    IStockEntrustItem* Listed(const std::string& number) const;
    IStockHoldItem* Holding(const char* code) const;
    // Empty once orders, deals, holdings and capital are as the broker has them; else what still differs.
    std::string AwaitAgreement();

    IAccount* m_account = nullptr;
    IStockBiz* m_stocks = nullptr;

private:
    std::string Difference(const Book& book, IDataList& holds, IDataList& capital) const;
};

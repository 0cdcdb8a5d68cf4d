/*
 * Checks that a number leads to the right classes of request and answer, and that setters give
 * fields the exact text that is sent. Requests are made through the catalogue by New, filled by
 * their setters, and compared as text with Text. The later cases cover what a clone carries, who
 * releases an answer, and how batch rows and combination legs are packed into one field. There a
 * single separator inside a value decides whether a row, or the whole field, is refused.
 */
#include <gtest/gtest.h>

#include "trade/model/AccountLists.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/Catalogue.h"
#include "trade/model/CombineRequests.h"
#include "trade/model/FundRequests.h"
#include "trade/model/FuturesRequests.h"
#include "trade/model/PrependOrders.h"
#include "trade/model/StockLists.h"
#include "trade/model/StockRequests.h"
#include "trade/model/tests/Rows.h"

namespace {

// Empty if the request made for the number doesn't have the interface asked for, so a case that
// uses the result at once relies on a matching number.
template <class Face>
Held<Face> New(int number) {
    return RequestAs<Face>(NewRequest(number));
}

template <class Face>
bool IsAnsweredBy(int number) {
    // The temporary holder releases the list at the end of the statement; only whether the cast
    // worked is returned, not the pointer.
    return dynamic_cast<Face*>(Held<IDataList>(NewAnswerList(number)).get());
}

TEST(Catalogue, ANumberDecidesTheClassOfRequestAndAnswer) {
    EXPECT_EQ(New<IReqStockEntrust>(60092)->GetRequestNo(), 60092);
    EXPECT_TRUE(New<IReqFundEntrust>(30005));
    EXPECT_TRUE(New<IReqQueryBase>(20619));
    // The answer to 20108 is a stock order list, yet its request is not the query class of that
    // name: both must be looked up by number.
    EXPECT_FALSE(New<IReqQueryStockEntrust>(20108));
    EXPECT_FALSE(New<IReqParam>(818035) || New<ICommQuery>(818035));
    // These numbers give objects with both interfaces, and each must report the same request
    // number.
    for (int both : {20606, 20607, 20620}) {
        EXPECT_EQ(New<IReqParam>(both)->GetRequestNo(), both);
        EXPECT_EQ(New<ICommQuery>(both)->GetRequestNo(), both);
    }
    EXPECT_TRUE(IsAnsweredBy<ILoginList>(10002));
    EXPECT_TRUE(IsAnsweredBy<IStockEntrustList>(20108));
    EXPECT_TRUE(IsAnsweredBy<IStockDealList>(20109));
    EXPECT_TRUE(IsAnsweredBy<CStockAutoPushList>(20600));
    EXPECT_FALSE(IsAnsweredBy<IStockDealList>(20110));
}

// As a double 12.34565 lies just below the half. Orders for stocks and futures lift it to 12.3457,
// while a transfer keeps the plain result 12.3456.
TEST(Requests, OnlyOrderPricesAreLiftedOverTheHalf) {
    const auto order = New<IReqStockEntrust>(20000);
    order->SetEntrustPrice(12.34565);
    order->SetEntrustAmount(500);
    order->SetEntrustAmount(5000000000);
    EXPECT_EQ(Text(*order), "entrust_price=12.3457 entrust_amount=5000000000 amount=5000000000");
    const auto futures = New<IReqFuturesEntrust>(40000);
    futures->SetFutuEntrustPrice(12.34565);
    EXPECT_EQ(Text(*futures), "futu_entrust_price=12.3457");
    const auto transfer = New<IReqBankStockTransfer>(10101);
    transfer->SetOccurBalance(12.34565);
    EXPECT_EQ(Text(*transfer), "occur_balance=12.3456");
    const auto cost = New<IReqSetStockCostPrice>(20002);
    cost->SetCostPrice(12.3456);
    EXPECT_EQ(Text(*cost), "cost_price=12.346");
}

TEST(Requests, TheAnswersNumberIsNotTheFieldThatIsSent) {
    const auto cancel = New<IReqStockWithDraw>(20001);
    cancel->SetEntrustNoField("7");
    cancel->SetEntrustNo("8");
    EXPECT_EQ(Text(*cancel), "entrust_no=7");
    // The answer's number is kept outside the fields and is read through the base interface.
    EXPECT_EQ(static_cast<IDataItem&>(*cancel).GetEntrustNo().Str(), "8");
}

TEST(Requests, ACloneHasAllButTheUserKey) {
    const auto order = New<IReqStockEntrust>(20601);
    EXPECT_TRUE(order->IsSync());
    order->SetStockCode("600000");
    // Any value but null will do, as no message is sent. The request is synchronous before this
    // call; the clone takes over the window and so is not.
    order->SetNotifyWnd(reinterpret_cast<HWND>(4));
    order->SetResultText("done");
    order->SetEntrustNo("8");
    order->SetUserKey("mine");
    const Held<IReqStockEntrust> clone(order->Clone());
    order->SetStockCode("000001");
    EXPECT_EQ(Text(*clone), "stock_code=600000");
    EXPECT_FALSE(clone->IsSync());
    EXPECT_EQ(clone->GetRequestNo(), 20601);
    // The user key adds nothing to "done8" because the clone leaves it empty.
    EXPECT_EQ((clone->GetResultText() + clone->GetEntrustNo() + clone->GetUserKey()).Str(), "done8");
}

TEST(Requests, AQueryReleasesItsAnswerUnlessToldNotTo) {
    for (int releaseAnswer : {0, 1}) {
        IDataList* list = new CDataList;
        // The raw pointer is taken out of its holder because the query is released by hand below;
        // the holder would release it a second time.
        ICommQuery* query = New<ICommQuery>(20607).release();
        // The query gets a reference of its own and the test keeps one, so the list can still be
        // asked after the query is gone.
        query->SetAnswerList(Share(list).release());
        query->Release(releaseAnswer);
        // Release returns the references left. With 0 the query's reference is still there and has
        // to be given back; with 1 the list is gone by now and must not be touched.
        const int left = list->Release();
        EXPECT_EQ(left, 1 - releaseAnswer);
        if (left)
            list->Release();
    }
}

TEST(Batches, ARowCarriesItsWholeAmountOrIsRefused) {
    auto row =
        Row<CStockBatchEntrustItem>("exchange_type=1 stock_account=A1 stock_code=600000 entrust_bs=1 entrust_prop=0");
    row.SetEntrustPrice(10.5);
    row.SetEntrustAmount(5000000000);
    EXPECT_EQ(row.GetRowText().Str(), "1,A1,600000,1,10.5000,5000000000,0,;");
    // A comma would begin a new value and a semicolon a new row, so a code holding either makes
    // the whole row text empty.
    for (const char* code : {"600000,2", "600000;1"}) {
        row.SetStockCode(code);
        EXPECT_EQ(row.GetRowText().Str(), "");
    }
}

TEST(Batches, SortingDropsEmptySlotsAndMovesRowsWhole) {
    const auto batch = New<IReqStockBatchEntrust>(20603);
    IStockBatchEntrustList* rows = batch->GetEntrustList();
    Fill(*rows, {"exchange_type=2 n=1", "exchange_type=1 n=2", "exchange_type=2 n=3"});
    // Position 5 leaves slots 3 and 4 null, and the plain item is not of the list's row class.
    // Sorting drops them all, and the two rows of exchange 2 keep their order.
    rows->InsertAt(5, new CDataItem);
    rows->SortByExchangeType();
    EXPECT_EQ(Text(*rows), "exchange_type=1 n=2|exchange_type=2 n=1|exchange_type=2 n=3");
}

TEST(Batches, CancellationsTravelInOneFieldWithoutRefusedRows) {
    const auto batch = New<IReqStockBatchWithDraw>(20604);
    EXPECT_EQ(batch->AddWithdrawRow("1", "A1", "7")->GetFundAccount().Str(), "A1");
    // A refused row gives null and leaves no trace in the text built later.
    EXPECT_EQ(batch->AddWithdrawRow("1", "A1", "8;1"), nullptr);
    batch->AddOrderRow("2", "000001", "8.0", "100", "0", "9");
    EXPECT_EQ(Text(*batch), "");
    // The rows become a field only here; before this call the request has nothing to send.
    batch->BuildBatchInfo();
    EXPECT_EQ(Text(*batch), "commbatchentrustinfo=1,A1,7;2,000001,8.0,100,0,9;");
}

TEST(Combinations, LegsTravelAllOrNone) {
    const auto order = New<IReqCombineEntrust>(20606);
    ICombineEntrustItem* holder = order->GetCombineEntrustItem();
    ISecuClobEntrustList* legs = holder->GetSecuClobList();
    Fill(*legs,
         {"branch_no=b trade_unit=u exchange_type=1 stock_code=c entrust_bs=2 entrust_amount=300 entrust_price=10.5 "
          "entrust_type=t pt_entrust_prop=p cashgroup_prop=g pt_entrust_reference=r",
          ""});
    // The holder is handed the list it already owns, which must not release it on the way.
    holder->SetSecuClobList(legs);
    EXPECT_TRUE(order->SetSecuClobList(legs));
    // No list at all is valid and sets an empty field. An empty leg is valid too, and is sent with
    // zeros for its numbers.
    EXPECT_TRUE(order->SetFutuClobList(nullptr));
    EXPECT_EQ(Text(*order),
              "ptcombentrust_secu_clob=b,u,1,c,2,300,10.500000,t,p,g,r;,,,,0,0,0.000000,,,,; ptcombentrust_futu_clob=");
    // The stock code matches in any case, the trade unit only exactly.
    EXPECT_EQ(legs->Find("C", "u", ""), legs->GetAt(0));
    EXPECT_EQ(legs->Find("c", "U", ""), nullptr);

    legs->GetAt(1)->SetStockCode("a,b");
    // One bad leg refuses them all. The field is emptied, so the legs set earlier can't be sent by
    // mistake.
    EXPECT_FALSE(order->SetSecuClobList(legs));
    EXPECT_EQ(order->GetString("ptcombentrust_secu_clob").Str(), "");
}

// The error numbers stay out of the row text. Through the base interface the leg reports
// resp_error_no, -9, and not error_no.
TEST(Combinations, AFuturesLegHasEighteenValuesAndAnErrorOfItsOwn) {
    const auto leg = Row<CFutuClobEntrustItem>(
        "trade_unit=u exchange_type=F futu_code=c entrust_bs=1 entrust_amount=2 futures_direction=3 hedge_type=4 "
        "futu_entrust_price=5 pt_entrust_prop=p time_condition=t volume_condition=v fex_min_volume=6 arbit_code=a "
        "second_code=s weave_type=w spring_price=7 valid_date=d pt_entrust_reference=r error_no=1 resp_error_no=-9");
    EXPECT_EQ(leg.GetRowText().Str(), "u,F,c,1,2,3,4,5.000000,p,t,v,6,a,s,w,7.000000,d,r;");
    EXPECT_EQ(static_cast<const IDataItem&>(leg).GetErrorNo(), -9);
}

TEST(PrependOrders, SettersSpeakAsTheServiceDoes) {
    const auto order = New<IReqPrependOrderStopLoss>(818033);
    order->SetBrokerCode("7");
    order->SetIsMoni(true);
    order->SetEntrustWay(9);
    EXPECT_EQ(Text(*order), "broker_code=7 comp_id=71130 is_moni=1 entrust_way=BuyPrice5");
    // 9 is sent as the word BuyPrice5. 10 has no word, and the field is emptied instead of keeping
    // the previous one.
    order->SetEntrustWay(10);
    EXPECT_EQ(order->GetString("entrust_way").Str(), "");

    const auto change = New<IReqPrependOrderSetConfigParam>(818043);
    // Names and values grow as two parallel lists, so the first name belongs to the first value.
    change->AddExpiryDay("30");
    change->AddEntrustPriceOffset("2");
    EXPECT_EQ(Text(*change), "param_name=EXPIRY_DAY,ENTRUST_PRICE_OFFSET param_value=30,2");
    const auto query = New<IReqPrependOrderQueryConfig>(818039);
    query->SetParamNames({"A", "B"});
    EXPECT_EQ(Text(*query), "param_name=A,B");
}

}  // namespace

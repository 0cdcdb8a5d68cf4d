// What other gateways can do, and the played one cannot: their answers are scripted.
#include <gmock/gmock.h>

#include <atomic>

#include "config/TradeConfig.h"
#include "outside/kzrjycommd/ProtoMessage.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"
#include "trade/FundBiz.h"
#include "trade/PrependOrderBiz.h"
#include "trade/StockBiz.h"
#include "trade/channel/Bytes.h"
#include "trade/channel/ProtoMsg.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/channel/tests/Orders.h"
#include "trade/channel/tests/Scripted.h"
#include "trade/model/Catalogue.h"
#include "trade/model/FundRequests.h"
#include "trade/model/PrependOrders.h"
#include "trade/model/StockRequests.h"

namespace {

using OtherGateways = CoreFixture;
using Operation = std::function<int(IBusinessLogic&, IBaseParam*)>;

// Lets methods of different interfaces and request types share one table column: both arguments
// are cast back when the call runs. The logic is cast to a reference, so one of the wrong
// interface throws std::bad_cast; a request of the wrong type arrives as null.
template <class Logic, class Request>
Operation Of(int (Logic::*run)(Request*)) {
    return [run](IBusinessLogic& logic, IBaseParam* request) {
        return (dynamic_cast<Logic&>(logic).*run)(dynamic_cast<Request*>(request));
    };
}

// Rows are written as the count of columns, the count of rows, the names, then the values: "2 1
// fund_account branch_no 10001 12" is one row of two columns. Offset 11 of the zeroed 19-byte head
// takes the length of the converted rows, not of the text given here.
std::string Answer(int function, const std::string& rows, const TradeFields& units = {}) {
    std::string record(19, '\0');
    PutAt(record, 11, int32_t(WireRows(rows).size()));
    CProtoMsg message;
    message.SetHeaderValue(ProtoHeader_Function, function);
    message.PushUnit(c_protoBinaryUnit, "qxans", record + WireRows(rows));
    for (const auto& [name, text] : units)
        message.PushText(name.c_str(), text);
    return message.Compose();
}

// Runs each kind twice with the same request, against an answer with a row and then against one
// without. The second run is a success for the kinds marked as cancels and gives code "-2" for the
// others, as the answer does not tell whether the order exists.
TEST_F(OtherGateways, EachKindGoesOutOnceWithAMarkAndAnOrderWithoutARowIsInDoubt) {
    constexpr bool c_cancels = true;
    const struct {
        int requestNo, function;
        Operation run;
        const char* text;
        // What an answer without a row must lead to. It does not follow from the method's name:
        // SchemeWithDraw and WithDraw60005 are not marked.
        bool cancels = false;
    } cases[] = {
        {20200, 332, Of(&IStockBiz::Entrust20200), "委托成功，委托编号：E"},
        {20202, 334, Of(&IStockBiz::WithDraw20202), "fine", c_cancels},
        {20300, 9835, Of(&IStockBiz::Entrust20300), "委托成功，委托编号：E"},
        {20301, 9837, Of(&IStockBiz::Entrust20301), "委托成功，委托编号：E"},
        {20400, 704, Of(&IStockBiz::Entrust20400), "委托成功，委托编号：E"},
        {20401, 707, Of(&IStockBiz::StockZJHK), "还款成功，流水号：N"},
        {20402, 708, Of(&IStockBiz::StockZJHQ), "委托成功，委托编号：E"},
        {20514, 719, Of(&IStockBiz::WithDraw20514), "fine", c_cancels},
        {20515, 712, Of(&IStockBiz::Entrust20515), "fine"},
        {20607, 28159, Of(&IStockBiz::CombineWithDraw), "", c_cancels},
        {20700, 28432, Of(&IStockBiz::Entrust20700), "委托成功，委托编号：E"},
        {20701, 28433, Of(&IStockBiz::Entrust20701), "委托成功，委托编号：E"},
        {20702, 28434, Of(&IStockBiz::WithDraw20702), "fine", c_cancels},
        {20801, 13004, Of(&IStockBiz::WithDraw20801), "fine", c_cancels},
        {30004, 7404, Of(&IFundBiz::SendFund30004), "fine", c_cancels},
        {30006, 7425, Of(&IFundBiz::SendFund30006), "设置成功！"},
        {30203, 7434, Of(&IFundBiz::SendFund30203), "fine", c_cancels},
        {30303, 7607, Of(&IStockBiz::WithDraw30303), "fine", c_cancels},
        {60000, 28120, Of(&IStockBiz::SchemeEntrust), "方案下单成功，方案编号：S！"},
        {60001, 28121, Of(&IStockBiz::SchemeWithDraw), "方案撤销成功，方案编号：S！"},
        {60003, 28123, Of(&IStockBiz::SchemeWithDraw60003), "方案暂停成功，方案编号：S！"},
        {60004, 28124, Of(&IStockBiz::SchemeWithDraw60004), "方案恢复成功，方案编号：S！"},
        {60005, 28125, Of(&IStockBiz::WithDraw60005), "fine"},
        {60006, 28126, Of(&IStockBiz::WithDraw60006), "fine"},
        {60007, 28127, Of(&IStockBiz::WithDraw60007), "fine"},
        {60051, 28132, Of(&IStockBiz::DirectEntrust), "指令下达成功，指令编号：D！"},
        {60052, 28133, Of(&IStockBiz::DirectWithDraw), "指令审核成功，指令编号：D！"},
        {60053, 28134, Of(&IStockBiz::DirectWithDraw60053), "指令撤销成功，指令编号：D！"},
        {60064, 28144, Of(&IStockBiz::DirectEntrust60064), "指令下达成功，指令编号：D！"},
        {60065, 28145, Of(&IStockBiz::DirectWithDraw60065), "指令审核成功，指令编号：D！"},
        {60066, 28146, Of(&IStockBiz::DirectWithDraw60066), "指令撤销成功，指令编号：D！"},
        {60068, 28148, Of(&IStockBiz::DirectEntrust60068), "投资建议[D]已下达,请等待审核！"},
        {60074, 28901, Of(&IStockBiz::Entrust60074), "委托成功，委托编号：E"},
        {60076, 28902, Of(&IStockBiz::WithDraw60076), "fine"},
        {60082, 28155, Of(&IStockBiz::Entrust60082), "委托成功，委托编号：E"},
        {60090, 60090, Of(&IStockBiz::Entrust60090), "委托成功，委托编号：E"},
        {60091, 60091, Of(&IStockBiz::Entrust60091), "委托成功，委托编号：R"},
        {60092, 60092, Of(&IStockBiz::Entrust60092), "委托成功，委托编号：R"},
    };
    IAccount* account = LogIn();
    IStockBiz& stocks = *Engine().GetStockBiz(account);
    IFundBiz& funds = *Engine().GetFundBiz(account);
    for (const auto& one : cases) {
        SCOPED_TRACE(one.requestNo);
        ScriptedChannels lines;
        // The values are letters of their own, so the expected text shows which column was read:
        // entrust_no gives "E" for 20200, serial_no "N" for 20401, enable_return_amount "R" for
        // 60091.
        lines.answers = {
            Answer(one.function,
                   "7 1 error_no error_info entrust_no serial_no scheme_no direct_no enable_return_amount 0 fine E N S "
                   "D R"),
            Answer(one.function, "0 0")};
        const Held<IBaseParam> request(stocks.CreateRequest(one.requestNo));
        // The stock logic creates the fund requests too. The type of the result decides who runs
        // it, because the cast in Of throws when the logic lacks the method's interface.
        const bool isOfFunds = dynamic_cast<IReqFundEntrust*>(request.get());
        IBusinessLogic& logic = isOfFunds ? static_cast<IBusinessLogic&>(funds) : stocks;
        EXPECT_TRUE(one.run(logic, request.get()));
        EXPECT_EQ(request->GetResultText(), one.text);
        EXPECT_EQ(one.run(logic, request.get()), one.cancels);
        EXPECT_EQ(request->GetResultCode(), one.cancels ? "" : "-2");
        // Two runs, two messages: an order in doubt is not sent again by itself.
        EXPECT_THAT(lines.sent, testing::AllOf(testing::SizeIs(2), testing::Each(testing::HasSubstr("order_mark"))));
    }
}

// The four logins share one account, so what one answer told is still known in the next. Site "1"
// gives "1"; told "12" gives "12"; told nothing keeps "12"; at site "5" the "12" no longer counts
// and the branch is "1".
TEST_F(OtherGateways, TheBranchIsTheLastOneToldOrElseTheSites) {
    const struct {
        const char *site, *told, *branch;
    } logins[] = {{"1", "", "1"}, {"1", "12", "12"}, {"1", "", "12"}, {"5", "", "1"}};
    IAccount* account = NewAccount();
    for (const auto& [site, told, branch] : logins) {
        account->SetSiteId(site);
        ScriptedChannels lines;
        lines.answers = {Answer(200, std::string("2 1 fund_account branch_no 10001 ") + told)};
        CString text;
        ASSERT_TRUE(account->Login(text, 0, 1, "")) << text;
        // The script is used up, so this login must fail. It is made for the request it sends, the
        // second in sent, which shows the branch that the first login left behind.
        EXPECT_FALSE(account->Login(text, 0, 1, ""));
        CProtoMsg next;
        ASSERT_TRUE(next.Parse(lines.sent.at(1)));
        EXPECT_EQ(next.GetText("branch_no"), branch);
        EXPECT_EQ(account->GetRecordValues()["op_branch_no"], branch);
    }
}

TEST_F(OtherGateways, EachRequestBearsTheHeaderValueOfItsSite) {
    auto& site = const_cast<TradeSite&>(*Services().config->FindSite("5"));
    site.header = 7;
    ScriptedChannels lines;
    // One login answered with two rows makes two accounts, and the loop below checks both.
    lines.answers = {Answer(200, "1 2 fund_account 50001 50002")};
    LogIn("50001", "5");
    // Back to 0 before the queries: the 7 expected below must have been taken over at the login,
    // and later tests do not find it in the configuration.
    site.header = 0;
    for (int i = 0; i < 2; ++i) {
        IAccount* account = Accounts().GetAccountAt(i, AccountType_Trade);
        ASSERT_TRUE(account);
        AnswersQuery(account);
        CProtoMsg request;
        ASSERT_TRUE(request.Parse(lines.sent.back()));
        EXPECT_EQ(request.GetHeaderValue(ProtoHeader_Value1), 7);
    }
}

// The same "0 0" that brings an order the code "-2" counts as success for these four.
TEST_F(OtherGateways, CommandsAboutConditionalOrdersNeedNoRow) {
    const struct {
        int requestNo, function;
        Operation run;
    } cases[] = {{818035, 28109, Of(&IPrependOrderBiz::ControlYmd)},
                 {818038, 28111, Of(&IPrependOrderBiz::InsertSuggest)},
                 {818042, 28116, Of(&IPrependOrderBiz::SaveAccountInfo)},
                 {818043, 28117, Of(&IPrependOrderBiz::SetConfigParam)}};
    IPrependOrderBiz& logic = *Engine().GetPrependOrderBiz(LogIn());
    for (const auto& [requestNo, function, run] : cases) {
        ScriptedChannels lines;
        lines.answers = {Answer(function, "0 0")};
        const Held<IBaseParam> request(logic.CreateRequest(requestNo));
        EXPECT_TRUE(run(logic, request.get())) << requestNo;
    }
}

TEST_F(OtherGateways, TheTextOfSuccessNamesTheRequestsAmountWhenTheAnswerHasNone) {
    IStockBiz& logic = *Engine().GetStockBiz(LogIn());
    for (const int requestNo : {60091, 60092}) {
        ScriptedChannels lines;
        lines.answers = {Answer(requestNo, "1 1 error_no 0")};
        const auto request = RequestAs<IReqStockEntrust>(logic.CreateRequest(requestNo));
        // Takes the place of the column that the answer lacks: the text ends in "500", where an
        // answer with enable_return_amount would supply the ending.
        request->SetString("enable_return_amount", "500");
        EXPECT_TRUE(requestNo == 60091 ? logic.Entrust60091(request.get()) : logic.Entrust60092(request.get()));
        EXPECT_EQ(request->GetResultText(), "委托成功，委托编号：500");
    }
}

// With two rows asked for per page, a full first page is followed by a second: 1 and 2, then 3,
// give "123", and an empty second page leaves "12". The last case repeats a page of three, more
// than was asked for, and must still give "123".
TEST_F(OtherGateways, NoFundIsLostOrListedTwiceHoweverTheBrokerMarksItsPages) {
    const struct {
        const char* pages[3];
        const char* funds;
    } cases[] = {
        {{"2 2 fund_code position_str 1 a 2 b", "1 1 fund_code 3"}, "123"},
        {{"2 2 fund_code position_str 1 a 2 b", "1 2 fund_code 3 4"}, "1234"},
        {{"2 2 fund_code position_str 1 a 2 b", "0 0"}, "12"},
        {{"1 2 fund_code 1 2"}, "12"},
        {{"2 3 fund_code position_str 1 a 2 b 3 c", "2 3 fund_code position_str 1 a 2 b 3 c"}, "123"},
    };
    IAccount* account = LogIn();
    account->SetRecordValue("request_num", "2");
    for (const auto& one : cases) {
        ScriptedChannels lines;
        for (const char* page : one.pages) {
            if (page)
                lines.answers.push_back(Answer(7413, page));
        }
        const auto query = RequestAs<ICommQuery>(NewRequest(30102));
        query->SetRefresh(1);
        ASSERT_TRUE(Engine().GetFundBiz(account)->QueryFundInfo(query.get()));
        std::string funds;
        for (int i = 0; i < query->GetAnswerList()->GetCount(); ++i)
            funds += query->GetAnswerList()->GetAt(i)->GetString("fund_code").Str();
        EXPECT_EQ(funds, one.funds);
        // Nothing left means that the query went on to the last scripted page instead of stopping
        // early.
        EXPECT_TRUE(lines.answers.empty());
    }
}

// Built by hand because Answer adds a binary unit even for "0 0"; this message has a header and
// nothing else. The query must succeed and yield an empty list, not a null one.
TEST_F(OtherGateways, AnAnswerWithoutARecordIsAListWithoutRows) {
    CProtoMsg message;
    message.SetHeaderValue(ProtoHeader_Function, 401);
    IStockBiz& stocks = *Engine().GetStockBiz(LogIn());
    ScriptedChannels lines;
    lines.answers = {message.Compose()};
    const auto query = RequestAs<ICommQuery>(stocks.CreateRequest(20105));
    EXPECT_TRUE(stocks.Execute(query.get()));
    ASSERT_TRUE(query->GetAnswerList());
    EXPECT_EQ(query->GetAnswerList()->GetCount(), 0);
}

TEST_F(OtherGateways, ARedirectIsFollowedAndALogoutDoesNotWaitForASiteThatHangs) {
    std::atomic<int> visits = 0;
    // Reads and drops bytes without ever answering, until the other side closes or the read fails.
    StandInServer hanging([&](int connection) {
        ++visits;
        for (char byte; read(connection, &byte, 1) > 0;) {
        }
    });
    IAccount* account = NewAccount("30001", "3");
    {
        // Covers the first login alone: the block ends before StartReconnect, which therefore goes
        // through real sockets to the server above.
        ScriptedChannels lines;
        lines.answers = {Answer(6200, "2 1 error_no error_info 301 elsewhere",
                                {{"access_redirect", "1"}, {"jyjr", "127.0.0.1:" + std::to_string(hanging.Port())}})};
        CString text;
        EXPECT_FALSE(account->Login(text, 0, 1, ""));
        EXPECT_EQ(text, "elsewhere");
        EXPECT_TRUE(account->IsRedirected());
    }
    // So long that the removal below cannot return merely because the connection attempt ran out
    // of time.
    TimeLimits::Get().socketConnect = 3600000;
    account->StartReconnect();
    // A visit proves that the reconnect went to the address from the answer, and that an attempt
    // has begun when the account is removed.
    EXPECT_TRUE(PumpUntil([&] { return visits > 0; }));
    Accounts().RemoveAccount(account);
    // A fresh TimeLimits holds the defaults; later tests share the instance that is set back here.
    TimeLimits::Get().socketConnect = TimeLimits().socketConnect.load();
}

}  // namespace

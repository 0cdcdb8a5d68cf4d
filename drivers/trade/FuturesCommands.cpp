/*
 * Sends, closes and withdraws futures orders from typed commands. Every command gets its service
 * from Futures(), which checks the account and waits for the contracts. Typed orders and
 * withdrawals are confirmed with the user, sent, and reported through Report. The position tools
 * and the quick order run inside RunTool instead, which turns their message boxes into console
 * questions and keeps their last notice as the result text.
 */
#include <stdexcept>

#include "config/TradeConfig.h"
#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/FuturesBiz.h"
#include "trade/Orderix.h"
#include "trade/TradeData.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/model/FuturesLists.h"
#include "trade/model/Request.h"
#include "trade/testing/BoxAnswerer.h"

namespace {

IFuturesBiz& Futures(Session& session) {
    constexpr int c_contractsCome = 5000;
    IAccount& account = session.Account();
    if (account.GetCategory() != TradeCategory_Futures)
        throw std::runtime_error("this account trades no futures");
    IFuturesBiz& futures = *session.Core().GetTradeBizEngine()->GetFuturesBiz(&account);
    // The contracts arrive while messages are served, so this polls for up to 5 seconds. Callers
    // rely on it: they use GetContractList() without a null test.
    if (!console::WaitUntil([&] { return futures.GetContractList() != nullptr; }, c_contractsCome))
        throw std::runtime_error("the contracts have not come");
    return futures;
}

// The accepted words are parameters because positions are named differently: "long" gives
// FuturesSide_Buy and "short" FuturesSide_Sell. Any other word throws, so a typing error never
// becomes a side.
int Side(const CString& word, const char* buy = "buy", const char* sell = "sell") {
    if (word != buy && word != sell)
        throw std::runtime_error(std::string("neither ") + buy + " nor " + sell + ": " + word.Str());
    return word == buy ? FuturesSide_Buy : FuturesSide_Sell;
}

// The typed words, the code with its name and exchange.
CString Question(IFuturesBiz& futures, CString line, const Words& words) {
    // An unknown code is not refused here; the question then merely lacks the name and exchange.
    // For a known one, "open" with the words X, buy, 3500 and 2 reads "open X NAME (EXCHANGE) buy
    // 3500 2".
    const IFuturesContractInfoItem* contract = futures.GetContractList()->FindContract(words[0]);
    line += " " + words[0];
    if (contract)
        line += " " + contract->GetString("contract_name") + " (" + ExchangeName(contract->GetFutuExchType()) + ")";
    for (size_t i = 1; i < words.size(); ++i)
        line += " " + words[i];
    return line;
}

// Wraps a bare result and text in the form that Session::Report takes. A text containing the
// in-doubt phrase is also noted in the session, since such an order may or may not have gone
// through.
void Report(Session& session, int result, const CString& text, const CString& code = {}) {
    CBaseParam outcome;
    outcome.SetResultCode(code);
    outcome.SetResultText(text);
    if (text.Find(c_orderInDoubtText) >= 0)
        session.NoteDoubt();
    session.Report(result, outcome);
}

// The position tools ask and tell by message boxes: here those become lines.
void RunTool(Session& session, const std::function<int()>& tool) {
    CString told;
    const CBoxAnswerer boxes([&](CString text, bool isQuestion) {
        text.Remove('\r');
        if (!isQuestion) {
            // Each notice replaces the one before, so the last one is reported.
            told = text;
            return true;
        }
        // Confirm refuses by throwing. The exception is caught here and becomes the answer "no",
        // so the tool can finish in its own way and is not unwound halfway.
        try {
            session.Confirm(text.TrimRight());
            return true;
        } catch (const std::runtime_error&) {
            return false;
        }
    });
    const int result = tool();
    // A zero result without any notice, as after a declined question, is reported as "not sent".
    Report(session, result, result || !told.IsEmpty() ? told : CString("not sent"));
}

template <FuturesDirection direction>
void Order(Session& session, const Words& words) {
    // The words are parsed before the service is asked for, so a typing error fails without
    // waiting for contracts. The side is that of the order, not of the position: "close X sell
    // 3500 2" closes two hands of a long position.
    FuturesOrder order{words[0], Side(words[1]), direction, Price(words[2]), WholeNumber(words[3])};
    IFuturesBiz& futures = Futures(session);
    session.Confirm(Question(futures, direction == FuturesDirection_Open ? "open" : "close", words));
    const int result = futures.Entrust(order);
    Report(session, result, order.resultText, order.resultCode);
}

void Quick(Session& session, const Words& words) {
    const int side = Side(words[1]), ticks = words.size() > 4 ? static_cast<int>(WholeNumber(words[4])) : 0;
    const double price = Price(words[2]);
    const int64_t hands = WholeNumber(words[3]);
    IFuturesBiz& futures = Futures(session);
    // Asks here only when the account's own confirm setting is off. With it on, the question is
    // left to the tool's box, which RunTool passes on, so the user is not asked twice.
    if (!session.Account().GetAccountConfig()->confirm) {
        const IFuturesContractInfoItem* contract = futures.GetContractList()->FindContract(words[0]);
        const double step = contract ? contract->GetFutuPriceStep() : 0;
        CString sent;
        // Shows the price with the ticks worked in: at 3500 with 2 ticks and a step of 0.5, a
        // purchase shows 3501 and a sale 3499. An unknown contract has step 0 and shows the typed
        // price. This is for the question only; QuickOrder gets price and ticks separately.
        sent.Format("%g", price + (side == FuturesSide_Buy ? ticks : -ticks) * step);
        session.Confirm(Question(futures, "quick", {words[0], words[1], sent, words[3]}));
    }
    RunTool(session,
            [&] { return futures.QuickOrder(words[0], side, price, ticks, 0, QuickOrder_CloseThenOpen, hands); });
}

template <bool reverse>
void Position(Session& session, const Words& words) {
    IFuturesBiz& futures = Futures(session);
    const IFuturesHoldList* holds = session.Account().GetTradeDataCore()->GetFuturesHoldList();
    // A missing list is treated like a missing position, so the tool is not started with a null
    // hold.
    IFuturesHoldItem* hold = holds ? holds->FindHold(words[0], Side(words[1], "long", "short"), 0) : nullptr;
    if (!hold)
        throw std::runtime_error("no such position");
    RunTool(session, [&] { return reverse ? futures.ReversePosition(hold) : futures.ClosePosition(hold, 0); });
}

void CloseAll(Session& session, const Words&) {
    IFuturesBiz& futures = Futures(session);
    // Nothing is confirmed here directly; a question from the tool reaches the user through
    // RunTool.
    RunTool(session, [&] { return futures.CloseAll(); });
}

void Withdraw(Session& session, const Words& words) {
    IFuturesBiz& futures = Futures(session);
    // Fetches the list anew at each call, because it can be replaced while the wait below serves
    // messages. An order that has only just been sent gets 3 seconds to appear.
    const auto find = [&] {
        const IDataList* orders = session.Account().GetTradeDataCore()->GetFuturesEntrustList();
        return orders ? orders->FindItem("entrust_no", words[0]) : nullptr;
    };
    if (!console::WaitUntil([&] { return find() != nullptr; }, 3000))
        throw std::runtime_error("no such order: " + words[0].Str());
    CFuturesEntrustItem order;  // a copy: the list may be renewed while the question waits
    // No messages are served between the end of the wait and this call, so the order just found is
    // still there.
    order.CopyFrom(find());
    // Only the order number is typed, so the contract is added from the copy to let the user see
    // what is being withdrawn.
    session.Confirm(Question(futures, "withdraw " + words[0] + ":", {order.GetContractCode()}));
    CString text;
    const int result = futures.WithdrawEntrust(&order, text);
    Report(session, result, text);
}

void WithdrawAll(Session& session, const Words&) {
    IFuturesBiz& futures = Futures(session);
    // Confirm throws on a refusal, so WithdrawAll is reached only after a yes.
    session.Confirm("withdraw all orders");
    CString text;
    const int result = futures.WithdrawAll(text);
    Report(session, result, text);
}

const Commands commands{
    {"open", "CODE buy|sell PRICE HANDS", "futures", Order<FuturesDirection_Open>},
    {"close", "CODE buy|sell PRICE HANDS", "selling closes a long position", Order<FuturesDirection_Close>},
    {"quick", "CODE buy|sell PRICE HANDS [TICKS]", "closes the other side first, opens the rest", Quick},
    {"closeout", "CODE long|short", "a whole position, at the day's limit", Position<false>},
    {"reverse", "CODE long|short", "the same, and opens as much on the other side", Position<true>},
    {"closeall", "", "all positions, at the best prices", CloseAll},
    {"withdraw", "NO", "a futures order", Withdraw},
    {"withdrawall", "", "all futures orders", WithdrawAll},
};

}  // namespace

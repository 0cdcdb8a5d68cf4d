// Whole positions at one click. Pushes and quotes go on while a box is open: no row is kept across one.
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "config/TradeConfig.h"
#include "helpers/text/Programs.h"
#include "platform/user/User.h"
#include "trade/Account.h"
#include "trade/TradeData.h"
#include "trade/channel/Helpers.h"
#include "trade/logic/futures/FuturesAutoPushLogic.h"
#include "trade/logic/futures/FuturesBusinessLogic.h"

namespace {

constexpr char c_caption[] = "提示";
constexpr char c_nothingToClose[] = "当前代码不可平仓，请检查持仓！";
constexpr char c_noPrice[] = "无行情价格，委托未发送！";

void Tell(const CString& text) {
    ShowMessageBox(text, c_caption, MB_OK | MB_ICONINFORMATION);
}

// What the user clicked and typed while an order blocked the window must not start another.
void DropQueuedInput() {
    MSG message;
    while (PeekMessage(&message, nullptr, WM_KEYFIRST, WM_KEYLAST, PM_REMOVE) ||
           PeekMessage(&message, nullptr, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE)) {
        if (message.message == WM_QUIT)
            return PostQuitMessage(static_cast<int>(message.wParam));
    }
}

int OtherSide(int side) {
    return side == FuturesSide_Buy ? FuturesSide_Sell : FuturesSide_Buy;
}

const char* LineStart(const FuturesOrder& order) {
    return order.direction == FuturesDirection_Close ? "下单：平仓 " : "下单：开仓 ";
}

// As it is sent: one that is finer than the contract's step is not rounded here.
CString PriceOf(const FuturesOrder& order, int decimals) {
    CString text;
    text.Format("%.4f", order.price);
    const int shortest = text.Find('.') + 1 + std::max(decimals, 0);
    while (text.GetLength() > shortest && text.Right(1) == "0")
        text = text.Left(text.GetLength() - 1);
    return text.TrimRight('.');
}

CString Line(const FuturesOrder& order, int decimals) {
    CString line;
    const char* hedge = order.hedgeType == 0 ? "投机" : order.hedgeType == 1 ? "套保" : "套利";
    line.Format("%s%s%s %I64d手 于价格%s,%s\r\n", LineStart(order), order.bs == FuturesSide_Buy ? "买 " : "卖 ",
                order.code, order.amount, PriceOf(order, decimals), hedge);
    return line;
}

FuturesOrder ClosingOrder(const IFuturesHoldItem& hold, int64_t hands, double price) {
    return {.code = hold.GetContractCode(),
            .bs = OtherSide(hold.GetEntrustBs()),
            .direction = FuturesDirection_Close,
            .price = price,
            .amount = hands,
            .hedgeType = hold.GetHedgeType(),
            .tradeUnit = hold.GetTradeUnit()};
}

// The closing part first; parts without hands are left out.
std::vector<FuturesOrder> SplitQuickOrder(FuturesOrder order, const IFuturesHoldItem* opposite, int mode) {
    const int64_t held = opposite ? opposite->GetRealAmount() : 0;
    int64_t close = 0, open = opposite ? 0 : order.amount;
    if (mode == QuickOrder_CloseAll)
        close = held;
    else if (mode == QuickOrder_Close || mode == QuickOrder_CloseThenOpen)
        close = std::min(order.amount, held);
    if (mode == QuickOrder_CloseThenOpen)
        open = order.amount - close;

    std::vector<FuturesOrder> parts;
    for (const auto& [direction, hands] : {std::pair(FuturesDirection_Close, close), {FuturesDirection_Open, open}}) {
        order.direction = direction;
        order.amount = hands;
        if (hands > 0)
            parts.push_back(order);
    }
    return parts;
}

}  // namespace

bool CFuturesBusinessLogic::Confirm(const CString& question) {
    const std::weak_ptr alive = m_pushLogic;
    return ShowMessageBox(question, c_caption, MB_OKCANCEL | MB_ICONQUESTION) == IDOK && !alive.expired();
}

int CFuturesBusinessLogic::EntrustForPosition(FuturesOrder& order) {
    const int result = order.tradeUnit.IsEmpty() ? Entrust(order) : EntrustInUnit(order);
    DropQueuedInput();
    return result;
}

int CFuturesBusinessLogic::QuickOrder(const CString& code, int bs, double price, int tickOffset, int hedgeType,
                                      int mode, int64_t amount) {
    const IFuturesContractInfoItem* contract = m_pushLogic ? m_pushLogic->FindContract(code) : nullptr;
    if (!contract)
        return 0;
    const TradeAccountConfig& config = *Account().GetAccountConfig();
    const int decimals = contract->GetPriceDecimals();
    if (tickOffset > 0)
        price += (bs == FuturesSide_Buy ? tickOffset : -tickOffset) * contract->GetFutuPriceStep();
    const IFuturesHoldList* holds = Data().GetFuturesHoldList();
    // A broker may go on telling a position that was closed, with 0 hands.
    const auto isOpposite = [&](const IFuturesHoldItem& hold) {
        return hold.GetRealAmount() > 0 && hold.GetContractCode().CompareNoCase(code) == 0 &&
               hold.GetEntrustBs() == OtherSide(bs) && hold.GetHedgeType() == hedgeType;
    };
    std::vector<FuturesOrder> parts =
        SplitQuickOrder({.code = code, .bs = bs, .price = price, .amount = amount, .hedgeType = hedgeType},
                        holds ? holds->FindIf(isOpposite) : nullptr, mode);

    CString question;
    for (const FuturesOrder& part : parts)
        question += Line(part, decimals);
    if (config.confirm && !parts.empty() && !Confirm(question))
        return 0;

    int result = 1;
    CString message;
    for (FuturesOrder& part : parts) {
        result = EntrustForPosition(part);
        // Whatever the settings say: who does not hear of a doubt orders again.
        if ((result ? config.success : config.failure).show || part.resultCode == c_inDoubtCode)
            message += (config.confirm ? Line(part, decimals) : CString(LineStart(part))) + part.resultText + "\r\n";
        if (!result)
            break;
    }
    const OrderResultSettings& settings = result ? config.success : config.failure;
    PlaySoundAsync(std::atoi(settings.soundType), settings.soundFile);
    if (!message.IsEmpty())
        Tell(message.TrimRight("\r\n"));
    return result;
}

int CFuturesBusinessLogic::EntrustAtLimit(const IFuturesHoldItem& hold, int64_t hands, bool reverse) {
    const FutuQuoteData* quote = m_pushLogic ? m_pushLogic->FindQuote(hold.GetContractCode()) : nullptr;
    if (!quote)
        return 0;
    const int limit = hold.GetEntrustBs() == FuturesSide_Buy ? quote->body.lowerLimit : quote->body.upperLimit;
    if (hands <= 0 || limit <= 0) {
        Tell(hands <= 0 ? c_nothingToClose : c_noPrice);
        return 0;
    }
    FuturesOrder close = ClosingOrder(hold, hands, quote->Price(limit));
    FuturesOrder open = close;
    open.direction = FuturesDirection_Open;
    const CString closeLine = Line(close, quote->info.decimals);
    const CString openLine = reverse ? Line(open, quote->info.decimals) : CString();
    if (!Confirm(closeLine + openLine))
        return 0;

    int result = EntrustForPosition(close);
    CString message = closeLine + close.resultText;
    if (result && reverse) {
        result = EntrustForPosition(open);
        message += "\r\n" + openLine + open.resultText;
    }
    Tell(message);
    return result;
}

int CFuturesBusinessLogic::ClosePosition(IFuturesHoldItem* hold, int withoutToday) {
    if (!hold)
        return 0;
    return EntrustAtLimit(*hold, hold->GetRealAmount() - (withoutToday ? hold->GetTodayOpenAmount() : 0), false);
}

int CFuturesBusinessLogic::ReversePosition(IFuturesHoldItem* hold) {
    return hold ? EntrustAtLimit(*hold, hold->GetRealAmount(), true) : 0;
}

int CFuturesBusinessLogic::CloseAll() {
    if (!m_pushLogic)
        return 0;
    if (!Data().GetFuturesHoldList()) {
        Tell("无持仓记录！");
        return 0;
    }
    if (!Confirm("是否确认要清仓?"))
        return 0;

    CString failures;
    const Held<IFuturesHoldList> holds = Share(Data().GetFuturesHoldList());
    for (int i = 0; holds && i < holds->GetCount(); ++i) {
        const IFuturesHoldItem* hold = holds->GetAt(i);
        if (!hold || hold->GetRealAmount() <= 0)
            continue;
        const FutuQuoteData* quote = m_pushLogic->FindQuote(hold->GetContractCode());
        const int best =
            !quote ? 0 : (hold->GetEntrustBs() == FuturesSide_Buy ? quote->body.buy : quote->body.sell).price;
        if (best <= 0) {
            failures += hold->GetContractCode() + " " + c_noPrice + "\r\n";
            continue;
        }
        FuturesOrder order = ClosingOrder(*hold, hold->GetRealAmount(), quote->Price(best));
        const CString line = Line(order, quote->info.decimals);
        if (!EntrustForPosition(order))
            failures += line + order.resultText + "\r\n";
    }
    if (failures.IsEmpty())
        return 1;
    Tell(failures.TrimRight("\r\n"));
    return 0;
}

// The list is an answer behind the broker, and the order that was sent last is the one most meant.
bool CFuturesBusinessLogic::WithdrawUnlisted(const CString& entrustNo, const CString& exchange, CString& resultText) {
    const auto query = m_pushLogic->NewEntrustQuery(entrustNo, exchange);
    const auto* rows = QueryEntrust(query.get()) ? dynamic_cast<IFuturesEntrustList*>(query->GetAnswerList()) : nullptr;
    resultText = query->GetResultText();
    if (!rows)
        return false;
    IFuturesEntrustItem* order = rows->FindIf([&](const IDataItem& row) { return row.GetEntrustNo() == entrustNo; });
    return !order || !order->IsCancelable() || WithdrawEntrust(order, resultText);
}

int CFuturesBusinessLogic::WithdrawAll(CString& resultText) {
    if (!m_pushLogic)
        return 0;
    const Held<IFuturesEntrustList> orders = Share(Data().GetFuturesEntrustList());
    ForgetListedOrders();
    if (!orders && m_unlisted.empty()) {
        resultText = "无可撤单！";
        return 0;
    }
    CString failures;
    for (const auto& [number, exchange] : std::set(m_unlisted)) {
        if (CString text; !WithdrawUnlisted(number, exchange, text))
            failures += "\r\n" + number + " " + text;
    }
    for (int i = 0; orders && i < orders->GetCount(); ++i) {
        IFuturesEntrustItem* order = orders->GetAt(i);
        if (CString text; order && order->IsCancelable() && !WithdrawEntrust(order, text))
            failures += "\r\n" + order->GetEntrustNo() + " " + text;
    }
    DropQueuedInput();
    resultText = failures.IsEmpty() ? CString("撤单请求已提交！") : "以下委托撤单未成功：" + failures;
    return failures.IsEmpty();
}

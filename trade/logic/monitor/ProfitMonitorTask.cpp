/*
 * Takes one watched order from its first row to the order that closes it. A row that tells of a
 * deal gives the price from which the limits are calculated; quotes are then compared with them,
 * and a crossing is returned without changing the task. The caller goes on with Fire, FillEntrust
 * and SetOutcome in this order, or takes the firing back if nothing has left. The state holds a
 * stage and a stopped flag: rows are judged by the stage alone, quotes by both, so a stopped task
 * still learns of its deal but ignores quotes.
 */
#include "trade/logic/monitor/ProfitMonitorTask.h"

#include <algorithm>
#include <cmath>

#include "platform/system/Clock.h"
#include "trade/channel/Core.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/stock/StockOrderTracker.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_lastPriceKind = 10;
constexpr int c_longestName = 32;
// A deal price below this counts as not told yet.
constexpr double c_noPrice = 0.00001;

}  // namespace

CProfitMonitorTask::CProfitMonitorTask(int id, const MonitorSettings& settings) : m_values{settings} {
    m_values.id = id;
    m_values.state = MonitorState_AwaitingDeal;
    orderixLog.Debug("盈利止损 创建任务单号[%d]的任务单  point=%p", id, Address());
}

// The other constructor sets a fresh state, so the restored values are copied over it afterwards.
// The stage survives beside the added flag, and the task goes on from there once it is started.
CProfitMonitorTask::CProfitMonitorTask(const MonitorValues& restored) : CProfitMonitorTask(restored.id, restored) {
    m_values = restored;
    m_values.state |= MonitorState_Stopped;
}

CProfitMonitorTask::~CProfitMonitorTask() {
    orderixLog.Debug("盈利止损 销毁任务单号[%d]的任务单  point=%p", Id(), Address());
}

void CProfitMonitorTask::SetStopped(bool stopped) {
    m_values.state = (m_values.state & MonitorState_Mask) | (stopped ? MonitorState_Stopped : 0);
    orderixLog.Info(stopped ? "盈利止损 任务单号[%d]暂停运行  point=%p" : "盈利止损 任务单号[%d]启动运行  point=%p",
                    Id(), Address());
}

void CProfitMonitorTask::Init(const StockUserInfo* info) {
    if (!info)
        return orderixLog.Error("盈利止损 任务单号[%d]找不到初始哈代码信息，初始化失败  point=%p", Id(), Address());
    TakeStockInfo(*info);
    orderixLog.Info("盈利止损 任务单号[%d]初始化成功  point=%p", Id(), Address());
}

void CProfitMonitorTask::UpdateStockInfo(const StockUserInfo* info) {
    if (!info)
        return orderixLog.Error("盈利止损 任务单号[%d]更新代码信息出错  point=%p", Id(), Address());
    TakeStockInfo(*info);
    orderixLog.Info("盈利止损 任务单号[%d]更新代码信息成功  point=%p", Id(), Address());
}

// The limits are compared with the quotes' whole numbers, so they must have their scale.
void CProfitMonitorTask::TakeStockInfo(const StockUserInfo& info) {
    // Without a scale no quote is judged, but the name and the decimals are taken all the same.
    m_hasStockInfo = info.priceScale > 0;
    m_values.stockName = info.GetText1().Left(c_longestName);
    m_values.priceDecimals = info.decimals;
    if (!m_hasStockInfo || m_values.priceUnit == info.priceScale)
        return;
    m_values.priceUnit = info.priceScale;
    // Limits in the old unit would no longer match the quotes: a limit of 9.50 is 9500 in units of
    // 1000 but 95000 in units of 10000. Before a deal there is nothing to convert.
    if ((m_values.state & MonitorState_Mask) >= MonitorState_Monitoring && m_values.dealAmount > 0)
        CalcLimitPrices();
}

int CProfitMonitorTask::Execute(const IStockEntrustItem& row) {
    if ((m_values.state & MonitorState_Mask) > MonitorState_AwaitingDeal)
        return 0;
    if (!StockOrderKey{m_values.entrustNo, m_values.exchangeType, m_values.tradeUnit, m_orderDate}.Matches(row))
        return -1;
    m_orderDate = row.GetInitDate();
    switch (const int status = EntrustStatusOf(row.GetEntrustStatus())) {
        // The rest of the order is gone, but what has dealt still needs its limits: of 1000
        // ordered and 300 dealt, 300 are watched.
        case EntrustStatus_PartlyCancelled:
        case EntrustStatus_Dealt:
            return TakeDeal(row);
        case EntrustStatus_Cancelled:  // some brokers say so of a partly dealt order too
            return row.GetBusinessAmount() > 0 ? TakeDeal(row) : End("委托单已撤单，操作终止。");
        case EntrustStatus_Rejected:
            return End("委托单是废单，操作终止。");
        default:
            orderixLog.Debug("盈利止损 任务单号[%d] 委托单状态[%d] 继续等待  point=%p", Id(), status, Address());
            return 0;
    }
}

int CProfitMonitorTask::TakeDeal(const IStockEntrustItem& row) {
    m_values.dealPrice = row.GetDouble("business_price");
    m_values.dealAmount = row.GetBusinessAmount();
    // Negated so that a NaN fails too. The stage is still AwaitingDeal, so a later row may bring
    // the figures that this one lacks.
    if (!(m_values.dealPrice >= c_noPrice) || m_values.dealAmount <= 0) {
        orderixLog.Info(
            "盈利止损 任务单号[%d]委托单号[%s]成交价为[%f] 成交数量为[%d]，数据不正确，继续等待。  point=%p", Id(),
            m_values.entrustNo, m_values.dealPrice, m_values.dealAmount, Address());
        return -1;
    }
    // Needs the deal price from above, and comes before the stage that lets quotes be compared
    // with the limits.
    CalcLimitPrices();
    m_values.state = (m_values.state & MonitorState_Stopped) | MonitorState_Monitoring;
    orderixLog.Info(
        "盈利止损 任务单号[%d]委托单号[%s]监控结束，成交价为[%f] 成交数量为[%d]，开始监控止损止盈单  point=%p", Id(),
        m_values.entrustNo, m_values.dealPrice, m_values.dealAmount, Address());
    return 1;
}

// The 1 is passed on by Execute: the task has moved on. The stopped flag is dropped with the old
// stage.
int CProfitMonitorTask::End(const char* why) {
    m_values.resultText = why;
    m_values.state = MonitorState_Finished;
    orderixLog.Info("盈利止损 任务单号[%d]因为委托单[%s]变成废单或已经撤单，执行结束  point=%p", Id(),
                    m_values.entrustNo, Address());
    return 1;
}

int CProfitMonitorTask::GainSign() const {
    return m_values.direction == EntrustSide_Buy ? 1 : m_values.direction == EntrustSide_Sell ? -1 : 0;
}

// The stop loss lies against the gain and the take profit along it. Bought at 10.00 with distances
// of 0.50 and a unit of 1000, they become 9500 and 10500; for a sold order they swap.
void CProfitMonitorTask::CalcLimitPrices() {
    if (MonitorLimit& loss = m_values.stopLoss; loss.enabled) {
        loss.price = CalcLimitPrice(loss, -GainSign());
        orderixLog.Info("盈利止损 任务单号[%d]根据成交价[%f] 偏移[%d]计算出止损价%d  point=%p", Id(),
                        m_values.dealPrice, loss.offsetKind, loss.price, Address());
    }
    if (MonitorLimit& profit = m_values.takeProfit; profit.enabled) {
        profit.price = CalcLimitPrice(profit, GainSign());
        orderixLog.Info("盈利止损 任务单号[%d]根据成交价[%f] 偏移[%d]计算出止盈价%d  point=%p", Id(),
                        m_values.dealPrice, profit.offsetKind, profit.price, Address());
    }
}

// Rounded, not cut: 1.005 times 1000 lies just below 1005.
int CProfitMonitorTask::CalcLimitPrice(const MonitorLimit& limit, int towards) const {
    double price = m_values.dealPrice;
    // Sold at 10.00 with a stop loss of 5 percent, towards is 1 and the price becomes 10.50. An
    // unknown kind leaves the deal price itself as the limit.
    if (limit.offsetKind == MonitorOffset_Difference)
        price += towards * limit.offset;
    else if (limit.offsetKind == MonitorOffset_Percent)
        price *= 1 + towards * limit.offset / 100;
    else if (limit.offsetKind == MonitorOffset_Fixed)
        price = limit.offset;
    return static_cast<int>(std::lround(std::clamp<double>(price * m_values.priceUnit, INT32_MIN, INT32_MAX)));
}

// Kinds below Last are sell levels, counted down from BestSell; those above it are buy levels,
// counted up from BestBuy. The default kind of -1 gives 0, so a limit without a trigger kind
// doesn't fire.
int CProfitMonitorTask::GetQuotePrice(const QuoteBlock& quote, int priceKind) {
    if (priceKind < 0 || priceKind > c_lastPriceKind)
        return 0;
    if (priceKind == MonitorPrice_Last)
        return quote.last;
    return priceKind < MonitorPrice_Last ? quote.sell[MonitorPrice_BestSell - priceKind].price
                                         : quote.buy[priceKind - MonitorPrice_BestBuy].price;
}

// The whole key is compared: the same digits name a stock in Shenzhen and an index in Shanghai.
std::optional<CProfitMonitorTask::Crossing> CProfitMonitorTask::Execute(const QuoteReplyRecord& record,
                                                                        const StockUserInfo& security) const {
    if (record.key != m_values.code || !record.IsStock() || !IsWatchingQuotes() || !m_hasStockInfo)
        return std::nullopt;
    // Check treats whatever isn't a buy as a sell, so a task without a direction has to stop here.
    if (!GainSign()) {
        orderixLog.Error("盈利止损 任务单号[%d]执行行情主推出错，没有这种策略处理  point=%p", Id(), Address());
        return std::nullopt;
    }
    const QuoteBlock quote = record.Stock().block;
    // If one quote crosses both limits, the stop loss wins and the take profit isn't looked at.
    const std::optional<Crossing> loss = Check(quote, true, security);
    return loss ? loss : Check(quote, false, security);
}

// In whole ticks, rounded towards the other side: the order is to be met. It keeps to the day's limits.
int CProfitMonitorTask::OrderPrice(int quoted, double offset, const StockUserInfo& security) const {
    constexpr double c_tolerance = 1e-6;  // the error of binary fractions
    const int decimals = m_values.priceDecimals;
    // The price units in one tick: a unit of 1000 with 2 decimals gives 10. It is kept at 1 or
    // more because the price is divided by it.
    const int tick = decimals > 0 ? std::max<int>(std::lround(m_values.priceUnit / std::pow(10, decimals)), 1) : 1;
    const double moved = quoted - GainSign() * offset * m_values.priceUnit;
    // The sign makes floor round a sell down and a buy up. With a tick of 10, a quote of 9487 and
    // an offset of 0.02 in units of 1000, a sell moves to 9467 and ends at 9460, while a buy moves
    // to 9507 and ends at 9510. The tolerance keeps 945.9999999 from falling to 945.
    const double whole = GainSign() * std::floor(GainSign() * moved / tick + c_tolerance) * tick;
    int price = static_cast<int>(std::clamp<double>(whole, 0, INT32_MAX));
    // An upper limit of 0 is not known yet and would press the price to 0; a lower limit of 0
    // changes nothing below.
    if (security.upperLimit > 0)
        price = std::min(price, security.upperLimit);
    price = std::max(price, security.lowerLimit);
    // A sell at 5 units with a tick of 10 rounds down to 0. The quote is used then, which Check
    // has made sure is above 0.
    return price > 0 ? price : quoted;
}

std::optional<CProfitMonitorTask::Crossing> CProfitMonitorTask::Check(const QuoteBlock& quote, bool isStopLoss,
                                                                      const StockUserInfo& security) const {
    const MonitorLimit& limit = isStopLoss ? m_values.stopLoss : m_values.takeProfit;
    const int trigger = GetQuotePrice(quote, limit.triggerKind);
    if (!limit.enabled || trigger <= 0 || limit.entrustKind < 0 || limit.entrustKind > c_lastPriceKind)
        return std::nullopt;
    // A bought order loses and a sold one gains when the price falls. Touching the limit is
    // enough: waiting for a fall to 9500, a trigger price of 9500 fires and 9501 does not.
    const bool waitsForFall = isStopLoss == (m_values.direction == EntrustSide_Buy);
    if (waitsForFall ? trigger > limit.price : trigger < limit.price)
        return std::nullopt;

    // At a limit of the day one side of the book is empty.
    int quoted = GetQuotePrice(quote, limit.entrustKind);
    // The trigger price was checked above, so a price above 0 is found even without a last one.
    if (quoted <= 0)
        quoted = quote.last > 0 ? quote.last : trigger;
    const double price = static_cast<double>(OrderPrice(quoted, limit.entrustOffset, security)) / m_values.priceUnit;
    orderixLog.Info(isStopLoss ? "盈利止损 计算止损委托单价格  行情价[%d] 类型[%d] 委托价{%f]"
                               : "盈利止损 计算止盈委托单价格  行情价[%d] 类型[%d] 委托价{%f]",
                    quoted, limit.entrustKind, price);
    return Crossing{isStopLoss, price};
}

// The task is finished before its order is sent, so further quotes can't fire it again. The text
// of doubt stands until SetOutcome replaces it.
void CProfitMonitorTask::Fire(const Crossing& crossing) {
    m_firedAsStopLoss = crossing.isStopLoss;
    m_values.state = MonitorState_Finished;
    m_values.resultText = c_orderInDoubtText;
    m_values.executedPrice = crossing.price;
    m_values.executedTime = CTime::GetCurrentTime().GetTime();
}

void CProfitMonitorTask::TakeBackFiring() {
    m_values.state = MonitorState_Monitoring;
    m_values.resultText.Empty();
    m_values.executedPrice = 0;
    m_values.executedTime = 0;
}

// An empty trade unit fits any other. After Fire the fired task is itself finished, so it is left
// alone if it is offered here too.
bool CProfitMonitorTask::GiveWayTo(const CProfitMonitorTask& fired) {
    const MonitorValues& other = fired.m_values;
    const auto fits = [](const CString& a, const CString& b) { return a.IsEmpty() || b.IsEmpty() || a == b; };
    if ((m_values.state & MonitorState_Mask) == MonitorState_Finished || m_values.entrustNo != other.entrustNo ||
        m_values.code != other.code || !fits(m_values.tradeUnit, other.tradeUnit))
        return false;
    // Only the stage is remembered; the stopped flag stays in the state, where it may still change
    // before GoOn.
    m_stateBeforeEnd = m_values.state & MonitorState_Mask;
    m_values.state = (m_values.state & MonitorState_Stopped) | MonitorState_Finished;
    m_values.resultText = "同一委托的另一个任务已触发，操作终止。";
    return true;
}

// Needs a GiveWayTo that returned true, since the remembered stage comes from there.
void CProfitMonitorTask::GoOn() {
    m_values.state = (m_values.state & MonitorState_Stopped) | m_stateBeforeEnd;
    m_values.resultText.Empty();
}

// The side is the reverse of the watched order's. Fire must have set the price; after
// TakeBackFiring it is 0.
void CProfitMonitorTask::FillEntrust(IReqStockEntrust& order, int64_t amount) const {
    order.SetExchangeType(m_values.exchangeType);
    order.SetTradeUnit(m_values.tradeUnit);
    order.SetStockCode(FormatCodeKey(m_values.code));
    order.SetEntrustBs(m_values.direction == EntrustSide_Buy ? EntrustSide_Sell : EntrustSide_Buy);
    order.SetEntrustPrice(m_values.executedPrice);
    order.SetEntrustAmount(amount);
    order.SetEntrustProp(m_values.entrustProp);
    order.SetEntrustType(m_values.entrustType);
}

bool CProfitMonitorTask::EndWithDay() {
    if ((m_values.state & MonitorState_Mask) == MonitorState_Finished)
        return false;
    m_values.state = MonitorState_Finished;
    m_values.resultText.Format("交易日已结束，%s %s 的止损止盈任务不再监控。", FormatCodeKey(m_values.code),
                               m_values.stockName);
    return true;
}

// The task stays finished either way. The texts name the side of the watched order: a bought one
// whose stop loss order was accepted uses c_texts[1][1][1]. The log gives the side of the order
// sent, but the dealt amount of the watched one.
void CProfitMonitorTask::SetOutcome(bool accepted, const CString& answer) {
    static constexpr const char* c_texts[2][2][2] = {
        // of a sell or a buy; take profit or stop loss; refused or taken
        {{"执行卖出止盈失败，%s", "执行卖出止盈成功，%s"}, {"执行卖出止损失败，%s", "执行卖出止损成功，%s"}},
        {{"执行买入止盈失败，%s", "执行买入止盈成功，%s"}, {"执行买入止损失败，%s", "执行买入止损成功，%s"}}};
    m_values.resultText.Format(c_texts[m_values.direction == EntrustSide_Buy][m_firedAsStopLoss][accepted], answer);
    orderixLog.Info(
        "盈利止损 任务单号[%d]执行一次委托[%s-%s] Price=%f Amount=%I64d Direction=%d Result=%s point=%p", Id(),
        FormatCodeKey(m_values.code).c_str(), m_values.stockName, m_values.executedPrice, int64_t{m_values.dealAmount},
        m_values.direction == EntrustSide_Buy ? EntrustSide_Sell : EntrustSide_Buy, m_values.resultText, Address());
}

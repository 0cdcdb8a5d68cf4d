#include "peers/broker/OrderBook.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "peers/broker/Rows.h"
#include "peers/market/Calendar.h"

namespace peers::broker {

constexpr int c_firstOrder = 1001, c_firstDeal = 500001;
constexpr double c_tiny = 1e-6;

bool Order::IsOpen() const {
    return !IsCancelled() && status != Status::Dealt && status != Status::Rejected;
}

static int HeldSide(const Order& order) {
    return order.closes ? c_buy + c_sell - order.side : order.side;
}

static bool Touches(const Order& order, const Holding& holding) {
    return order.instrument == holding.instrument && order.hedge == holding.hedge && HeldSide(order) == holding.side;
}

static Holding* FindHolding(const Order& order) {
    std::vector<Holding>& holdings = order.account->holdings;
    const auto found = std::ranges::find_if(holdings, [&](const Holding& one) { return Touches(order, one); });
    return found == holdings.end() ? nullptr : &*found;
}

static double OpeningCost(const Instrument& instrument, double price, int64_t amount) {
    return price * static_cast<double>(amount * instrument.multiplier) * instrument.bail;
}

static double Gain(const Holding& holding, double price, int64_t amount) {
    const double rise = (price - holding.cost) * static_cast<double>(amount * holding.instrument->multiplier);
    return holding.side == c_buy ? rise : -rise;
}

// Securities are paid in full; a contract moves money only by what its closing gains or loses.
static void Settle(Deal& deal) {
    const Order& order = *deal.order;
    Account& account = *order.account;
    Holding* holding = FindHolding(order);
    if (!holding)
        holding = &account.holdings.emplace_back(Holding{order.instrument, 0, 0, order.side, order.hedge});
    if (order.closes) {
        deal.gain = Gain(*holding, deal.price, deal.amount);
        account.cash += order.instrument->IsContract() ? deal.gain : deal.Value();
        holding->amount -= deal.amount;
        holding->today = std::min(holding->today, holding->amount);
        return;
    }
    if (!order.instrument->IsContract())
        account.cash -= deal.Value();
    const auto before = static_cast<double>(holding->amount), added = static_cast<double>(deal.amount);
    holding->cost = (holding->cost * before + deal.price * added) / (before + added);
    holding->amount += deal.amount;
    holding->today += deal.amount;
}

void OrderBook::CheckPrice(const Order& wish) {
    const Prices prices = m_instruments.PricesOf(*wish.instrument);
    Require(wish.price > 0, 204, "委托价格必须大于零");
    Require(prices.upper == 0 || (wish.price > prices.lower - c_tiny && wish.price < prices.upper + c_tiny), 205,
            "委托价格超出涨跌停范围");
    const double steps = wish.price / wish.instrument->step;
    Require(std::abs(steps - std::round(steps)) < 0.02, 206, "委托价格不符合最小价差");
}

void OrderBook::CheckAmount(const Order& wish) const {
    const Instrument& instrument = *wish.instrument;
    Require(wish.amount > 0 && wish.amount <= instrument.most, 207, "委托数量超出范围");
    const bool isWhole = wish.amount % instrument.lot == 0 && wish.amount >= instrument.least;
    if (!wish.closes) {
        Require(isWhole, 208, "委托数量必须是整手");
        Require(OpeningCost(instrument, wish.price, wish.amount) < FreeMoney(*wish.account) + 0.005, 209,
                "可用资金不足");
        return;
    }
    const Holding* holding = FindHolding(wish);
    const int64_t free = holding ? FreeAmount(*wish.account, *holding) : 0;
    Require(wish.amount <= free, 210, instrument.IsContract() ? "可平仓数量不足" : "可用股份不足");
    // An odd lot is sold all at once.
    const bool takesOddLot = wish.amount == free || (instrument.lot > 1 && (free - wish.amount) % instrument.lot == 0);
    Require(isWhole || takesOddLot, 208, "委托数量必须是整手");
}

Moment OrderBook::Now() const {
    Moment now = m_market.clock.Now();
    now.date = DateOfDay(DayNumber(now.date) + daysAhead);
    return now;
}

Order& OrderBook::Add(Order order) {
    order.number = c_firstOrder + static_cast<int>(m_orders.size() - m_firstOrderOfDay);
    order.time = Now();
    return m_orders.emplace_back(std::move(order));
}

const Order& OrderBook::Place(Order wish) {
    Require(wish.instrument, 201, "证券代码不存在");
    Require(!wish.account->Shareholder(wish.instrument->exchange).empty(), 202, "该账户无此市场的交易权限");
    Require(wish.side == c_buy || wish.side == c_sell, 203, "买卖方向错误");
    if (!wish.instrument->IsContract())
        wish.closes = wish.side == c_sell;
    CheckPrice(wish);
    CheckAmount(wish);
    Order& order = Add(std::move(wish));
    SetStatus(order, Status::Reported);
    Match(order);
    return order;
}

void OrderBook::AddPast(Order order) {
    order.status = Status::Cancelled;
    Add(std::move(order));
}

Order& OrderBook::OpenOrder(int64_t number) {
    const int64_t place = number - c_firstOrder;
    Require(place >= 0 && place < std::ssize(TodaysOrders()), 220, "委托不存在");
    Order& order = m_orders[m_firstOrderOfDay + static_cast<size_t>(place)];
    Require(order.IsOpen(), 221, "该委托不能撤单");
    return order;
}

void OrderBook::AskCancel(const Account& account, int64_t number) {
    Order& order = OpenOrder(number);
    Require(order.account == &account, 220, "委托不存在");
    Require(order.IsCancellable(), 221, "该委托不能撤单");
    if (holdsCancels)
        SetStatus(order, order.dealt ? Status::PartCancelling : Status::Cancelling);
    else
        Cancel(number);
}

void OrderBook::Cancel(int64_t number) {
    EndCancelled(OpenOrder(number));
}

void OrderBook::EndCancelled(Order& order) {
    SetStatus(order, order.dealt && knowsPartCancelled ? Status::PartCancelled : Status::Cancelled);
}

void OrderBook::RefuseCancel(int64_t number) {
    Order& order = OpenOrder(number);
    Require(!order.IsCancellable(), 224, "该委托没有撤单申请");
    SetStatus(order, order.dealt ? Status::PartDealt : Status::Reported);
}

void OrderBook::Reject(int64_t number) {
    Order& order = OpenOrder(number);
    Require(order.dealt == 0, 222, "委托已有成交");
    SetStatus(order, Status::Rejected);
}

void OrderBook::Fill(int64_t number, int64_t amount, double price) {
    Order& order = OpenOrder(number);
    Require(amount > 0 && amount <= order.Rest() && price > 0, 223, "成交数量或价格错误");
    Deal& deal = m_deals.emplace_back(
        Deal{c_firstDeal + static_cast<int>(m_deals.size() - m_firstDealOfDay), &order, Now(), price, amount});
    Settle(deal);
    deal.heldAfter = FindHolding(order)->amount;
    order.dealt += amount;
    order.value += deal.Value();
    const Status partly = order.IsCancellable() ? Status::PartDealt : Status::PartCancelling;
    SetStatus(order, order.dealt == order.amount ? Status::Dealt : partly, &deal);
}

void OrderBook::SetStatus(Order& order, Status status, const Deal* deal) {
    order.status = status;
    m_changes.push_back({order, deal});
}

void OrderBook::Match(Order& order) {
    if (!isMatching || !order.IsOpen())
        return;
    const double last = m_instruments.PricesOf(*order.instrument).last;
    if (last > 0 && (order.side == c_buy ? last < order.price + c_tiny : last > order.price - c_tiny))
        Fill(order.number, order.Rest(), last);
}

void OrderBook::Match() {
    for (size_t i = m_firstOrderOfDay; i < m_orders.size(); ++i)
        Match(m_orders[i]);
}

void OrderBook::EndDay() {
    for (Order& order : m_orders) {
        if (order.IsOpen())
            EndCancelled(order);
    }
    m_firstOrderOfDay = m_orders.size();
    m_firstDealOfDay = m_deals.size();
}

std::vector<const Order*> OrderBook::TodaysOrders(const Account& account) const {
    std::vector<const Order*> orders;
    for (const Order& order : TodaysOrders()) {
        if (order.account == &account)
            orders.push_back(&order);
    }
    return orders;
}

std::vector<const Deal*> OrderBook::TodaysDeals(const Account& account) const {
    std::vector<const Deal*> deals;
    for (const Deal& deal : m_deals | std::views::drop(m_firstDealOfDay)) {
        if (deal.order->account == &account)
            deals.push_back(&deal);
    }
    return deals;
}

std::vector<Change> OrderBook::TakeChanges() {
    return std::exchange(m_changes, {});
}

double OrderBook::FrozenMoney(const Account& account) const {
    double sum = 0;
    for (const Order& order : m_orders) {
        if (order.account == &account && !order.closes)
            sum += OpeningCost(*order.instrument, order.price, order.Rest());
    }
    return sum;
}

double OrderBook::Bail(const Account& account) const {
    double sum = 0;
    for (const Holding& holding : account.holdings) {
        if (holding.instrument->IsContract())
            sum += OpeningCost(*holding.instrument, holding.cost, holding.amount);
    }
    return sum;
}

double OrderBook::OpenProfit(const Account& account) const {
    double sum = 0;
    for (const Holding& holding : account.holdings) {
        if (holding.instrument->IsContract())
            sum += Profit(holding);
    }
    return sum;
}

double OrderBook::FreeMoney(const Account& account) const {
    return account.cash + OpenProfit(account) - Bail(account) - FrozenMoney(account);
}

// A profit that is not taken yet can be traded with, but not drawn.
double OrderBook::DrawableMoney(const Account& account) const {
    return std::max(0.0, FreeMoney(account) - std::max(0.0, OpenProfit(account)));
}

int64_t OrderBook::FreeAmount(const Account& account, const Holding& holding) const {
    int64_t free = holding.amount - (holding.instrument->isSoldSameDay ? 0 : holding.today);
    for (const Order& order : m_orders) {
        if (order.account == &account && order.closes && Touches(order, holding))
            free -= order.Rest();
    }
    return free;
}

double OrderBook::LastPrice(const Holding& holding) const {
    const double last = m_instruments.PricesOf(*holding.instrument).last;
    return last > 0 ? last : m_market.quotes.Of(holding.instrument->security).preClose;
}

double OrderBook::Profit(const Holding& holding) const {
    return Gain(holding, LastPrice(holding), holding.amount);
}

}  // namespace peers::broker

#pragma once

#include <deque>
#include <ranges>
#include <string>
#include <vector>

#include "peers/broker/Accounts.h"

namespace peers::broker {

enum class Status {
    Reported = 2,
    Cancelling = 3,
    PartCancelling = 4,
    PartCancelled = 5,
    Cancelled = 6,
    PartDealt = 7,
    Dealt = 8,
    Rejected = 9
};

struct Order {
    Account* account = nullptr;
    const Instrument* instrument = nullptr;
    int side = 0;
    double price = 0;
    int64_t amount = 0;
    bool closes = false;  // lessens a holding: every sale of a security
    int hedge = 0;
    std::string mark;
    int batch = 0;

    int number = 0;
    Moment time;
    Status status = Status::Reported;
    int64_t dealt = 0;
    double value = 0;  // of what was dealt, in yuan

    bool IsOpen() const;
    bool IsCancellable() const { return status == Status::Reported || status == Status::PartDealt; }
    bool IsCancelled() const { return status == Status::PartCancelled || status == Status::Cancelled; }
    int64_t Rest() const { return IsOpen() ? amount - dealt : 0; }
    double DealtPrice() const { return dealt ? value / static_cast<double>(dealt * instrument->multiplier) : 0; }
};

struct Deal {
    int number = 0;
    const Order* order = nullptr;
    Moment time;
    double price = 0;
    int64_t amount = 0;
    int64_t heldAfter = 0;
    double gain = 0;  // of a closing one

    double Value() const { return price * static_cast<double>(amount * order->instrument->multiplier); }
};

// An order as it stood right after something had happened to it.
struct Change {
    Order order;
    const Deal* deal = nullptr;
};

// All orders and deals of all accounts. It alone moves money and holdings by trade. No fees are taken.
class OrderBook {
public:
    OrderBook(Market& market, Instruments& instruments) : m_market(market), m_instruments(instruments) {}

    // These refuse what an exchange or a broker would.
    const Order& Place(Order wish);
    void AskCancel(const Account& account, int64_t number);
    void Fill(int64_t number, int64_t amount, double price);
    void Cancel(int64_t number);
    void RefuseCancel(int64_t number);  // the exchange does: the order is open again
    void Reject(int64_t number);

    void AddPast(Order order);  // one that was cancelled earlier today, without any news of it
    void Match();               // with the present prices
    void EndDay();              // the numbers begin anew

    bool isMatching = true;
    bool holdsCancels = false;       // they wait for Cancel or RefuseCancel
    bool knowsPartCancelled = true;  // else also a partly dealt order ends as Cancelled
    int daysAhead = 0;               // of the servers' clock
    Moment Now() const;

    auto TodaysOrders() const { return m_orders | std::views::drop(m_firstOrderOfDay); }
    std::vector<const Order*> TodaysOrders(const Account& account) const;
    std::vector<const Deal*> TodaysDeals(const Account& account) const;
    std::vector<Change> TakeChanges();

    double FrozenMoney(const Account& account) const;
    double Bail(const Account& account) const;
    double OpenProfit(const Account& account) const;  // of its contracts
    double FreeMoney(const Account& account) const;
    double DrawableMoney(const Account& account) const;
    int64_t FreeAmount(const Account& account, const Holding& holding) const;
    double LastPrice(const Holding& holding) const;
    double Profit(const Holding& holding) const;

private:
    void CheckPrice(const Order& wish);
    void CheckAmount(const Order& wish) const;
    Order& Add(Order order);
    Order& OpenOrder(int64_t number);
    void Match(Order& order);
    void EndCancelled(Order& order);
    void SetStatus(Order& order, Status status, const Deal* deal = nullptr);

    Market& m_market;
    Instruments& m_instruments;
    std::deque<Order> m_orders;
    std::deque<Deal> m_deals;
    std::vector<Change> m_changes;
    size_t m_firstOrderOfDay = 0, m_firstDealOfDay = 0;
};

}  // namespace peers::broker

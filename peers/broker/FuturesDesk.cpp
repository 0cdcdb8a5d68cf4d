/*
 * Turns futures requests into calls on the house's order book, and the book's figures into rows.
 * Place checks contract, trade code and direction before the book sees an order; listings pass
 * through shared helpers or Page. Capital, Bill and TradeCodes rest on the same two sums, Rights
 * and ClosedProfit or one of them, worked out anew for each request. The only state of the desk's
 * own is the list of booked withdrawals for each account.
 */
#include "peers/broker/OrderRows.h"

namespace peers::broker {
namespace {

// Positions and deals are paged by a field of their own.
Row PagedAsFutures(Row request) {
    // The request is taken by value, so the position is overwritten in a copy and the caller's
    // request stays as it was.
    return request.Set({"position_str", request["futu_position_str"]});
}

class FuturesDesk {
public:
    // m_book is the house's own book under a shorter name, not a second one.
    explicit FuturesDesk(House& house) : m_house(house), m_book(house.book) {}

    Rows Place(Account& account, const Row& request) {
        const Instrument* contract = m_house.instruments.FindContract(request["contract_code"]);
        const std::string& exchange = request["futu_exch_type"];
        // The exchange may be left out, but one that is given must be the contract's. The pointer
        // is tested first because the comparison reads through it.
        Require(contract && (exchange.empty() || exchange == contract->exchange), 301, "合约代码不存在");
        const std::string tradeCode = WithoutUnit(account, request)["futures_account"];
        // Likewise optional: an empty trade code passes, and any other must be the account's code
        // at the contract's exchange.
        Require(tradeCode.empty() || tradeCode == account.Shareholder(contract->exchange), 302, "交易编码不存在");
        // 1 opens and 2 closes a position. Anything else is refused here, because below it would
        // count as opening: closes is true for 2 alone.
        const int64_t direction = request.Whole("futures_direction");
        Require(direction == 1 || direction == 2, 303, "开平方向错误");
        // Side, price, amount and hedge go to the book as sent. The number the book gives the
        // order is the one the receipt carries.
        const Order& order = m_book.Place({.account = &account,
                                           .instrument = contract,
                                           .side = static_cast<int>(request.Whole("entrust_bs")),
                                           .price = request.Real("futu_entrust_price"),
                                           .amount = request.Whole("entrust_amount"),
                                           .closes = direction == 2,
                                           .hedge = static_cast<int>(request.Whole("hedge_type")),
                                           .mark = request["order_mark"]});
        return {Receipt(m_house, request, order.number)};
    }

    Rows Cancel(Account& account, const Row& request) { return {CancelOrder(m_house, account, request)}; }

    // A stock account that also asks for futures has none, and its orders are not shown twice.
    Rows Orders(Account& account, const Row& request) {
        return IsFutures(account) ? ListOrders(m_book, account, request) : Rows();
    }
    Rows Deals(Account& account, const Row& request) {
        return IsFutures(account) ? ListDeals(m_book, account, PagedAsFutures(request)) : Rows();
    }

    Rows TradeCodes(Account& account, const Row& request) {
        Rows rows;
        for (const char* exchange : {"F1", "F2", "F3", "F4"}) {
            // An account of another kind gets an empty list rather than an error, as in Orders and
            // Deals.
            if (IsFutures(account))
                rows.push_back(ShareholderRow(m_book, account, exchange, Rights(account)));
        }
        return Page(std::move(rows), request, {"exchange_type"});
    }

    Rows Holdings(Account& account, const Row& request) {
        Rows rows;
        int place = 0;
        for (const Holding& holding : account.holdings) {
            // Counts before the filter, so skipped holdings use up a number as well. If the second
            // of three is empty, the rows shown carry 1 and 3, and a position keeps its number
            // when an earlier one is emptied.
            ++place;
            if (holding.amount > 0 && holding.instrument->IsContract())
                rows.push_back(HoldingRow(account, holding).Set({"position_str", place}));
        }
        // The caller's position arrives as futu_position_str and is moved to position_str, the
        // field that was set on each row above.
        return Page(std::move(rows), PagedAsFutures(request),
                    {"contract_code", "entrust_bs", "futu_exch_type", "futures_account"});
    }

    Rows Capital(Account& account, const Row& request) {
        // Rights are cash plus open profit, so they move with the prices while current_balance
        // does not.
        const double rights = Rights(account), bail = m_book.Bail(account), free = m_book.FreeMoney(account);
        const std::string open = Money(m_book.OpenProfit(account)), closed = Money(ClosedProfit(account));
        // Today's closed profit is taken to be in the cash already, so the balance before the day
        // is found by subtracting it: cash of 10500 with 500 gained gives 10000. client_risk is
        // the margin as a percentage of the rights: 20000 of 100000 gives 20. With rights of zero
        // or less it is 0, which avoids the division.
        return Page({{{"fund_account", account.number},
                      {"trade_unit", account.number},
                      {"money_type", 0},
                      {"current_balance", Money(account.cash)},
                      {"enable_balance", Money(free)},
                      {"fetch_balance", Money(m_book.DrawableMoney(account))},
                      {"pre_rights_balance", Money(account.cash - ClosedProfit(account))},
                      {"rights_balance", Money(rights)},
                      {"fund_asset", Money(account.cash)},
                      {"asset_balance", Money(rights)},
                      {"total_asset", Money(rights)},
                      {"market_value", Money(0)},
                      {"bail_balance", Money(bail)},
                      {"hold_profit", open},
                      {"hold_profit_float", open},
                      {"real_drop", closed},
                      {"real_drop_float", closed},
                      {"frozen_fare", Money(0)},
                      {"client_risk", Money(rights > 0 ? bail / rights * 100 : 0)}}},
                    request, {"money_type"});
    }

    // The account matters only for trade_unit; the contracts listed are the same for everyone.
    Rows Contracts(Account& account, const Row& request) {
        Rows rows;
        for (const Instrument& contract : m_house.instruments.Contracts()) {
            rows.push_back({{"futu_exch_type", contract.exchange},
                            {"contract_code", contract.code},
                            {"contract_name", contract.name},
                            {"trade_unit", account.number},
                            {"money_type", 0},
                            {"hold_unit", contract.lot},
                            {"drop_unit", contract.lot},
                            {"market_amount", contract.most},
                            {"limited_amount", contract.most},
                            {"open_bail_ratio", Decimal(contract.bail, 4)},
                            {"amount_per_hand", contract.multiplier},
                            {"futu_price_step", Decimal(contract.step, 4)}});
        }
        return Page(std::move(rows), request, {"contract_code", "futu_exch_type"});
    }

    Rows Bill(Account& account, const Row& request) {
        Rows rows;
        // The elements must share one type for the list to be deduced, so a line without any
        // joined std::string would have to be made one explicitly.
        for (const std::string& line :
             {"交易结算单 " + account.number + " " + account.name, "平仓盈亏 " + Money(ClosedProfit(account)),
              "持仓盈亏 " + Money(m_book.OpenProfit(account)), "保证金占用 " + Money(m_book.Bail(account)),
              "客户权益 " + Money(Rights(account))})
            rows.push_back({{"check_tab_data", line}});
        return Page(std::move(rows), request);
    }

    Rows BookWithdrawal(Account& account, const Row& request) {
        // The account's own password serves as the fund password.
        Require(request["fund_password"] == account.password, 501, "资金密码错误");
        const double sum = request.Real("max_balance");
        // Zero and negative sums are refused with the same error as sums above the drawable money.
        Require(sum > 0 && sum <= m_book.DrawableMoney(account), 503, "可取资金不足");
        // The serial number is drawn after both checks, so a refused request uses none. No cash
        // moves here: the booking is only written down, with treat_status 0.
        const Row receipt = Receipt(m_house, request, m_house.NextSerial());
        Row& kept = m_withdrawals[&account].emplace_back(Row{{"serial_no", receipt["serial_no"]}, {"treat_status", 0}});
        // Only these fields are copied from the request. fund_password is not among them, so
        // Withdrawals does not return it.
        for (const char* name :
             {"money_type", "bank_no", "draw_type", "precont_date", "valid_date", "max_balance", "remark"})
            kept.Set({name, request[name]});
        return {receipt};
    }

    Rows Withdrawals(Account& account, const Row& request) {
        // An account without bookings gets an empty list, created by the lookup.
        return Page(m_withdrawals[&account], request, {"draw_type", "treat_status"});
    }

private:
    static bool IsFutures(const Account& account) { return account.kind == Account::Kind::Futures; }
    double Rights(const Account& account) const { return account.cash + m_book.OpenProfit(account); }

    // Adds up the gain of the account's deals of today; without deals it is 0. Capital and Bill
    // both use it, so their figures agree.
    double ClosedProfit(const Account& account) const {
        double sum = 0;
        for (const Deal* deal : m_book.TodaysDeals(account))
            sum += deal->gain;
        return sum;
    }

    // Reads fields that belong to contracts, such as the settlement price; Holdings calls it only
    // after IsContract has held.
    Row HoldingRow(const Account& account, const Holding& holding) const {
        const Instrument& contract = *holding.instrument;
        return {{"fund_account", account.number},
                {"trade_unit", account.number},
                {"futu_exch_type", contract.exchange},
                {"futures_account", account.Shareholder(contract.exchange)},
                {"contract_code", contract.code},
                {"entrust_bs", holding.side},
                {"hedge_type", holding.hedge},
                {"real_amount", holding.amount},
                {"enable_amount", m_book.FreeAmount(account, holding)},
                {"today_open_amount", holding.today},
                {"futu_average_price", Decimal(holding.cost, 3)},
                {"futu_last_price", Decimal(m_book.LastPrice(holding), 3)},
                {"futu_prejisuan_price", Decimal(contract.settlement, 3)},
                {"hold_profit", Money(m_book.Profit(holding))},
                {"hold_profit_float", Money(m_book.Profit(holding))}};
    }

    House& m_house;
    OrderBook& m_book;
    // Keyed by the account's address, which therefore must not change while the desk is in use.
    std::map<const Account*, Rows> m_withdrawals;
};

}  // namespace

// Each function shares ownership of the desk, which keeps the withdrawals alive between calls; the
// house is only referred to and must outlive the functions. No proof is named, so Served's
// default, Proof::Login, applies to them.
void AddFuturesDesk(Functions& functions, House& house) {
    const auto desk = std::make_shared<FuturesDesk>(house);
    functions[1004] = Served(desk, &FuturesDesk::Place, true);
    functions[1005] = Served(desk, &FuturesDesk::Cancel, true);
    functions[1051] = Served(desk, &FuturesDesk::BookWithdrawal, true);
    functions[1500] = Served(desk, &FuturesDesk::TradeCodes);
    functions[1503] = Served(desk, &FuturesDesk::Holdings);
    functions[1504] = functions[1505] = Served(desk, &FuturesDesk::Orders);
    functions[1506] = functions[1507] = Served(desk, &FuturesDesk::Deals);
    functions[1508] = Served(desk, &FuturesDesk::Capital);
    functions[1510] = Served(desk, &FuturesDesk::Contracts);
    functions[1521] = Served(desk, &FuturesDesk::Bill);
    functions[1525] = Served(desk, &FuturesDesk::Withdrawals);
}

}  // namespace peers::broker

#include <algorithm>
#include <cmath>

#include "peers/broker/OrderRows.h"

namespace peers::broker {
namespace {

class StockDesk {
public:
    explicit StockDesk(House& house) : m_house(house), m_book(house.book) {}

    Rows Capital(Account& account, const Row& request) {
        const double value = MarketValue(account), free = m_book.FreeMoney(account);
        return Page({{{"fund_account", account.number},
                      {"trade_unit", account.number},
                      {"money_type", 0},
                      {"current_balance", Money(account.cash)},
                      {"enable_balance", Money(free)},
                      {"fetch_balance", Money(free)},
                      {"frozen_balance", Money(m_book.FrozenMoney(account))},
                      {"fund_asset", Money(account.cash)},
                      {"market_value", Money(value)},
                      {"asset_balance", Money(account.cash + value)},
                      {"total_asset", Money(account.cash + value)},
                      {"finance_debit", Money(0)}}},
                    request, {"money_type"});
    }

    Rows Holdings(Account& account, const Row& request) {
        Rows rows;
        for (const Holding& holding : account.holdings) {
            const Instrument& instrument = *holding.instrument;
            const double last = m_book.LastPrice(holding);
            rows.push_back({{"fund_account", account.number},
                            {"trade_unit", account.number},
                            {"exchange_type", instrument.exchange},
                            {"stock_account", account.Shareholder(instrument.exchange)},
                            {"stock_code", instrument.code},
                            {"stock_name", instrument.name},
                            {"seat", c_seat},
                            {"current_amount", holding.amount},
                            {"enable_amount", m_book.FreeAmount(account, holding)},
                            {"last_price", Decimal(last, 3)},
                            {"cost_price", Decimal(holding.cost, 3)},
                            {"market_balance", Money(last * static_cast<double>(holding.amount))},
                            {"income_balance", Money(m_book.Profit(holding))},
                            {"income_ratio", Money(holding.cost > 0 ? (last / holding.cost - 1) * 100 : 0)}});
        }
        return Page(std::move(rows), WithoutUnit(account, request), {"exchange_type", "stock_account", "stock_code"});
    }

    Rows Shareholders(Account& account, const Row& request) {
        Rows rows;
        for (const char* exchange : {"1", "2"}) {
            if (!account.Shareholder(exchange).empty())
                rows.push_back(ShareholderRow(m_book, account, exchange, account.cash + MarketValue(account)));
        }
        return Page(std::move(rows), request, {"exchange_type"});
    }

    Rows Orders(Account& account, const Row& request) { return ListOrders(m_book, account, request); }
    Rows Deals(Account& account, const Row& request) { return ListDeals(m_book, account, request); }

    Rows MostToBuy(Account& account, const Row& request) {
        const Instrument& instrument = Known(request);
        const double price = request.Real("entrust_price");
        Require(price >= instrument.step / 2, 204, "委托价格必须大于零");
        const auto lots = static_cast<int64_t>(std::floor(m_book.FreeMoney(account) / price / instrument.lot + 1e-9));
        const int64_t amount = lots * instrument.lot >= instrument.least ? lots * instrument.lot : 0;
        return {{{"trade_unit", account.number}, {"enable_amount", amount}, {"enable_buy_amount", amount}}};
    }

    Rows MostToSell(Account& account, const Row& request) {
        const Holding* holding = FindHolding(account, request);
        return {{{"enable_amount", holding ? m_book.FreeAmount(account, *holding) : 0},
                 {"merge_amount", 0},
                 {"split_amount", 0},
                 {"shortsell_debit_amount", 0}}};
    }

    Rows SetCostPrice(Account& account, const Row& request) {
        Holding* holding = FindHolding(account, request);
        Require(holding, 213, "没有该证券的持仓");
        Require(request.Real("cost_price") > 0, 214, "成本价必须大于零");
        holding->cost = request.Real("cost_price");
        return {Receipt(m_house, request, 0)};
    }

    Rows Place(Account& account, const Row& request) {
        return {Receipt(m_house, request, m_book.Place(StockWish(m_house, account, request)).number)};
    }

    Rows Cancel(Account& account, const Row& request) { return {CancelOrder(m_house, account, request)}; }

    // A refused row says so in "entrust_result": an "error_no" in the first row would fail the whole batch.
    Rows PlaceBatch(Account& account, const Row& request) {
        Rows wishes = ListedRows(request["commbatchentrustinfo"],
                                 {"exchange_type", "stock_account", "stock_code", "entrust_bs", "entrust_price",
                                  "entrust_amount", "entrust_prop", "entrust_type"});
        const int batch = m_house.NextBatch();
        Rows answer;
        for (Row& wish : wishes) {
            wish.Set({"order_mark", MarkOf(request, answer.size())});
            const Outcome outcome = PlaceRow(m_house, account, wish, batch);
            Row row = Receipt(m_house, wish, outcome.number);
            answer.push_back(row.Set(Row{{"stock_code", wish["stock_code"]},
                                         {"report_time", row["entrust_time"]},
                                         {"entrust_result", outcome.refusal.text},
                                         {"batch_no", batch}}));
        }
        return answer;
    }

    Rows CancelBatch(Account& account, const Row& request) {
        const std::string& text = request["commbatchentrustinfo"];
        const bool isShort = std::ranges::count(text.substr(0, text.find(';')), ',') == 2;
        Rows rows = isShort ? ListedRows(text, {"exchange_type", "account", "entrust_no"})
                            : ListedRows(text, {"exchange_type", "code", "price", "amount", "type", "entrust_no"});
        for (Row& row : rows) {
            row.Set(Row{{"error_no", 0}, {"withdraw_no", 0}, {"entrust_result", ""}});
            try {
                row.Set({"withdraw_no", CancelOrder(m_house, account, row)["serial_no"]});
            } catch (const Refusal& refusal) {
                row.Set({"entrust_result", refusal.text});
            }
        }
        return rows;
    }

private:
    const Instrument& Known(const Row& request) {
        const Instrument* found = m_house.instruments.FindSecurity(request["stock_code"], request["exchange_type"]);
        Require(found, 201, "证券代码不存在");
        return *found;
    }

    Holding* FindHolding(Account& account, const Row& request) {
        const auto found = std::ranges::find(account.holdings, &Known(request), &Holding::instrument);
        return found == account.holdings.end() ? nullptr : &*found;
    }

    double MarketValue(const Account& account) const {
        double sum = 0;
        for (const Holding& holding : account.holdings)
            sum += m_book.LastPrice(holding) * static_cast<double>(holding.amount);
        return sum;
    }

    House& m_house;
    OrderBook& m_book;
};

}  // namespace

void AddStockDesk(Functions& functions, House& house) {
    const auto desk = std::make_shared<StockDesk>(house);
    functions[405] = Served(desk, &StockDesk::Capital);
    functions[403] = Served(desk, &StockDesk::Holdings);
    functions[407] = Served(desk, &StockDesk::Shareholders);
    functions[401] = Served(desk, &StockDesk::Orders);
    functions[402] = Served(desk, &StockDesk::Deals);
    functions[300] = Served(desk, &StockDesk::MostToSell);
    functions[301] = Served(desk, &StockDesk::MostToBuy);
    functions[309] = Served(desk, &StockDesk::SetCostPrice);
    functions[302] = functions[9406] = Served(desk, &StockDesk::Place, true);
    functions[304] = functions[9407] = Served(desk, &StockDesk::Cancel, true);
    functions[1731] = Served(desk, &StockDesk::PlaceBatch, true);
    functions[1741] = Served(desk, &StockDesk::CancelBatch, true);
    // Directions of an operator and their accounts: nobody gives any here.
    functions[28141] = functions[28142] = {[](Account&, const Row&) { return Rows(); }};
}

}  // namespace peers::broker

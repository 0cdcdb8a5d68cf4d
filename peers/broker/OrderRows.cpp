#include "peers/broker/OrderRows.h"

namespace peers::broker {

constexpr int c_priceDecimals = 3;

int TimeOf(Moment moment) {
    return static_cast<int>(moment.Stamp() / 1000 % 1000000);
}

static std::string ReportNo(int64_t number) {
    return "R" + std::to_string(number);
}

Row Receipt(House& house, const Row& request, int64_t number) {
    const Moment now = house.book.Now();
    return {{"error_no", 0},
            {"error_info", ""},
            {"entrust_no", number},
            {"serial_no", house.NextSerial()},
            {"report_no", ReportNo(number)},
            {"entrust_time", TimeOf(now)},
            {"init_date", now.date},
            {"order_mark", request["order_mark"]}};
}

std::string MarkOf(const Row& request, size_t place) {
    const std::string& mark = request["order_mark"];
    return mark.empty() ? mark : mark + "." + std::to_string(place);
}

// An account is one trade unit, named like itself. Callers name the unit by a shareholder account too, and the reverse.
Row WithoutUnit(const Account& account, Row request) {
    const std::string& unit = request["trade_unit"];
    Require(
        unit.empty() || unit == account.number || unit == account.Shareholder("1") || unit == account.Shareholder("2"),
        211, "交易单元不存在");
    if (request["stock_account"] == account.number)
        request.Set({"stock_account", ""});
    return request.Set({"trade_unit", ""});
}

Order StockWish(House& house, Account& account, const Row& fields) {
    const Instrument* instrument = house.instruments.FindSecurity(fields["stock_code"], fields["exchange_type"]);
    const std::string shareholder = WithoutUnit(account, fields)["stock_account"];
    Require(!instrument || shareholder.empty() || shareholder == account.Shareholder(instrument->exchange), 212,
            "股东账户不存在");
    return {.account = &account,
            .instrument = instrument,
            .side = static_cast<int>(fields.Whole("entrust_bs")),
            .price = fields.Real("entrust_price"),
            .amount = fields.Whole("entrust_amount"),
            .mark = fields["order_mark"]};
}

Outcome PlaceRow(House& house, Account& account, const Row& fields, int batch) {
    try {
        Order wish = StockWish(house, account, fields);
        wish.batch = batch;
        return {house.book.Place(std::move(wish)).number};
    } catch (const Refusal& refusal) {
        return {0, refusal};
    }
}

Row CancelOrder(House& house, const Account& account, const Row& request) {
    house.book.AskCancel(account, request.Whole("entrust_no"));
    return Receipt(house, request, request.Whole("entrust_no"));
}

Row ShareholderRow(const OrderBook& book, const Account& account, const std::string& exchange, double assets) {
    const bool isFutures = account.kind == Account::Kind::Futures;
    return {{"fund_account", account.number},
            {"trade_unit", account.number},
            {"client_name", account.name},
            {"exchange_type", exchange},
            {"stock_account", account.Shareholder(exchange)},
            {"futu_exch_type", isFutures ? exchange : ""},
            {"futures_account", isFutures ? account.Shareholder(exchange) : ""},
            {"asset_prop", isFutures ? "9" : account.assetProp},
            {"main_flag", 1},
            {"seat_no", c_seat},
            {"hedge_type", 0},
            {"total_asset", Money(assets)},
            {"enable_balance", Money(book.FreeMoney(account))},
            {"client_ratio", 100},
            {"entrust_amount", 0},
            {"enable_amount", 0},
            {"enable_buy_amount", 0},
            {"enable_sell_amount", 0},
            {"trade_flag", 1},
            {"audit_flag", 0},
            {"ptinvest_account", account.number},
            {"prod_account", account.number},
            {"product_name", account.name}};
}

// What the rows of an order and of its deals have in common.
static Row Heading(const Order& order) {
    const Instrument& instrument = *order.instrument;
    const std::string shareholder = order.account->Shareholder(instrument.exchange);
    Row row{{"entrust_no", order.number},
            {"report_no", ReportNo(order.number)},
            {"order_mark", order.mark},
            {"batch_no", order.batch},
            {"init_date", order.time.date},
            {"fund_account", order.account->number},
            {"trade_unit", order.account->number},
            {"exchange_type", instrument.exchange},
            {"stock_account", shareholder},
            {"stock_code", instrument.code},
            {"stock_name", instrument.name},
            {"entrust_bs", order.side},
            {"entrust_type", "0"}};
    if (instrument.IsContract()) {
        row.Set(Row{{"futu_exch_type", instrument.exchange},
                    {"futures_account", shareholder},
                    {"contract_code", instrument.code},
                    {"futures_direction", order.closes ? 2 : 1},
                    {"hedge_type", order.hedge},
                    {"amount_per_hand", instrument.multiplier},
                    {"frozen_fare", Money(0)}});
    }
    return row;
}

static int64_t CancelledAmount(const Order& order) {
    return order.IsCancelled() ? order.amount - order.dealt : 0;
}

Row OrderRow(const Order& order) {
    const std::string price = Decimal(order.price, c_priceDecimals);
    Row row = Heading(order);
    row.Set(Row{{"position_str", order.number},
                {"entrust_date", order.time.date},
                {"entrust_time", TimeOf(order.time)},
                {"report_time", TimeOf(order.time)},
                {"entrust_price", price},
                {"entrust_amount", order.amount},
                {"entrust_prop", "0"},
                {"pt_entrust_prop", "0"},
                {"entrust_status", static_cast<int>(order.status)},
                {"business_amount", order.dealt},
                {"business_price", Decimal(order.DealtPrice(), c_priceDecimals)},
                {"business_balance", Money(order.value)},
                {"cancel_amount", CancelledAmount(order)},
                {"withdraw_amount", CancelledAmount(order)},
                {"enable_amount", order.Rest()},
                {"cancel_flag", order.IsCancellable()},
                {"change_flag", 0},
                {"direct_no", ""},
                {"direct_type", ""},
                {"strategy_no", 0},
                {"audit_status", ""},
                {"audit_flag", 0}});
    if (order.instrument->IsContract())
        row.Set(Row{{"futu_entrust_price", price}, {"entrust_seat_no", ""}});
    return row;
}

Row DealRow(const Deal& deal) {
    const std::string price = Decimal(deal.price, c_priceDecimals);
    Row row = Heading(*deal.order);
    row.Set(Row{{"position_str", deal.number},
                {"business_no", deal.number},
                {"date", deal.time.date},
                {"business_time", TimeOf(deal.time)},
                {"business_price", price},
                {"business_amount", deal.amount},
                {"business_balance", Money(deal.Value())},
                {"business_status", 0},
                {"business_type", 0},
                {"real_status", 0},
                {"real_type", 0}});
    if (deal.order->instrument->IsContract())
        return row.Set(Row{{"futu_business_no", deal.number}, {"futu_business_price", price}, {"deal_type", 0}});
    row.Set(Row{{"occur_balance", Money(deal.order->closes ? deal.Value() : -deal.Value())},
                {"post_amount", deal.heldAfter}});
    for (const char* fee : {"fare0", "fare1", "fare2", "fare3", "frozen_fee"})
        row.Set({fee, Money(0)});
    return row;
}

// Amounts are those of this one deal, but for "total_bg_amount".
Row FuturesPushRow(const Change& change) {
    const Order& order = change.order;
    const Deal* deal = change.deal;
    return Heading(order).Set(Row{{"trade_no", order.account->Shareholder(order.instrument->exchange)},
                                  {"exchange_market", order.instrument->exchange},
                                  {"bs_direct", order.side},
                                  {"driect", order.closes ? 2 : 1},
                                  {"operation_sign", deal                  ? "B"
                                                     : order.IsCancelled() ? "W"
                                                                           : "O"},
                                  {"entrust_state", static_cast<int>(order.status)},
                                  {"total_bg_amount", order.dealt},
                                  {"with_draw_amount", CancelledAmount(order)},
                                  {"bargain_no", deal ? std::to_string(deal->number) : ""},
                                  {"respose_amount", deal ? deal->amount : 0},
                                  {"respose_price", deal ? Decimal(deal->price, c_priceDecimals) : ""},
                                  {"business_balance", deal ? Money(deal->Value()) : ""},
                                  {"business_time", deal ? std::to_string(TimeOf(deal->time)) : ""}});
}

// Rows are made only for what may be on the page: a day can have thousands.
template <class Item>
static Rows List(const std::vector<const Item*>& items, Row (*rowOf)(const Item&), int (*orderOf)(const Item&),
                 const Row& request) {
    const int64_t after = request.Whole("position_str");
    const std::string& wanted = request[request["entrust_no"].empty() ? "locate_entrust_no" : "entrust_no"];
    Rows rows;
    for (const Item* item : items) {
        if (item->number > after && (wanted.empty() || wanted == std::to_string(orderOf(*item))))
            rows.push_back(rowOf(*item));
    }
    return Page(std::move(rows), request,
                {"exchange_type", "stock_account", "stock_code", "futu_exch_type", "futures_account", "contract_code"});
}

Rows ListOrders(const OrderBook& book, const Account& account, const Row& request) {
    return List<Order>(
        book.TodaysOrders(account), OrderRow, [](const Order& order) { return order.number; },
        WithoutUnit(account, request));
}

Rows ListDeals(const OrderBook& book, const Account& account, const Row& request) {
    return List<Deal>(
        book.TodaysDeals(account), DealRow, [](const Deal& deal) { return deal.order->number; },
        WithoutUnit(account, request));
}

}  // namespace peers::broker

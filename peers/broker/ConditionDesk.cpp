/*
 * Keeps conditional orders for each account and answers queries about them; AddConditionDesk at
 * the end registers functions 28100 to 28117. The first nine end in Add, each with its own entry
 * of c_strategies bound in front, and the others go to the desk's remaining methods. Add appends a
 * row, Conditions reads the rows back, and SetStatus changes one while it is still watched or
 * paused. Orders and parameters share one Customer per account, so a value stored by SetParameters
 * shapes what a later Add writes.
 */
#include <algorithm>

#include "peers/broker/OrderRows.h"
#include "peers/market/Calendar.h"

namespace peers::broker {
namespace {

// The function number is the key under which the strategy is registered, and its last two digits
// become strategy_id: 28103 gives 3. Renumbering an entry changes both.
struct Strategy {
    int function;
    const char* name;
    int side;
};

constexpr Strategy c_strategies[] = {
    {28100, "条件买入", c_buy},  {28101, "挂单买入", c_buy},  {28102, "定价买入", c_buy},
    {28103, "定价卖出", c_sell}, {28104, "反弹买入", c_buy},  {28105, "回落卖出", c_sell},
    {28106, "止损卖出", c_sell}, {28107, "止盈卖出", c_sell}, {28108, "条件卖出", c_sell}};
constexpr int c_watching = 2, c_paused = 6;  // 3 and 4 are ends

// Comes into being with these starting parameters when an account is first looked up in
// m_customers, even by a mere query.
struct Customer {
    Rows conditions;
    Row parameters{{"ENTRUST_PRICE_OFFSET", 3}, {"EXPIRY_DAY", 365}};
};

// Conditional orders are kept, and never fired.
class ConditionDesk {
public:
    explicit ConditionDesk(House& house) : m_house(house) {}

    Rows Add(const Strategy& strategy, Account& account, const Row& request) {
        // These checks come before the serial number is drawn, so a refused request uses up no
        // number and adds no Customer.
        const Instrument* security = m_house.instruments.FindSecurity(request["stock_code"], request["exchange_type"]);
        Require(security, 201, "证券代码不存在");
        Require(request.Whole("entrust_amount") > 0, 207, "委托数量超出范围");
        Customer& customer = m_customers[&account];
        const int number = m_house.NextSerial();
        // SetParameters stores its text as sent, so the range is enforced here: 5000 becomes 3650,
        // -5 becomes 0, and 365 stays. The expiry is worked out once, so a later change of
        // EXPIRY_DAY does not move orders already kept.
        const int64_t days = std::clamp<int64_t>(customer.parameters.Whole("EXPIRY_DAY"), 0, 3650);
        // Amount and price are each kept under two names. When entrust_price is empty, price falls
        // back to original_price, while entrust_price itself stays empty.
        customer.conditions.push_back(
            {{"ymd_id", number},
             {"ymd_status", c_watching},
             {"fund_account", account.number},
             {"order_mark", request["order_mark"]},
             {"strategy_id", strategy.function % 100},
             {"strategy_name", strategy.name},
             {"exchange_type", security->exchange},
             {"stock_code", security->code},
             {"stock_name", security->name},
             {"entrust_bs", strategy.side},
             {"entrust_way", request["entrust_way"]},
             {"entrust_amount", request["entrust_amount"]},
             {"amount", request["entrust_amount"]},
             {"entrust_price", request["entrust_price"]},
             {"price", request[request["entrust_price"].empty() ? "original_price" : "entrust_price"]},
             {"create_datetime", Now()},
             {"update_datetime", Now()},
             {"expiry_datetime", Now(days)},
             {"remark", ""},
             {"entrust_no", ""},
             {"order_stat", 0},
             {"current_entrust_amount", 0},
             {"error_info", ""}});
        return {Receipt(m_house, request, number).Set({"ymd_id", number})};
    }

    // Any positive status is accepted, but only from 2 or 6. Setting 3, for example, is final,
    // because the next call for the same order stops at 702.
    Rows SetStatus(Account& account, const Row& request) {
        Rows& conditions = m_customers[&account].conditions;
        const auto found =
            std::ranges::find_if(conditions, [&](const Row& one) { return one["ymd_id"] == request["ymd_id"]; });
        Require(found != conditions.end(), 701, "条件单不存在");
        const int64_t before = found->Whole("ymd_status");
        Require(before == c_watching || before == c_paused, 702, "条件单已结束");
        Require(request.Whole("ymd_status") > 0, 703, "条件单状态错误");
        found->Set(Row{{"ymd_status", request.Whole("ymd_status")}, {"update_datetime", Now()}});
        return {Receipt(m_house, request, found->Whole("ymd_id"))};
    }

    Rows Conditions(Account& account, const Row& request) {
        const std::vector<std::string> statuses = Split(request["ymd_status"], ',');
        // A copy, because the filter below erases rows from it and the kept orders must stay. With
        // no status asked for, nothing is erased.
        Rows rows = m_customers[&account].conditions;
        std::erase_if(rows, [&](const Row& row) {
            return !statuses.empty() && std::ranges::count(statuses, row["ymd_status"]) == 0;
        });
        // Page is handed start and limit under the field names position_str and request_num.
        return Page(std::move(rows), {{"position_str", request["start"]}, {"request_num", request["limit"]}});
    }

    Rows Means(Account& account, const Row& request) {
        int64_t shares = 0;
        for (const Holding& holding : account.holdings) {
            if (holding.instrument->code == request["stock_code"])
                shares += m_house.book.FreeAmount(account, holding);
        }
        return {{{"fund_amount", Money(m_house.book.FreeMoney(account))}, {"stock_sell_amount", shares}}};
    }

    Rows Parameters(Account& account, const Row& request) {
        const std::vector<std::string> names = Split(request["param_name"], ',');
        Rows rows;
        for (const auto& [name, value] : m_customers[&account].parameters.Fields()) {
            if (names.empty() || std::ranges::count(names, name) > 0)
                rows.push_back({{"param_name", name}, {"param_value", value}, {"create_datetime", m_opened}});
        }
        return rows;
    }

    // Names and values are paired by position: "A,B" with "1,2" sets A to 1 and B to 2. The counts
    // are compared before the first Set, so a mismatch changes nothing.
    Rows SetParameters(Account& account, const Row& request) {
        const std::vector<std::string> names = Split(request["param_name"], ',');
        const std::vector<std::string> values = Split(request["param_value"] + ",", ',');
        Require(names.size() == values.size(), 704, "参数名与参数值不对应");
        for (size_t i = 0; i < names.size(); ++i)
            m_customers[&account].parameters.Set({names[i], values[i]});
        return {Receipt(m_house, request, 0)};
    }

    // An account that makes itself known, or a suggestion.
    Rows Acknowledge(Account&, const Row& request) { return {Receipt(m_house, request, 0)}; }

private:
    // Days are added to a day number rather than to the date itself, so month and year ends need
    // no care here. The time of day stays that of now.
    std::string Now(int64_t daysLater = 0) const {
        const Moment now = m_house.market.clock.Now();
        return std::to_string(Stamp(DateOfDay(DayNumber(now.date) + daysLater), now.second) / 1000);
    }

    House& m_house;
    // Its initializer calls Now, which reads m_house, so it must stay declared after m_house.
    const std::string m_opened = Now();
    // Keyed by address, so an Account must stay where it is for as long as the desk is used.
    std::map<const Account*, Customer> m_customers;
};

}  // namespace

void AddConditionDesk(Functions& functions, House& house) {
    const auto desk = std::make_shared<ConditionDesk>(house);
    // bind_front copies both the strategy and the shared pointer, so the desk lives as long as one
    // of its functions does. The house is held by reference and must outlive them.
    for (const Strategy& strategy : c_strategies)
        functions[strategy.function] = {std::bind_front(&ConditionDesk::Add, desk, strategy), true, Proof::Password};
    const auto served = [&](auto serve) { return Served(desk, serve, false, Proof::Password); };
    functions[28109] = served(&ConditionDesk::SetStatus);
    functions[28110] = served(&ConditionDesk::Means);
    functions[28111] = functions[28116] = served(&ConditionDesk::Acknowledge);
    functions[28112] = served(&ConditionDesk::Parameters);
    functions[28113] = functions[28114] = functions[28115] = served(&ConditionDesk::Conditions);
    functions[28117] = served(&ConditionDesk::SetParameters);
}

}  // namespace peers::broker

/*
 * Serves open-ended funds: lists of companies, funds, accounts and holdings, and orders and
 * savings plans that can be placed and ended. A request that names a fund to order goes through
 * OrderedFund, which demands a fund account at its company. Pay then takes cash, or GiveUp checks
 * the free shares, and both finish in Keep, which appends a waiting row; Book and AddPlan go to
 * Keep directly and bind nothing. End marks a row cancelled and returns its money. Bound shares
 * are stored nowhere as a total: FreeShares works them out from the waiting orders.
 */
#include <algorithm>
#include <set>

#include "peers/broker/OrderRows.h"
#include "peers/market/Calendar.h"

namespace peers::broker {
namespace {

struct Company {
    const char *number, *name;
};

struct Fund {
    const char *code, *name;
    // Must refer to an element of c_companies, not to an equal copy, because Convert compares
    // companies by address.
    const Company& company;
    double value;  // of a share
    int risk;
    bool isNew = false;  // can be subscribed to, and not yet bought
};

constexpr Company c_companies[] = {{"01", "青禾基金"}, {"02", "远岚基金"}};
constexpr Fund c_funds[] = {{"010001", "青禾成长混合", c_companies[0], 1.25, 3},
                            {"010002", "青禾稳健债券", c_companies[0], 1.08, 1},
                            {"010003", "青禾新锐股票", c_companies[0], 1, 3, true},
                            {"020001", "远岚价值精选", c_companies[1], 2.4, 2}};
// Indexed by Fund::risk, whose values run from 1 to 3; the empty first entry fills index 0. A fund
// with a higher risk needs a new entry here first.
constexpr const char* c_risks[] = {"", "低风险", "中风险", "高风险"};
// Status is kept as text in the rows and compared as text by FreeShares and End.
constexpr char c_waiting[] = "2", c_cancelled[] = "6";

// Every customer begins with an account at the first company, and shares of its first fund.
struct Customer {
    std::set<std::string> companies{c_companies[0].number};
    // The full holding. Redeeming, converting or moving shares does not lower it; it only adds a
    // waiting order that FreeShares subtracts.
    std::map<std::string, double> shares{{c_funds[0].code, 10000}};
    std::map<std::string, std::string> dividendMethods;
    Rows orders, plans;
};

// Open-ended funds. They are priced after the day's end, so an order only ever waits here: its money is taken and
// its shares are bound until it is cancelled.
class FundDesk {
public:
    explicit FundDesk(House& house) : m_house(house) {}

    Rows Companies(Account&, const Row& request) {
        Rows rows;
        for (const Company& company : c_companies)
            rows.push_back({{"fund_company", company.number}, {"company_name", company.name}});
        return Page(std::move(rows), request, {"fund_company"});
    }

    Rows Funds(Account&, const Row& request) {
        Rows rows;
        for (const Fund& fund : c_funds)
            rows.push_back(FundRow(fund));
        return Page(std::move(rows), request, {"fund_company", "fund_code"});
    }

    Rows FundAccounts(Account& account, const Row& request) {
        Rows rows;
        for (const Company& company : c_companies) {
            // The lookup creates the Customer if this is the account's first call, so a new
            // customer already sees the first company.
            if (!m_customers[&account].companies.contains(company.number))
                continue;
            rows.push_back({{"fund_company", company.number},
                            {"company_name", company.name},
                            {"stock_account", AccountAt(company, account)},
                            {"trans_account", "T" + account.number},
                            {"holder_status", 0},
                            {"open_date", c_firstDay}});
        }
        return Page(std::move(rows), request, {"fund_company"});
    }

    Rows Holdings(Account& account, const Row& request) {
        Customer& customer = m_customers[&account];
        Rows rows;
        // current_share is the whole holding and enable_shares what waiting orders leave of it:
        // with 10000 held and 3000 in a waiting redemption, the row shows 10000 and 7000. A
        // dividend method that was never set is shown empty.
        for (const auto& [code, shares] : customer.shares) {
            rows.push_back(FundRow(FundOf(code))
                               .Set(Row{{"current_share", Money(shares)},
                                        {"enable_shares", Money(FreeShares(customer, code))},
                                        {"dividendmethod", customer.dividendMethods[code]},
                                        {"allotdate", c_firstDay},
                                        {"allotno", 0}}));
        }
        return Page(std::move(rows), request, {"fund_company", "fund_code"});
    }

    Rows Orders(Account& account, const Row& request) {
        return Page(m_customers[&account].orders, request, {"fund_company", "fund_code"});
    }
    Rows Plans(Account& account, const Row& request) {
        return Page(m_customers[&account].plans, request, {"fund_company", "fund_code"});
    }

    Rows OpenAccount(Account& account, const Row& request) {
        const std::string& company = request["fund_company"];
        // The company must be known before it is inserted, or an unknown number would stay in the
        // set. insert reports whether the number was new, so a second opening stops at 602 and
        // changes nothing.
        Require(std::ranges::count(c_companies, company, &Company::number) > 0, 601, "基金公司不存在");
        Require(m_customers[&account].companies.insert(company).second, 602, "基金账户已存在");
        return {Receipt(m_house, request, 0)};
    }

    // The flag has to equal the fund's isNew: 010003 can only be subscribed to, and 010001 only
    // purchased.
    Rows Subscribe(Account& account, const Row& request) { return Pay(account, request, true); }
    Rows Purchase(Account& account, const Row& request) { return Pay(account, request, false); }
    Rows Redeem(Account& account, const Row& request) { return GiveUp(account, request, "赎回"); }
    Rows MoveCustody(Account& account, const Row& request) { return GiveUp(account, request, "转托管"); }

    // Both codes must exist, and their companies must be the same object: 010001 into 010002
    // passes, 010001 into 020001 stops at 606. Only the shares of fund_code are bound; the target
    // is merely kept as trans_code.
    Rows Convert(Account& account, const Row& request) {
        Require(&FundOf(request["trans_code"]).company == &FundOf(request["fund_code"]).company, 606,
                "只能转换为同一公司的基金");
        return GiveUp(account, request, "转换");
    }

    // For a later day: nothing is taken now.
    Rows Book(Account& account, const Row& request) {
        // Either a sum or a number of shares will do. Both frozen values are kept as 0, so
        // cancelling a booking returns no money and FreeShares is not affected by it.
        Require(request.Real("balance") > 0 || request.Real("amount") > 0, 607, "委托金额或份额错误");
        return Keep(m_customers[&account].orders, OrderedFund(account, request), request, "预约", 0, 0);
    }

    // Plans go into a list of their own, so Orders does not show them and Cancel does not find
    // them; Plans and EndPlan work on that list.
    Rows AddPlan(Account& account, const Row& request) {
        Require(request.Real("balance") > 0, 607, "委托金额或份额错误");
        return Keep(m_customers[&account].plans, OrderedFund(account, request), request, "定期定额", 0, 0);
    }

    // Stored under the fund's own code, which is the key Holdings reads. FundOf stops an unknown
    // code before an entry is made.
    Rows SetDividendMethod(Account& account, const Row& request) {
        m_customers[&account].dividendMethods[FundOf(request["fund_code"]).code] = request["dividendmethod"];
        return {Receipt(m_house, request, 0)};
    }

    Rows Cancel(Account& account, const Row& request) { return End(account, m_customers[&account].orders, request); }
    Rows EndPlan(Account& account, const Row& request) { return End(account, m_customers[&account].plans, request); }

private:
    // The parentheses are needed: a literal and company.number are both plain character pointers
    // and cannot be added, so the std::string must join first. Company 01 and account 123 give
    // F01123.
    static std::string AccountAt(const Company& company, const Account& account) {
        return "F" + (company.number + account.number);
    }

    // The code is a std::string, so find compares text and not pointers. The check must come
    // before the dereference, since a failed search yields the end of the array.
    static const Fund& FundOf(const std::string& code) {
        const auto found = std::ranges::find(c_funds, code, &Fund::code);
        Require(found != std::end(c_funds), 603, "基金代码不存在");
        return *found;
    }

    static Row FundRow(const Fund& fund) {
        return {{"fund_company", fund.company.number},
                {"fund_code", fund.code},
                {"fund_name", fund.name},
                {"nav", Decimal(fund.value, 4)},
                {"status", fund.isNew},
                {"charge_type", 0},
                {"fund_risklevel", fund.risk},
                {"fund_risklevel_name", c_risks[fund.risk]}};
    }

    // Takes the waiting orders of this fund off the holding. Purchases carry frozen_shares of 0
    // and cancelled orders are skipped, so shares come free through the change of status alone. A
    // fund that is not held starts from 0.
    static double FreeShares(const Customer& customer, const std::string& code) {
        double free = customer.shares.contains(code) ? customer.shares.at(code) : 0;
        for (const Row& order : customer.orders) {
            if (order["fund_code"] == code && order["entrust_status"] == c_waiting)
                free -= order.Real("frozen_shares");
        }
        return free;
    }

    // Asks for two things: the customer has opened an account at the fund's company, and
    // stock_account names exactly that account. An account number of another company is refused
    // even if the customer has it.
    const Fund& OrderedFund(const Account& account, const Row& request) {
        const Fund& fund = FundOf(request["fund_code"]);
        Require(m_customers[&account].companies.contains(fund.company.number) &&
                    request["stock_account"] == AccountAt(fund.company, account),
                604, "未开立该公司的基金账户");
        return fund;
    }

    Rows Pay(Account& account, const Row& request, bool isNew) {
        const Fund& fund = OrderedFund(account, request);
        const double sum = request.Real("balance");
        Require(fund.isNew == isNew, 605, "基金当前状态不允许此业务");
        Require(sum >= 0.01, 607, "委托金额或份额错误");
        // Half a cent of tolerance absorbs rounding in the doubles: with 100.00 free, 100.00
        // passes and 100.01 does not.
        Require(sum < m_house.book.FreeMoney(account) + 0.005, 209, "可用资金不足");
        // Comes after the last check, so a refused request leaves the cash alone. The same sum
        // goes into the order as frozen_balance, from which End pays it back.
        account.cash -= sum;
        return Keep(m_customers[&account].orders, fund, request, isNew ? "认购" : "申购", sum, 0);
    }

    Rows GiveUp(Account& account, const Row& request, const char* business) {
        const Fund& fund = OrderedFund(account, request);
        // trans_amount wins when both fields are filled; amount is read only if it is empty.
        const double shares = request.Real(request["trans_amount"].empty() ? "amount" : "trans_amount");
        Require(shares >= 0.01, 607, "委托金额或份额错误");
        // Free shares are counted before this order is kept, so the order does not compete with
        // itself. The tolerance works as in Pay.
        Require(shares < FreeShares(m_customers[&account], fund.code) + 0.005, 608, "可用份额不足");
        return Keep(m_customers[&account].orders, fund, request, business, 0, shares);
    }

    // Order number, serial number and allotment number are the same here.
    Rows Keep(Rows& kept, const Fund& fund, const Row& request, const char* business, double money, double shares) {
        // Drawn from the house's counter, which the other desks share, so numbers within one list
        // may have gaps.
        const int number = m_house.NextSerial();
        const Row receipt = Receipt(m_house, request, number).Set({"serial_no", number});
        // The reference into kept stays good only while nothing more is appended, so the row is
        // completed before returning.
        Row& order = kept.emplace_back(FundRow(fund).Set(receipt));
        // These fields drive the rest of the order's life: End looks for allotno, tests
        // entrust_status and pays back frozen_balance, and FreeShares subtracts frozen_shares.
        order.Set(Row{{"allotno", number},
                      {"allotdate", receipt["init_date"]},
                      {"business_name", business},
                      {"entrust_status", c_waiting},
                      {"frozen_balance", Decimal(money, 4)},
                      {"frozen_shares", Decimal(shares, 4)}});
        for (const char* name :
             {"balance", "amount", "trans_code", "hopedate", "begin_date", "end_date", "fund_date", "fund_intl"})
            order.Set({name, request[name]});
        return {receipt};
    }

    // Works on whichever list the caller passes, so the number of a plan given to Cancel stops at
    // 220. The row stays in the list, marked as cancelled.
    Rows End(Account& account, Rows& kept, const Row& request) {
        const std::string& number = request[request["entrust_no"].empty() ? "allotno" : "entrust_no"];
        const auto order = std::ranges::find_if(kept, [&](const Row& one) { return one["allotno"] == number; });
        Require(order != kept.end(), 220, "委托不存在");
        // Keeps money from being returned twice: frozen_balance is left in the row, and only the
        // status tells that it has been paid back.
        Require((*order)["entrust_status"] == c_waiting, 221, "该委托不能撤单");
        order->Set({"entrust_status", c_cancelled});
        account.cash += order->Real("frozen_balance");
        return {Receipt(m_house, request, order->Whole("allotno"))};
    }

    House& m_house;
    // Methods pass on references to a customer's lists while OrderedFund looks up the same map;
    // std::map does not move its elements, so they stay valid.
    std::map<const Account*, Customer> m_customers;
};

}  // namespace

// The functions registered with true are those that place or end an order or a plan. Opening a
// fund account and choosing a dividend method are registered as plain requests.
void AddFundDesk(Functions& functions, House& house) {
    const auto desk = std::make_shared<FundDesk>(house);
    functions[7401] = Served(desk, &FundDesk::Subscribe, true);
    functions[7402] = Served(desk, &FundDesk::Purchase, true);
    functions[7403] = Served(desk, &FundDesk::Redeem, true);
    functions[7404] = Served(desk, &FundDesk::Cancel, true);
    functions[7405] = Served(desk, &FundDesk::Convert, true);
    functions[7406] = Served(desk, &FundDesk::MoveCustody, true);
    functions[7408] = functions[7409] = Served(desk, &FundDesk::Book, true);
    functions[7410] = Served(desk, &FundDesk::Orders);
    functions[7411] = Served(desk, &FundDesk::Holdings);
    functions[7413] = Served(desk, &FundDesk::Funds);
    functions[7414] = Served(desk, &FundDesk::FundAccounts);
    functions[7417] = Served(desk, &FundDesk::Companies);
    functions[7418] = Served(desk, &FundDesk::OpenAccount);
    functions[7425] = Served(desk, &FundDesk::SetDividendMethod);
    functions[7431] = Served(desk, &FundDesk::Plans);
    functions[7432] = Served(desk, &FundDesk::AddPlan, true);
    functions[7434] = Served(desk, &FundDesk::EndPlan, true);
}

}  // namespace peers::broker

#include "peers/broker/OrderRows.h"

namespace peers::broker {
namespace {

constexpr char c_bank[] = "0001", c_bankName[] = "模拟银行", c_bankPassword[] = "123456";
constexpr int c_fromBank = 1, c_toBank = 2;

struct Customer {
    double atBank = 500000;
    Rows transfers;
    Row person{{"id_kind", 0},
               {"id_no", "110000190001010000"},
               {"zipcode", "200000"},
               {"address", "上海市示例路1号"},
               {"id_address", "上海市示例路1号"},
               {"phonecode", ""},
               {"mobiletelephone", "13800000000"},
               {"fax", ""},
               {"e_mail", "investor@example.com"},
               {"sex", 0},
               {"logincheckinfo", ""},
               {"remark", ""}};
};

// The bank, passwords and personal data. An account has one password, for trading and for its money.
class ServiceDesk {
public:
    explicit ServiceDesk(House& house) : m_house(house) {}

    Rows Banks(Account& account, const Row& request) {
        return Page({{{"money_type", 0},
                      {"bank_no", c_bank},
                      {"bank_name", c_bankName},
                      {"bank_account", "62000000" + account.number},
                      {"showpassword", 1},
                      {"bank_password_require", 1}}},
                    request, {"money_type", "bank_no"});
    }

    // The side that gives the money wants its password.
    Rows Transfer(Account& account, const Row& request) {
        Customer& customer = m_customers[&account];
        const int64_t direction = request.Whole("transfer_direction");
        const double sum = request.Real("occur_balance");
        Require(direction == c_fromBank || direction == c_toBank, 505, "转账方向错误");
        Require(sum >= 0.01, 506, "转账金额错误");
        CheckBank(request, direction == c_fromBank);
        if (direction == c_fromBank) {
            Require(sum < customer.atBank + 0.005, 507, "银行余额不足");
        } else {
            Require(request["fund_password"] == account.password, 501, "资金密码错误");
            Require(sum < m_house.book.DrawableMoney(account) + 0.005, 503, "可取资金不足");
        }
        const double gain = direction == c_fromBank ? sum : -sum;
        account.cash += gain;
        customer.atBank -= gain;
        return Note(customer, request, sum);
    }

    Rows BankBalance(Account& account, const Row& request) {
        CheckBank(request, true);
        return Note(m_customers[&account], request, m_customers[&account].atBank);
    }

    Rows Transfers(Account& account, const Row& request) {
        return Page(m_customers[&account].transfers, request, {"bank_no", "entrust_no"});
    }

    // The accounts that its login opens are asked for the same password.
    Rows ChangePassword(Account& account, const Row& request) {
        Require(request["old_password"] == account.password, 511, "原密码错误");
        Require(!request["new_password"].empty(), 512, "新密码不能为空");
        for (auto& [number, one] : m_house.accounts) {
            if (&one == &account || one.owner == account.number)
                one.password = request["new_password"];
        }
        return {Receipt(m_house, request, 0)};
    }

    Rows Person(Account& account, const Row&) {
        return {Row(m_customers[&account].person).Set({"client_name", account.name})};
    }

    Rows ChangePerson(Account& account, const Row& request) {
        Row& person = m_customers[&account].person;
        for (const Field& field : request.Fields()) {
            if (person.Has(field.name))
                person.Set(field);
        }
        return {Receipt(m_house, request, 0)};
    }

    // Of Hong Kong shares.
    Rows PriceSteps(Account&, const Row& request) {
        constexpr struct {
            double upTo, step;
        } bands[] = {{0.25, 0.001}, {0.5, 0.005}, {10, 0.01}, {20, 0.02}, {100, 0.05}, {200, 0.1},
                     {500, 0.2},    {1000, 0.5},  {2000, 1},  {5000, 2},  {9995, 5}};
        Rows rows;
        std::string begin = "0.010";
        for (const auto& [upTo, step] : bands) {
            const std::string end = Decimal(upTo, 3);
            rows.push_back({{"spread_type", 0},
                            {"begin_price", begin},
                            {"end_price", end},
                            {"step_price", Decimal(step, 3)},
                            {"lower_limit_price", begin},
                            {"upper_limit_price", end}});
            begin = end;
        }
        return Page(std::move(rows), request, {"spread_type"});
    }

private:
    static void CheckBank(const Row& request, bool wantsPassword) {
        Require(request["bank_no"] == c_bank && request.Whole("money_type") == 0, 504, "未签约该银行");
        Require(!wantsPassword || request["bank_password"] == c_bankPassword, 502, "银行密码错误");
    }

    Rows Note(Customer& customer, const Row& request, double sum) {
        Row receipt = Receipt(m_house, request, m_house.NextSerial());
        receipt.Set(Row{{"bank_no", c_bank},
                        {"bank_name", c_bankName},
                        {"money_type", 0},
                        {"transfer_direction", request["transfer_direction"]},
                        {"occur_balance", Money(sum)}});
        return {customer.transfers.emplace_back(receipt)};
    }

    House& m_house;
    std::map<const Account*, Customer> m_customers;
};

}  // namespace

void AddServiceDesk(Functions& functions, House& house) {
    const auto desk = std::make_shared<ServiceDesk>(house);
    functions[452] = Served(desk, &ServiceDesk::Banks);
    functions[500] = Served(desk, &ServiceDesk::Transfer, true);
    functions[501] = Served(desk, &ServiceDesk::Transfers);
    functions[502] = Served(desk, &ServiceDesk::BankBalance);
    functions[201] = functions[28018] = Served(desk, &ServiceDesk::ChangePassword);
    functions[415] = Served(desk, &ServiceDesk::Person);
    functions[206] = Served(desk, &ServiceDesk::ChangePerson);
    functions[7761] = Served(desk, &ServiceDesk::PriceSteps);
}

}  // namespace peers::broker

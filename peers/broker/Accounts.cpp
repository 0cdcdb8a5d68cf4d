/*
 * Supplies the accounts that the broker starts with, and the number under which an account is
 * known at an exchange.
 */
#include "peers/broker/Accounts.h"

namespace peers::broker {

std::string Account::Shareholder(const std::string& exchange) const {
    // Account 10001 is "A10001" at exchange "1" and "S10001" at "2". Futures account 20001 at "F4"
    // is "F420001". An operator has none.
    if (kind == Kind::Stocks && (exchange == "1" || exchange == "2"))
        return (exchange == "1" ? "A" : "S") + number;
    return kind == Kind::Futures && exchange.starts_with('F') ? exchange + number : "";
}

Accounts FirstAccounts(Instruments& instruments) {
    using enum Account::Kind;
    Accounts accounts;
    // The fifth value is the owner: a login to 30001 also opens 30011 and 30012, and one to 50001
    // opens 50002.
    for (const Account& account : std::initializer_list<Account>{{"10001", "张明", Stocks, 1000000},
                                                                 {"20001", "李华", Futures, 1000000},
                                                                 {"30001", "王强", Operator},
                                                                 {"30011", "股票单元", Stocks, 1000000, "30001"},
                                                                 {"30012", "期货单元", Futures, 1000000, "30001"},
                                                                 {"50001", "赵敏", Stocks, 500000},
                                                                 {"50002", "赵敏", Stocks, 200000, "50001", "Z"}})
        accounts[account.number] = account;
    // Holdings point into the instruments, which must therefore outlive the accounts. "today"
    // stays 0, so these count as held from earlier days.
    accounts["10001"].holdings = {{instruments.FindSecurity("600000"), 1050, 8},
                                  {instruments.FindSecurity("000001"), 2000, 10.5},
                                  {instruments.FindSecurity("510300"), 5000, 3.5},
                                  {instruments.FindSecurity("019400"), 100, 100}};
    accounts["20001"].holdings = {{instruments.FindContract("IF2409"), 2, 3480, c_buy},
                                  {instruments.FindContract("rb2410"), 5, 3650, c_sell}};
    accounts["30011"].holdings = {{instruments.FindSecurity("600000"), 3000, 8.1}};
    accounts["50001"].holdings = {{instruments.FindSecurity("000001"), 500, 10}};
    return accounts;
}

}  // namespace peers::broker

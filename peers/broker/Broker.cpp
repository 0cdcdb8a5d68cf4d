/*
 * Serves logins, requests and control commands against one House of accounts, orders and
 * instruments. LogIn ties accounts to a session and a line, and Serve checks the proof that a
 * function asks for before it runs the desk's handler. LogIn, Serve, Tick and Obey first call
 * FollowClock, so that a new day closes the old one before anything else happens. Refusals are
 * thrown from deep inside and become rows, a failure text or an error line at these entry points.
 */
#include "peers/broker/Broker.h"

#include <algorithm>
#include <random>
#include <sstream>
#include <utility>

#include "peers/broker/OrderRows.h"
#include "peers/market/Calendar.h"
#include "platform/text/Convert.h"

namespace peers::broker {

constexpr int c_stockLogin = 200, c_futuresLogin = 28017, c_operatorLogin = 6200;
constexpr char c_wrongPassword[] = "账号或密码错误", c_notLoggedIn[] = "会话已失效，请重新登录";

// Repeats the request's mark, so that the client can tell which order was refused.
static Rows RowsOf(const Refusal& refusal, const Row& request) {
    return {{{"error_no", refusal.number}, {"error_info", refusal.text}, {"order_mark", request["order_mark"]}}};
}

// The result has 24 letters and so is never empty, which matters because an empty session stands
// for an account that is logged out.
static std::string NewSession() {
    std::random_device random;
    std::string session;
    while (session.size() < 24)
        session += static_cast<char>('a' + random() % 26);
    return session;
}

// m_day starts at the clock's date, so that a day is ended only when the date moves on from it.
// The desks are given m_house by reference and fill m_functions with their handlers, so both
// members must be built before this body runs.
Broker::Broker(Market& market) : m_house(market), m_day(market.clock.Now().date) {
    AddStockDesk(m_functions, m_house);
    AddFuturesDesk(m_functions, m_house);
    AddCombinationDesk(m_functions, m_house);
    AddFundDesk(m_functions, m_house);
    AddConditionDesk(m_functions, m_house);
    AddServiceDesk(m_functions, m_house);
    AddUserDataDesk(m_functions);
}

Account& Broker::Find(const std::string& number) {
    const auto found = m_house.accounts.find(number);
    // An unknown number is refused just like a wrong password, so the answer does not tell which
    // of the two it was.
    Require(found != m_house.accounts.end(), 101, c_wrongPassword);
    return found->second;
}

bool Broker::IsLogin(int function) {
    return function == c_stockLogin || function == c_futuresLogin || function == c_operatorLogin;
}

Row Broker::LoginRow(const Account& account, const Row& request) {
    const Moment now = m_house.book.Now();
    // Each row built takes a new serial for SessionNo. "last_date" is the trading day before
    // today's: index 5 gives day 4, and index 0 stays at 0 instead of reaching before the list.
    return {{"error_no", 0},
            {"error_info", ""},
            {"fund_account", account.number},
            {"client_id", account.ClientId()},
            {"client_name", account.name},
            {"client_rights", ""},
            {"branch_no", 1},
            {"asset_prop", account.assetProp},
            {"action_in", 0},
            {"role_type", account.kind == Account::Kind::Operator ? "1" : ""},
            {"logon_session", account.session},
            {"SessionNo", m_house.NextSerial()},
            {"UserCode", account.ClientId()},
            {"UserParam1", ""},
            {"UserParam2", ""},
            {"UserParam3", ""},
            {"login_date", now.date},
            {"login_time", TimeOf(now)},
            {"last_op_entrust_way", "7"},
            {"last_op_ip", request["op_station"]},
            {"tabconfirm_flag", 1},
            {"init_date", now.date},
            {"last_date", TradingDays()[static_cast<size_t>(std::max(TradingDayIndex(now.date) - 1, 0))]}};
}

// A session outlasts a new login, and the accounts that a login opens move to its line: after a break a client logs
// in only the first of them again.
Broker::Login Broker::LogIn(int function, const Row& request, int line) try {
    FollowClock();
    const bool isOperator = function == c_operatorLogin;
    // An operator's login names its account and password in other fields than a customer's.
    Account& account = Find(request[isOperator ? "l_op_code" : "account_content"]);
    // The kind must fit the function too: an operator cannot come in by a customer's login, nor a
    // customer by the operator's.
    Require(request[isOperator ? "vc_op_password" : "password"] == account.password &&
                isOperator == (account.kind == Account::Kind::Operator),
            101, c_wrongPassword);
    // An owned account may log in by itself only on the line where its owner already is: 50002
    // needs 50001 on the same line.
    Require(account.owner.empty() || Find(account.owner).line == line, 103, "请先登录主账户");
    if (account.session.empty())
        account.session = NewSession();
    Login login{.endedLine = account.line == line ? 0 : account.line};
    account.line = line;
    account.terminal = request["op_station"] + "," + request["internal_ip"];
    // Built after the session is set, because the row copies it.
    const Row own = LoginRow(account, request);
    // An operator gets no row for itself, just one for each account it owns.
    if (!isOperator)
        login.rows.push_back(own);
    for (auto& [number, owned] : m_house.accounts) {
        if (owned.owner != account.number)
            continue;
        // Owned accounts follow to the new line and take the owner's session, so that one login
        // serves them all.
        owned.line = line;
        owned.session = account.session;
        // A customer's further account gets a full row of its own. An operator's unit gets a copy
        // of the operator's row with the unit's number added, so 30001 receives two rows that
        // share one SessionNo.
        login.rows.push_back(!isOperator ? LoginRow(owned, request)
                                         : Row(own).Set(Row{{"l_workgroup_id", number},
                                                            {"futures_flag", owned.kind == Account::Kind::Futures},
                                                            {"l_login_session", own["SessionNo"]},
                                                            {"l_login_data", own["login_date"]}}));
    }
    return login;
} catch (const Refusal& refusal) {
    // endedLine stays 0 here, so a refused login does not end the session on another line.
    return {RowsOf(refusal, request)};
}

int Broker::LogOut(const std::string& number) {
    int line = 0;
    for (auto& [key, account] : m_house.accounts) {
        // Takes the account itself and those it owns; logging out an owned account leaves its
        // owner logged in.
        if (key != number && account.owner != number)
            continue;
        account.session.clear();
        line = std::max(line, std::exchange(account.line, 0));
    }
    return line;
}

// Finds the account that a request speaks for and throws a Refusal when the proof does not hold.
// Proof::Session goes by client_id and session and ignores the line. The others go by fund_account
// and password, and all but Proof::Password also want the line and session of the last login.
Account& Broker::Check(Proof proof, const Row& request, int line) {
    const std::string& session = request["logon_session"];
    if (proof == Proof::Session) {
        for (auto& [number, account] : m_house.accounts) {
            // A logged-out account has an empty session, so without the check for emptiness a
            // request with no session would match it.
            if (account.ClientId() == request["client_id"] && !session.empty() && session == account.session)
                return account;
        }
        throw Refusal{102, c_notLoggedIn};
    }
    Account& account = Find(request["fund_account"]);
    Require(request["password"] == account.password, 101, c_wrongPassword);
    Require(proof == Proof::Password || (account.line == line && session == account.session), 102, c_notLoggedIn);
    return account;
}

// A subscription carries no record values, and so a further fund account has no session to show.
const Account& Broker::Subscriber(const Row& request, int line) {
    const Account& account = Check(request["logon_session"].empty() ? Proof::Password : Proof::Login, request, line);
    // With the password as the only proof, Check has not looked at the line, so it is compared
    // here for both cases.
    Require(account.line == line, 102, c_notLoggedIn);
    return account;
}

bool Broker::IsOrder(int function) const {
    const auto found = m_functions.find(function);
    return found != m_functions.end() && found->second.isOrder;
}

// Turns a refusal into rows here, so that Serve can remember it under the order's mark like any
// other answer.
static Rows Attempt(const Function& function, Account& account, const Row& request) try {
    return function.serve(account, request);
} catch (const Refusal& refusal) {
    return RowsOf(refusal, request);
}

Answer Broker::Serve(int number, const Row& request, int line) {
    FollowClock();
    const auto found = m_functions.find(number);
    if (found == m_functions.end())
        return {.failure = "功能不支持"};
    const Function& function = found->second;
    try {
        // Checked before the mark is looked up, so a remembered answer goes only to a request that
        // has proved its account.
        Account& account = Check(function.proof, request, line);
        // These requests skip the marks, and their refusals reach the catch below to become a
        // failure text.
        if (function.proof == Proof::Session)
            return {function.serve(account, request)};
        if (request["order_mark"].empty())
            return {Attempt(function, account, request)};
        // A request repeated under the same mark gets the first answer back, whether receipt or
        // refusal, and places no second order. The account is part of the key, so two accounts may
        // use the same mark. Its address can serve as a key because a std::map does not move its
        // elements.
        const auto [known, isNew] = m_answersByMark.try_emplace({&account, request["order_mark"]});
        if (isNew)
            known->second = Attempt(function, account, request);
        return {known->second};
    } catch (const Refusal& refusal) {
        // The center tells its refusals in the message's header, a gateway in a row.
        return function.proof == Proof::Session ? Answer{.failure = refusal.text} : Answer{RowsOf(refusal, request)};
    }
}

Rows Broker::ContractQuotes(const std::vector<std::string>& codes) {
    Rows rows;
    for (const Instrument& contract : m_house.instruments.Contracts()) {
        // Both sides are put in lower case, so "if2409" finds IF2409. An empty list lets every
        // contract through.
        if (!codes.empty() && std::ranges::count(codes, Lower(contract.code), Lower) == 0)
            continue;
        const Prices prices = m_house.instruments.PricesOf(contract);
        const auto price = [&](double value) { return Decimal(value, contract.decimals); };
        // Buy and sell are set one step either side of the last price: with 3650 and a step of 1
        // they are 3649 and 3651.
        rows.push_back({{"contract_code", contract.code},
                        {"contract_name", contract.name},
                        {"price_scale", 1000},
                        {"price_decimals", contract.decimals},
                        {"last", price(prices.last)},
                        {"pre_settlement", price(contract.settlement)},
                        {"buy", price(prices.last - contract.step)},
                        {"sell", price(prices.last + contract.step)},
                        {"upper", price(prices.upper)},
                        {"lower", price(prices.lower)}});
    }
    return rows;
}

void Broker::Tick() {
    // Comes first, so that yesterday's orders are closed before anything is matched at today's
    // prices.
    FollowClock();
    m_house.book.Match();
}

void Broker::FollowClock() {
    const int today = m_house.book.Now().date;
    // Stores the new date before EndDay runs, so one change of date ends the day once, even if it
    // skips several days.
    if (std::exchange(m_day, today) != today)
        EndDay();
}

// Closes the book first, then the desks' own records, and last turns the holdings over to the new
// day.
void Broker::EndDay() {
    m_house.book.EndDay();
    // Batch numbers start over, so desks that keep records by batch must drop them in the hooks
    // below; otherwise old and new batches would share numbers.
    m_house.batch = 0;
    for (const auto& endDay : m_house.endDays)
        endDay();
    for (auto& [number, account] : m_house.accounts) {
        // Sold-out holdings were kept through the day and go now; in the rest, what was bought
        // today becomes an older holding.
        std::erase_if(account.holdings, [](const Holding& holding) { return holding.amount == 0; });
        for (Holding& holding : account.holdings)
            holding.today = 0;
    }
}

std::string Broker::BookText() const {
    std::string text;
    for (const Order& order : m_house.book.TodaysOrders()) {
        // Nine values per order, each followed by a comma; the last comma then becomes the ";"
        // that closes the order. An order without a mark begins with a comma.
        for (const std::string& value :
             {order.mark, order.account->number, order.instrument->code, std::to_string(order.side),
              Decimal(order.price, 3), std::to_string(order.amount), std::to_string(static_cast<int>(order.status)),
              std::to_string(order.number), std::to_string(order.dealt)})
            text += value + ",";
        text.back() = ';';
    }
    return text;
}

// For tests that share one broker: no orders today, and the money and holdings of the start.
void Broker::BeginAnew() {
    OrderBook& book = m_house.book;
    EndDay();
    // The result is dropped, so that changes from before are not pushed to the next test's
    // clients.
    book.TakeChanges();
    book.isMatching = true;
    book.holdsCancels = false;
    book.knowsPartCancelled = true;
    // Only cash and holdings are set back; sessions, lines and passwords stay, so clients remain
    // logged in.
    for (const auto& [number, first] : FirstAccounts(m_house.instruments)) {
        Account& account = Find(number);
        account.cash = first.cash;
        account.holdings = first.holdings;
    }
}

void Broker::AddPastOrders(int64_t count) {
    Require(count > 0 && count <= 100000, 207, "委托数量超出范围");
    const Order past{&Find("10001"), m_house.instruments.FindSecurity("600000"), c_buy, 8, 100};
    // Adds copies of one order, bounded above because each is stored: a count of 3 makes three
    // passes.
    while (count-- > 0)
        m_house.book.AddPast(past);
}

// The words of a command under these names.
static Row Words(const std::string& command, std::initializer_list<const char*> names) {
    std::istringstream words(command);
    Row row;
    // The word is new in each pass, so a name beyond the end of the command gets an empty text and
    // not the word before. Words beyond the last name are ignored.
    for (const char* name : names) {
        std::string word;
        words >> word;
        row.Set({name, word});
    }
    return row;
}

// SIDE is 1 or buy, 2 or sell. A contract is opened.
static Order TerminalOrder(House& house, Account& account, const Row& words) {
    const std::string &code = words["code"], &side = words["side"];
    const Instrument* contract = house.instruments.FindContract(code);
    // The code is tried as a contract first and as a security only when no contract has it.
    return {&account, contract ? contract : house.instruments.FindSecurity(code),
            side == "buy"    ? c_buy
            : side == "sell" ? c_sell
                             : static_cast<int>(words.Whole("side")),
            words.Real("price"), words.Whole("amount")};
}

std::optional<std::string> Broker::Obey(const std::string& command) try {
    FollowClock();
    // One split serves most commands, so a name may hold something else: for "password" the word
    // called amount is the new password.
    const Row words = Words(command, {"name", "number", "amount", "price"});
    const std::string& name = words["name"];
    const int64_t number = words.Whole("number");
    OrderBook& book = m_house.book;
    if (name == "orders")
        return BookText();
    if (name == "terminal")
        return Find(words["number"]).terminal;
    if (name == "password") {
        Find(words["number"]).password = words["amount"];
    } else if (name == "place") {
        // Split again, because this command has its words in an order of its own.
        const Row order = Words(command, {"name", "account", "code", "side", "price", "amount"});
        book.Place(TerminalOrder(m_house, Find(order["account"]), order));
    } else if (name == "match") {
        // 0 stops the matching; any other number resumes it, and the orders that waited are tried
        // at once.
        book.isMatching = number != 0;
        book.Match();
    } else if (name == "hold-cancels") {
        book.holdsCancels = number != 0;
    } else if (name == "part-cancelled") {
        book.knowsPartCancelled = number != 0;
    } else if (name == "fill") {
        book.Fill(number, words.Whole("amount"), words.Real("price"));
    } else if (name == "cancel") {
        book.Cancel(number);
    } else if (name == "refuse-cancel") {
        book.RefuseCancel(number);
    } else if (name == "reject") {
        book.Reject(number);
    } else if (name == "next-day") {
        // Moves the book's date, and FollowClock then ends the day at once instead of at the next
        // request.
        ++book.daysAhead;
        FollowClock();
    } else if (name == "anew") {
        BeginAnew();
    } else if (name == "old") {
        AddPastOrders(number);
    } else {
        return std::nullopt;
    }
    return "ok";
} catch (const Refusal& refusal) {
    // Refusal texts are in GBK, as the gateway's rows carry them, while the control port speaks
    // UTF-8.
    return "error: " + text::GbkToUtf8(refusal.text);
}

std::string Broker::HoldPrice(const std::string& command) {
    const Row words = Words(command, {"code", "price"});
    // Refuses a missing or negative price; 0 is passed on.
    if (words["price"].empty() || words.Real("price") < 0)
        return "error: no price";
    if (!m_house.instruments.HoldPrice(words["code"], words.Real("price")))
        return "error: unknown code";
    // Matches at once, so that orders which the new price reaches need not wait for the next Tick.
    m_house.book.Match();
    return "ok";
}

}  // namespace peers::broker

#pragma once

#include <functional>
#include <map>
#include <memory>

#include "peers/broker/OrderBook.h"
#include "peers/broker/Rows.h"

namespace peers::broker {

// What all desks of the broker work on.
struct House {
    explicit House(Market& market) : market(market) {}
    int NextSerial() { return ++serial; }
    int NextBatch() { return ++batch; }

    Market& market;
    Instruments instruments{market};
    Accounts accounts = FirstAccounts(instruments);
    OrderBook book{market, instruments};
    int serial = 0;
    int batch = 0;                               // of today
    std::vector<std::function<void()>> endDays;  // of the desks that keep something for a day
};

// An answer of one row with this field alone is a file.
constexpr char c_fileField[] = "blob_personal";

// What a function asks of whoever calls it.
enum class Proof {
    Login,     // account, password and session, on the line of the login
    Password,  // account and password: the conditional-order service has lines of its own
    Session    // customer and session: so has the center
};

struct Function {
    std::function<Rows(Account& account, const Row& request)> serve;
    bool isOrder = false;  // an order, a cancellation or a transfer
    Proof proof = Proof::Login;
};
using Functions = std::map<int, Function>;

// Each desk adds its functions, which keep what the desk alone knows.
void AddStockDesk(Functions& functions, House& house);
void AddFuturesDesk(Functions& functions, House& house);
void AddCombinationDesk(Functions& functions, House& house);
void AddFundDesk(Functions& functions, House& house);
void AddConditionDesk(Functions& functions, House& house);
void AddServiceDesk(Functions& functions, House& house);
void AddUserDataDesk(Functions& functions);

// A function of a desk that is an object; the functions own it together.
template <class Desk>
Function Served(const std::shared_ptr<Desk>& desk, Rows (Desk::*serve)(Account&, const Row&), bool isOrder = false,
                Proof proof = Proof::Login) {
    return {[desk, serve](Account& account, const Row& request) { return (*desk.*serve)(account, request); }, isOrder,
            proof};
}

}  // namespace peers::broker

#pragma once

#include <map>
#include <string>
#include <vector>

#include "peers/broker/Instruments.h"

namespace peers::broker {

constexpr int c_buy = 1, c_sell = 2;

// Shares of a security, or hands on one side of a contract.
struct Holding {
    const Instrument* instrument = nullptr;
    int64_t amount = 0;
    double cost = 0;  // the average price
    int side = c_buy;
    int hedge = 0;
    int64_t today = 0;  // of the amount
};

struct Account {
    enum class Kind { Stocks, Futures, Operator };

    std::string number, name;
    Kind kind = Kind::Stocks;
    double cash = 0;
    std::string owner;  // the account whose login opens this one: an operator, or the customer's first account
    std::string assetProp = "0";
    std::string password = "123456";
    std::vector<Holding> holdings;  // sold-out ones stay until the next day

    std::string session;
    int line = 0;          // on which it logged in last
    std::string terminal;  // what that login told of the machine: "op_station,internal_ip"

    std::string ClientId() const { return "C" + number; }
    // The account at an exchange; empty where it has none.
    std::string Shareholder(const std::string& exchange) const;
};

using Accounts = std::map<std::string, Account>;

Accounts FirstAccounts(Instruments& instruments);

}  // namespace peers::broker

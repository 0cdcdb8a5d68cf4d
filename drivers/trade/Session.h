#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/text/CString.h"

class CDataItem;
class IAccount;
class IBaseParam;
class IOrderixObj;
class IStockBiz;
struct StockUserInfo;

CString ExchangeName(const CString& exchangeType);  // of the gateway's "exchange_type" or "futu_exch_type"

// What the commands work on.
class Session {
public:
    using Steer = std::function<std::string(const std::string&)>;

    Session(IOrderixObj& core, Steer steer, bool yes) : m_core(core), m_steer(std::move(steer)), m_yes(yes) {}

    // All four throw when there is none.
    IAccount& Account() const;  // the current trading account, if the user has named it
    IStockBiz& Stocks() const;
    StockUserInfo FindSecurity(const CString& code) const;  // a stock, fund or bond
    CDataItem FindOrder(const CString& number) const;       // a copy: the list may be renewed while a question waits

    // When a login is refused or an account logged out, the core makes another one current: not the one that was meant.
    void SetAccountNamed(bool named) { m_isAccountNamed = named; }
    bool IsAccountNamed() const { return m_isAccountNamed; }

    IOrderixObj& Core() const { return m_core; }
    std::string SteerServers(const std::string& line) const;  // the played ones

    // Shows what is about to be sent, and for which account; throws unless the next line is "y".
    void Confirm(const CString& what) const;
    // Prints what has come of a request that was run; throws when it failed or is in doubt.
    void Report(int result, const IBaseParam& request);

    void TellMissingQuotes() const;  // of stocks: those of futures come with the account's line

    void NoteFailure() { m_exitCode = std::max(m_exitCode, 1); }
    void NoteDoubt() { m_exitCode = 2; }
    void SetAwaitsOutcome(bool awaits) { m_awaitsOutcome = awaits; }  // of an order that went out by itself
    int ExitCode() const { return m_awaitsOutcome ? 2 : m_exitCode; }

    template <class Object>
    std::shared_ptr<Object> Keep(std::shared_ptr<Object> object) {  // until the session ends
        m_kept.push_back(object);
        return object;
    }

private:
    void EndLogin();  // the password was refused

    IOrderixObj& m_core;
    const Steer m_steer;
    const bool m_yes;
    bool m_isAccountNamed = true;
    int m_exitCode = 0;
    bool m_awaitsOutcome = false;
    std::vector<std::shared_ptr<void>> m_kept;
};

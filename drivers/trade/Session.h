#pragma once

#include <functional>
#include <string>

#include "platform/text/CString.h"

class IAccount;
class IBaseParam;
class IOrderixObj;
class IStockBiz;
struct StockUserInfo;

// What the commands work on.
class Session {
public:
    using Steer = std::function<std::string(const std::string&)>;

    Session(IOrderixObj& core, Steer steer, bool yes) : m_core(core), m_steer(std::move(steer)), m_yes(yes) {}

    // All three throw when there is none.
    IAccount& Account() const;  // the current trading account
    IStockBiz& Stocks() const;
    StockUserInfo FindSecurity(const CString& code) const;  // a stock, fund or bond

    IOrderixObj& Core() const { return m_core; }
    std::string SteerServers(const std::string& line) const;  // the played ones

    // Shows what is about to be sent, and throws unless the next line is "y".
    void Confirm(const CString& what) const;
    // Prints what has come of a request that was run; throws when it failed or is in doubt.
    void Report(int result, const IBaseParam& request);

    void NoteFailure() { m_exitCode = std::max(m_exitCode, 1); }
    void NoteDoubt() { m_exitCode = 2; }
    int ExitCode() const { return m_exitCode; }

private:
    IOrderixObj& m_core;
    const Steer m_steer;
    const bool m_yes;
    int m_exitCode = 0;
};

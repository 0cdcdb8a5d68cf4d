#pragma once

#include <memory>

#include "platform/Types.h"

class IAccount;
class ICommQuery;
class IVQNotify;

// All that the data managers need of their account: the way to its broker.
class IQueryLine {
public:
    virtual ~IQueryLine() = default;

    virtual int Execute(ICommQuery* query) = 0;  // as the business logic does; 0 while the account has none
    virtual void GiveUp() = 0;                   // until somebody logs in
    virtual void Forget(IVQNotify* target) = 0;  // no query under way tells it any more
    virtual bool IsOnline() = 0;
    virtual int GetConnectHandle() { return 0; }
    virtual int GetPageSize() = 0;
    virtual DWORD Now() = 0;  // milliseconds, by which queries are spaced and given up
};

std::unique_ptr<IQueryLine> QueryLineOf(IAccount* account);

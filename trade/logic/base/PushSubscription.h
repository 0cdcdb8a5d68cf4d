#pragma once

#include <functional>

#include "trade/Account.h"
#include "trade/Trading.h"
#include "trade/channel/UiThread.h"

// The pushes of a broker's gateway for one account, on a transaction of their own.
class CPushSubscription final : private ITradingAsyncCallBack {
public:
    struct Fields {
        TradeFields units;  // over those that name the account
        TradeFields record;
    };

    // `onAnswer` gets the acknowledgement and each push. `onGap`: pushes may have been missed although the line stands;
    // the owner subscribes and loads its lists anew. After a lost line the next login sees to that.
    CPushSubscription(IAccount& account, int requestNo, std::function<void(IDataList&)> onAnswer,
                      std::function<void()> onGap);
    CPushSubscription(const CPushSubscription&) = delete;
    ~CPushSubscription();

    void Start(const Fields& fields);  // in the place of an earlier one
    void Stop(const Fields& fields);   // nothing unless it is active
    void NoteGap();                    // for a push that the owner cannot read
    bool IsActive() const { return m_active; }

private:
    void OnTradingResult(ITrading* trading, int requestNo) override;
    bool Send(const Fields& fields);
    void Drop();

    IAccount& m_account;
    const int m_requestNo;
    const std::function<void(IDataList&)> m_onAnswer;
    const std::function<void()> m_onGap;
    ITrading* m_trading = nullptr;
    bool m_active = false;
    int m_failures = 0;  // in a row
    COneShotTimer m_renewal;
};

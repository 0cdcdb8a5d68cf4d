#pragma once

#include <functional>
#include <memory>

class IDataItem;

// The ways to the UI thread. All lead through the hidden trading window.

enum TradingMessage {
    TradingMessage_Result = 1025,
    TradingMessage_AccountStatus = 1026,
    TradingMessage_BizItem = 1027,
    TradingMessage_AccountChanged = 1028,
    TradingMessage_ChannelStatus = 1029,
    TradingMessage_Call = 1030,
};

bool IsUiThread();

// From any thread; tasks run in the order posted. False, and the task is dropped, once the core is closing.
bool PostToUi(std::function<void()> task, TradingMessage message = TradingMessage_Call);

// Runs a task once, later. For the UI thread; it ends with its owner, and the task may start or destroy it.
class COneShotTimer {
public:
    COneShotTimer() = default;
    COneShotTimer(const COneShotTimer&) = delete;
    ~COneShotTimer() { Stop(); }

    void Start(int milliseconds, std::function<void()> task);  // replaces a waiting task
    void Stop();
    bool IsRunning() const;

private:
    unsigned m_id = 0;
};

// The number under which a business logic gets its accepted orders back on the UI thread: their field "biz_handle".
// What is posted for a handle that is gone is dropped.
class CBizHandle {
public:
    using Handler = std::function<void(int kind, IDataItem& item)>;  // kind 1: a stock order, 2: a futures order

    explicit CBizHandle(Handler handler);
    CBizHandle(const CBizHandle&) = delete;
    ~CBizHandle();

    bool Post(int kind, std::shared_ptr<IDataItem> item) const;

private:
    const int m_id;
};

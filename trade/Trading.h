#pragma once

#include <cstdint>
#include <string>

#include "app/NotifyMng.h"
#include "platform/text/CString.h"

class IAccount;
class IDataList;
class ITrading;

class ITradingAsyncCallBack {
public:
    // On the UI thread, never from inside SendAsync. Once for each request that was sent: with its answer, or with
    // answer status 0 after a time-out, a lost line, a logout or at the program's end. A subscription calls for its
    // acknowledgement and for each push; a lost line ends it silently.
    virtual void OnTradingResult(ITrading* trading, int requestNo) = 0;

protected:
    ~ITradingAsyncCallBack() = default;
};

// One exchange with a broker's gateway. Synchronous ones run on any thread, asynchronous ones on the UI thread.
class ITrading : public virtual IInterface {
public:
    virtual INotifyMng* GetNotifyMng() = 0;
    virtual void Close() = 0;  // nothing more is delivered, and nobody is called
    virtual void Abort() = 0;  // the same, but who waits is called back as for a lost line

    // The request
    virtual int SetRequestNo(int requestNo) = 0;  // gives the gateway's function number
    virtual int GetRequestNo() = 0;
    virtual void SetAccount(IAccount* account) = 0;  // one without a channel logs in again, unless it must not
    virtual void SetChannelHandle(int handle) = 0;
    virtual void Reset() = 0;  // fields and message
    virtual void SetValue(const char* name, const CString& value) = 0;
    virtual int AddUnitData(const char* name, const char* bytes, int length) = 0;
    virtual void SetRecordValue(const char* name, const CString& value) = 0;
    virtual CString GetRecordValue(const char* name) = 0;

    virtual int SendSync(int seconds) = 0;
    // 0: nothing left this machine, and nobody is called. Else an auto-delete transaction takes over the caller's
    // reference and drops it after its last callback; any other stays the caller's, whose Release ends it silently.
    virtual int SendAsync(ITradingAsyncCallBack* callback, int ignored = -1) = 0;
    virtual void NotifyAsyncCallBack() = 0;
    virtual int GetSequenceNo() = 0;

    // The answer
    virtual int GetAnswerStatus() = 0;
    // The request has left, and neither a row nor a refusal came back: an order may or may not stand.
    virtual bool IsInDoubt() = 0;
    virtual CString GetErrorInfo() = 0;
    virtual int GetFirstError(CString& text) = 0;  // 1 also without a list
    virtual int IsAnswerOk() = 0;
    virtual IDataList* GetAnswerList() = 0;     // stays the transaction's, until the next answer
    virtual IDataList* DetachAnswerList() = 0;  // becomes the caller's
    virtual void ReleaseAnswerList() = 0;
    virtual std::string GetUnitData(const char* name) = 0;
    virtual CString GetUnitString(const char* name) = 0;
    CString GetUnitText(const char* name) { return GetUnitString(name); }

    // Kept for the caller
    virtual int GetUserFlag() = 0;
    virtual void SetUserFlag(int flag) = 0;
    virtual void* GetUserObject() = 0;
    virtual void SetUserObject(void* object) = 0;
};

// Asks a gateway whether it is there.
class IReqHeart : public virtual ITrading {
public:
    virtual CString GetVersion() = 0;
    virtual int GetAnswerHeader5() = 0;
    virtual CString GetJrid() = 0;
    virtual CString GetUpdateStrCrc() = 0;
    virtual int GetOnlineNums() = 0;
    virtual int GetMaxNums() = 0;
};

#pragma once

#include <string_view>

#include "trade/Account.h"
#include "trade/Trading.h"
#include "trade/channel/ProtoMsg.h"
#include "trade/channel/SinkRelay.h"
#include "trade/channel/UiThread.h"
#include "trade/feedora/Feedora.h"

class CTrading : public CNotifyMng, public virtual ITrading, private IFeedoraSink {
public:
    explicit CTrading(int autoDelete) : m_autoDelete(autoDelete) {}

    INotifyMng* GetNotifyMng() override { return this; }
    void Close() override;
    void Abort() override;

    int SetRequestNo(int requestNo) override;
    int GetRequestNo() override { return m_requestNo; }
    void SetAccount(IAccount* account) override;
    void SetChannelHandle(int handle) override { m_channel = handle; }
    void Reset() override;
    void SetValue(const char* name, const CString& value) override { m_requestFields[name] = value; }
    int AddUnitData(const char* name, const char* bytes, int length) override;
    void SetRecordValue(const char* name, const CString& value) override { m_recordFields[name] = value; }
    CString GetRecordValue(const char* name) override;

    int SendSync(int seconds) override;
    int SendAsync(ITradingAsyncCallBack* callback, int ignored = -1) override;
    void NotifyAsyncCallBack() override;
    int GetSequenceNo() override { return m_sequenceNo; }

    int GetAnswerStatus() override { return m_answerStatus; }
    bool IsInDoubt() override { return m_inDoubt; }
    CString GetErrorInfo() override { return m_error; }
    int GetFirstError(CString& text) override;
    int IsAnswerOk() override;
    IDataList* GetAnswerList() override { return m_answerList; }
    IDataList* DetachAnswerList() override;
    void ReleaseAnswerList() override;
    std::string GetUnitData(const char* name) override { return m_message.GetUnit(name); }
    CString GetUnitString(const char* name) override { return m_message.GetText(name); }

    int GetUserFlag() override { return m_userFlag; }
    void SetUserFlag(int flag) override { m_userFlag = flag; }
    void* GetUserObject() override { return m_userObject; }
    void SetUserObject(void* object) override { m_userObject = object; }

protected:
    ~CTrading() override;

    CProtoMsg m_message;  // the request's, then the answer's

private:
    enum class Parsed { Accepted, Refused, Unreadable, OtherFunction };

    // Sending and ending
    std::string PrepareSend();  // empty, with the error text set, when nothing may leave
    bool HasChannel();
    void NoteSent();
    int OnStatus(const FeedoraStatus*) override { return 1; }
    int OnDataArrive(const char* bytes, int length) override;
    void EndUnanswered(int text);
    void Report(bool last);
    void StopWaiting();
    void DropOwnReference();
    bool IsSubscription() const;

    // The wire format
    std::string TradePack();
    void SetHeaders();
    std::string MakeRecord();
    Parsed ParseData(std::string_view bytes);
    Parsed ParseRecord();

    const bool m_autoDelete;
    IAccount* m_account = nullptr;
    int m_channel = 0;
    int m_requestNo = -1;
    int m_function = -1;
    TradeFields m_requestFields;
    TradeFields m_recordFields;
    uint32_t m_serial = 0;
    int m_sequenceNo = 0;
    CString m_sentMark;  // of the order that has left

    CSinkRelay m_relay{*this, CSinkRelay::Answers};
    ITradingAsyncCallBack* m_callback = nullptr;
    IAccount* m_waitsOn = nullptr;  // the account in whose list it stands
    bool m_waiting = false;
    bool m_ownsItself = false;
    uint64_t m_sentAt = 0;  // 0 once something has come

    IDataList* m_answerList = nullptr;
    int m_answerStatus = 1;
    bool m_inDoubt = false;
    CString m_error;

    int m_userFlag = 0;
    void* m_userObject = nullptr;
};

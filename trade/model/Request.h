#pragma once

#include "platform/Types.h"
#include "trade/model/DataList.h"

class IVQNotify;

// A request: its fields go to the gateway; its members say how it is run and what came of it.
// While it runs asynchronously it belongs to its transaction, afterwards to whom it notifies.
class IBaseParam : public virtual IDataItem {
public:
    virtual void Release(int releaseAnswer = 1) = 0;  // deletes it; 0 leaves a query's answer list alive

    virtual int GetRequestNo() const = 0;
    virtual void SetRequestNo(int number) = 0;

    virtual IVQNotify* GetNotifyCallback() const = 0;
    virtual void SetNotifyCallback(IVQNotify* callback) = 0;
    virtual HWND GetNotifyWnd() const = 0;
    virtual void SetNotifyWnd(HWND window) = 0;
    virtual int GetNotifyParam() const = 0;
    virtual void SetNotifyParam(int parameter) = 0;
    bool IsSync() const { return !GetNotifyCallback() && !GetNotifyWnd(); }

    virtual int GetResult() const = 0;  // 1 until something is known to have failed
    virtual void SetResult(int result) = 0;
    virtual CString GetResultCode() const = 0;
    virtual void SetResultCode(const CString& code) = 0;
    virtual CString GetResultText() const = 0;
    virtual void SetResultText(const CString& text) = 0;

    virtual CString GetUserKey() const = 0;  // the caller's, to know the request when it comes back
    virtual void SetUserKey(const CString& key) = 0;
};

// A finished request as the value of a notification. Each face of a request has another address: this one travels.
inline LPARAM NotifyValueOf(IBaseParam* request) {
    return reinterpret_cast<LPARAM>(request);
}
inline IBaseParam* RequestOfNotify(LPARAM value) {
    return reinterpret_cast<IBaseParam*>(value);
}

// An order. These are the values of its answer, not fields; GetEntrustNo and GetSerialNo read them too.
class IReqParam : public virtual IBaseParam {
public:
    virtual void SetEntrustNo(const CString& number) = 0;
    virtual void SetSerialNo(const CString& number) = 0;
    virtual CString GetEntrustTime() const = 0;
    virtual void SetEntrustTime(const CString& time) = 0;
    virtual CString GetReportNo() const = 0;
    virtual void SetReportNo(const CString& number) = 0;
};

class ICommQuery : public virtual IBaseParam {
public:
    virtual int GetRefresh() const = 0;  // not 0: ask the gateway though an answer is kept
    virtual void SetRefresh(int refresh) = 0;
    virtual IDataList* GetAnswerList() const = 0;
    virtual void SetAnswerList(IDataList* list) = 0;  // only stores: no reference is taken, none given up

    Held<IDataList> TakeAnswerList() {
        Held<IDataList> list(GetAnswerList());
        SetAnswerList(nullptr);
        return list;
    }

    // Paging: rows of one page, and the mark of the last row of the page before.
    int GetRequestNum() const { return GetInt("request_num"); }
    void SetRequestNum(int rows) { SetInt("request_num", rows); }
    virtual void SetPositionStr(const CString& position) { SetString("position_str", position); }
};

// A query over a range of days.
class IReqQueryBase : public virtual ICommQuery {
public:
    void SetBeginDate(const CString& date) {
        SetString("begin_date", date);
        SetString("start_date", date);
    }
    void SetEndDate(const CString& date) { SetString("end_date", date); }
};

class CBaseParam : public CDataItem, public virtual IBaseParam {
public:
    void Release(int releaseAnswer = 1) override;

    int GetRequestNo() const override { return m_requestNo; }
    void SetRequestNo(int number) override { m_requestNo = number; }
    IVQNotify* GetNotifyCallback() const override { return m_notifyCallback; }
    void SetNotifyCallback(IVQNotify* callback) override { m_notifyCallback = callback; }
    HWND GetNotifyWnd() const override { return m_notifyWnd; }
    void SetNotifyWnd(HWND window) override { m_notifyWnd = window; }
    int GetNotifyParam() const override { return m_notifyParam; }
    void SetNotifyParam(int parameter) override { m_notifyParam = parameter; }
    int GetResult() const override { return m_result; }
    void SetResult(int result) override { m_result = result; }
    CString GetResultCode() const override { return m_resultCode; }
    void SetResultCode(const CString& code) override { m_resultCode = code; }
    CString GetResultText() const override { return m_resultText; }
    void SetResultText(const CString& text) override { m_resultText = text; }
    CString GetUserKey() const override { return m_userKey; }
    void SetUserKey(const CString& key) override { m_userKey = key; }

protected:
    bool ReleasesAnswer() const { return m_releaseAnswer; }

private:
    int m_requestNo = 0;
    int m_result = 1;
    bool m_releaseAnswer = true;
    CString m_resultCode;
    CString m_resultText;
    IVQNotify* m_notifyCallback = nullptr;
    int m_notifyParam = 0;
    HWND m_notifyWnd = nullptr;
    CString m_userKey;
};

class CReqParam : public virtual CBaseParam, public virtual IReqParam {
public:
    CString GetEntrustNo() const override { return m_entrustNo; }
    void SetEntrustNo(const CString& number) override { m_entrustNo = number; }
    CString GetSerialNo() const override { return m_serialNo; }
    void SetSerialNo(const CString& number) override { m_serialNo = number; }
    CString GetEntrustTime() const override { return m_entrustTime; }
    void SetEntrustTime(const CString& time) override { m_entrustTime = time; }
    CString GetReportNo() const override { return m_reportNo; }
    void SetReportNo(const CString& number) override { m_reportNo = number; }

    void CopyMembersTo(IReqParam* target) const;  // and the fields; not the user key

private:
    CString m_entrustNo;
    CString m_serialNo;
    CString m_entrustTime;
    CString m_reportNo;
};

class CCommQuery : public virtual CBaseParam, public virtual ICommQuery {
public:
    CCommQuery() = default;
    CCommQuery(const CCommQuery&) = delete;
    CCommQuery& operator=(const CCommQuery&) = delete;
    ~CCommQuery() override;

    int GetRefresh() const override { return m_refresh; }
    void SetRefresh(int refresh) override { m_refresh = refresh; }
    IDataList* GetAnswerList() const override { return m_answer; }
    void SetAnswerList(IDataList* list) override { m_answer = list; }

private:
    int m_refresh = 0;
    IDataList* m_answer = nullptr;
};

using CReqQueryBase = CTyped<CCommQuery, IReqQueryBase>;

// The class behind an order that can be cloned.
template <class Face>
class CCloningOrder : public CReqParam, public Face {
public:
    Face* Clone() const override {
        auto* clone = new CCloningOrder;
        CopyMembersTo(clone);
        return clone;
    }
};

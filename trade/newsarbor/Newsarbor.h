#pragma once

#include "common/CodeID.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class IAccount;

// The answer to one request. Every reader answers false for a refusal.
class IInformationReply {
public:
    virtual char* GetBody(int& size) = 0;  // delete[] it
    virtual bool CheckResult(const char* body, int size) = 0;
    // Under the name that the request asked for, plus one more extension.
    virtual bool SaveAttachment(const char* body, int size, const char* folder, CString& path) = 0;
    virtual bool GetBlockMap(const char* body, int size, CMap<int, int, CString, const CString&>& names) = 0;
    // Whole identifiers: the eight-byte code record knows neither Beijing nor the index publishers.
    virtual bool GetBlockCodes(const char* body, int size, CArray<common::CodeID>& codes) = 0;

protected:
    ~IInformationReply() = default;
};

class IInformationCallBack {
public:
    virtual void OnInformationReply(IInformationReply* reply, int functionNo) = 0;
    virtual void Reserved1() {}
    virtual void Reserved2() {}
    virtual void Reserved3(const char*) {}

protected:
    ~IInformationCallBack() = default;
};

// "Newsarbor.InformationCore": a customer's files and blocks at the center server. Requests go out under the session
// of the current trading account. For the UI thread.
class IInformationCore {
public:
    virtual int IsConnected() = 0;  // opens the line when there is none
    virtual bool IsTradeLoggedIn() = 0;
    virtual void RegisterAccount(IAccount* account) = 0;
    virtual CString GetCustomerNo() = 0;  // the fund account of the current trading account

    // The fields first, 'S' a text and 'R' bytes; then their values in the same order.
    virtual void ResetPacket() = 0;
    virtual void SetFunctionNo(int functionNo) = 0;
    virtual void BeginPack() = 0;
    virtual void AddField(const char* name, char type, int width, int scale) = 0;
    virtual void AddInt(int value) = 0;
    virtual void AddStr(const char* value) = 0;
    virtual void AddRaw(const char* bytes, int length) = 0;
    virtual void EndPack() = 0;
    // True: it was answered, and the callback has had the reply.
    virtual bool SendAndWait(int milliseconds, IInformationCallBack* callback) = 0;

protected:
    ~IInformationCore() = default;
};

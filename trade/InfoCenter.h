#pragma once

#include "platform/system/Clock.h"
#include "trade/model/DataList.h"

class IVQNotify;

enum InfoType { InfoType_Notice = 2, InfoType_Basket = 7, InfoType_Combination = 8 };

// A notice for the user. Its values are no fields: GetString answers "info_time", "info_account", "info_type",
// "info_level" and "info_content" from them, and GetFundAccount the account.
class IInfoItem : public virtual IDataItem {
public:
    virtual CTime GetTime() const = 0;
    virtual void SetTime(CTime time) = 0;
    virtual int GetType() const = 0;
    virtual void SetType(int type) = 0;
    virtual int GetLevel() const = 0;
    virtual void SetLevel(int level) = 0;
    virtual CString GetContent() const = 0;
    virtual void SetContent(const CString& content) = 0;
    virtual void SetAccount(const CString& account) = 0;  // "" becomes "-"
    virtual int GetParam() const = 0;
    virtual void SetParam(int parameter) = 0;
};

// The journal of notices, the newest first. Any thread adds; readers bracket with Lock and Unlock.
class IInfoCenter : public ITypedList<IInfoItem> {
public:
    static constexpr int c_addedEvent = 769;  // its value is the IInfoItem*; on the adder's thread

    virtual void RemoveCallback(IVQNotify* listener) = 0;
    virtual int AddCallback(IVQNotify* listener, int event, int parameter) = 0;
    // A content of white space only is dropped.
    virtual void AddInfo(int type, int level, const CString& content, int parameter) = 0;
    virtual void AddAccountInfo(int type, int level, const CString& content, const CString& account, int parameter) = 0;
};

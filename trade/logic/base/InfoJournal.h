/*
 * Keeps a journal of messages in memory and tells listeners of each new one. AddInfo passes
 * through AddAccountInfo, which stamps the current time, to InsertInfo, which fills an item,
 * inserts it and fires the event.
 */
#pragma once

#include "app/NotifyMng.h"
#include "trade/InfoCenter.h"

class CInfoItem : public CDataItem, public IInfoItem {
public:
    CString GetString(const char* name) const override;
    CString GetFundAccount() const override { return m_account; }

    CTime GetTime() const override { return m_time; }
    void SetTime(CTime time) override { m_time = time; }
    int GetType() const override { return m_type; }
    void SetType(int type) override { m_type = type; }
    int GetLevel() const override { return m_level; }
    void SetLevel(int level) override { m_level = level; }
    CString GetContent() const override { return m_content; }
    void SetContent(const CString& content) override { m_content = content; }
    /* An entry without an account shows a dash, so a message from AddInfo, which hands over an
       empty account, reads "-" in both GetFundAccount and the info_account field. */
    void SetAccount(const CString& account) override { m_account = account.IsEmpty() ? "-" : account; }
    int GetParam() const override { return m_parameter; }
    void SetParam(int parameter) override { m_parameter = parameter; }

private:
    CTime m_time;
    /* These defaults hold only for an item that is filled by hand, for InsertInfo sets type and
       level itself. */
    int m_type = 1;
    int m_level = 3;
    CString m_content;
    CString m_account;
    int m_parameter = 0;
};

class CInfoCenter : public CTypedList<IInfoCenter, CInfoItem> {
public:
    void RemoveCallback(IVQNotify* listener) override { m_notifications.RemoveCallback(listener); }
    int AddCallback(IVQNotify* listener, int event, int parameter) override {
        return m_notifications.AddCallback(listener, event, parameter);
    }
    void AddInfo(int type, int level, const CString& content, int parameter) override {
        AddAccountInfo(type, level, content, "", parameter);
    }
    void AddAccountInfo(int type, int level, const CString& content, const CString& account, int parameter) override {
        InsertInfo(CTime::GetCurrentTime(), type, level, content, account, parameter);
    }

private:
    /* Takes the content by value, since it is trimmed there while the caller's string is const. */
    void InsertInfo(CTime time, int type, int level, CString content, const CString& account, int parameter);

    CNotifyMng m_notifications;
};

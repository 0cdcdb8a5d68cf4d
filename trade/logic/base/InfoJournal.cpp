/*
 * Answers journal fields by name and puts new entries into the list.
 */
#include "trade/logic/base/InfoJournal.h"

CString CInfoItem::GetString(const char* name) const {
    const CString wanted = CString(name).MakeLower();
    if (wanted == "info_time")
        return m_time.Format("%H:%M:%S");
    if (wanted == "info_account")
        return m_account;
    if (wanted == "info_type")
        return std::to_string(m_type);
    if (wanted == "info_level")
        return std::to_string(m_level);
    // Names match in any case; an unknown one gives an empty string.
    return wanted == "info_content" ? m_content : CString();
}

void CInfoCenter::InsertInfo(CTime time, int type, int level, CString content, const CString& account, int parameter) {
    if (content.Trim().IsEmpty())
        return;
    IInfoItem* item = NewItem();
    item->SetTime(time);
    item->SetType(type);
    item->SetLevel(level);
    item->SetContent(content);
    item->SetAccount(account);
    item->SetParam(parameter);
    Lock();
    // Index 0 keeps the latest insertion in front.
    InsertAt(0, item);
    Unlock();
    // Fired after Unlock, so listeners do not run under this lock and can read the list
    // themselves.
    m_notifications.FireEvent(c_addedEvent, reinterpret_cast<LPARAM>(item));
}

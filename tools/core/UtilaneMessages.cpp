// The operations of the service that lead to the message windows.
#include "helpers/text/StringTableRef.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/core/UtilaneObj.h"
#include "tools/messages/DlgMsgPop.h"
#include "tools/messages/MessageActions.h"
#include "tools/messages/MsgBox.h"

int CUtilaneObj::MsgBox(const char* text, const char* caption, UINT style) {
    if (m_isClosed)
        return 0;
    const CString title = caption && *caption ? CString(caption) : SystemText(c_productText);
    return static_cast<int>(CMsgBox(text ? text : "", title, style, tools::ActiveOrMain()).DoModal());
}

static const char* NameOfColumn(int column) {
    switch (column) {
        case common::MessageColumn_Reminder:
            return "提醒";
        case common::MessageColumn_SelfGroups:
            return "自选股";
        case common::MessageColumn_Watch:
            return "盯盘消息";
        default:
            return "系统消息";
    }
}

void CUtilaneObj::PushSystemMessage(common::MessageItem* message) {
    if (m_isClosed || !message)
        return;
    common::MessageItem item = *message;
    if (item.columnName.empty())
        item.columnName = NameOfColumn(item.type);
    if (!item.noSound)
        PlayMessageSound();
    CDlgMsgPop::Show(item);
}

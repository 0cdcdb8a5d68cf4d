// The operations of the service that lead to the message windows.
#include "platform/user/User.h"
#include "tools/core/UtilaneObj.h"

int CUtilaneObj::MsgBox(const char* text, const char* caption, UINT style) {
    return m_isClosed ? 0 : ::MessageBox(GetActiveWindow(), text, caption, style);
}

void CUtilaneObj::PushSystemMessage(common::MessageItem*) {}

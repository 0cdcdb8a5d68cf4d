/*
 * Passes each WM_INDEX_NOTIFY message to the CFormulaChanges that the window owns; what Handle
 * returns becomes the message's result, which the sender gets back.
 */
#include "formula/service/WndMsgCore.h"

BEGIN_MESSAGE_MAP(CWndMsgCore, CWnd)
ON_MESSAGE(CWndMsgCore::WM_INDEX_NOTIFY, OnIndexMessage)
END_MESSAGE_MAP()

CWndMsgCore::CWndMsgCore(std::unique_ptr<CFormulaChanges> changes) : m_changes(std::move(changes)) {}

bool CWndMsgCore::CreateHidden() {
    return CreateEx(0, nullptr, "msgcorewnd", WS_OVERLAPPED, CRect(), nullptr, 0);
}

LRESULT CWndMsgCore::OnIndexMessage(WPARAM kind, LPARAM param) {
    return m_changes->Handle(static_cast<int>(kind), reinterpret_cast<void*>(param));
}

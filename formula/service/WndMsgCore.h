#pragma once

#include "formula/service/FormulaChanges.h"
#include "platform/mfc/Wnd.h"

// The hidden window through which all changes of formulas reach the user-interface thread.
class CWndMsgCore : public CWnd {
public:
    static constexpr UINT WM_INDEX_NOTIFY = 1125;  // wParam: IndexNotifyKind, lParam: its parameter

    explicit CWndMsgCore(std::unique_ptr<CFormulaChanges> changes);
    bool CreateHidden();

protected:
    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnIndexMessage(WPARAM kind, LPARAM param);

    std::unique_ptr<CFormulaChanges> m_changes;
};

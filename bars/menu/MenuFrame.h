#pragma once

#include "bars/menu/MenuBar.h"
#include "helpers/window/BizDialog.h"

// The strip at the top of the main window: window entity "WndMenuFrame".
class CDlgMenuFrame : public CQXBizDialog {
public:
    CDlgMenuFrame();
    ~CDlgMenuFrame() override;

    CDlgMenuBar* GetMenuBar() { return m_menuBar.GetSafeHwnd() ? &m_menuBar : nullptr; }
    static CDlgMenuFrame* GetLive();  // null when there is none

    BOOL OnBizInit() override;
    BOOL OnLinkageMsg(CLinkageParam* bag) override;

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnSize(UINT kind, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    CDlgMenuBar m_menuBar;
    bool m_noMenu;
    bool m_sized = false;
};

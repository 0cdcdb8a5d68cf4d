/*
 * Hosts one panel view in a docking pane: takes it over on creation, then passes size and focus on
 * to it. The pane deletes itself in PostNcDestroy(), so it must be made with new.
 */
#include "app/DockableView.h"

IMPLEMENT_DYNAMIC(CDockableView, CDockablePane)

BEGIN_MESSAGE_MAP(CDockableView, CDockablePane)
ON_WM_CREATE()
ON_WM_CONTEXTMENU()
ON_WM_SETFOCUS()
END_MESSAGE_MAP()

int CDockableView::OnCreate(CREATESTRUCT* create) {
    if (CDockablePane::OnCreate(create) == -1)
        return -1;
    ModifyStyle(WS_CAPTION, 0);
    TakeView(this);
    return 0;
}

void CDockableView::AdjustLayout() {
    CDockablePane::AdjustLayout();
    CRect area;
    GetClientRect(&area);
    if (GetView())
        GetView()->ResizeTo(area.Width(), area.Height());
}

void CDockableView::OnSetFocus(CWnd* old) {
    CDockablePane::OnSetFocus(old);
    // Handed on so that keys reach the view and not the pane around it.
    if (GetView())
        GetView()->SetFocus();
}

// Several together have a caption as each alone: by it the user takes them elsewhere.
CTabbedPane* CDockableView::CreateTabbedPane() {
    CTabbedPane* tabs = CDockablePane::CreateTabbedPane();
    if (tabs)
        tabs->EnableGripper(TRUE);
    return tabs;
}

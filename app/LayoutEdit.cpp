/*
 * Lets the user build a layout inside an editable view. ShowMenu offers the commands, and
 * OnCommand receives the chosen id and splits the cell, adds a window to it or saves the layout.
 * Splitting and adding change the node and the view together, and undo the change to the node if
 * the view cannot follow.
 */
#include "app/BizWindowContext.h"
#include "app/LayoutView.h"
#include "app/MainFrame.h"
#include "app/MessagePromptDialog.h"
#include "app/ObjectManager.h"
#include "app/SaveLayoutDialog.h"
#include "platform/text/Language.h"

// Blank layouts are made by the user: a right click splits a cell, puts a window into it and saves the layout.

LRESULT CLayoutView::OnTabMenu(WPARAM, LPARAM) {
    ShowMenu();
    return 0;
}

void CLayoutView::OnRButtonUp(UINT keys, CPoint point) {
    CView::OnRButtonUp(keys, point);
    ShowMenu();
}

void CLayoutView::ShowMenu() {
    auto* windows = m_editable ? CObjectManager::Get().Find<CBizWindowContext>("CBizWindowContext") : nullptr;
    if (!windows)
        return;
    SetFocus();
    POINT cursor;
    GetCursorPos(&cursor);
    CMenu menu;
    windows->FillMenu(menu, !m_tabs);
    CWinAppEx* app = static_cast<CWinAppEx*>(AfxGetApp());
    app->GetContextMenuManager()->ShowPopupMenu(menu, cursor.x, cursor.y, this);
}

BOOL CLayoutView::OnCommand(WPARAM wParam, LPARAM lParam) {
    // lParam is 0 for commands from a menu; those from child controls carry a window handle and go
    // on to CView.
    auto* windows =
        m_editable && lParam == 0 ? CObjectManager::Get().Find<CBizWindowContext>("CBizWindowContext") : nullptr;
    const UINT id = LOWORD(wParam);
    if (!windows || id < 1 || id > 1001)
        return CView::OnCommand(wParam, lParam);
    if (id == CBizWindowContext::SPLIT_COLUMNS)
        SplitByUser(true);
    else if (id == CBizWindowContext::SPLIT_ROWS)
        SplitByUser(false);
    else if (id == CBizWindowContext::SAVE)
        SaveByUser();
    else if (const CBizWindowInfo* window = windows->Find(id))
        PutWindow(window->caption, window->location);
    return TRUE;
}

void CLayoutView::SplitByUser(bool sideBySide) {
    CLayoutNode* node = Node();
    // Only a leaf without windows can be split, so no existing window has to move into one of the
    // halves.
    if (!node || !node->IsLeaf() || !node->windows.empty())
        return;
    node->first = std::make_unique<CLayoutNode>();
    node->second = std::make_unique<CLayoutNode>();
    node->first->side = sideBySide ? 'L' : 'T';
    node->second->side = sideBySide ? 'R' : 'B';
    if (Split(*node)) {
        Arrange();
        return;
    }
    // Without a splitter the node must become a leaf again, or the tree would describe cells that
    // have no view.
    node->first.reset();
    node->second.reset();
}

void CLayoutView::PutWindow(const CString& caption, const CString& location) {
    CLayoutNode* node = Node();
    if (!node || !node->IsLeaf() || (!m_tabs && !CreateTabs()))
        return;
    auto window = std::make_unique<CNodeWndDescription>();
    window->caption = caption;
    window->location = location;
    node->windows.push_back(std::move(window));
    CNodeWndDescription& added = *node->windows.back();
    if (!AddPage(added)) {
        // AddPage can fail before or after it adds the tab. With two windows present, the node now
        // lists three: if the page was not made, the last tab is 1, not 2, and stays. If the
        // window refused to start, the last tab is 2 and is removed. Either way tabs and node
        // match in order again.
        const int last = m_tabs->GetTabsNum() - 1;
        if (last == static_cast<int>(node->windows.size()) - 1)
            m_tabs->RemoveTab(last);
        node->windows.pop_back();
        return;
    }
    m_tabs->SetActiveTab(m_tabs->GetTabsNum() - 1);
    Arrange();
}

// The page gets its name only when the file is written.
void CLayoutView::SaveByUser() {
    CSaveLayoutDialog dialog(this);
    CMainFrame* frame = CMainFrame::Get();
    if (!m_context || !frame || dialog.DoModal() != IDOK)
        return;
    if (frame->FindWindowByName(dialog.m_name) || m_context->Save(CLayoutContext::UserLayoutFile(dialog.m_name)))
        frame->RenameInlineWindow("new_inline_page_name", dialog.m_name);
    else
        CMessagePromptDialog::Show(CMessagePromptDialog::Error, text::InUsersCharacters("保存布局失败."));
}

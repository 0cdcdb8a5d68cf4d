#pragma once

#include <memory>

#include "app/LayoutContext.h"
#include "app/Panel.h"

// A cell of a layout: shows a splitter with two cells, one window, or several behind tabs.
class CLayoutView : public CView, public ILayoutPanel {
    DECLARE_DYNCREATE(CLayoutView)

public:
    BOOL CreateIn(CWnd* host, const CString& key);
    void SetContext(CLayoutContext* context) { m_context = context; }
    void SetEditable(bool editable) { m_editable = editable; }

    bool Split(CLayoutNode& node);  // makes the two cells of its node
    bool BuildCell();               // makes the windows of its node
    void Resize(int width, int height);
    int GetActiveTab() const { return m_tabs ? max(m_tabs->GetActiveTab(), 0) : 0; }

    ILayoutWindow* GetLayoutWindow() override { return m_context ? m_context->FindLayoutWindow("") : nullptr; }
    int ActivateTab(IBizWindow* window) override;
    void ToggleCell(int ignored) override;

protected:
    void OnDraw(CDC* dc) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    afx_msg void OnRButtonUp(UINT keys, CPoint point);
    afx_msg LRESULT OnTabMenu(WPARAM, LPARAM request);
    afx_msg LRESULT OnChangeActiveTab(WPARAM tab, LPARAM control);
    DECLARE_MESSAGE_MAP()

private:
    CLayoutNode* Node() const { return m_context ? m_context->FindNodeByPanel(this) : nullptr; }
    CLayoutView* Pane(const CLayoutNode& node, bool second) const;
    bool CreateTabs();
    bool AddPage(CNodeWndDescription& window);
    // The window of a description inside `parent`; null when its module does not exist. False: it refused to start.
    bool CreateContent(CNodeWndDescription& window, CWnd* parent, HWND& content);
    void Arrange();

    void ShowMenu();
    void SplitByUser(bool sideBySide);
    void PutWindow(const CString& caption, const CString& location);
    void SaveByUser();

    CLayoutContext* m_context = nullptr;
    CQXSplitterWnd m_splitter;
    std::unique_ptr<CQXTabCtrl> m_tabs;
    HWND m_single = nullptr;  // the window of a cell without tabs
    bool m_editable = false;
};

#pragma once

#include "platform/mfc/Splitter.h"
#include "platform/mfc/TabCtrl.h"

// Two cells of a layout side by side or one above the other, with a flat bar of one pixel.
class CQXSplitterWnd : public CSplitterWnd {
public:
    CQXSplitterWnd();

    BOOL CreateSplit(bool sideBySide, CWnd* parent, const CRuntimeClass* pane);
    // A first size that is not 0 wins; both 0: equal halves.
    void SizeSplit(const CRect& rect, int first, int second);
    void ToggleColumn(int column);  // hides it, or shows the hidden one again
    void SetDraggable(bool draggable) { m_draggable = draggable; }
    CWnd* GetActivePane(int* row = nullptr, int* column = nullptr) override;

protected:
    void OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect) override;
    void TrackRowSize(int y, int row) override;
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    afx_msg void OnSize(UINT type, int cx, int cy) { CWnd::OnSize(type, cx, cy); }  // only SizeSplit moves the panes
    DECLARE_MESSAGE_MAP()

private:
    void HideColumn(int column);
    void ShowColumn();

    bool m_creating = false;
    bool m_sideBySide = true;
    bool m_draggable = true;
    int m_hiddenColumn = -1;
};

// Sent to the parent: a right click on the strip; lParam is the point in the strip's coordinates.
inline constexpr UINT WM_TAB_MENU = 1124;
struct TabMenuRequest {
    int kind;  // 1
    int x, y;
};

class CQXTabCtrl : public CMFCTabCtrl {
protected:
    afx_msg void OnRButtonUp(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()
};

// A page behind a tab; keeps the window of a module as large as itself.
class CQXPanel : public CView {
public:
    BOOL CreateIn(CWnd* tabs);
    void Attach(HWND window);

protected:
    void OnDraw(CDC*) override {}
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg int OnMouseActivate(CWnd*, UINT, UINT) { return MA_ACTIVATE; }
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

private:
    HWND m_hosted = nullptr;
};

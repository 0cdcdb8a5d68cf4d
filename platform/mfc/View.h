#pragma once

#include "platform/mfc/Wnd.h"

// The first child of a frame, a pane or a splitter; further panes count on: + 16 a row, + 1 a column.
inline constexpr UINT AFX_IDW_PANE_FIRST = 0xE900;  // 59648
inline constexpr UINT AFX_IDW_PANE_LAST = 0xE9FF;

class CFrameWnd;

LPCSTR AfxFrameClass();  // the window class of frames and views

// What a frame hands to the windows that it makes: the view it should hold.
struct CCreateContext {
    const CRuntimeClass* m_pNewViewClass = nullptr;
    CFrameWnd* m_pCurrentFrame = nullptr;
};

// A window that fills a page, a pane or a cell and draws there. It deletes itself with its window.
class CView : public CWnd {
    DECLARE_DYNAMIC(CView)

public:
    // It became the active view of its frame, or another one did.
    virtual void OnActivateView(BOOL activate, CView* activated, CView* deactivated);
    virtual void OnInitialUpdate() {}

protected:
    virtual void OnDraw(CDC* dc) = 0;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { delete this; }
    afx_msg void OnPaint();
    afx_msg void OnDestroy();
    // Makes the view the active one of its frame and takes the focus.
    afx_msg int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()
};

#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Wnd.h"
#include "tools/messages/TipEdit.h"

// The screen capture: freezes the desktop and saves the rectangle that the user draws on it.
class CCaptureWnd : public CWnd {
public:
    ~CCaptureWnd() override { DestroyWindow(); }

    void Start();  // after a moment, so that the menu is gone

private:
    enum State { Empty, Drawing, Chosen };
    enum Edge { Left = 1, Top = 2, Right = 4, Bottom = 8, Inside = 15 };

    void Freeze();
    void Show();
    int EdgesAt(CPoint point) const;
    void Follow(CPoint point);
    void ShowHint(CPoint pointer);
    void Save();

    BOOL PreTranslateMessage(MSG* message) override;
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnPaint();
    afx_msg BOOL OnSetCursor(CWnd*, UINT, UINT);
    afx_msg void OnLButtonDown(UINT, CPoint point);
    afx_msg void OnMouseMove(UINT, CPoint point);
    afx_msg void OnLButtonUp(UINT, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnRButtonUp(UINT, CPoint point);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CxImage m_desktop;
    CTipEdit m_hint;
    HCURSOR m_cursor = nullptr;
    State m_state = Empty;
    CRect m_chosen;
    int m_heldEdges = 0;  // that follow the pointer
    CPoint m_pressed;
    CRect m_chosenAtPress;
};

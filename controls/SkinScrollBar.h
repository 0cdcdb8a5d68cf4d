#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"

// A scroll bar painted from a picture of 9 by 3 square cells: arrows, thumb and track, upright and lying; normal, hot
// and pressed. Its parts are named by the scroll code they send. Its state is set by SetScrollInfo only.
class WIDGETRA_API CSkinScrollBar : public CScrollBar {
public:
    static constexpr UINT c_noPart = -1u;

    CRect SetBitmap(HBITMAP picture);  // stays the caller's; answers where to move the bar
    BOOL IsVertical() const { return GetStyle() & SBS_VERT; }
    UINT HitTest(CPoint point) const;
    CRect GetRect(UINT part) const;
    CRect GetImageRect(UINT part, int state) const;
    void DrawThumb(CDC* dc, const RECT* rect, CDC* picture, const RECT* cell) const;
    static void TileBlt(CDC* dc, const RECT* rect, CDC* picture, const RECT* cell);

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    afx_msg void OnCaptureChanged(CWnd* next);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnTimer(UINT_PTR timer);
    afx_msg void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    int Along(CPoint point) const { return IsVertical() ? point.y : point.x; }
    int Travel() const { return max(m_info.nMax - static_cast<int>(m_info.nPage) - m_info.nMin, 0); }
    int StateOf(UINT part) const;
    void Tell(UINT code, int position = 0);

    HBITMAP m_picture = nullptr;
    int m_side = 0;
    SCROLLINFO m_info{sizeof(SCROLLINFO), 0, 0, 0, 0, 0, -1};
    UINT m_pressed = c_noPart;
    CPoint m_pointer{-1, -1};
    CPoint m_dragStart;
    int m_dragStartPosition = 0;
};

#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"

// A push button with a gradient face; its inner border is warm under the pointer and cool with the focus.
class WIDGETRA_API CQXButton : public CButton {
public:
    void SetForeColor(COLORREF color) { m_textColor = color; }
    void DrawItem(DRAWITEMSTRUCT* item) override;

protected:
    virtual void DoGradientFill(CDC* dc, CRect* rect);
    virtual void DrawInsideBorder(CDC* dc, CRect* rect);

    void PreSubclassWindow() override { ModifyStyle(BS_TYPEMASK, BS_OWNERDRAW); }
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnMouseHover(UINT, CPoint) { m_isHot = true, Invalidate(); }
    afx_msg void OnMouseLeave() { m_isHot = m_isTracking = false, Invalidate(FALSE); }
    DECLARE_MESSAGE_MAP()

private:
    bool m_isHot = false, m_isTracking = false, m_isLit = false;
    COLORREF m_textColor = 0;
};

#pragma once

#include "platform/mfc/Controls.h"
#include "platform/mfc/GdiObjects.h"

// The hint of the screen capture: a text over a picture, which jumps out of the pointer's way.
class CTipEdit : public CEdit {
public:
    void LoadBackground();  // without the language library there is none

protected:
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnSetFocus(CWnd* previous);
    afx_msg HBRUSH CtlColor(CDC* dc, UINT kind);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    CBitmap m_background;
    bool m_goesLeft = true;
};

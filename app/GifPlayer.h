#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// The animation that greets a new user. It closes by itself.
class CDlgGifPlayer : public CDialog {
public:
    explicit CDlgGifPlayer(CWnd* parent) : CDialog(352, parent) {}

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnPaint();
    afx_msg LRESULT OnFinished(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    CxImage m_animation;
    int m_frame = 0;
};

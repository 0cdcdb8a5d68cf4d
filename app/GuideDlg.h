#pragma once

#include <memory>
#include <vector>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// Pictures over the main window that a click turns; the last click hides them.
class CGuideDlg : public CDialog {
public:
    void ShowOver(CWnd* frame, const std::vector<CString>& files);

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    std::vector<CxImage> m_pictures;
    size_t m_index = 0;
};

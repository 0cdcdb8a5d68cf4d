#pragma once

#include <memory>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// Shows a picture, or says that there is none. A page that the user may not close has a button that ends the program.
class CAnnounceDialog : public CDialog {
public:
    CAnnounceDialog(std::shared_ptr<CxImage> picture, bool canClose, CWnd* owner);
    INT_PTR DoModal() override;  // IDCANCEL: closed; IDABORT: the program shall end

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    afx_msg void OnPaint();
    afx_msg void OnEndProgram() { EndDialog(IDABORT); }
    DECLARE_MESSAGE_MAP()

private:
    CSize PictureSize() const;

    const std::shared_ptr<CxImage> m_picture;  // may be null
    const bool m_canClose;
    CRect m_place;
};

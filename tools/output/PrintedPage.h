#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"
#include "tools/Utilane.h"

// One sheet of A4 across with title, view and footer. It is drawn once, so the view may go while it is looked at.
class CPrintedPage {
public:
    explicit CPrintedPage(IPrintFrameNotify& view);

    CxImage Picture() const;
    void Print(CWnd* parent);  // asks for the printer first

private:
    CString m_title;
    CDC m_dc;
};

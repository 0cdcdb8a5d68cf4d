#pragma once

#include "platform/mfc/Dialog.h"

// The window of a dialog that the library itself brings.
class CCommonDialog : public CDialog {
public:
    CCommonDialog(const DialogTemplate& dialog, CWnd* parent) : CDialog(0, parent), m_template(dialog) {}

    INT_PTR DoModal() override { return DoModalFrom(m_template); }

    static constexpr DWORD c_style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;

protected:
    CString TextOf(int id) const;
    bool Ask(const CString& question);
    void Tell(const CString& text);

private:
    const DialogTemplate& m_template;
};

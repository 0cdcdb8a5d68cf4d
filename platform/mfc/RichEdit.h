/*
 * Wraps a rich edit window whose state stays in the control: apart from Create, each method sends
 * one message, so the window must exist first.
 */
#pragma once

#include "platform/mfc/Controls.h"
#include "platform/user/RichEdit.h"

class CRichEditCtrl : public CEdit {
public:
    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) override {
        return CWnd::Create(RICHEDIT_CLASS, nullptr, style, rect, parent, id);
    }
    /* The 0 in wParam selects the control's default format rather than that of the selected text,
       here and in the setter. */
    DWORD GetDefaultCharFormat(CHARFORMAT& format) const {
        return static_cast<DWORD>(SendMessage(EM_GETCHARFORMAT, 0, LPARAM(&format)));
    }
    BOOL SetDefaultCharFormat(const CHARFORMAT& format) {
        return static_cast<BOOL>(SendMessage(EM_SETCHARFORMAT, 0, LPARAM(&format)));
    }
    DWORD GetEventMask() const { return static_cast<DWORD>(SendMessage(EM_GETEVENTMASK)); }
    DWORD SetEventMask(DWORD events) { return static_cast<DWORD>(SendMessage(EM_SETEVENTMASK, 0, events)); }
    void SetBackgroundColor(BOOL ofSystem, COLORREF color) { SendMessage(EM_SETBKGNDCOLOR, ofSystem, color); }
};

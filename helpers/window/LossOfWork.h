#pragma once

#include "platform/mfc/Wnd.h"
#include "platform/text/Language.h"

// Questions before something is lost that took minutes to make. What took seconds goes without one.

constexpr int c_quicklyTyped = 40;   // bytes
constexpr size_t c_quicklyDone = 3;  // codes that were typed, colours that were chosen

// Escape and the close box are easily pressed by mistake. Who presses the button for it means it.
inline bool MayDiscard(CWnd& dialog, bool isChanged, const char* what) {
    if (!isChanged || ::GetFocus() == ::GetDlgItem(dialog, IDCANCEL))
        return true;
    const CString question = text::InUsersCharacters("%s已修改，是否放弃修改？", text::InUsersCharacters(what));
    return dialog.MessageBox(question, "提示", MB_ICONQUESTION | MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

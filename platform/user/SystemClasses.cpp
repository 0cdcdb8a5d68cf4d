/*
 * Registers the window classes of dialogs and menus and the controls, and directs the display's
 * input to ReceiveInput, once per process whichever threads call it.
 */
#include <mutex>

#include "platform/gdi/Gdi.h"
#include "platform/user/Classes.h"
#include "platform/user/Controls.h"
#include "platform/user/Dialog.h"
#include "platform/user/MenuTrack.h"

namespace user {

void RegisterSystemClasses() {
    static std::once_flag s_once;
    std::call_once(s_once, [] {
        display::SetInputSink(ReceiveInput);
        WNDCLASS dialog{};
        dialog.style = CS_DBLCLKS | CS_SAVEBITS;
        dialog.lpfnWndProc = DefDlgProc;
        // Three pointer-sized slots in each dialog window, 24 bytes where LONG_PTR has 8.
        dialog.cbWndExtra = 3 * sizeof(LONG_PTR);
        dialog.hCursor = LoadCursor(nullptr, IDC_ARROW);
        // A class names a system colour by its number plus one, so that colour 0 differs from no
        // brush.
        dialog.hbrBackground = reinterpret_cast<HBRUSH>(COLOR_BTNFACE + 1);
        dialog.lpszClassName = "#32770";
        RegisterClass(&dialog);

        WNDCLASS menu{};
        menu.style = CS_SAVEBITS;
        menu.lpfnWndProc = MenuWindowProc;
        menu.hCursor = LoadCursor(nullptr, IDC_ARROW);
        menu.lpszClassName = "#32768";
        RegisterClass(&menu);
        RegisterControls();
    });
}

}  // namespace user

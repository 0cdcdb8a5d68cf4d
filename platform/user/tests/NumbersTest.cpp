/*
 * Compares constants from the gdi and user headers with fixed numbers while the tests are being
 * built. Nothing here runs: a constant with another value stops the compilation, and so does one
 * that has gone. Combined flags are checked as one mask, so a single wrong bit shows.
 */
#include "platform/gdi/Records.h"
#include "platform/user/CommonControls.h"
#include "platform/user/User.h"

// Numbers that program code masks and sends without their names.
static_assert(GWL_WNDPROC == -4 && AW_HIDE == 0x10000 && SC_CLOSE == 61536 && WM_POPUPSYSTEMMENU == 0x313);
static_assert(MN_GETHMENU == 0x1E1 && (WS_EX_TOOLWINDOW | WS_EX_TOPMOST) == 0x88 &&
              (WS_POPUP | WS_DISABLED) == 0x88000000);
static_assert((SWP_NOSIZE | SWP_NOMOVE | SWP_FRAMECHANGED) == 0x23 && SWP_NOSENDCHANGING == 0x400 &&
              SWP_DEFERERASE == 0x2000);
// In the order written the bits are 1, 2, 4, 0x10 and 0x20, which make 0x37.
static_assert((SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED) == 0x37);
static_assert((WS_POPUP | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX) == 0x800F0000);
static_assert(SB_HORZ == 0 && SB_VERT == 1 && SB_CTL == 2 && SB_RIGHT == 7 && SB_ENDSCROLL == 8 && SIF_ALL == 0x17);
static_assert(ESB_ENABLE_BOTH == 0 && CF_TEXT == 1);
static_assert(VK_LBUTTON == 1 && VK_CANCEL == 3 && VK_BACK == 8 && VK_TAB == 9 && VK_RETURN == 13 && VK_ESCAPE == 27 &&
              VK_DELETE == 0x2E);
static_assert(IDOK == 1 && IDCANCEL == 2 && IDABORT == 3 && IDRETRY == 4 && IDIGNORE == 5 && IDYES == 6 && IDNO == 7);
static_assert(MB_OK == 0 && MB_OKCANCEL == 1 && MB_ABORTRETRYIGNORE == 2 && MB_YESNOCANCEL == 3 && MB_YESNO == 4 &&
              MB_RETRYCANCEL == 5 && MB_CANCELTRYCONTINUE == 6 && MB_ICONINFORMATION == 0x40);
// BS_CENTER is BS_LEFT and BS_RIGHT together, 0x100 | 0x200. Code has to mask with 0x300 and
// compare the result, because a test of the BS_LEFT bit alone also hits centred buttons.
static_assert(BS_AUTO3STATE == 6 && BS_USERBUTTON == 8 && BS_OWNERDRAW == 11 && BS_ICON == 0x40 && BS_BITMAP == 0x80 &&
              BS_LEFT == 0x100 && BS_RIGHT == 0x200 && BS_CENTER == 0x300 && BS_TOP == 0x400 && BS_BOTTOM == 0x800 &&
              BS_MULTILINE == 0x2000);
static_assert(SS_CENTER == 1 && SS_RIGHT == 2 && SS_ICON == 3 && SS_BITMAP == 0xE && SS_NOTIFY == 0x100 &&
              SS_CENTERIMAGE == 0x200);
static_assert(ES_READONLY == 0x800 && ES_NUMBER == 0x2000 && CBS_DROPDOWN == 2 && TVS_FULLROWSELECT == 0x1000);

#pragma once

#include "platform/user/CommonControls.h"

// Tool bars, bands and status bars as plain controls. They stand where their parent puts them.

inline constexpr const char *TOOLBARCLASSNAME = "ToolbarWindow32", *REBARCLASSNAME = "ReBarWindow32",
                            *STATUSCLASSNAME = "msctls_statusbar32";

// Tool bar: one row. A click is WM_COMMAND with the button's command. TB_HITTEST is negative beside the buttons.
constexpr UINT TB_ENABLEBUTTON = WM_USER + 1, TB_CHECKBUTTON = WM_USER + 2, TB_HIDEBUTTON = WM_USER + 4,
               TB_ADDBUTTONS = WM_USER + 20, TB_GETBUTTON = WM_USER + 23, TB_BUTTONCOUNT = WM_USER + 24,
               TB_GETITEMRECT = WM_USER + 29, TB_GETBUTTONTEXT = WM_USER + 45, TB_SETIMAGELIST = WM_USER + 48,
               TB_GETIMAGELIST = WM_USER + 49, TB_SETHOTIMAGELIST = WM_USER + 52, TB_GETHOTIMAGELIST = WM_USER + 53,
               TB_SETDISABLEDIMAGELIST = WM_USER + 54, TB_GETDISABLEDIMAGELIST = WM_USER + 55,
               TB_HITTEST = WM_USER + 69, TB_SETEXTENDEDSTYLE = WM_USER + 84, TB_GETEXTENDEDSTYLE = WM_USER + 85;
constexpr DWORD TBSTYLE_FLAT = 0x800, TBSTYLE_LIST = 0x1000;  // the latter: texts beside the pictures, not below
constexpr DWORD TBSTYLE_EX_DRAWDDARROWS = 1, TBSTYLE_EX_MIXEDBUTTONS = 8;  // the latter: texts only by BTNS_SHOWTEXT
constexpr BYTE TBSTATE_CHECKED = 1, TBSTATE_PRESSED = 2, TBSTATE_ENABLED = 4, TBSTATE_HIDDEN = 8;
constexpr BYTE BTNS_BUTTON = 0, BTNS_SEP = 1, BTNS_CHECK = 2, BTNS_DROPDOWN = 8, BTNS_SHOWTEXT = 0x40,
               BTNS_WHOLEDROPDOWN = 0x80;
constexpr UINT TBN_DROPDOWN = -710u;
struct TBBUTTON {
    int iBitmap;
    int idCommand;
    BYTE fsState;
    BYTE fsStyle;
    DWORD_PTR dwData;
    INT_PTR iString;  // the address of its text, or 0
};
struct NMTOOLBAR {
    NMHDR hdr;
    int iItem;  // the command
};

// Bands: children side by side, the last one takes the rest.
constexpr UINT RB_INSERTBAND = WM_USER + 1, RB_GETRECT = WM_USER + 9, RB_GETBANDCOUNT = WM_USER + 12;
constexpr DWORD RBS_AUTOSIZE = 0x2000;  // as high as its highest child
struct REBARBANDINFO {
    HWND hwndChild;
    int cx;
};

// Status bar. SB_SETPARTS takes the right edges, -1 for all that is left. The low byte of wParam is the part.
constexpr UINT SB_SETTEXT = WM_USER + 1, SB_GETTEXT = WM_USER + 2, SB_GETTEXTLENGTH = WM_USER + 3,
               SB_SETPARTS = WM_USER + 4, SB_GETPARTS = WM_USER + 6, SB_GETRECT = WM_USER + 10,
               SB_SETICON = WM_USER + 15, SB_GETICON = WM_USER + 20;
constexpr DWORD SBARS_SIZEGRIP = 0x100;
constexpr UINT SBT_OWNERDRAW = 0x1000;  // lParam is the item's data; SB_GETTEXT answers it

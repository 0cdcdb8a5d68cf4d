#include "drivers/gallery/States.h"

#include "platform/user/Controls.h"

namespace {

enum Column { NORMAL, HOVERED, PRESSED, FOCUSED, DISABLED, COLUMNS };
constexpr const char* c_titles[] = {"普通", "悬停", "按下", "焦点", "禁用"};
constexpr const char* c_column = "GalleryColumn";

struct Row {
    const char *className, *text;
    int id, width, height;
    DWORD style;
    UINT message = 0;  // sent to it once
    WPARAM value = 0;
};
constexpr Row c_rows[] = {
    {"Button", "取消", IDCANCEL, 75, 23, 0},
    {"Button", "确定", IDOK, 75, 23, 0},
    {"Button", "记住密码", 0, 90, 16, BS_AUTOCHECKBOX},
    {"Button", "记住密码", 0, 90, 16, BS_AUTOCHECKBOX, BM_SETCHECK, BST_CHECKED},
    {"Button", "按天", 0, 90, 16, BS_RADIOBUTTON},
    {"Button", "按天", 0, 90, 16, BS_RADIOBUTTON, BM_SETCHECK, BST_CHECKED},
    {"Edit", "600000", 0, 100, 23, WS_BORDER},
    {"ComboBox", "经典风格", 0, 100, 23, CBS_DROPDOWNLIST, CB_ADDSTRING},
    {DATETIMEPICK_CLASS, "", 0, 100, 23, 0},
    {UPDOWN_CLASS, "", 0, 17, 23, 0},
    {TRACKBAR_CLASS, "", 0, 100, 20, TBS_NOTICKS},
    {PROGRESS_CLASS, "", 0, 100, 14, 0, PBM_SETPOS, 35},
};

HWND Add(HWND page, const Row& row, int column, int y) {
    const HWND control =
        CreateWindowEx(WS_EX_NOPARENTNOTIFY, row.className, row.text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | row.style,
                       12 + 108 * column, y, row.width, row.height, page,
                       reinterpret_cast<HMENU>(static_cast<intptr_t>(row.id)), nullptr, nullptr);
    SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), FALSE);
    return control;
}

}  // namespace

void FillStates(HWND page) {
    for (intptr_t column = NORMAL; column < COLUMNS; ++column) {
        Add(page, {"Static", c_titles[column], -1, 90, 14, 0}, column, 8);
        int y = 28;
        for (const Row& row : c_rows) {
            const HWND control = Add(page, row, column, y);
            SendMessage(control, row.message, row.value, reinterpret_cast<LPARAM>(row.text));
            if (row.message == CB_ADDSTRING)
                SendMessage(control, CB_SETCURSEL, 0, 0);
            SetProp(control, c_column, reinterpret_cast<HANDLE>(column));
            EnableWindow(control, column != DISABLED);
            y += row.height + 7;
        }
    }
}

void PoseStates(HWND page) {
    for (HWND control = GetWindow(page, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        const auto column = reinterpret_cast<intptr_t>(GetProp(control, c_column));
        if (column == HOVERED || column == PRESSED)
            SendMessage(control, WM_MOUSEMOVE, 0, MAKELPARAM(7, 7));
        if (column == PRESSED && SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON)
            SendMessage(control, BM_SETSTATE, TRUE, 0);
        else if (column == PRESSED)
            SetCapture(control);
        if (column == FOCUSED)
            SetFocus(control);
        UpdateWindow(control);
        ReleaseCapture();
    }
}

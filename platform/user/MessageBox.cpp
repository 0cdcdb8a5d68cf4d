/*
 * Builds and runs a modal message box from a text, a caption and MB_ flags. MessageBox turns the
 * flags into a list of buttons and the index of the default one, keeps both in a Box on its stack
 * and passes the address to the dialog, whose procedure stores it in GWL_USERDATA. WM_INITDIALOG
 * makes the controls and gives the dialog its real size and place. WM_COMMAND is then checked
 * against the same list, and the id of the pressed button becomes the result. The Box outlives the
 * dialog because DialogBoxIndirectParam returns after the dialog has ended.
 */
#include <string>
#include <vector>

#include "platform/display/Display.h"
#include "platform/gdi/Gdi.h"
#include "platform/text/Language.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Core.h"
#include "platform/user/Dialog.h"
#include "platform/user/Menu.h"
#include "platform/user/System.h"

// Message boxes: a dialog as wide as its text.
namespace {

struct Choice {
    int id;
    const char* text;
};

// Buttons from left to right. An unknown type falls to the single OK, so the list is never empty
// and choices[0] may be read without a check.
std::vector<Choice> ChoicesOf(UINT type) {
    constexpr Choice ok{IDOK, "确定"}, cancel{IDCANCEL, "取消"}, yes{IDYES, "是(&Y)"}, no{IDNO, "否(&N)"},
        retry{IDRETRY, "重试(&R)"};
    switch (type & MB_TYPEMASK) {
        case MB_OKCANCEL:
            return {ok, cancel};
        case MB_ABORTRETRYIGNORE:
            return {{IDABORT, "中止(&A)"}, retry, {IDIGNORE, "忽略(&I)"}};
        case MB_YESNOCANCEL:
            return {yes, no, cancel};
        case MB_YESNO:
            return {yes, no};
        case MB_RETRYCANCEL:
            return {retry, cancel};
        case MB_CANCELTRYCONTINUE:
            return {cancel, {IDTRYAGAIN, "重试(&T)"}, {IDCONTINUE, "继续(&C)"}};
        default:
            return {ok};
    }
}

// Null means no icon: Arrange then makes no picture and leaves no room for one.
LPCSTR IconOf(UINT type) {
    switch (type & MB_ICONMASK) {
        case MB_ICONERROR:
            return IDI_ERROR;
        case MB_ICONQUESTION:
            return IDI_QUESTION;
        case MB_ICONWARNING:
            return IDI_WARNING;
        case MB_ICONINFORMATION:
            return IDI_INFORMATION;
        default:
            return nullptr;
    }
}

// Pixels. The text wraps at 500 - 2 * 28 = 444; the icon's 44 come on top, so wrapped text beside
// an icon can make the client area 544 wide.
constexpr int c_margin = 28, c_iconRoom = 44, c_narrowest = 300, c_widest = 500, c_textId = 0xFFFF;
constexpr int c_buttonWidth = 75, c_buttonHeight = 23, c_gap = 6, c_edge = 12;
constexpr int c_strip = c_buttonHeight + 2 * 10;  // below the text, with the buttons

struct Box {
    const char* text;
    UINT type;
    std::vector<Choice> choices;
    // An index into choices, not a button's id; MessageBox keeps it within the list.
    int chosenFirst;
};

// Makes a visible child at `place`, in client pixels. The font is handed on because a new control
// does not take its parent's by itself.
HWND Control(HWND dialog, LPCSTR className, LPCSTR text, int id, const RECT& place, DWORD style) {
    const HWND control = CreateWindowEx(WS_EX_NOPARENTNOTIFY, className, text, style | WS_CHILD | WS_VISIBLE,
                                        place.left, place.top, place.right - place.left, place.bottom - place.top,
                                        dialog, reinterpret_cast<HMENU>(static_cast<LONG_PTR>(id)), nullptr, nullptr);
    SendMessage(control, WM_SETFONT, SendMessage(dialog, WM_GETFONT, 0, 0), FALSE);
    return control;
}

// Measures with the dialog's own font, the one Control gives to the label. DT_NOPREFIX goes with
// the label's SS_NOPREFIX: both treat & as an ordinary character.
SIZE MeasureText(HWND dialog, const char* text) {
    const HDC context = CreateCompatibleDC(nullptr);
    const HGDIOBJ before = SelectObject(context, reinterpret_cast<HFONT>(SendMessage(dialog, WM_GETFONT, 0, 0)));
    RECT rect{0, 0, c_widest - 2 * c_margin, 0};
    DrawText(context, text, -1, &rect, DT_CALCRECT | DT_WORDBREAK | DT_EXTERNALLEADING | DT_NOPREFIX | DT_EXPANDTABS);
    SelectObject(context, before);
    DeleteDC(context);
    return {rect.right, rect.bottom};
}

void Arrange(HWND dialog, const Box& box) {
    const SIZE text = MeasureText(dialog, box.text);
    const LPCSTR icon = IconOf(box.type);
    const int iconRoom = icon ? c_iconRoom : 0;
    const int count = static_cast<int>(box.choices.size());
    const int buttons = count * c_buttonWidth + (count - 1) * c_gap;
    const int width = max(iconRoom + static_cast<int>(text.cx) + 2 * c_margin, c_narrowest);
    const int body = max(static_cast<int>(text.cy), icon ? 32 : 0);
    // One line of text 16 high without an icon gives 28 + 16 + 28 + 43 = 115; with an icon the
    // body is 32 and the sum 131.
    const int height = c_margin + body + c_margin + c_strip;

    if (icon) {
        const HWND picture =
            Control(dialog, "Static", "", -1, {c_margin, c_margin, c_margin + 32, c_margin + 32}, SS_ICON);
        SendMessage(picture, STM_SETICON, reinterpret_cast<WPARAM>(LoadIcon(nullptr, icon)), 0);
    }
    // Centres a short text beside the icon: 16 high in a body of 32 starts at 28 + 8 = 36.
    const int top = c_margin + (body - text.cy) / 2;
    Control(dialog, "Static", box.text, c_textId,
            {c_margin + iconRoom, top, c_margin + iconRoom + text.cx + 2, top + text.cy}, SS_LEFT | SS_NOPREFIX);
    // The row ends c_edge before the right side: two buttons take 156, so in a width of 300 they
    // start at 132.
    int x = width - c_edge - buttons;
    for (int i = 0; i < count; ++i) {
        const bool first = i == box.chosenFirst;
        const int y = height - (c_strip + c_buttonHeight) / 2;
        const Choice& choice = box.choices[static_cast<size_t>(i)];
        const HWND button = Control(dialog, "Button", text::InUsersCharacters(choice.text), choice.id,
                                    {x, y, x + c_buttonWidth, y + c_buttonHeight},
                                    WS_TABSTOP | (first ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON));
        if (first)
            SetFocus(button);
        x += c_buttonWidth + c_gap;
    }

    RECT frame{0, 0, width, height};
    AdjustWindowRectEx(&frame, static_cast<DWORD>(GetWindowLong(dialog, GWL_STYLE)), FALSE,
                       static_cast<DWORD>(GetWindowLong(dialog, GWL_EXSTYLE)));
    const int wide = frame.right - frame.left, high = frame.bottom - frame.top;
    RECT around{};
    const HWND owner = GetWindow(dialog, GW_OWNER);
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(owner, MONITOR_DEFAULTTONEAREST), &monitor);
    // Centred over the owner only if that can be seen; otherwise in the work area of the monitor.
    if (!owner || !IsWindowVisible(owner) || IsIconic(owner) || !GetWindowRect(owner, &around))
        around = monitor.rcWork;
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp
    // requires. A box wider than the work area starts at its left side.
    const int left = std::clamp((around.left + around.right - wide) / 2, monitor.rcWork.left,
                                max(monitor.rcWork.left, monitor.rcWork.right - wide));
    const int up = std::clamp((around.top + around.bottom - high) / 2, monitor.rcWork.top,
                              max(monitor.rcWork.top, monitor.rcWork.bottom - high));
    SetWindowPos(dialog, box.type & (MB_TOPMOST | MB_SYSTEMMODAL) ? HWND_TOPMOST : HWND_TOP, left, up, wide, high,
                 SWP_NOACTIVATE);
}

// True with a Cancel button or with one button only. MB_YESNO and MB_ABORTRETRYIGNORE have
// neither, so they must be answered by a button.
bool CanCancel(const Box& box) {
    for (const Choice& choice : box.choices) {
        if (choice.id == IDCANCEL)
            return true;
    }
    return box.choices.size() == 1;
}

void PaintGround(HWND dialog, HDC context) {
    RECT area;
    GetClientRect(dialog, &area);
    FillRect(context, &area, GetSysColorBrush(COLOR_WINDOW));
    area.top = area.bottom - c_strip;
    FillRect(context, &area, GetSysColorBrush(COLOR_BTNFACE));
}

INT_PTR BoxProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ERASEBKGND) {
        PaintGround(dialog, reinterpret_cast<HDC>(wParam));
        // A dialog procedure returns whether it handled the message; the message's own result has
        // to go through DWLP_MSGRESULT. Colour messages are the exception and return the brush
        // directly.
        SetWindowLong(dialog, DWLP_MSGRESULT, TRUE);
        return TRUE;
    }
    if (message == WM_CTLCOLORSTATIC &&
        SendMessage(reinterpret_cast<HWND>(lParam), WM_GETDLGCODE, 0, 0) & DLGC_STATIC) {
        SetTextColor(reinterpret_cast<HDC>(wParam), GetSysColor(COLOR_WINDOWTEXT));
        return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_WINDOW));
    }
    if (message == WM_INITDIALOG) {
        const Box& box = *reinterpret_cast<const Box*>(lParam);
        // Stored before Arrange, so a WM_COMMAND sent while the controls are made finds the Box.
        SetWindowLong(dialog, GWL_USERDATA, lParam);
        Arrange(dialog, box);
        if (!CanCancel(box))
            EnableMenuItem(GetSystemMenu(dialog, FALSE), SC_CLOSE, MF_BYCOMMAND | MF_GRAYED);
        SendMessage(dialog, DM_SETDEFID, static_cast<WPARAM>(box.choices[static_cast<size_t>(box.chosenFirst)].id), 0);
        // FALSE keeps the focus that Arrange has set; TRUE would let the dialog choose the
        // control.
        return FALSE;
    }
    if (message != WM_COMMAND)
        return FALSE;
    const Box& box = *reinterpret_cast<const Box*>(GetWindowLong(dialog, GWL_USERDATA));
    const int id = LOWORD(wParam);
    // Escape arrives as IDCANCEL even where no such button exists; it is swallowed here.
    if (id == IDCANCEL && !CanCancel(box))
        return TRUE;
    for (const Choice& choice : box.choices) {
        if (choice.id == id && HIWORD(wParam) == BN_CLICKED) {
            EndDialog(dialog, id);
            return TRUE;
        }
    }
    if (id == IDCANCEL)  // one button only: closing is pressing it
        EndDialog(dialog, box.choices[0].id);
    return TRUE;
}

}  // namespace

int MessageBox(HWND owner, LPCSTR text, LPCSTR caption, UINT type) {
    Box box{text ? text : "", type, ChoicesOf(type), 0};
    // MB_DEFBUTTON3 is 0x200, which gives index 2; in a box with two buttons it is cut to 1.
    box.chosenFirst = min(static_cast<int>((type & MB_DEFMASK) >> 8), static_cast<int>(box.choices.size()) - 1);
    // The size is provisional: Arrange replaces it before the dialog is shown.
    const DialogTemplate dialog(caption ? caption : "错误", 0, 0, 100, 50,
                                WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER | DS_NOIDLEMSG);
    if (type & MB_ICONMASK)
        MessageBeep(type & MB_ICONMASK);
    return static_cast<int>(
        DialogBoxIndirectParam(nullptr, &dialog, owner, BoxProcedure, reinterpret_cast<LPARAM>(&box)));
}

// The kind of beep is ignored: each call gives the same sound.
BOOL MessageBeep(UINT) {
    display::Beep();
    return TRUE;
}

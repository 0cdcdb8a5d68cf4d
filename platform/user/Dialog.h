#pragma once

#include <initializer_list>

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Dialogs from templates, their keys, and message boxes.

using DLGPROC = INT_PTR (*)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

// A dialog as a table beside its code, in dialog units of its font.
//   constexpr DialogItem c_askItems[] = {
//       {"Static", "名称:", -1, 7, 9, 30, 8, SS_LEFT},
//       {"Edit", "", 1001, 40, 7, 120, 12, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
//       {"Button", "确定", IDOK, 60, 30, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
//   };
//   constexpr DialogTemplate c_ask{"新建", 0, 0, 170, 50, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
//   c_askItems};
// Items are always children and visible, unless `hidden` says so.
struct DialogItem {
    const char* className;
    const char* text;
    int id;
    int x, y, width, height;
    DWORD style = 0;
    DWORD exStyle = 0;
    bool hidden = false;
};

struct DialogTemplate {
    const char* title;
    int x, y, width, height;
    DWORD style;
    const DialogItem* items = nullptr;
    int count = 0;
    DWORD exStyle = 0;
    const char* face = "MS Shell Dlg";
    int points = 8;
    const char* className = nullptr;  // "#32770" without

    constexpr DialogTemplate(const char* title, int x, int y, int width, int height, DWORD style)
        : title(title), x(x), y(y), width(width), height(height), style(style) {}
    template <int N>
    constexpr DialogTemplate(const char* title, int x, int y, int width, int height, DWORD style,
                             const DialogItem (&items)[N], DWORD exStyle = 0, const char* face = "MS Shell Dlg",
                             int points = 8, const char* className = nullptr)
        : title(title),
          x(x),
          y(y),
          width(width),
          height(height),
          style(style),
          items(items),
          count(N),
          exStyle(exStyle),
          face(face),
          points(points),
          className(className) {}
};

HWND CreateDialogIndirectParam(HINSTANCE module, const DialogTemplate* dialog, HWND parent, DLGPROC procedure,
                               LPARAM param);
INT_PTR DialogBoxIndirectParam(HINSTANCE module, const DialogTemplate* dialog, HWND parent, DLGPROC procedure,
                               LPARAM param);
// By number in the module's resources (Resources.h).
HWND CreateDialogParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure, LPARAM param);
INT_PTR DialogBoxParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure, LPARAM param);
BOOL EndDialog(HWND dialog, INT_PTR result);
// The loop of a modal dialog, for windows made without DialogBox: shows the window, disables the owner, what that
// belongs to and the modal dialogs before it, runs until EndDialog or the end of the window, enables them again.
// `translate` may take a message first.
INT_PTR RunModalDialog(HWND dialog, HWND owner, BOOL (*translate)(MSG* message) = nullptr);
// To whom a dialog belongs that a window asks for: its top-level window, or the dialog that keeps this disabled.
HWND GetDialogOwner(HWND asking);
HWND GetModalDialog();  // whose loop runs innermost on this thread; null: none

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
BOOL IsDialogMessage(HWND dialog, MSG* message);
HWND GetDlgItem(HWND dialog, int id);
BOOL SetDlgItemText(HWND dialog, int id, LPCSTR text);
UINT GetDlgItemText(HWND dialog, int id, LPSTR text, int size);
BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned);
UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
UINT IsDlgButtonChecked(HWND dialog, int id);
BOOL CheckRadioButton(HWND dialog, int first, int last, int check);
BOOL MapDialogRect(HWND dialog, RECT* rect);
LONG GetDialogBaseUnits();

int MessageBox(HWND owner, LPCSTR text, LPCSTR caption, UINT type);
BOOL MessageBeep(UINT type);

inline constexpr auto& CreateDialogIndirectParamA = CreateDialogIndirectParam;
inline constexpr auto& DialogBoxIndirectParamA = DialogBoxIndirectParam;
inline constexpr auto& DefDlgProcA = DefDlgProc;
inline constexpr auto& IsDialogMessageA = IsDialogMessage;
inline constexpr auto& SetDlgItemTextA = SetDlgItemText;
inline constexpr auto& GetDlgItemTextA = GetDlgItemText;
inline constexpr auto& SendDlgItemMessageA = SendDlgItemMessage;
inline constexpr auto& MessageBoxA = MessageBox;

/*
 * Declares what callers use to register classes and to make, arrange, query and change windows.
 * Windows are named by handle throughout, and their inner state stays out of sight. The structures
 * carry arguments and results of these calls and of the messages that belong to them. Places come
 * either in screen coordinates or counted from a client corner, and the conversion functions lead
 * from one to the other. The names with A are bound at the end to the functions declared before.
 */
#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Window classes, windows, their place, order, look and data.
// A name with A at its end is the same function: all texts are GBK bytes.

using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
using WNDENUMPROC = BOOL (*)(HWND window, LPARAM data);
using PROPENUMPROC = BOOL (*)(HWND window, const char* name, HANDLE value);

// A number in place of a name: of classes, cursors, icons and templates.
#ifndef MAKEINTRESOURCE
#define MAKEINTRESOURCE(i) ((LPCSTR)(ULONG_PTR)(WORD)(i))
#endif
// Only the low 16 bits survive the cast to WORD: 0x1C005 becomes 0xC005.
inline LPCSTR MAKEINTATOM(ULONG_PTR number) {
    return MAKEINTRESOURCE(number);
}
// True if nothing is set above the low 16 bits, as with 0xC005. Null passes too, so a caller for
// whom null means something else must test it first, as FindWindowEx does.
inline bool IS_INTRESOURCE(const void* name) {
    return reinterpret_cast<ULONG_PTR>(name) >> 16 == 0;
}

// Both are null, so an `after` left null means the top, and a null window in MapWindowPoints means
// the screen.
inline const HWND HWND_TOP = nullptr, HWND_DESKTOP = nullptr;
// These are marks, not windows, and must be compared before a handle is looked up. They are const
// and not constexpr because a reinterpret_cast is no constant expression.
inline const HWND HWND_BOTTOM = reinterpret_cast<HWND>(1), HWND_TOPMOST = reinterpret_cast<HWND>(-1),
                  HWND_NOTOPMOST = reinterpret_cast<HWND>(-2), HWND_MESSAGE = reinterpret_cast<HWND>(-3);
inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(0xFFFF);

// A value-initialized one has no icons, cursor, brush or menu; the typing popup sets just
// procedure and name.
struct WNDCLASS {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    LPCSTR lpszMenuName;
    LPCSTR lpszClassName;
};
// The leading cbSize shifts every member, so a pointer to one kind of class structure can't stand
// for the other. By Win32 custom the caller puts the structure's size there.
struct WNDCLASSEX {
    UINT cbSize;
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    LPCSTR lpszMenuName;
    LPCSTR lpszClassName;
    HICON hIconSm;
};
// The members are the parameters of CreateWindowEx in reverse order. So cy comes before cx and y
// before x, which matters when one is filled by position.
struct CREATESTRUCT {
    LPVOID lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    int cy;
    int cx;
    int y;
    int x;
    LONG style;
    LPCSTR lpszName;
    LPCSTR lpszClass;
    DWORD dwExStyle;
};
// The members follow the parameters of SetWindowPos, one for one.
struct WINDOWPOS {
    HWND hwnd;
    HWND hwndInsertAfter;
    int x;
    int y;
    int cx;
    int cy;
    UINT flags;
};
// In Win32 the first rectangle brings the proposed window and takes back the client area.
struct NCCALCSIZE_PARAMS {
    RECT rgrc[3];
    WINDOWPOS* lppos;
};
// The sizes are points too: x is the width and y the height.
struct MINMAXINFO {
    POINT ptReserved;
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};
// In Win32, a handler told before the change may alter styleNew; styleOld is for reading.
struct STYLESTRUCT {
    DWORD styleOld;
    DWORD styleNew;
};
// In Win32 both rectangles are in screen coordinates, unlike the answer of GetClientRect, which
// starts at (0, 0).
struct WINDOWINFO {
    DWORD cbSize;
    RECT rcWindow;
    RECT rcClient;
    DWORD dwStyle;
    DWORD dwExStyle;
    DWORD dwWindowStatus;
    UINT cxWindowBorders;
    UINT cyWindowBorders;
    ATOM atomWindowType;
    WORD wCreatorVersion;
};
// In Win32 rcNormalPosition is the restored place, kept while the window is minimized or
// maximized.
struct WINDOWPLACEMENT {
    UINT length;
    UINT flags;
    UINT showCmd;
    POINT ptMinPosition;
    POINT ptMaxPosition;
    RECT rcNormalPosition;
};
struct FLASHWINFO {
    UINT cbSize;
    HWND hwnd;
    DWORD dwFlags;
    UINT uCount;
    DWORD dwTimeout;
};
// Declared by name alone, which is enough for the pointer in UpdateLayeredWindow. Whoever fills
// one needs the full definition.
struct BLENDFUNCTION;

using LPWNDCLASS = WNDCLASS*;
using LPCREATESTRUCT = CREATESTRUCT*;
using LPWINDOWPOS = WINDOWPOS*;
using LPNCCALCSIZE_PARAMS = NCCALCSIZE_PARAMS*;
using LPMINMAXINFO = MINMAXINFO*;
using LPSTYLESTRUCT = STYLESTRUCT*;
using WNDCLASSA = WNDCLASS;
using WNDCLASSEXA = WNDCLASSEX;
using CREATESTRUCTA = CREATESTRUCT;

// Classes. Names compare exactly, letter case included; they are known in the whole process.
ATOM RegisterClass(const WNDCLASS* windowClass);
ATOM RegisterClassEx(const WNDCLASSEX* windowClass);
BOOL UnregisterClass(LPCSTR name, HINSTANCE instance);
BOOL GetClassInfo(HINSTANCE instance, LPCSTR name, WNDCLASS* windowClass);
BOOL GetClassInfoEx(HINSTANCE instance, LPCSTR name, WNDCLASSEX* windowClass);
int GetClassName(HWND window, LPSTR text, int size);
ULONG_PTR GetClassLongPtr(HWND window, int index);
ULONG_PTR SetClassLongPtr(HWND window, int index, LONG_PTR value);

// Life
HWND CreateWindowEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width, int height,
                    HWND parent, HMENU menuOrId, HINSTANCE instance, LPVOID param);
// A real function and not a macro, so that CreateWindowA can be bound to it. It passes everything
// on with no extended style.
inline HWND CreateWindow(LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width, int height, HWND parent,
                         HMENU menuOrId, HINSTANCE instance, LPVOID param) {
    return CreateWindowEx(0, className, text, style, x, y, width, height, parent, menuOrId, instance, param);
}
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// In Win32 this hands a message to the procedure that SetWindowLong replaced, so a subclass can
// pass on what it doesn't treat.
LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Data. GetWindowLong and SetWindowLong carry pointers too; see Answers.h.
LONG_PTR GetWindowLong(HWND window, int index);
LONG_PTR SetWindowLong(HWND window, int index, LONG_PTR value);
HANDLE GetProp(HWND window, LPCSTR name);
BOOL SetProp(HWND window, LPCSTR name, HANDLE value);
HANDLE RemoveProp(HWND window, LPCSTR name);
int EnumProps(HWND window, PROPENUMPROC function);
BOOL SetWindowText(HWND window, LPCSTR text);
// The size counts bytes, the closing zero included. A Chinese letter takes two in GBK, so a buffer
// of 256 holds at most 127 of them.
int GetWindowText(HWND window, LPSTR text, int size);
int GetWindowTextLength(HWND window);

// Family
HWND GetParent(HWND window);
HWND SetParent(HWND window, HWND parent);
HWND GetAncestor(HWND window, UINT which);
// Relations to siblings work among children of one parent or, without a parent, among all
// top-level windows of the process.
HWND GetWindow(HWND window, UINT relation);
HWND GetTopWindow(HWND window);
HWND GetDesktopWindow();
BOOL IsChild(HWND parent, HWND window);
HWND FindWindow(LPCSTR className, LPCSTR text);
// To find every match, pass the last one found as `after` and go on until the answer is null.
HWND FindWindowEx(HWND parent, HWND after, LPCSTR className, LPCSTR text);
// FALSE means that the function stopped the walk; an empty walk answers TRUE.
BOOL EnumWindows(WNDENUMPROC function, LPARAM data);
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC function, LPARAM data);
BOOL EnumChildWindows(HWND parent, WNDENUMPROC function, LPARAM data);
// `process` may be null. When the answer is 0 it is left unwritten, so the caller should set it
// beforehand.
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);
int GetDlgCtrlID(HWND window);

// Place, order, state
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
HDWP BeginDeferWindowPos(int count);
// Go on with the batch that each call returns; in Win32 it may differ from the one passed in.
HDWP DeferWindowPos(HDWP batch, HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL EndDeferWindowPos(HDWP batch);
BOOL ShowWindow(HWND window, int command);
BOOL ShowWindowAsync(HWND window, int command);
BOOL ShowOwnedPopups(HWND owner, BOOL show);
BOOL AnimateWindow(HWND window, DWORD time, DWORD flags);
BOOL BringWindowToTop(HWND window);
BOOL CloseWindow(HWND window);
BOOL OpenIcon(HWND window);
BOOL IsWindowVisible(HWND window);
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL IsWindowEnabled(HWND window);
BOOL EnableWindow(HWND window, BOOL enable);
BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
BOOL SetWindowPlacement(HWND window, const WINDOWPLACEMENT* placement);
BOOL FlashWindow(HWND window, BOOL invert);
BOOL FlashWindowEx(const FLASHWINFO* info);

BOOL GetWindowRect(HWND window, RECT* rect);
BOOL GetClientRect(HWND window, RECT* rect);
BOOL GetWindowInfo(HWND window, WINDOWINFO* info);
// In Win32 the rectangle is the wanted client area on entry and the whole window on return.
BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu);
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
// The count is in points, so a RECT is passed as two.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
HWND WindowFromPoint(POINT screenPoint);
// This and its two kin look one level down; WindowFromPoint goes to the deepest child.
HWND ChildWindowFromPoint(HWND parent, POINT clientPoint);
HWND ChildWindowFromPointEx(HWND parent, POINT clientPoint, UINT flags);
HWND RealChildWindowFromPoint(HWND parent, POINT clientPoint);

// Shape and see-through windows. The region belongs to the window afterwards.
int SetWindowRgn(HWND window, HRGN region, BOOL redraw);
int GetWindowRgn(HWND window, HRGN region);
BOOL SetLayeredWindowAttributes(HWND window, COLORREF key, BYTE alpha, DWORD flags);
BOOL GetLayeredWindowAttributes(HWND window, COLORREF* key, BYTE* alpha, DWORD* flags);
BOOL UpdateLayeredWindow(HWND window, HDC target, POINT* position, SIZE* size, HDC source, POINT* sourcePoint,
                         COLORREF key, BLENDFUNCTION* blend, DWORD flags);

// Off: the default procedure draws neither border, caption nor menu bar of this window and does not react to them.
// Their room is still reserved; the standard bars stay.
BOOL SetFramePainted(HWND window, BOOL painted);
BOOL IsFramePainted(HWND window);

// Each alias is a reference to the function itself, so it adds no call and has the same address.
// The auto needs exactly one function of that name: an overload would make the alias ambiguous.
inline constexpr auto& RegisterClassA = RegisterClass;
inline constexpr auto& RegisterClassExA = RegisterClassEx;
inline constexpr auto& UnregisterClassA = UnregisterClass;
inline constexpr auto& GetClassInfoA = GetClassInfo;
inline constexpr auto& GetClassInfoExA = GetClassInfoEx;
inline constexpr auto& GetClassNameA = GetClassName;
// The short and the Ptr names are one function with values as wide as a pointer, so old calls
// don't cut handles or addresses.
inline constexpr auto& GetClassLong = GetClassLongPtr;
inline constexpr auto& GetClassLongA = GetClassLongPtr;
inline constexpr auto& SetClassLong = SetClassLongPtr;
inline constexpr auto& SetClassLongA = SetClassLongPtr;
inline constexpr auto& CreateWindowExA = CreateWindowEx;
inline constexpr auto& CreateWindowA = CreateWindow;
inline constexpr auto& DefWindowProcA = DefWindowProc;
inline constexpr auto& CallWindowProcA = CallWindowProc;
inline constexpr auto& GetWindowLongA = GetWindowLong;
// W names are given just to this pair, which takes no text and so has no wide strings to convert.
inline constexpr auto& GetWindowLongW = GetWindowLong;
inline constexpr auto& GetWindowLongPtr = GetWindowLong;
inline constexpr auto& SetWindowLongA = SetWindowLong;
inline constexpr auto& SetWindowLongW = SetWindowLong;
inline constexpr auto& SetWindowLongPtr = SetWindowLong;
inline constexpr auto& GetPropA = GetProp;
inline constexpr auto& SetPropA = SetProp;
inline constexpr auto& RemovePropA = RemoveProp;
inline constexpr auto& SetWindowTextA = SetWindowText;
inline constexpr auto& GetWindowTextA = GetWindowText;
inline constexpr auto& GetWindowTextLengthA = GetWindowTextLength;
inline constexpr auto& FindWindowA = FindWindow;
inline constexpr auto& FindWindowExA = FindWindowEx;

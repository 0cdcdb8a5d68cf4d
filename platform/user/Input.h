#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Keyboard, mouse, focus, activation, capture, caret and the mouse cursor.
// LoadCursor, DestroyCursor and all that makes cursors belongs to platform/gdi.

struct TRACKMOUSEEVENT {
    DWORD cbSize;
    DWORD dwFlags;
    HWND hwndTrack;
    DWORD dwHoverTime;
};
using LPTRACKMOUSEEVENT = TRACKMOUSEEVENT*;

struct GUITHREADINFO {
    DWORD cbSize;
    DWORD flags;
    HWND hwndActive;
    HWND hwndFocus;
    HWND hwndCapture;
    HWND hwndMenuOwner;
    HWND hwndMoveSize;
    HWND hwndCaret;
    RECT rcCaret;
};

HWND SetFocus(HWND window);
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
BOOL SetForegroundWindow(HWND window);
HWND GetForegroundWindow();
HWND GetLastActivePopup(HWND window);
BOOL GetGUIThreadInfo(DWORD thread, GUITHREADINFO* info);

HWND SetCapture(HWND window);
BOOL ReleaseCapture();
HWND GetCapture();
BOOL TrackMouseEvent(TRACKMOUSEEVENT* event);
BOOL DragDetect(HWND window, POINT screenPoint);
UINT GetDoubleClickTime();

SHORT GetKeyState(int key);
SHORT GetAsyncKeyState(int key);
BOOL GetKeyboardState(BYTE* keys);
BOOL SetKeyboardState(BYTE* keys);
int GetKeyNameText(LONG lParam, LPSTR text, int size);
UINT MapVirtualKey(UINT code, UINT kind);
// The key that types a character, in the high byte 1 when it needs shift; -1: none does.
SHORT VkKeyScan(CHAR character);
// Presses or lets go a key as if the user did; it goes to whatever has the focus.
void keybd_event(BYTE key, BYTE scan, DWORD flags, ULONG_PTR extra);

HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();
int ShowCursor(BOOL show);
BOOL GetCursorPos(POINT* point);
BOOL SetCursorPos(int x, int y);
BOOL ClipCursor(const RECT* rect);
BOOL GetClipCursor(RECT* rect);

BOOL CreateCaret(HWND window, HBITMAP picture, int width, int height);
BOOL DestroyCaret();
BOOL ShowCaret(HWND window);
BOOL HideCaret(HWND window);
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* point);
UINT GetCaretBlinkTime();
BOOL SetCaretBlinkTime(UINT milliseconds);

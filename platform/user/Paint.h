/*
 * Declares the records and calls by which windows are painted, invalidated and scrolled.
 * BeginPaint and EndPaint form a pair around the work for WM_PAINT; contexts from GetDC,
 * GetWindowDC and GetDCEx go back through ReleaseDC. Programs fill and read the structures
 * themselves, so the order and size of the fields must stay.
 */
#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Painting windows: contexts, update regions, standard scroll bars.

struct PAINTSTRUCT {
    HDC hdc;
    // TRUE if WM_ERASEBKGND left the background to whoever paints.
    BOOL fErase;
    // In client coordinates and cut to the client area.
    RECT rcPaint;
    BOOL fRestore;
    BOOL fIncUpdate;
    BYTE rgbReserved[32];
};
using LPPAINTSTRUCT = PAINTSTRUCT*;

struct SCROLLINFO {
    UINT cbSize;
    UINT fMask;
    int nMin;
    int nMax;
    UINT nPage;
    int nPos;
    int nTrackPos;
};
using LPSCROLLINFO = SCROLLINFO*;
using LPCSCROLLINFO = const SCROLLINFO*;

struct SCROLLBARINFO {
    DWORD cbSize;
    RECT rcScrollBar;
    int dxyLineButton;
    int xyThumbTop;
    int xyThumbBottom;
    int reserved;
    DWORD rgstate[6];
};

// These go through the replaceable answers (Answers.h).
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
HDC GetDC(HWND window);
HDC GetWindowDC(HWND window);
int ReleaseDC(HWND window, HDC context);
HWND WindowFromDC(HDC context);

// With DCX_INTERSECTRGN or DCX_EXCLUDERGN the call takes the region over and deletes it.
HDC GetDCEx(HWND window, HRGN clip, DWORD flags);

// Any thread may call these four.
BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
// The region stays the caller's.
BOOL InvalidateRgn(HWND window, HRGN region, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* rect);
BOOL ValidateRgn(HWND window, HRGN region);

BOOL UpdateWindow(HWND window);
BOOL RedrawWindow(HWND window, const RECT* rect, HRGN region, UINT flags);
// `rect` may be null, when only the answer matters.
BOOL GetUpdateRect(HWND window, RECT* rect, BOOL erase);
int GetUpdateRgn(HWND window, HRGN region, BOOL erase);
int ExcludeUpdateRgn(HDC context, HWND window);
// Null unlocks. FALSE if a window is locked already.
BOOL LockWindowUpdate(HWND window);
BOOL PrintWindow(HWND window, HDC context, UINT flags);
BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip);
// Answers the kind of the uncovered region, or ERROR if the window is not one of this thread.
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN update, RECT* updateRect,
                   UINT flags);

// Standard scroll bars, and scroll-bar controls with SB_CTL. Replaceable too, but for GetScrollBarInfo.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int GetScrollPos(HWND window, int bar);
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw);
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);
BOOL EnableScrollBar(HWND window, UINT bar, UINT arrows);
BOOL GetScrollBarInfo(HWND window, LONG object, SCROLLBARINFO* info);

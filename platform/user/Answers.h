#pragma once

#include "platform/Types.h"
#include "platform/user/Paint.h"
#include "platform/user/Window.h"

// Twenty calls that a skin may answer in place of the layer. Controls always use the plain names, so a skin catches
// their painting and scrolling; Trampoline_ names always reach the layer itself.

struct Answers {
    LONG_PTR (*GetWindowLongA)(HWND, int) = nullptr;
    LONG_PTR (*GetWindowLongW)(HWND, int) = nullptr;  // never asked: one GetWindowLong serves both
    LONG_PTR (*SetWindowLongA)(HWND, int, LONG_PTR) = nullptr;
    LONG_PTR (*SetWindowLongW)(HWND, int, LONG_PTR) = nullptr;  // never asked
    int (*SetWindowRgn)(HWND, HRGN, BOOL) = nullptr;
    HWND (*WindowFromDC)(HDC) = nullptr;
    BOOL (*AnimateWindow)(HWND, DWORD, DWORD) = nullptr;
    HDC (*BeginPaint)(HWND, PAINTSTRUCT*) = nullptr;
    BOOL (*EndPaint)(HWND, const PAINTSTRUCT*) = nullptr;
    HDC (*GetDC)(HWND) = nullptr;
    HDC (*GetWindowDC)(HWND) = nullptr;
    int (*ReleaseDC)(HWND, HDC) = nullptr;
    int (*SetScrollInfo)(HWND, int, const SCROLLINFO*, BOOL) = nullptr;
    BOOL (*GetScrollInfo)(HWND, int, SCROLLINFO*) = nullptr;
    int (*SetScrollPos)(HWND, int, int, BOOL) = nullptr;
    int (*GetScrollPos)(HWND, int) = nullptr;
    BOOL (*SetScrollRange)(HWND, int, int, int, BOOL) = nullptr;
    BOOL (*GetScrollRange)(HWND, int, int*, int*) = nullptr;
    BOOL (*ShowScrollBar)(HWND, int, BOOL) = nullptr;
    BOOL (*EnableScrollBar)(HWND, UINT, UINT) = nullptr;
};

// From now on for the whole process; a null member leaves that call to the layer. `answers` must stay alive and
// unchanged: every thread reads it. Null: the layer answers all.
void SetAnswers(const Answers* answers);

LONG_PTR Trampoline_GetWindowLongA(HWND window, int index);
LONG_PTR Trampoline_SetWindowLongA(HWND window, int index, LONG_PTR value);
inline constexpr auto& Trampoline_GetWindowLongW = Trampoline_GetWindowLongA;
inline constexpr auto& Trampoline_SetWindowLongW = Trampoline_SetWindowLongA;
int Trampoline_SetWindowRgn(HWND window, HRGN region, BOOL redraw);
HWND Trampoline_WindowFromDC(HDC context);
BOOL Trampoline_AnimateWindow(HWND window, DWORD time, DWORD flags);
HDC Trampoline_BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL Trampoline_EndPaint(HWND window, const PAINTSTRUCT* paint);
HDC Trampoline_GetDC(HWND window);
HDC Trampoline_GetWindowDC(HWND window);
HDC Trampoline_GetDCEx(HWND window, HRGN clip, DWORD flags);
int Trampoline_ReleaseDC(HWND window, HDC context);
int Trampoline_SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL Trampoline_GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int Trampoline_SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int Trampoline_GetScrollPos(HWND window, int bar);
BOOL Trampoline_SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw);
BOOL Trampoline_GetScrollRange(HWND window, int bar, int* minimum, int* maximum);
BOOL Trampoline_ShowScrollBar(HWND window, int bar, BOOL show);
BOOL Trampoline_EnableScrollBar(HWND window, UINT bar, UINT arrows);

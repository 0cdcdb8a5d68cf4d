/*
 * Declares the questions about measures, settings and screens that System.cpp answers, with the
 * structures they fill.
 */
#pragma once

#include "platform/Types.h"
#include "platform/gdi/Gdi.h"
#include "platform/user/Numbers.h"

// Measures and parameters of the system, and its screens. Colours: GetSysColor of platform/gdi.

struct MONITORINFO {
    // Comes from the caller and is kept; GetMonitorInfo fills the structure by position, so the
    // order of fields matters.
    DWORD cbSize;
    RECT rcMonitor;
    RECT rcWork;
    DWORD dwFlags;
};
// FrameMetrics fills this by position: a field that is moved or added here needs the same change
// there.
struct NONCLIENTMETRICS {
    UINT cbSize;
    int iBorderWidth;
    int iScrollWidth;
    int iScrollHeight;
    int iCaptionWidth;
    int iCaptionHeight;
    LOGFONT lfCaptionFont;
    int iSmCaptionWidth;
    int iSmCaptionHeight;
    LOGFONT lfSmCaptionFont;
    int iMenuWidth;
    int iMenuHeight;
    LOGFONT lfMenuFont;
    LOGFONT lfStatusFont;
    LOGFONT lfMessageFont;
};
using NONCLIENTMETRICSA = NONCLIENTMETRICS;
using LPMONITORINFO = MONITORINFO*;
using MONITORENUMPROC = BOOL (*)(HMONITOR monitor, HDC context, RECT* rect, LPARAM data);

int GetSystemMetrics(int index);
BOOL SystemParametersInfo(UINT action, UINT value, PVOID data, UINT flags);

HMONITOR MonitorFromWindow(HWND window, DWORD flags);
HMONITOR MonitorFromPoint(POINT point, DWORD flags);
HMONITOR MonitorFromRect(const RECT* rect, DWORD flags);
BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* info);
BOOL EnumDisplayMonitors(HDC context, const RECT* clip, MONITORENUMPROC function, LPARAM data);

// References to the same functions, so a call by either name runs the same code.
inline constexpr auto& SystemParametersInfoA = SystemParametersInfo;
inline constexpr auto& GetMonitorInfoA = GetMonitorInfo;

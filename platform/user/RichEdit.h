#pragma once

#include "platform/gdi/Records.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Message.h"

// An edit whose whole text has one character format. It answers the messages of the plain edit too.

inline constexpr const char* RICHEDIT_CLASS = "RichEdit20A";

constexpr UINT EM_EXGETSEL = WM_USER + 52, EM_EXSETSEL = WM_USER + 55, EM_GETCHARFORMAT = WM_USER + 58,
               EM_GETEVENTMASK = WM_USER + 59, EM_SETBKGNDCOLOR = WM_USER + 67, EM_SETCHARFORMAT = WM_USER + 68,
               EM_SETEVENTMASK = WM_USER + 69;
constexpr DWORD CFM_BOLD = 1, CFM_PROTECTED = 0x10, CFM_FACE = 0x20000000, CFM_COLOR = 0x40000000,
                CFM_SIZE = 0x80000000;
constexpr DWORD CFE_BOLD = 1, CFE_PROTECTED = 0x10;
// Notices come only when the event mask asks for them. An answer to EN_PROTECTED other than 0 refuses the change.
constexpr DWORD ENM_CHANGE = 1, ENM_SELCHANGE = 0x80000, ENM_PROTECTED = 0x200000;
constexpr UINT EN_SELCHANGE = 0x702, EN_PROTECTED = 0x704;

struct CHARFORMAT {
    UINT cbSize;
    DWORD dwMask;
    DWORD dwEffects;
    LONG yHeight;  // in twentieths of a point
    COLORREF crTextColor;
    char szFaceName[LF_FACESIZE];
};
struct CHARRANGE {
    LONG cpMin;
    LONG cpMax;
};
// Of both notices.
struct SELCHANGE {
    NMHDR nmhdr;
    CHARRANGE chrg;
};

#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// The clipboard. Texts are GBK here and Unicode outside.

BOOL OpenClipboard(HWND owner);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE data);  // a global memory block for texts, an HBITMAP for CF_BITMAP
HANDLE GetClipboardData(UINT format);
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormat(LPCSTR name);
HWND GetClipboardOwner();

inline constexpr auto& RegisterClipboardFormatA = RegisterClipboardFormat;

#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// The clipboard. Texts are GBK here and Unicode outside; registered formats stay within the process.

BOOL OpenClipboard(HWND owner);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HANDLE data);  // a global memory block for texts, an HBITMAP for CF_BITMAP
HANDLE GetClipboardData(UINT format);
BOOL IsClipboardFormatAvailable(UINT format);
UINT RegisterClipboardFormat(LPCSTR name);
HWND GetClipboardOwner();
// WM_CLIPBOARDUPDATE is posted to the window whenever another program has copied something.
BOOL AddClipboardFormatListener(HWND window);
BOOL RemoveClipboardFormatListener(HWND window);

// Memory blocks as the clipboard takes them.
inline constexpr UINT GMEM_FIXED = 0x0000, GMEM_MOVEABLE = 0x0002, GMEM_ZEROINIT = 0x0040, GMEM_DDESHARE = 0x2000,
                      GMEM_SHARE = 0x2000, GHND = 0x0042, GPTR = 0x0040;
HGLOBAL GlobalAlloc(UINT flags, SIZE_T size);
HGLOBAL GlobalFree(HGLOBAL memory);  // null when freed
LPVOID GlobalLock(HGLOBAL memory);
BOOL GlobalUnlock(HGLOBAL memory);
SIZE_T GlobalSize(HGLOBAL memory);

inline constexpr auto& RegisterClipboardFormatA = RegisterClipboardFormat;

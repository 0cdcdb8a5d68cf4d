#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"

// How the login window looks.
namespace look {

inline constexpr CSize c_window(700, 429);
inline constexpr CRect c_qrPlace(409, 140, 569, 300);

inline constexpr COLORREF c_accent = RGB(255, 120, 54), c_field = RGB(243, 243, 244), c_hint = RGB(158, 158, 167),
                          c_text = RGB(51, 51, 51), c_quiet = RGB(120, 120, 128), c_warning = RGB(255, 0, 0);

struct Brand {
    HICON icon;
    CString name;
};
void DrawWindow(CDC& dc, const Brand& brand, bool withFields);
void DrawQRCode(CDC& dc, CxImage& picture, const char* textWithout);

void DrawLoginButton(const DRAWITEMSTRUCT& item, const CString& text, bool isBusy);
void DrawCloseButton(const DRAWITEMSTRUCT& item);
// Covers the QR code, which shines through.
void DrawQRCover(const DRAWITEMSTRUCT& item, CxImage& picture, const char* title, const char* hint);

}  // namespace look

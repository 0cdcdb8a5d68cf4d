/*
 * Shares the window's measures, colours and button text with the dialog, along with its two
 * painting functions.
 */
#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"

// How the login window looks.
namespace look {

inline constexpr CSize c_window(700, 429);
// A square of 160 by 160 pixels.
inline constexpr CRect c_qrPlace(409, 140, 569, 300);

inline constexpr COLORREF c_field = RGB(243, 243, 244), c_hint = RGB(158, 158, 167);
inline constexpr const char* c_loginText = "登 录";

struct Brand {
    // May be null; DrawWindow then moves the texts left.
    HICON icon;
    CString name;
};
void DrawWindow(CDC& dc, const Brand& brand, bool withFields);
void DrawQRCode(CDC& dc, CxImage& picture, const char* textWithout);

}  // namespace look

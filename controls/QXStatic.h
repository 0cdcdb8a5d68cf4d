#pragma once

#include <memory>

#include "controls/Widgetra.h"
#include "platform/mfc/Controls.h"

// A static text with colours, font and background picture of its own.
class WIDGETRA_API CQXStatic : public CStatic {
public:
    void SetTextCaption(const CString& caption);  // once painted, the window text no longer counts
    void SetTextColor(COLORREF color);
    void SetBackColor(COLORREF color, int opaque) { m_backColor = color, m_isOpaque = opaque; }
    void SetBitmapBk(HBITMAP picture) { m_picture = picture; }            // stays the caller's
    void SetFontStyle(int height, const char* face, int style, int use);  // style: 2 bold, 4 italic, 8 underlined
    void SetCaptionBlank(int blank) { m_hasBlank = blank; }

protected:
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    void Repaint();
    void DrawPicture(CDC& dc, const CRect& client);

    bool m_usesOwnFont = false;
    CString m_caption;
    COLORREF m_textColor = 0;
    COLORREF m_backColor = 0;
    bool m_isOpaque = false;
    std::unique_ptr<CFont> m_font;
    HBITMAP m_picture = nullptr;
    bool m_hasBlank = false;
};

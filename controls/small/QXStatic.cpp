#include "controls/QXStatic.h"

#include "controls/small/Common.h"
#include "helpers/text/Drawing.h"

using namespace controls;

BEGIN_MESSAGE_MAP(CQXStatic, CStatic)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CQXStatic::SetTextCaption(const CString& caption) {
    m_caption = caption;
    Repaint();
}

void CQXStatic::SetTextColor(COLORREF color) {
    m_textColor = color;
    Repaint();
}

void CQXStatic::SetFontStyle(int height, const char* face, int style, int use) {
    m_font.reset(CreateFontByFlags(face, height, style));
    m_usesOwnFont = use;
}

// The text is transparent: only the parent can wipe out the old one.
void CQXStatic::Repaint() {
    if (!m_hWnd)
        return;
    GetParent()->RedrawWindow(RectInParent(*this), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void CQXStatic::DrawPicture(CDC& dc, const CRect& client) {
    BITMAP size{};
    ::GetObject(m_picture, sizeof size, &size);
    CDC source;
    source.CreateCompatibleDC(&dc);
    const SavedDC saved(source);
    ::SelectObject(source, m_picture);
    ::StretchBlt(dc, 0, 0, client.Width(), client.Height(), source, 0, 0, size.bmWidth, size.bmHeight, SRCCOPY);
}

void CQXStatic::OnPaint() {
    CPaintDC dc(this);
    const SavedDC saved(dc);
    CRect client = ClientRectOf(*this);
    if (m_picture)
        DrawPicture(dc, client);
    dc.SetBkColor(m_backColor);
    dc.SetBkMode(m_isOpaque ? OPAQUE : TRANSPARENT);
    if (CFont* font = m_usesOwnFont && m_font ? m_font.get() : GetParent()->GetFont())
        dc.SelectObject(font);
    dc.SetTextColor(m_textColor);
    if (m_caption.IsEmpty())
        m_caption = TextOf(*this);

    const DWORD style = GetStyle();
    const UINT across = style & SS_CENTER ? DT_CENTER : style & SS_RIGHT ? DT_RIGHT : DT_LEFT;
    dc.DrawText(m_hasBlank ? " " + m_caption : m_caption, &client,
                DT_SINGLELINE | across | (style & SS_CENTERIMAGE ? DT_VCENTER : 0));
}

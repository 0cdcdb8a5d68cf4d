#include "controls/PropPageFrame.h"

#include "controls/small/Common.h"

using namespace controls;

namespace TreePropSheet {

void CPropPageFrame::ShowCaption(BOOL show) {
    m_showsCaption = show;
    SafeUpdateWindow();
}

void CPropPageFrame::SetCaptionHeight(int height) {
    m_captionHeight = height;
    SafeUpdateWindow();
}

void CPropPageFrame::SetCaption(LPCTSTR text, HICON icon) {
    m_caption = text;
    m_icon = icon;
    SafeUpdateWindow(CalcCaptionArea());
}

void CPropPageFrame::SetMsgText(LPCTSTR text) {
    m_message = text;
    SafeUpdateWindow(CalcMsgArea());
}

void CPropPageFrame::SetMsgFormat(DWORD format) {
    m_messageFormat = format;
    SafeUpdateWindow(CalcMsgArea());
}

CString CPropPageFrame::GetCaption(HICON* icon) const {
    if (icon)
        *icon = m_icon;
    return m_caption;
}

void CPropPageFrame::SafeUpdateWindow(const RECT* rect) {
    if (CWnd* window = GetWnd(); window && window->m_hWnd)
        window->InvalidateRect(rect, TRUE);
}

void CPropPageFrame::Draw(CDC* dc) {
    if (m_showsCaption)
        DrawCaption(dc, CalcCaptionArea(), m_caption, m_icon);
    DrawMsg(dc, CalcMsgArea(), m_message, m_messageFormat);
}

CRect CPropPageFrame::CalcCaptionArea() {
    CRect area = ClientRectOf(*GetWnd());
    area.bottom = area.top + (m_showsCaption ? m_captionHeight : 0);
    return area;
}

CRect CPropPageFrame::CalcMsgArea() {
    CRect area = ClientRectOf(*GetWnd());
    area.top += m_showsCaption ? m_captionHeight : 0;
    return area;
}

void CPropPageFrame::DrawMsg(CDC* dc, CRect rect, LPCTSTR text, DWORD format) {
    const SavedDC saved(*dc);
    dc->SelectStockObject(DEFAULT_GUI_FONT);
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(text, -1, &rect, format);
}

BEGIN_MESSAGE_MAP(CPropPageFrameDefault, CWnd)
ON_WM_PAINT()
END_MESSAGE_MAP()

BOOL CPropPageFrameDefault::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    const LPCSTR name =
        AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW, LoadCursor(nullptr, IDC_ARROW), GetSysColorBrush(COLOR_BTNFACE));
    return CWnd::Create(name, "Page Frame", style, rect, parent, id);
}

void CPropPageFrameDefault::SetCaption(LPCTSTR text, HICON icon) {
    CPropPageFrame::SetCaption(text, icon);
    m_images.DeleteImageList();
    ICONINFO info{};
    if (!icon || !GetIconInfo(icon, &info))
        return;
    BITMAP size{};
    ::GetObject(info.hbmMask, sizeof size, &size);
    ::DeleteObject(info.hbmMask);
    ::DeleteObject(info.hbmColor);
    m_imageSize = CSize(size.bmWidth, size.bmHeight);
    m_images.Create(size.bmWidth, size.bmHeight, ILC_COLOR32 | ILC_MASK, 0, 1);
    if (m_images.Add(icon) < 0)
        m_images.DeleteImageList();
}

CRect CPropPageFrameDefault::CalcMsgArea() {
    CRect area = CPropPageFrame::CalcMsgArea();
    if (GetShowCaption())
        ++area.top;
    return area;
}

void CPropPageFrameDefault::DrawCaption(CDC* dc, CRect rect, LPCTSTR text, HICON icon) {
    FillGradientRectH(dc, rect, GetSysColor(COLOR_INACTIVECAPTION), dc->GetPixel(rect.right - 1, rect.top));
    if (icon && m_images.m_hImageList) {
        m_images.Draw(dc, 0, CPoint(3, rect.CenterPoint().y - m_imageSize.cy / 2), ILD_TRANSPARENT);
        rect.left += m_imageSize.cx + 3;
    }
    rect.left += 2;
    const SavedDC saved(*dc);
    dc->SetTextColor(GetSysColor(COLOR_CAPTIONTEXT));
    dc->SetBkMode(TRANSPARENT);
    dc->SelectStockObject(SYSTEM_FIXED_FONT);
    dc->DrawText(text, -1, &rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
}

void CPropPageFrameDefault::FillGradientRectH(CDC* dc, const RECT& rect, COLORREF left, COLORREF right) {
    const int width = rect.right - rect.left;
    for (int x = 0; width > 0 && x <= width; ++x) {
        const auto mix = [&](BYTE (*channel)(COLORREF)) {
            return (channel(left) * (width - x) + channel(right) * x) / width;
        };
        dc->FillSolidRect(rect.left + x, rect.top, 1, rect.bottom - rect.top,
                          RGB(mix(GetRValue), mix(GetGValue), mix(GetBValue)));
    }
}

void CPropPageFrameDefault::OnPaint() {
    CPaintDC dc(this);
    Draw(&dc);
}

}  // namespace TreePropSheet

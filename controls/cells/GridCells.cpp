#include "controls/GridCells.h"

#include <algorithm>

#include "controls/GridCtrl.h"
#include "controls/cells/InPlaceEditors.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"

IMPLEMENT_DYNCREATE(CGridCellCheck, CGridCell)
IMPLEMENT_DYNCREATE(CGridCellCombo, CGridCell)
IMPLEMENT_DYNCREATE(CGridCellDateTime, CGridCell)
IMPLEMENT_DYNCREATE(CGridCellNumeric, CGridCell)
IMPLEMENT_DYNCREATE(CGridURLCell, CGridCell)

static CSize WithButton(CSize size) {
    return {size.cx + GetSystemMetrics(SM_CXVSCROLL), max(size.cy, GetSystemMetrics(SM_CYHSCROLL))};
}

// --- Check box ---

void CGridCellCheck::GetCheckBoxRect(RECT* box) const {
    const int side = GetSystemMetrics(SM_CXHSCROLL), margin = static_cast<int>(GetMargin());
    const int down = min(margin, (m_rect.Height() - side) / 2);
    *box = CRect(CPoint(m_rect.left + margin, m_rect.top + down), CSize(side, side));
}

BOOL CGridCellCheck::Draw(CDC* dc, int row, int col, CRect rect, BOOL erase) {
    if (!CGridCell::Draw(dc, row, col, rect, erase))
        return FALSE;
    m_rect = rect;
    GetCheckBoxRect(&rect);
    dc->DrawFrameControl(&rect, DFC_BUTTON, DFCS_BUTTONCHECK | (GetState() & GVIS_CHECKED ? DFCS_CHECKED : 0));
    return TRUE;
}

BOOL CGridCellCheck::GetTextRect(RECT* rect) {
    CGridCell::GetTextRect(rect);
    rect->left = min(rect->left + 2 * static_cast<int>(GetMargin()) + GetSystemMetrics(SM_CXHSCROLL), rect->right);
    return TRUE;
}

CSize CGridCellCheck::GetCellExtent(CDC* dc) {
    const CSize size = CGridCell::GetCellExtent(dc);
    const int box = GetSystemMetrics(SM_CXHSCROLL) + 2 * static_cast<int>(GetMargin());
    return {size.cx + box, max(size.cy, box)};
}

void CGridCellCheck::Toggle() {
    SetState(GetState() ^ GVIS_CHECKED);
    GetGrid()->Refresh();
    if (GetGrid()->GetVirtualMode())
        GetGrid()->StoreVirtualCheck(m_place.row, m_place.col, GetState() & GVIS_CHECKED);
}

BOOL CGridCellCheck::Edit(int row, int col, CRect rect, CPoint point, UINT id, UINT key) {
    if (key != VK_SPACE || IsEditing())
        return CGridCell::Edit(row, col, rect, point, id, key);
    Toggle();
    return TRUE;
}

void CGridCellCheck::OnClickDown(CPoint point) {
    CRect box;
    GetCheckBoxRect(&box);
    if (box.PtInRect(point + m_rect.TopLeft()))
        Toggle();
}

// --- List ---

void CGridCellCombo::operator=(const CGridCellBase& source) {
    CGridCell::operator=(source);
    if (const auto* combo = dynamic_cast<const CGridCellCombo*>(&source)) {
        m_options = combo->m_options;
        m_style = combo->m_style;
    }
}

CWnd* CGridCellCombo::GetEditWnd() const {
    auto* list = static_cast<CInPlaceList*>(CGridCell::GetEditWnd());
    return list ? list->GetEdit() : nullptr;
}

BOOL CGridCellCombo::Draw(CDC* dc, int row, int col, CRect rect, BOOL erase) {
    if (dc && GetGrid() && GetGrid()->IsCellEditable(row, col) && !IsEditing() &&
        GetSystemMetrics(SM_CYHSCROLL) < min(rect.Width(), rect.Height())) {
        CRect button(rect.right - GetSystemMetrics(SM_CXVSCROLL), rect.top, rect.right, rect.bottom);
        rect.right = button.left - 1;
        dc->DrawFrameControl(&button, DFC_SCROLL, DFCS_SCROLLCOMBOBOX);
    }
    const CString text = GetText();
    if (IsEditing())
        SetText("");
    const BOOL drawn = CGridCell::Draw(dc, row, col, rect, erase);
    SetText(text);
    return drawn;
}

CSize CGridCellCombo::GetCellExtent(CDC* dc) {
    return WithButton(CGridCell::GetCellExtent(dc));
}

CWnd* CGridCellCombo::CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) {
    return new CInPlaceList(GetGrid(), rect, m_style, id, row, col, m_options, GetText(), key);
}

// --- Date, number ---

void CGridCellDateTime::operator=(const CGridCellBase& source) {
    CGridCell::operator=(source);
    if (const auto* date = dynamic_cast<const CGridCellDateTime*>(&source))
        m_time = date->m_time;
}

CSize CGridCellDateTime::GetCellExtent(CDC* dc) {
    return WithButton(CGridCell::GetCellExtent(dc));
}

CWnd* CGridCellDateTime::CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) {
    return new CInPlaceDateTime(GetGrid(), rect, 0, id, row, col, m_time, key);
}

CWnd* CGridCellNumeric::CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) {
    return new CInPlaceEdit(GetGrid(), rect, ES_NUMBER, id, row, col, GetText(), key);
}

// --- Link ---

BOOL CGridURLCell::HasUrlPrefix(const CString& text) {
    constexpr const char* c_prefixes[] = {
        "www.", "http:", "mailto:", "ftp:", "https:", "news:", "gopher:", "telnet:", "url:", "file:", "ftp."};
    return std::ranges::any_of(c_prefixes, [&](const char* prefix) { return text.Find(prefix) >= 0; });
}

BOOL CGridURLCell::GetUrlAtPoint(CPoint point, CString& url) {
    const CString text = GetText();
    const int width = GetTextExtent(text).cx, spare = m_rect.Width() - width;
    const int x = point.x - (GetFormat() & DT_RIGHT ? spare : GetFormat() & DT_CENTER ? spare / 2 : 0);
    if (x < 0 || x >= width)
        return FALSE;
    const int end = text.Find(' ', x * text.GetLength() / width);
    url = end < 0 ? text : text.Left(end);
    url = url.Mid(url.ReverseFind(' ') + 1);
    if (url.Str().starts_with("www."))
        url = "http://" + url;
    else if (url.Str().starts_with("ftp."))
        url = "ftp://" + url;
    constexpr const char* c_opened[] = {"http:", "https:", "ftp:", "mailto:"};
    return std::ranges::any_of(c_opened, [&](const char* scheme) { return url.Str().starts_with(scheme); });
}

COLORREF CGridURLCell::GetTextClr() const {
    return HasUrlPrefix(GetText()) ? GetSysColor(COLOR_HIGHLIGHT) : CGridCell::GetTextClr();
}

BOOL CGridURLCell::Draw(CDC* dc, int row, int col, CRect rect, BOOL erase) {
    m_rect = rect;
    return CGridCell::Draw(dc, row, col, rect, erase);
}

void CGridURLCell::OnClick(CPoint point) {
    CString url;
    if (const HANDLE opener = GetUrlAtPoint(point, url) ? process::Start("/usr/bin/xdg-open", {url.Str()}) : nullptr)
        CloseHandle(opener);
}

BOOL CGridURLCell::OnSetCursor() {
    CPoint point(static_cast<LPARAM>(GetMessagePos()));
    GetGrid()->ScreenToClient(&point);
    if (CString url; !GetUrlAtPoint(point + -m_rect.TopLeft(), url))
        return CGridCell::OnSetCursor();
    SetCursor(LoadCursor(nullptr, IDC_HAND));
    return TRUE;
}

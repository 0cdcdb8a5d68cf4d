#include <cstdlib>

#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/text/Gbk.h"

using namespace controls;

namespace {

CRect Widened(const CRect& rect) {
    return {rect.left, rect.top, rect.right + 1, rect.bottom + 1};
}

void DrawLines(CDC& dc, COLORREF color, std::initializer_list<POINT> points, int shift = 0) {
    CPen pen(PS_SOLID, 1, color);
    CPen* old = dc.SelectObject(&pen);
    dc.MoveTo(points.begin()->x + shift, points.begin()->y + shift);
    for (const POINT& point : points)
        dc.LineTo(point.x + shift, point.y + shift);
    dc.SelectObject(old);
}

void DrawRaised(CDC& dc, const CRect& rect) {
    dc.Draw3dRect(Widened(rect), GetSysColor(COLOR_BTNHIGHLIGHT), GetSysColor(COLOR_3DDKSHADOW));
}

// A text that runs up or down stands in its cell where a flat one would: DrawText places only those.
void DrawCellText(CDC& dc, const CGridCellBase& cell, const CRect& rect) {
    const CString text = cell.GetText();
    const UINT format = cell.GetFormat();
    const int turn = cell.GetFont() ? cell.GetFont()->lfEscapement : 0;
    if (std::abs(turn) != 900) {
        CRect room = rect;
        dc.DrawText(text, &room, format | DT_NOPREFIX);
        return;
    }
    const CSize flat = dc.GetTextExtent(text);
    const auto place = [](int start, int end, int length, bool isMiddle, bool isEnd) {
        return isMiddle ? (start + end - length) / 2 : isEnd ? end - length : start;
    };
    const int left = place(rect.left, rect.right, flat.cy, format & DT_CENTER, format & DT_RIGHT);
    const int top = place(rect.top, rect.bottom, flat.cx, format & DT_VCENTER, format & DT_BOTTOM);
    dc.ExtTextOut(turn < 0 ? left + flat.cy : left, turn < 0 ? top : top + flat.cx, ETO_CLIPPED, &rect, text, nullptr);
}

}  // namespace

IMPLEMENT_DYNAMIC(CGridCellBase, CObject)

void CGridCellBase::operator=(const CGridCellBase& source) {
    if (this == &source)
        return;
    SetGrid(source.GetGrid());
    SetText(source.GetText());
    SetImage(source.GetImage());
    SetImageEx(source.GetImageEx());
    SetData(source.GetData());
    SetState(source.GetState());
    SetFormat(source.GetFormat());
    SetTextClr(source.GetTextClr());
    SetBackClr(source.GetBackClr());
    SetSelectColor(source.GetSelectClr());
    SetFont(source.IsDefaultFont() ? nullptr : source.GetFont());
    SetMargin(source.GetMargin());
}

CGridCellBase* CGridCellBase::GetDefaultCell() const {
    return GetGrid() ? GetGrid()->GetDefaultCell(IsFixedRow(), IsFixedCol()) : nullptr;
}

COLORREF CGridCellBase::ShownTextClr() const {
    return GetTextClr() == CLR_DEFAULT && GetDefaultCell() ? GetDefaultCell()->GetTextClr() : GetTextClr();
}

COLORREF CGridCellBase::ShownBackClr() const {
    return GetBackClr() == CLR_DEFAULT && GetDefaultCell() ? GetDefaultCell()->GetBackClr() : GetBackClr();
}

CSize CGridCellBase::ImageSize(int image) const {
    CImageList* images = image >= 0 && GetGrid() ? GetGrid()->GetImageList() : nullptr;
    CSize size;
    if (images && image < images->GetImageCount())
        ImageList_GetIconSize(*images, &size.cx, &size.cy);
    return size;
}

void CGridCellBase::DrawImage(CDC& dc, int image, CPoint at) {
    GetGrid()->GetImageList()->Draw(&dc, image, at, ILD_NORMAL);
}

BOOL CGridCellBase::OnSetCursor() {
    SetCursor(LoadCursor(nullptr, IDC_ARROW));
    return TRUE;
}

// Answers the colour of the text on it.
COLORREF CGridCellBase::DrawBackground(CDC& dc, const CRect& rect, bool erase) {
    COLORREF text = ShownTextClr(), back = ShownBackClr();
    if (IsSelected()) {
        const bool isSystem = GetSelectClr() == CLR_DEFAULT;
        back = isSystem ? GetSysColor(COLOR_HIGHLIGHT) : GetSelectClr();
        text = isSystem ? GetSysColor(COLOR_HIGHLIGHTTEXT) : text;
    }
    if (erase || IsSelected() || GetBackClr() != CLR_DEFAULT)
        dc.FillSolidRect(Widened(rect), back);
    if ((IsFocused() || IsDropHighlighted()) && GetGrid()->GetFrameFocusCell())
        dc.Draw3dRect(GetGrid()->GetGridLines() ? rect : Widened(rect), text, text);
    return text;
}

void CGridCellBase::DrawSortArrow(CDC& dc, CRect& rect) {
    int size = dc.GetTextExtent("M").cy - 4;
    if (size >= rect.Height())
        size = rect.Height() - 4;
    if (rect.left + size >= rect.right)
        return;
    const bool isVertical = GetFont() && GetFont()->lfEscapement == 900;
    const int x = isVertical ? (rect.left + rect.right - size) / 2 : rect.right - size;
    const int top = rect.bottom - size - 2;
    const bool up = GetGrid()->GetSortAscending();
    const POINT apex{x + size / 2, up ? top : top + size}, left{x, up ? top + size : top}, right{x + size, left.y};
    DrawLines(dc, GetSysColor(COLOR_BTNHIGHLIGHT), {apex, left, right, apex}, 1);
    DrawLines(dc, GetSysColor(COLOR_BTNSHADOW), {apex, left, right, apex});
    if (!isVertical)
        rect.right -= size;
}

BOOL CGridCellBase::Draw(CDC* dc, int row, int col, CRect rect, BOOL erase) {
    const CGridCtrl* grid = GetGrid();
    if (!grid || !dc || rect.IsRectEmpty() || !GetDefaultCell())
        return FALSE;
    const SavedDC saved(*dc);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(DrawBackground(*dc, rect, erase));
    if (IsFixed() && grid->GetGridLines()) {
        const CCellID focus = grid->GetFocusCell();
        if (grid->GetTrackFocusCell() && grid->IsValid(focus) && (focus.row == row || focus.col == col))
            dc->DrawEdge(Widened(rect), BDR_SUNKENINNER, BF_RECT);
        else
            DrawRaised(*dc, rect);
        rect.DeflateRect(1, 1);
    }
    if (CFont* font = GetFontObject(); font && !dc->IsPrinting())
        ::SelectObject(*dc, font->m_hObject);
    const int margin = static_cast<int>(GetMargin());
    rect.DeflateRect(margin, margin, margin - 1, margin - 1);
    if (const CSize size = ImageSize(GetImage()); size.cx && size.cx <= rect.Width() && size.cy <= rect.Height())
        DrawImage(*dc, GetImage(), rect.TopLeft());
    if (row == 0 && col == grid->GetSortColumn())
        DrawSortArrow(*dc, rect);
    CRect textRect = rect;
    GetTextRect(&textRect);
    DrawCellText(*dc, *this, Widened(textRect));
    if (const CSize size = ImageSize(GetImageEx()); size.cx && size.cy <= rect.Height())
        DrawImage(*dc, GetImageEx(), CPoint(rect.right - size.cx, rect.top));
    return TRUE;
}

BOOL CGridCellBase::PrintCell(CDC* dc, int, int, CRect rect) {
    const CGridCtrl* grid = GetGrid();
    if (!grid || !dc || rect.IsRectEmpty() || !GetDefaultCell())
        return FALSE;
    const SavedDC saved(*dc);
    dc->SetBkMode(TRANSPARENT);
    COLORREF color = 0;
    if (grid->GetShadedPrintOut()) {
        color = ShownTextClr();
        // Text meant for a dark screen would be lost on bare paper.
        const bool isPale = GetRValue(color) + GetGValue(color) + GetBValue(color) > 3 * 192;
        if (IsFixed() || ShownBackClr() != GetDefaultCell()->GetBackClr())
            dc->FillSolidRect(Widened(rect), ShownBackClr());
        else if (dc->GetDeviceCaps(NUMCOLORS) == 2)
            color = RGB(GetRValue(color) * 30 / 100, GetGValue(color) * 59 / 100, GetBValue(color) * 11 / 100);
        else if (isPale)
            color = 0;
    }
    dc->SetTextColor(color);
    if (CFont* font = GetFontObject())
        dc->SelectObject(font);
    if (IsFixed() && grid->GetGridLines()) {
        DrawRaised(*dc, rect);
        rect.DeflateRect(1, 1);
    }
    const int margin = static_cast<int>(GetMargin());
    rect.DeflateRect(margin, 0);
    if (const int width = ImageSize(GetImage()).cx) {
        DrawImage(*dc, GetImage(), rect.TopLeft());
        rect.left += width + margin;
    }
    if (const int width = ImageSize(GetImageEx()).cx) {
        const int textEnd = rect.left + GetTextExtent(GetText(), dc).cx;
        DrawImage(*dc, GetImageEx(),
                  CPoint(textEnd + width < rect.right ? textEnd + margin : rect.right - width, rect.top));
        rect.right -= margin + width;
    }
    DrawCellText(*dc, *this, rect);
    return TRUE;
}

BOOL CGridCellBase::GetTextRect(RECT* rect) {
    if (const int width = ImageSize(GetImage()).cx)
        rect->left += width + static_cast<int>(GetMargin()) + 1;
    if (const int width = ImageSize(GetImageEx()).cx; width && (GetFormat() & DT_RIGHT))
        rect->right -= width + static_cast<int>(GetMargin()) + 1;
    return TRUE;
}

CSize CGridCellBase::GetTextExtent(const char* text, CDC* dc) {
    if (!text || !GetGrid()) {
        const auto* fallback = dynamic_cast<const CGridDefaultCell*>(GetDefaultCell() ? GetDefaultCell() : this);
        return fallback ? CSize(fallback->GetWidth(), fallback->GetHeight()) : CSize();
    }
    if (!dc) {
        CDC measure;
        measure.CreateCompatibleDC(nullptr);
        return CGridCellBase::GetTextExtent(text, &measure);
    }
    const SavedDC saved(*dc);
    if (CFont* font = GetFontObject())
        dc->SelectObject(font);
    CSize size = dc->GetTextExtent(text);
    if ((GetFormat() & (DT_WORDBREAK | DT_SINGLELINE)) == DT_WORDBREAK) {
        CRect rect;
        for (const std::string& line : text::Split(text, "\n"))
            rect.right = max(rect.right, dc->GetTextExtent(line).cx + 1);
        dc->DrawText(text, -1, &rect, GetFormat() | DT_CALCRECT);
        size = rect.Size();
    }
    const int margin = static_cast<int>(GetMargin());
    size += CSize(2 * margin, 2 * margin);
    return GetFont() && std::abs(GetFont()->lfEscapement) == 900 ? CSize(size.cy, size.cx + 4 * margin) : size;
}

CSize CGridCellBase::GetCellExtent(CDC* dc) {
    const CSize text = GetTextExtent(GetText(), dc);
    const int margin = static_cast<int>(GetMargin());
    CSize size = text;
    for (const CSize& image : {ImageSize(GetImage()), ImageSize(GetImageEx())}) {
        if (image.cx == 0)
            continue;
        size.cx += image.cx + (2 * margin < text.cx ? margin : 0);
        size.cy = max(size.cy, image.cy + 2 * margin);
    }
    return size + (IsFixed() ? CSize(2, 2) : CSize(1, 1));
}

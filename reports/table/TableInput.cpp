// The keys of a table of securities, and what it draws itself.
#include <cmath>
#include <cstdlib>

#include "config/Font.h"
#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/Paper.h"
#include "diagram/foundation/SkinPicture.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "reports/table/SecurityTable.h"

int CSecurityTable::OnKey(UINT key, UINT repeat, UINT flags) {
    if (key == VK_RETURN) {
        if (common::CodeID code; GetSelectedCode(code))
            GotoKLineOrFenShi(code);
        return 1;
    }
    if (key == VK_PRIOR || key == VK_NEXT) {
        TurnPage(key == VK_NEXT ? 1 : -1);
        return 1;
    }
    const int first = GetFixRowCount() + GetMove().y, selected = GetLastActiveRow();
    if ((key == VK_UP || key == VK_DOWN) && (selected < first || selected >= first + PageRows())) {
        SelectOnly(key == VK_UP ? first + PageRows() - 1 : first);
        return 1;
    }
    return CDrawTableBase::OnKey(key, repeat, flags);
}

// Rows may move before the mouse is let go, and between two clicks.
int CSecurityTable::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    CDrawTableBase::MouseMove(flags, point, mouse);
    m_clickedCode = {};
    if (const int cell = GetActiveCellID(); cell >= 0)
        GetRowCode(GetRow(cell), m_clickedCode);
    return CDrawTableBase::MouseDown(flags, point, mouse);
}

bool CSecurityTable::GetClickedCode(common::CodeID& out) const {
    int row = 0;
    if (m_clickedCode.code.empty() || !FindRowOfCode(m_clickedCode, row))
        return false;
    out = m_clickedCode;
    return true;
}

// Beyond one end of the list comes the other.
void CSecurityTable::TurnPage(int direction) {
    const int top = GetMove().y, range = GetScrollRange(1);
    if (top == (direction > 0 ? range : 0))
        ScrollTo(range - top);
    else
        ScrollTo(top + direction * PageRows());
    SelectOnly(GetMove().y + GetFixRowCount());
}

// At the table's edge a figure would lose digits and read as another one; a part of a row is not asked for.
bool CSecurityTable::IsCutOff(CPoint cell, const CRect& shown) {
    if (!IsCellRowFixed(cell) && cell.y - GetMove().y >= GetShowRowCount())
        return true;
    const ColInfoStruct* column = GetColInfo(cell.x);
    const CDrawItem* item = GetItem(cell, 0);
    // A title gives room to the scroll arrows; it stays as long as its column does.
    const CRect place = IsCellRowFixed(cell) ? GetCellRect(PointToIndex(cell.x, cell.y)) : shown;
    return column && item && place.Width() < column->width && (item->flags & (ITEM_RIGHT | ITEM_CENTER));
}

// Set to the right it would lose its first digits, and nobody would see that. Where decimals can go, it does not touch
// the figure before it either: the two would read as one.
bool CSecurityTable::DrawOverlongFigure(CDC* dc, const CDrawItem& item, CRect rect) {
    constexpr int widestDigit = 9;  // spares measuring nearly all texts
    constexpr int gap = 4;
    std::string figure(text::Trim(item.text));
    if (!(item.flags & ITEM_RIGHT) || figure.size() * widestDigit * m_fontScale <= rect.Width() - gap)
        return false;
    dc->SelectObject(DrawTool::GetFont(item.font ? item.font : 2, m_bFontScale));
    const size_t point = figure.find('.'), unit = figure.find_first_not_of("-0123456789.");
    const double value = std::atof(figure.c_str());
    // Of a large figure the unit word says more than the decimals; 0.13元 would become 0元.
    const bool canRound =
        std::abs(value) >= 100 && point < unit && unit != std::string::npos && text::IsLeadByte(figure[unit]);
    if (dc->GetTextExtent(figure).cx <= rect.Width() - (canRound ? gap : 0))
        return false;
    if (canRound)
        figure = std::to_string(std::llround(value)) + figure.substr(unit);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(InkOf(*dc, DrawTool::GetColor(item.color)));
    dc->DrawText(figure, &rect, DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    return true;
}

BOOL CSecurityTable::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    if (IsCutOff(cell, rect))
        return TRUE;
    const CDrawItem* figure = IsCellRowFixed(cell) ? nullptr : GetItem(cell, item);
    return figure && DrawOverlongFigure(dc, *figure, rect);
}

void CSecurityTable::DrawSortedHeader(CDC* dc, const CDrawItem& item, CRect rect, int direction) {
    constexpr int gap = 4, indent = 10;
    constexpr WORD sortedColor = 1024;
    const auto arrow = GetSkinPicture(direction == common::SORT_ASCENDING ? "Diagram\\QuoteReport\\arrowUp.png"
                                                                          : "Diagram\\QuoteReport\\arrowDown.png");
    CString text = item.text;
    text.TrimRight();
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(InkOf(*dc, DrawTool::GetColor(sortedColor)));
    if (IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont))
        dc->SelectObject(fonts->GetRightFieldNameFont(m_bFontScale));

    const int textWidth = dc->GetTextExtent(text).cx, spare = rect.Width() - textWidth - gap - arrow->GetWidth();
    rect.left += item.flags & ITEM_LEFT ? indent : item.flags & ITEM_CENTER ? spare / 2 : spare;
    dc->DrawText(text, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    arrow->Draw(dc->GetSafeHdc(), rect.left + textWidth + gap, rect.top + (rect.Height() - arrow->GetHeight()) / 2);
}

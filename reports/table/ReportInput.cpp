// The report's keys and mouse, and the two things that it draws itself.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "config/Font.h"
#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/Paper.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/window/Background.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"
#include "reports/table/Marks.h"
#include "reports/table/MiniQuoteReport.h"
#include "web/DlgCefPopMgr.h"

int CDrawMiniQuoteReport::OnKey(UINT key, UINT repeat, UINT flags) {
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

// Beyond one end of the list comes the other.
void CDrawMiniQuoteReport::TurnPage(int direction) {
    const int top = GetMove().y, range = GetScrollRange(1);
    if (top == (direction > 0 ? range : 0))
        ScrollTo(range - top);
    else
        ScrollTo(top + direction * PageRows());
    SelectOnly(GetMove().y + GetFixRowCount());
}

int CDrawMiniQuoteReport::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    const int result = CDrawTableBase::MouseDBDown(flags, point, mouse);
    const int cell = GetActiveCellID();
    if (m_dblClickDisabled || cell < 0 || !m_pRegionNode)
        return result;
    if (IsCellRowFixed(cell))  // the second of two quick clicks on a header sorts again
        return MouseDown(flags, point, mouse);
    common::CodeID code;
    if (!GetRowCode(GetRow(cell), code))
        return 1;
    if (ColumnIdAt(GetColumn(cell)) != COLUMN_WATCH)
        GotoKLineOrFenShi(code);
    else if (code.type == common::TYPE_STOCK)
        EditWatch(code);
    return result;
}

void CDrawMiniQuoteReport::EditWatch(const common::CodeID& code) {
    const CMailbox::Address mailbox = m_mailbox.GetAddress();  // the report may be gone after the dialog
    common::CodeID watched = code;
    CDlgCefPopMgr().ShowDingPanDlg(watched);
    InBackground(mailbox, [this, code] {
        int state = WATCH_OFF;
        ISelfBlockManager::instance()->refreshStockDingPanState(code, state);
        return [this, code] { RefillRowOf(code); };
    });
}

BOOL CDrawMiniQuoteReport::MoveRow(int from, int to) {
    const BOOL possible = CDrawTableBase::MoveRow(from, to);
    if (!possible || !CanDragRows())
        return possible;
    // The rows, not places in the list, say what was dragged: the server leaves out securities that it does not know.
    common::CodeID dragged, before;
    if (!GetRowCode(from + GetMove().y, dragged))
        return FALSE;
    GetRowCode(to + GetMove().y, before);
    CodeList order = SelfGroupStocks(m_groupName);
    if (!std::erase(order, dragged))
        return FALSE;
    order.insert(std::ranges::find(order, before), dragged);

    CArray<common::CodeID> stored;
    for (const common::CodeID& code : order)
        stored.Add(code);
    if (!TellFailure(ISelfBlockManager::instance()->editGroupStocks(m_groupName, stored, 0), HostWindow()))
        return FALSE;
    const bool sameRows = order.size() == m_codeList.size();
    NotifySelfGroupEdited();
    if (!sameRows) {
        ReloadData(true);
        return TRUE;
    }
    m_codeList = order;
    m_rowCodes.clear();
    FillRows();
    if (int row = 0; FindRowOfCode(dragged, row))
        SelectOnly(row);
    subscribeData();
    Redraw();
    return TRUE;
}

// At the table's edge a figure would lose digits and read as another one; a part of a row is not asked for.
bool CDrawMiniQuoteReport::IsCutOff(CPoint cell, const CRect& shown) {
    if (!IsCellRowFixed(cell) && cell.y - GetMove().y >= GetShowRowCount())
        return true;
    const ColInfoStruct* column = GetColInfo(cell.x);
    const CDrawItem* item = GetItem(cell, 0);
    // A title gives room to the scroll arrows; it stays as long as its column does.
    const CRect place = IsCellRowFixed(cell) ? GetCellRect(PointToIndex(cell.x, cell.y)) : shown;
    return column && item && place.Width() < column->width && (item->flags & (ITEM_RIGHT | ITEM_CENTER));
}

// Set to the right it would lose its first digits, and nobody would see that.
bool CDrawMiniQuoteReport::DrawOverlongFigure(CDC* dc, const CDrawItem& item, CRect rect) {
    constexpr int widestDigit = 9;  // spares measuring nearly all texts
    std::string figure(text::Trim(item.text));
    if (!(item.flags & ITEM_RIGHT) || figure.size() * widestDigit * m_fontScale <= rect.Width())
        return false;
    dc->SelectObject(DrawTool::GetFont(item.font ? item.font : 2, m_bFontScale));
    if (dc->GetTextExtent(figure).cx <= rect.Width())
        return false;
    const size_t point = figure.find('.'), unit = figure.find_first_not_of("-0123456789.");
    if (point < unit && unit != std::string::npos &&
        text::IsLeadByte(figure[unit]))  // its unit word says more than its decimals
        figure = std::to_string(std::llround(std::atof(figure.c_str()))) + figure.substr(unit);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(InkOf(*dc, DrawTool::GetColor(item.color)));
    dc->DrawText(figure, &rect, DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    return true;
}

BOOL CDrawMiniQuoteReport::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    if (IsCutOff(cell, rect))
        return TRUE;
    const int column = ColumnIdAt(cell.x);
    if (IsCellRowFixed(cell)) {
        const int field = ColumnToSortType(column);
        const CDrawItem* header = GetItem(cell, item);
        if (!header || field == common::FieldType_Unsorted || field != m_nextRequest.sortField ||
            m_nextRequest.direction == common::SORT_KEEP)
            return FALSE;
        DrawSortedHeader(dc, *header, rect, m_nextRequest.direction);
        return TRUE;
    }
    if (const CDrawItem* shown = GetItem(cell, item); shown && DrawOverlongFigure(dc, *shown, rect))
        return TRUE;
    const int mark = column == COLUMN_NAME ? static_cast<int>(GetItemExtent(PointToIndex(cell.x, cell.y), item)) : 0;
    if (mark != 0 && m_markPictures) {
        constexpr int size = 16;
        rect.right -= size;
        m_markPictures->Draw(dc, mark == c_textMark ? c_markTypes : mark - 1,
                             CPoint(rect.right, rect.top + (rect.Height() - size) / 2), ILD_TRANSPARENT);
    }
    return FALSE;
}

void CDrawMiniQuoteReport::DrawSortedHeader(CDC* dc, const CDrawItem& item, CRect rect, int direction) {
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

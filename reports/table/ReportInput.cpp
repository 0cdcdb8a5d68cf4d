// The report's mouse, and the marks that it draws itself.
#include <algorithm>

#include "helpers/window/Background.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"
#include "reports/table/Marks.h"
#include "reports/table/MiniQuoteReport.h"
#include "web/DlgCefPopMgr.h"

int CDrawMiniQuoteReport::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    // The base class goes first, as the active cell is read after it.
    const int result = CDrawTableBase::MouseDBDown(flags, point, mouse);
    const int cell = GetActiveCellID();
    if (cell < 0 || !m_pRegionNode)
        return result;
    if (IsCellRowFixed(cell))  // the second of two quick clicks on a header sorts again
        return MouseDown(flags, point, mouse);
    common::CodeID code;
    if (!GetClickedCode(code))
        return 1;
    // The watch column never leads to GotoKLineOrFenShi; for anything but a stock a double click
    // there does nothing.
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
    // The code is captured by value, because the reference may not outlive this call. The fetched
    // state is not passed on: RefillRowOf reads the cached states itself.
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
    // The rows, not places in the list, say where it goes: the group may have changed since they were shown.
    common::CodeID dragged, before;
    if (!GetClickedCode(dragged))
        return FALSE;
    // The target counts from the top of the visible part, so the scroll position is added.
    GetRowCode(to + GetMove().y, before);
    if (before == dragged)
        return FALSE;
    CodeList order = SelfGroupStocks(m_groupName);
    // Nothing erased means that the security has left the group meanwhile, and the move is given
    // up.
    if (!std::erase(order, dragged))
        return FALSE;
    // In A, B, C, D, dragging D onto B gives A, D, B, C. If the target is no longer in the group,
    // find returns the end and the security goes last.
    order.insert(std::ranges::find(order, before), dragged);

    CArray<common::CodeID> stored;
    for (const common::CodeID& code : order)
        stored.Add(code);
    // The shown order changes only after the new one has been stored.
    if (!TellFailure(ISelfBlockManager::instance()->editGroupStocks(m_groupName, stored, 0), HostWindow()))
        return FALSE;
    // Another length shows that the group was changed elsewhere, so the rows need a full reload
    // and not just a new order.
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
    // The changed order of codes makes this a different page for Ask, so it is requested again.
    subscribeData();
    Redraw();
    return TRUE;
}

// Before the code tables have come, only the server knows what is in a list, and always what is in the user's groups.
int CDrawMiniQuoteReport::Draw(CDC* dc) {
    constexpr WORD c_noticeFont = 10;
    // Must come before the base class draws, so that renewed names appear in this pass.
    RenewNames();
    const int drawn = CSecurityTable::Draw(dc);
    const bool isEmpty = GetRowCount() <= GetFixRowCount();
    if (drawn && isEmpty && (m_requests.IsOpen() || (IsSelfGroupPage() && !AreSelfGroupsKnown())))
        DrawNotice(dc, "正在加载", c_noticeFont, COLOR_HEADER);
    return drawn;
}

BOOL CDrawMiniQuoteReport::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    const int column = ColumnIdAt(cell.x);
    if (CSecurityTable::DrawSelf(dc, cell, item, rect))
        return TRUE;
    if (IsCellRowFixed(cell)) {
        const int field = ColumnToSortType(column);
        const CDrawItem* header = GetItem(cell, item);
        // Only the header of the sorted column is drawn here, and none while the group's own order
        // is kept.
        if (!header || field == common::FieldType_Unsorted || field != m_nextRequest.sortField ||
            m_nextRequest.direction == common::SORT_KEEP)
            return FALSE;
        DrawSortedHeader(dc, *header, rect, m_nextRequest.direction);
        return TRUE;
    }
    const int mark = column == COLUMN_NAME ? static_cast<int>(GetItemExtent(PointToIndex(cell.x, cell.y), item)) : 0;
    if (mark != 0 && m_markPictures) {
        constexpr int size = 16;
        // The rectangle belongs to the caller, so narrowing it keeps what is drawn afterwards out
        // of the picture's place.
        rect.right -= size;
        // Type 3 takes picture 2, while a text mark takes the additional last picture. In a cell
        // 20 high the picture starts 2 below the top.
        m_markPictures->Draw(dc, mark == c_textMark ? c_markTypes : mark - 1,
                             CPoint(rect.right, rect.top + (rect.Height() - size) / 2), ILD_TRANSPARENT);
    }
    return FALSE;
}

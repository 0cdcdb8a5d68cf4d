/*
 * Makes two tables act as one diagram by passing on each call the pair receives. Some calls go to
 * both tables, some to the second only if the first has not taken them, and keys go to the table
 * in use. The first table shows blocks and is left out of parameters and offers while m_hasBlocks
 * is false, though calls meant for both still reach it. Keys, clicks and the stock list share
 * m_used, which follows the mouse and the Tab key.
 */
#include "reports/table/TablePair.h"

#include <utility>

#include "platform/user/User.h"

template <class Operation, class... Arguments>
void CTablePair::TellBoth(Operation operation, Arguments&&... arguments) {
    // The arguments are deliberately not forwarded: a moved value would be spent on the first
    // table and reach the second empty. Results are dropped.
    for (IDrawBase* table : m_tables)
        (table->*operation)(arguments...);
}

template <class Operation, class... Arguments>
int CTablePair::OfferInTurn(Operation operation, Arguments&&... arguments) {
    // The first table that returns non-zero ends the round. The result is 0 or 1, not the value
    // the table gave.
    return (m_hasBlocks && (m_tables[0]->*operation)(arguments...)) || (m_tables[1]->*operation)(arguments...);
}

// Each table gets its own set under the plain key names: "colInfoBlock" reaches the first table as
// "colInfo", and "colInfoCode" the second. A missing key arrives as an empty string. A null param
// or a failing first table gives 0, and the second table is then not called.
int CTablePair::HandParams(int (IDrawBase::*operation)(IDrawBaseParam*), IDrawBaseParam* param, Keys moreKeys) {
    const Keys usualKeys = {"marketInfo", "othersInfo",  "colInfo",     "title",
                            "Type",       "defaultSort", "firstSelect", "fixSelect"};
    const auto hand = [&](IDrawBase* table, const char* ending) {
        CDrawBaseParam own;
        for (const Keys keys : {usualKeys, moreKeys}) {
            for (const CString key : keys)
                own.SetString(key, param->GetString(key + ending, ""));
        }
        return (table->*operation)(&own);
    };
    return param && (!m_hasBlocks || hand(m_tables[0], "Block")) && hand(m_tables[1], "Code");
}

int CTablePair::CreateTables(IDrawBaseParam* param, Keys moreKeys) {
    // The parent is set before Create runs, so a table can already rely on it there. m_hasBlocks
    // must be settled by now, because HandParams reads it.
    for (CDrawBase* table : m_tables)
        table->SetParentDiagram(this);
    return HandParams(&IDrawBase::Create, param, moreKeys);
}

int CTablePair::UpdateParam(IDrawBaseParam* param) {
    return HandParams(&IDrawBase::UpdateParam, param, {});
}

// Converts the caller's point to client coordinates in place, which is why OnMouseWheel can hand
// the same point on to the table.
IDrawBase* CTablePair::TableAt(CPoint& screen) {
    if (!m_pRegionNode)
        return nullptr;
    ::ScreenToClient(m_pRegionNode->GetHWnd(), &screen);
    for (IDrawBase* table : m_tables) {
        if (table->GetRect().PtInRect(screen))
            return table;
    }
    return nullptr;
}

int CTablePair::OnKey(UINT key, UINT repeat, UINT flags) {
    CPoint cursor;
    ::GetCursorPos(&cursor);
    // The screen position is stored before TableAt converts the cursor, so that like is compared
    // with like. A resting mouse does not take the keys back from a table chosen by Tab.
    const bool hasMoved = std::exchange(m_cursor, cursor) != cursor;
    if (IDrawBase* table = TableAt(cursor); table && hasMoved)
        m_used = table;
    if (!m_used)
        m_used = m_tables[m_hasBlocks ? 0 : 1];
    // With a single table in use, Tab is a key like any other and goes to it.
    if (key != VK_TAB || !m_hasBlocks)
        return m_used->OnKey(key, repeat, flags);
    m_used = m_tables[m_used == m_tables[0] ? 1 : 0];
    return 1;
}

int CTablePair::OnMouseWheel(UINT flags, short delta, CPoint point) {
    IDrawBase* table = TableAt(point);
    return table ? table->OnMouseWheel(flags, delta, point) : 0;
}

// The reverse of OfferInTurn: the second table is called only if the first returned non-zero.
int CTablePair::Reserved28() {
    if (m_tables[0]->Reserved28())
        m_tables[1]->Reserved28();
    return 0;
}

void CTablePair::SetRegionNode(IRegionNode* node) {
    CDrawBase::SetRegionNode(node);
    TellBoth(&IDrawBase::SetRegionNode, node);
}

void CTablePair::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    TellBoth(&IDrawBase::SetVisible, visible);
}

void CTablePair::SetCodeProperty(const common::CodeProperty* property) {
    CDrawBase::SetCodeProperty(property);
    TellBoth(&IDrawBase::SetCodeProperty, property);
}

void CTablePair::SetExclusive(BOOL exclusive) {
    CDrawBase::SetExclusive(exclusive);
    TellBoth(&IDrawBase::SetExclusive, exclusive);
}

// The point is already in client coordinates here. A click outside both tables leaves m_used as it
// was, and the click is offered in turn wherever it fell.
int CTablePair::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    for (IDrawBase* table : m_tables) {
        if (table->GetRect().PtInRect(point))
            m_used = table;
    }
    return OfferInTurn(&IDrawBase::MouseDown, flags, point, mouse);
}

int CTablePair::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    return OfferInTurn(&IDrawBase::MouseDBDown, flags, point, mouse);
}

int CTablePair::MouseUp(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    return OfferInTurn(&IDrawBase::MouseUp, flags, point, mouse);
}

int CTablePair::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    int taken = 0;
    for (IDrawBase* table : m_tables)  // also the one that it leaves
        taken |= table->MouseMove(flags, point, mouse);
    return taken;
}

int CTablePair::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) {
    return OfferInTurn(&IDrawBase::RButtonDown, flags, point, view, mouse);
}

int CTablePair::RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) {
    return OfferInTurn(&IDrawBase::RButtonUp, flags, point, view, mouse);
}

int CTablePair::MouseHover(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    return OfferInTurn(&IDrawBase::MouseHover, flags, point, mouse);
}

int CTablePair::OnMessage(UINT message, LPARAM lParam) {
    return OfferInTurn(&IDrawBase::OnMessage, message, lParam);
}

int CTablePair::GetStockList(common::CodeProperty* current, CCodePropertyArray& list) {
    // The table in use counts only if it names a current security; otherwise both are asked in
    // turn, with the same current and list. current must not be null, as it is read here.
    const bool isInUsed = m_used && m_used->GetStockList(current, list) && !current->code.code.empty();
    return isInUsed || OfferInTurn(&IDrawBase::GetStockList, current, list);
}

int CTablePair::Draw(CDC* dc) {
    TellBoth(&IDrawBase::Draw, dc);
    return 0;
}

int CTablePair::DrawOverlay(CDC* dc) {
    TellBoth(&IDrawBase::DrawOverlay, dc);
    return 0;
}

int CTablePair::DrawPrint(CDC* dc) {
    TellBoth(&IDrawBase::DrawPrint, dc);
    return 0;
}

int CTablePair::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) {
    TellBoth(&IDrawBase::GetRequestData, collector, code, force);
    return 1;
}

int CTablePair::Refresh() {
    TellBoth(&IDrawBase::Refresh);
    return 1;
}

void CTablePair::OnVisibleChanged(BOOL visible) {
    TellBoth(&IDrawBase::OnVisibleChanged, visible);
}

void CTablePair::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    // Both tables share one param object, so what the first writes into it, the second can read.
    TellBoth(&IDrawBase::OnLayoutNotify, id, param);
}

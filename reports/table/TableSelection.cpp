// The selection of a table of securities, and what it tells and is told by the other diagrams of its page.
#include <algorithm>
#include <utility>

#include "reports/table/SecurityTable.h"

BOOL CSecurityTable::SetActiveRow(int row) {
    if (!CDrawTableBase::SetActiveRow(row))
        return FALSE;
    if (PageRows() > 0 && row == GetMove().y + GetShowRowCount())  // the blank rest below the last whole row
        RowEnsureVisible(row);
    if (GetActiveRowsCount() == 1)
        m_selection.clear();
    const bool hasCode = GetRowCode(row, m_selectedCode);
    m_selection[row] = hasCode ? m_selectedCode : common::CodeID();
    AnnounceSelection(*this);
    if (hasCode && m_bVisible && m_pRegionNode)
        LeadNeighbours();
    return TRUE;
}

BOOL CSecurityTable::RemoveActiveRow(int row) {
    if (!CDrawTableBase::RemoveActiveRow(row))
        return FALSE;
    m_selection.erase(row);
    GetSelectedCode(m_selectedCode);
    return TRUE;
}

BOOL CSecurityTable::RemoveAllActiveRow() {
    m_selection.clear();
    return CDrawTableBase::RemoveAllActiveRow();
}

void CSecurityTable::SelectOnly(int row) {
    RemoveAllActiveRow();
    SetActiveRow(row);
}

// The selection belongs to the securities: it moves with them when the ranking changes, and nobody needs to be told.
void CSecurityTable::FollowSelection() {
    const int last = GetLastActiveRow();
    const auto before = std::exchange(m_selection, {});
    CDrawTableBase::RemoveAllActiveRow();
    int lastNow = -1;
    bool lastIsNew = false;
    for (auto [row, code] : before) {
        int now = row;
        const bool waited = code.code.empty();
        if (waited)
            GetRowCode(row, code);
        else if (!FindRowOfCode(code, now))
            continue;
        m_selection[now] = code;
        CDrawTableBase::SetActiveRow(now);
        if (row == last) {
            lastNow = now;
            lastIsNew = waited && !code.code.empty();
        }
    }
    if (lastIsNew)
        SetActiveRow(lastNow);
    else
        CDrawTableBase::SetActiveRow(lastNow);
}

bool CSecurityTable::GetSelectedCode(common::CodeID& out) {
    return GetRowCode(GetLastActiveRow(), out);
}

CodeList CSecurityTable::GetSelectedCodes() const {
    CodeList codes;
    for (const auto& [row, code] : m_selection) {
        if (!code.code.empty())
            codes.push_back(code);
    }
    return codes;
}

int CSecurityTable::GetStockList(common::CodeProperty* current, CCodePropertyArray& list) {
    list.RemoveAll();
    common::CodeID code;
    if (!GetSelectedCode(code)) {
        *current = {};
        return TRUE;
    }
    const auto property = PropertyOf(code);
    if (!property)
        return FALSE;
    *current = *property;
    list.Copy(PropertiesOf(m_codeList));
    return TRUE;
}

int CSecurityTable::PublishStockList() {
    CodeList shown;
    for (const auto& [row, code] : m_rowCodes)
        shown.push_back(code);
    if (m_pRegionNode)
        m_pRegionNode->SetStockList(PropertiesOf(shown.empty() ? m_codeList : shown));
    return 1;
}

int CSecurityTable::GotoKLineOrFenShi(const common::CodeID& code) {
    if (code.code.empty())
        g_logger.Info("CSecurityTable::GotoKLineOrFenShi的参数stStock.strCode为空");
    else
        OpenOnPage(code, "");
    return 0;
}

void CSecurityTable::OpenOnPage(const common::CodeID& code, const CString& page) {
    const auto property = PropertyOf(code);
    if (!property || !m_pRegionNode)
        return;
    PublishStockList();
    m_pRegionNode->SetCurStock(property.get(), FALSE);
    OpenSecurity(m_pRegionNode, code, page);
}

void CSecurityTable::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_SETTINGS_CHANGED && RenewColors())
        Redraw();
    const bool isOwn = param && param->GetInt("this_addr", 0) == GetDiagramId();
    if (id != LAYOUT_SELECTION_TAKEN || isOwn || m_fixSelect)
        return;
    RemoveAllActiveRow();
    m_selectedCode = {};
}

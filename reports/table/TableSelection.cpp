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
    m_selectedCode = {};
    const bool hasCode = GetRowCode(row, m_selectedCode);
    m_selection.erase(row);
    m_selection.emplace(row, m_selectedCode);
    m_isChosen = true;
    m_selectsFirst = false;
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
    m_isChosen = false;
    SetActiveRow(row);
}

void CSecurityTable::SelectFirst() {
    SelectOnly(GetFixRowCount());
    m_isChosen = false;
}

void CSecurityTable::SelectNothing() {
    RemoveAllActiveRow();
    m_selectedCode = {};
    m_isChosen = true;
    m_selectsFirst = false;
}

// The selection belongs to the securities: it moves with them when the ranking changes, and nobody needs to be told.
// One that went to another page of the list stays selected and is seen again when that page comes.
void CSecurityTable::FollowSelection() {
    const common::CodeID last = m_selectedCode;
    const auto before = std::exchange(m_selection, {});
    CDrawTableBase::RemoveAllActiveRow();
    int lastNow = c_elsewhere;
    bool lastIsNew = false;
    for (const auto& [rowBefore, known] : before) {
        int row = rowBefore;
        common::CodeID code = known;
        const bool waited = code.code.empty(), isLast = code == last;
        if (waited)
            GetRowCode(row, code);
        else if (!IsListed(code))
            continue;
        else if (!FindRowOfCode(code, row))
            row = c_elsewhere;
        m_selection.emplace(row, code);
        CDrawTableBase::SetActiveRow(row);
        if (isLast) {
            lastNow = row;
            lastIsNew = waited && !code.code.empty();
        }
    }
    if (!lastIsNew) {
        CDrawTableBase::SetActiveRow(lastNow);
        return;
    }
    const bool wasChosen = m_isChosen;
    SetActiveRow(lastNow);
    m_isChosen = wasChosen;
}

// What the user does not see must not go: its row may have moved away, or he from it. The next key may take it.
bool CSecurityTable::ShowSelection() {
    const int first = GetFixRowCount() + GetMove().y, end = first + PageRows();
    if (std::ranges::any_of(m_selection, [&](const auto& one) { return one.first >= first && one.first < end; }))
        return true;
    if (const int row = GetLastActiveRow(); row >= GetFixRowCount())
        RowEnsureVisible(row);
    else if (HasSelection())
        SeekSelection();
    return false;
}

bool CSecurityTable::GetSelectedCode(common::CodeID& out) {
    if (GetRowCode(GetLastActiveRow(), out))
        return true;
    const auto elsewhere = m_selection.find(c_elsewhere);
    if (elsewhere == m_selection.end())
        return false;
    out = elsewhere->second;
    return true;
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
    SelectNothing();
}

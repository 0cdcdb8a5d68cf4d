// The selection of a table of securities, and what it tells and is told by the other diagrams of its page.
#include <algorithm>
#include <set>
#include <utility>

#include "reports/table/SecurityTable.h"

BOOL CSecurityTable::SetActiveRow(int row) {
    if (!CDrawTableBase::SetActiveRow(row))
        return FALSE;
    if (PageRows() > 0 && row == GetMove().y + GetShowRowCount())  // the blank rest below the last whole row
        RowEnsureVisible(row);
    if (GetActiveRowsCount() == 1)
        m_selection.rows.clear();
    m_selection.last = {};
    const bool hasCode = GetRowCode(row, m_selection.last);
    m_selection.rows.erase(row);
    m_selection.rows.emplace(row, m_selection.last);
    m_selection.stage = Selection::isChosen;
    AnnounceSelection(*this);
    if (hasCode && m_bVisible && m_pRegionNode)
        LeadNeighbours();
    return TRUE;
}

BOOL CSecurityTable::RemoveActiveRow(int row) {
    if (!CDrawTableBase::RemoveActiveRow(row))
        return FALSE;
    m_selection.rows.erase(row);
    GetSelectedCode(m_selection.last);
    return TRUE;
}

BOOL CSecurityTable::RemoveAllActiveRow() {
    m_selection.rows.clear();
    return CDrawTableBase::RemoveAllActiveRow();
}

void CSecurityTable::SelectOnly(int row) {
    RemoveAllActiveRow();
    if (!SetActiveRow(row) && m_selection.IsUsers())
        m_selection.stage = Selection::hasFirstRow;
}

void CSecurityTable::SelectFirst() {
    SelectOnly(GetFixRowCount());
    m_selection.stage = Selection::awaitsFirstRow;
}

void CSecurityTable::SelectNothing() {
    RemoveAllActiveRow();
    m_selection.last = {};
    m_selection.stage = Selection::isChosen;
}

// The selection belongs to the securities: it moves with them when the ranking changes, and nobody needs to be told.
// One that went to another page of the list stays selected and is seen again when that page comes.
void CSecurityTable::FollowSelection() {
    const common::CodeID last = m_selection.last;
    const auto before = std::exchange(m_selection.rows, {});
    CDrawTableBase::RemoveAllActiveRow();
    int lastNow = Selection::c_elsewhere;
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
            row = Selection::c_elsewhere;
        m_selection.rows.emplace(row, code);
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
    const Selection::Stage stage = m_selection.stage;
    SetActiveRow(lastNow);
    m_selection.stage = stage;
}

bool CSecurityTable::IsInSight(int row) const {
    const int first = GetFixRowCount() + GetMove().y;
    return row >= first && row < first + PageRows();
}

// What the user does not see must not go: its row may have moved away, or he from it. The next key may take it.
bool CSecurityTable::ShowSelection() {
    if (std::ranges::any_of(m_selection.rows, [this](const auto& one) { return IsInSight(one.first); }))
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
    const auto elsewhere = m_selection.rows.find(Selection::c_elsewhere);
    if (elsewhere == m_selection.rows.end())
        return false;
    out = elsewhere->second;
    return true;
}

CodeList CSecurityTable::GetSelectedCodes() const {
    CodeList codes;
    for (const auto& [row, code] : m_selection.rows) {
        if (!code.code.empty())
            codes.push_back(code);
    }
    return codes;
}

// A security that nobody knows any more is as good as none: the next command must not take another.
int CSecurityTable::GetStockList(common::CodeProperty* current, CCodePropertyArray& list) {
    list.RemoveAll();
    common::CodeID code;
    const auto property = GetSelectedCode(code) ? PropertyOf(code) : nullptr;
    if (!property) {
        *current = {};
        return TRUE;
    }
    *current = *property;
    list.Copy(PropertiesOf(ShownList()));
    return TRUE;
}

// In the order of the screen. Of a long list the server has told some pages only: what stands on the others comes
// behind them, so that each security can be reached.
CodeList CSecurityTable::ShownList() const {
    CodeList shown;
    std::set<common::CodeID> taken;
    const auto take = [&](const common::CodeID& code) {
        if (taken.insert(code).second)
            shown.push_back(code);
    };
    for (const auto& [row, code] : m_rowCodes)
        take(code);
    std::ranges::for_each(m_codeList, take);
    std::ranges::for_each(GetSelectedCodes(), take);  // the code tables may lack it
    return shown;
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
    m_pRegionNode->SetStockList(PropertiesOf(ShownList()));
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

// The report's selection, and what it tells and is told by the other diagrams of its page.
#include <algorithm>
#include <utility>

#include "outside/sharedon/PerformanceTesting.h"
#include "reports/table/MiniQuoteReport.h"

BOOL CDrawMiniQuoteReport::SetActiveRow(int row) {
    if (!CDrawTableBase::SetActiveRow(row)) {
        if (GetRowCount() == 1 && m_pRegionNode && m_bVisible) {
            CDrawBaseParam nothing;
            nothing.SetCodeID({});
            m_pRegionNode->SendLayoutNotify(LAYOUT_LINKED_STOCK, &nothing);
        }
        return FALSE;
    }
    if (PageRows() > 0 && row == GetMove().y + GetShowRowCount())  // the blank rest below the last whole row
        RowEnsureVisible(row);
    if (GetActiveRowsCount() == 1)
        m_selection.clear();
    const bool hasCode = GetRowCode(row, m_selectedCode);
    m_selection[row] = hasCode ? m_selectedCode : common::CodeID();
    if (m_pRegionNode)
        AnnounceRow(hasCode);
    return TRUE;
}

void CDrawMiniQuoteReport::AnnounceRow(bool hasCode) {
    AnnounceSelection(*this);
    if (!hasCode || !m_bVisible)
        return;
    CDrawBaseParam param;
    param.SetCodeID(m_selectedCode);
    if (m_page.pageType == PAGE_BLOCK_MEMBERS || IsSelfGroupPage()) {
        m_pRegionNode->SendLayoutNotify(LAYOUT_LINKED_STOCK, &param);
    } else if (m_page.pageType == PAGE_BLOCKS_OF_STOCK || m_page.pageType == PAGE_BLOCK_CATEGORY) {
        const auto block = PropertyOf(m_selectedCode);
        if (!block)
            return;
        param.SetString("block_name", block->name);
        param.SetCodeID(block->code);
        m_pRegionNode->SendLayoutNotify(LAYOUT_BLOCK_CHOSEN, &param);
    }
}

BOOL CDrawMiniQuoteReport::RemoveActiveRow(int row) {
    if (!CDrawTableBase::RemoveActiveRow(row))
        return FALSE;
    m_selection.erase(row);
    GetSelectedCode(m_selectedCode);
    return TRUE;
}

BOOL CDrawMiniQuoteReport::RemoveAllActiveRow() {
    m_selection.clear();
    return CDrawTableBase::RemoveAllActiveRow();
}

void CDrawMiniQuoteReport::SelectOnly(int row) {
    RemoveAllActiveRow();
    SetActiveRow(row);
}

// The selection belongs to the securities: it moves with them when the ranking changes, and nobody needs to be told.
void CDrawMiniQuoteReport::FollowSelection() {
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

bool CDrawMiniQuoteReport::GetSelectedCode(common::CodeID& out) {
    return GetRowCode(GetLastActiveRow(), out);
}

CodeList CDrawMiniQuoteReport::GetSelectedCodes() const {
    CodeList codes;
    for (const auto& [row, code] : m_selection) {
        if (!code.code.empty())
            codes.push_back(code);
    }
    return codes;
}

int CDrawMiniQuoteReport::GetStockList(common::CodeProperty* current, CCodePropertyArray& list) {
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

int CDrawMiniQuoteReport::PublishStockList() {
    CodeList shown;
    for (const auto& [row, code] : m_rowCodes)
        shown.push_back(code);
    if (m_pRegionNode)
        m_pRegionNode->SetStockList(PropertiesOf(shown.empty() ? m_codeList : shown));
    return 1;
}

int CDrawMiniQuoteReport::GotoKLineOrFenShi(const common::CodeID& code) {
    if (code.code.empty())
        g_logger.Info("CDrawMiniQuoteReport::GotoKLineOrFenShi的参数stStock.strCode为空");
    else
        OpenOnPage(code, "");
    return 0;
}

void CDrawMiniQuoteReport::OpenOnPage(const common::CodeID& code, const CString& page) {
    const auto property = PropertyOf(code);
    if (!property || !m_pRegionNode)
        return;
    PublishStockList();
    m_pRegionNode->SetCurStock(property.get(), FALSE);
    OpenSecurity(m_pRegionNode, code, page);
}

void CDrawMiniQuoteReport::NotifySelfGroupEdited() {
    TellGroupsChanged(GetDiagramId());
}

void CDrawMiniQuoteReport::OnTitleBtnClick(int) {
    if (IsSelfGroupPage()) {
        ReloadData(true);
    } else if (!m_toolBarId.IsEmpty()) {
        CDrawBaseParam param;
        param.SetString("toolbar_id", m_toolBarId);
        PostToHost(m_pRegionNode, LINKAGE_TOOL_BUTTON, &param);
    }
}

void CDrawMiniQuoteReport::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    CDrawBaseParam none;
    IDrawBaseParam& told = param ? *param : none;
    switch (id) {
        case LAYOUT_SELECTION_TAKEN:
            if (told.GetInt("this_addr", 0) != GetDiagramId() && !m_fixSelect) {
                RemoveAllActiveRow();
                m_selectedCode = {};
            }
            break;
        case LAYOUT_SELECT_ROW: {
            common::CodeID code;
            if (int row = 0; told.GetCodeID(code).ok && FindRowOfCode(code, row)) {
                RowEnsureVisible(row);
                SelectOnly(row);
            }
            break;
        }
        case LAYOUT_BLOCK_CHOSEN:
            if (m_page.pageType == PAGE_BLOCK_MEMBERS)
                ShowBlock(told);
            break;
        case LAYOUT_SELF_GROUPS_CHANGED:
            if (IsSelfGroupPage() && told.GetInt("message_from", 0) != GetDiagramId()) {
                CPerformanceTesting timing("DiagramMsg_SelfBlock_Changed");
                RefreshGroupName(m_groupName);
                if (m_pTitle)
                    m_pTitle->ModifySItem(m_groupName, 0);
                ReloadData(true);
            }
            break;
        case LAYOUT_WEB_REFRESH: {
            CPerformanceTesting timing("DiagramMsg_RefreshLayout");
            ReloadData(true);
            break;
        }
        case LAYOUT_SETTINGS_CHANGED:
            RenewColors();
            RefreshMarks();
            break;
        case LAYOUT_FONTS_CHANGED:
            OnFontScaleChanged();
            break;
    }
}

void CDrawMiniQuoteReport::ShowBlock(IDrawBaseParam& param) {
    const CString name = param.GetString("block_name", "");
    if (name == m_page.blockName)
        return;
    CPerformanceTesting timing("DiagramMsg_BlockChange");
    m_page.SetBlockName(name);
    param.GetCodeID(m_page.blockCode);
    LeadTitleWith(name);
    param.SetInt("block_change_draw_fenshi", 84);  // for the charts that get the message after this report
    ReloadData(true);
}

void CDrawMiniQuoteReport::LeadTitleWith(const CString& name) {
    if (m_pTitle)
        m_pTitle->ModifySItem(name + " " + m_titleRemainder, 0);
}

void CDrawMiniQuoteReport::SetCodeProperty(const common::CodeProperty* property) {
    CDrawTableBase::SetCodeProperty(property);
    const bool members = m_page.pageType == PAGE_BLOCK_MEMBERS;
    if (!property || (!members && m_page.pageType != PAGE_BLOCKS_OF_STOCK))
        return;
    CPerformanceTesting timing("PT_BLOCKDESCRIP");
    LeadTitleWith(members && property->name.empty() ? "- -" : property->name);
    m_page.blockCode = property->code;
    m_page.SetBlockName(property->name);
    ReloadData(false);
}

// What the report tells and is told by the other diagrams of its page.
#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "reports/table/MiniQuoteReport.h"

// The base class decides first, and a row it accepts needs nothing more. If it refuses while the
// header is the only row, the table is empty, so a visible report sends its neighbours a blank
// code and they are not left with a stock of an earlier list. The result stays FALSE, as no row
// has become active.
BOOL CDrawMiniQuoteReport::SetActiveRow(int row) {
    if (CSecurityTable::SetActiveRow(row))
        return TRUE;
    if (GetRowCount() == 1 && m_pRegionNode && m_bVisible) {
        CDrawBaseParam nothing;
        nothing.SetCodeID({});
        m_pRegionNode->SendLayoutNotify(LAYOUT_LINKED_STOCK, &nothing);
    }
    return FALSE;
}

// What the rows stand for decides the message. Rows of stocks need just the code of the row
// selected last, while rows of blocks also need the block's name, which comes from PropertyOf.
// Without a known property nothing is sent.
void CDrawMiniQuoteReport::LeadNeighbours() {
    if (m_page.pageType == PAGE_BLOCK_MEMBERS || IsSelfGroupPage()) {
        CDrawBaseParam param;
        param.SetCodeID(m_selection.last);
        m_pRegionNode->SendLayoutNotify(LAYOUT_LINKED_STOCK, &param);
    } else if (m_page.pageType == PAGE_BLOCKS_OF_STOCK || m_page.pageType == PAGE_BLOCK_CATEGORY) {
        if (const auto block = PropertyOf(m_selection.last))
            LeadNeighboursTo(*block);
    }
}

void CDrawMiniQuoteReport::LeadNeighboursTo(const common::CodeProperty& block) {
    CDrawBaseParam param;
    param.SetString("block_name", block.name);
    param.SetCodeID(block.code);
    m_pRegionNode->SendLayoutNotify(LAYOUT_BLOCK_CHOSEN, &param);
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
    // A null param is read as an empty one, so the cases below need no test of their own. The base
    // class still gets the original pointer.
    IDrawBaseParam& told = param ? *param : none;
    switch (id) {
        case LAYOUT_SELECTION_TAKEN:
            CSecurityTable::OnLayoutNotify(id, param);
            break;
        case LAYOUT_SELECT_ROW: {
            common::CodeID code;
            // A code that no row shows leaves both selection and scroll position as they are.
            if (int row = 0; told.GetCodeID(code).ok && FindRowOfCode(code, row)) {
                RowEnsureVisible(row);
                SelectOnly(row);
            }
            break;
        }
        case LAYOUT_BLOCK_CHOSEN:
            // Pages that list blocks send this message themselves through LeadNeighboursTo; a page
            // of members is the one that obeys it.
            if (m_page.pageType == PAGE_BLOCK_MEMBERS)
                ShowBlock(told);
            break;
        case LAYOUT_SELF_GROUPS_CHANGED:
            // A message that carries this diagram's own id is passed over. One without a sender
            // counts as coming from 0.
            if (IsSelfGroupPage() && told.GetInt("message_from", 0) != GetDiagramId()) {
                CPerformanceTesting timing("DiagramMsg_SelfBlock_Changed");
                ReloadGroup(true);
                if (m_pTitle)
                    m_pTitle->ModifySItem(m_groupName, 0);
            }
            break;
        case LAYOUT_WEB_REFRESH: {
            CPerformanceTesting timing("DiagramMsg_RefreshLayout");
            if (IsSelfGroupPage())  // another machine of the user may have changed the group
                ISelfBlockManager::instance()->updateSelfBlockFromServer("");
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
    // The name alone decides, so repeated messages about the same block cause no second reload.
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
    // The text is built anew from m_titleRemainder each time, so earlier block names do not pile
    // up in it.
    if (m_pTitle)
        m_pTitle->ModifySItem(name + " " + m_titleRemainder, 0);
}

void CDrawMiniQuoteReport::SetCodeProperty(const common::CodeProperty* property) {
    CDrawTableBase::SetCodeProperty(property);
    const bool members = m_page.pageType == PAGE_BLOCK_MEMBERS;
    if (!property || (!members && m_page.pageType != PAGE_BLOCKS_OF_STOCK))
        return;
    const bool isStock = !property->code.code.empty() && property->code.type != common::TYPE_BLOCK;
    // On a page of members an empty code passes only while no block is known. The title then
    // begins with "- -" if the name is empty too.
    if (members && (isStock || (property->code.code.empty() && !m_page.blockCode.code.empty())))
        return;  // the page comes back with one of the stocks, or asks anew after an outage and has no security
    CPerformanceTesting timing("PT_BLOCKDESCRIP");
    LeadTitleWith(members && property->name.empty() ? "- -" : property->name);
    // On a page of type PAGE_BLOCKS_OF_STOCK this is the code of the stock whose blocks are
    // listed, despite the field's name.
    m_page.blockCode = property->code;
    m_page.SetBlockName(property->name);
    ReloadData(false);
}

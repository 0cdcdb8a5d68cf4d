#include "reports/ranking/GeneralSortUnit.h"

#include <algorithm>

#include "helpers/text/ValueFormat.h"
#include "keyboard/KeyCommands.h"
#include "platform/user/User.h"
#include "reports/ranking/RankingRow.h"
#include "reports/table/CellText.h"

namespace {
constexpr int c_listLength = 10, c_rows = 2 * c_listLength;
}  // namespace

int TitleKeyboardCommand(const common::CodeID& linkCode, int sortType) {
    constexpr int byRise = 3, bySpeed = 12;
    constexpr int fiveMinutes = 4;  // behind the command for one
    // The last row of a market stands for all its other lists.
    constexpr struct {
        int market;
        const char* list;
        int rise, speed;
    } commands[] = {
        {common::MARKET_SH, "B", KEYCMD_RISE_SH_B, KEYCMD_SPEED_SH_B},
        {common::MARKET_SH, "BOND", KEYCMD_RISE_SH_BONDS, KEYCMD_SPEED_SH_BONDS},
        {common::MARKET_SH, "FUND", KEYCMD_RISE_SH_FUNDS, KEYCMD_SPEED_SH_A},
        {common::MARKET_SH, "STAR", KEYCMD_RISE_STAR, KEYCMD_SPEED_STAR},
        {common::MARKET_SH, nullptr, KEYCMD_RISE_SH_A, KEYCMD_SPEED_SH_A},
        {common::MARKET_SZ, "B", KEYCMD_RISE_SZ_B, KEYCMD_SPEED_SZ_B},
        {common::MARKET_SZ, "BOND", KEYCMD_RISE_SZ_BONDS, KEYCMD_SPEED_SZ_BONDS},
        {common::MARKET_SZ, "FUND", KEYCMD_RISE_SZ_FUNDS, KEYCMD_SPEED_SZ_A},
        {common::MARKET_SZ, nullptr, KEYCMD_RISE_SZ_A, KEYCMD_SPEED_SZ_A},
    };
    for (const auto& row : commands) {
        if (row.market == linkCode.market && (!row.list || linkCode.code == row.list))
            return sortType == byRise ? row.rise : sortType == bySpeed ? row.speed + fiveMinutes : -1;
    }
    return -1;
}

int CDrawQuoteGeneralSortUnit::Create(IDrawBaseParam* param) {
    if (!param)
        return 0;
    param->GetCodeID(m_list);
    m_linkCode.fromString(param->GetString("linkCode", "").Str());
    m_byMinutes = param->GetInt("minuteType", 0) != 0;
    m_sortType = param->GetInt("sortType", 0);
    SetStyle(1 | TABLE_SHARE_WIDTH | TABLE_SHARE_HEIGHT | TABLE_SELECT_ONE);
    SetTableMargin(CRect(0, 6, 0, 0));
    CreateTitle(1)->AddBtnItem(param->GetString("title", ""), 16, 0, 1);
    SetColCount(1);
    SetRowCount(c_rows);
    for (int row = 0; row < c_rows; ++row)
        CreateRankingCell(*this, 0.365, 0.3, 0);
    RefreshRows();
    return 1;
}

BOOL CDrawQuoteGeneralSortUnit::SetRect(CRect rect) {
    CDrawTableBase::SetRect(rect);
    if (!rect.IsRectEmpty()) {
        SetRowCount(c_rows);
        SetRowCount(GetShowRowCount());
        FitRankingFigures(*this, rect.Width());
        RefreshRows();
    }
    return TRUE;
}

void CDrawQuoteGeneralSortUnit::SetVisible(BOOL visible) {
    CDrawTableBase::SetVisible(visible);
    if (!visible)
        m_feed.Cancel();
}

int CDrawQuoteGeneralSortUnit::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    m_feed.Cancel();
    if (m_list.code.empty())
        return 1;
    Follow(common::SORT_ASCENDING);
    m_strongestRequest = Follow(common::SORT_DESCENDING);
    return 1;
}

int CDrawQuoteGeneralSortUnit::Follow(int direction) {
    const int field = m_byMinutes ? common::FieldType_RiseSpeed : common::FieldType_ChangeRate;
    g_logger.Info("Subscribe_%d_%d_%s", direction, field, m_list.code);
    return m_feed.SubscribeTable({direction, field, {m_list}, c_listLength, 0, nullptr});
}

void CDrawQuoteGeneralSortUnit::onRealTimeQuoteTable(int id, const common::Result&,
                                                     const std::vector<common::TableQuote>& rows) {
    if (rows.size() > c_listLength)
        return;
    auto& kept = id == m_strongestRequest ? m_strongest : m_weakest;
    kept.resize(std::max(kept.size(), rows.size()));
    std::ranges::copy(rows, kept.begin());
}

// Each half keeps to its side of the line, also while the other has not come.
void CDrawQuoteGeneralSortUnit::RefreshRows() {
    const int half = GetRowCount() / 2;
    const common::CodeID selected = SelectedCode();
    m_rowCodes.assign(c_rows, {});
    for (int row = 0; row < c_rows; ++row) {
        SetCellEmpty(row);
        SetCellType(row, row == half ? DWORD(CELL_LINE_TOP) : 0, row == half ? 0 : DWORD(CELL_LINE_TOP));
    }
    for (const auto& [rows, first] : {std::pair(&m_strongest, 0), std::pair(&m_weakest, half)}) {
        int row = first;
        for (const common::TableQuote& quote : *rows) {
            if (row < first + half && PropertyOf(quote.code))
                WriteRow(row++, quote);
        }
    }
    if (!selected.code.empty() && SelectedCode() != selected)
        FollowSelection(selected);
    InValidate(nullptr, FALSE);
}

// The selection belongs to the security and ends when that leaves the ranking.
void CDrawQuoteGeneralSortUnit::FollowSelection(const common::CodeID& selected) {
    RemoveAllActiveRow();
    const auto now = std::ranges::find(m_rowCodes, selected);
    if (now != m_rowCodes.end())
        CDrawTableBase::SetActiveRow(static_cast<int>(now - m_rowCodes.begin()));
}

void CDrawQuoteGeneralSortUnit::WriteRow(int row, const common::TableQuote& quote) {
    const double measure = m_byMinutes ? quote.riseSpeed : quote.changeRate;
    std::string text = NumberText(measure, 1, 2, VF_PERCENT | VF_ZERO_DASH);
    if (measure > 0 && text != " -")
        text[0] = '+';
    WriteNameAndPrice(*this, row, quote);
    SetCellText(row, RANKING_MEASURE, (text + " ").c_str(), ColorAgainst(measure, 0), 0, 0, 0, 0);
    m_rowCodes[row] = quote.code;
}

common::CodeID CDrawQuoteGeneralSortUnit::SelectedCode() {
    const int row = GetLastActiveRow();
    return row >= 0 && row < static_cast<int>(m_rowCodes.size()) ? m_rowCodes[row] : common::CodeID();
}

BOOL CDrawQuoteGeneralSortUnit::SetActiveRow(int row) {
    const bool isFirst = GetActiveRowsCount() == 0;
    if (!CDrawTableBase::SetActiveRow(row))
        return FALSE;
    if (isFirst)
        AnnounceSelection(*this);
    return TRUE;
}

int CDrawQuoteGeneralSortUnit::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    const int onRow = CDrawTableBase::MouseDBDown(flags, point, mouse);
    if (onRow)
        OpenStock(SelectedCode());
    return onRow;
}

int CDrawQuoteGeneralSortUnit::OnKey(UINT key, UINT repeat, UINT flags) {
    if (key != VK_RETURN || GetLastActiveRow() < 0)
        return CDrawTableBase::OnKey(key, repeat, flags);
    OpenStock(SelectedCode());
    return 1;
}

int CDrawQuoteGeneralSortUnit::GetStockList(common::CodeProperty* current, CCodePropertyArray& list) {
    const auto property = PropertyOf(SelectedCode());
    if (!property)
        return 0;
    *current = *property;
    list.Copy(PropertiesOf(m_rowCodes));
    return 1;
}

void CDrawQuoteGeneralSortUnit::OpenStock(const common::CodeID& code) {
    if (code.code.empty() || !m_pRegionNode)
        return;
    m_pRegionNode->SetStockList(PropertiesOf(m_rowCodes));
    OpenSecurity(m_pRegionNode, code);
}

void CDrawQuoteGeneralSortUnit::OpenLayoutForStock(const CString& page, const common::CodeID& code) {
    m_pRegionNode->SetStockList({});
    OpenSecurity(m_pRegionNode, code, page);
}

void CDrawQuoteGeneralSortUnit::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_PAGE_LEFT)
        m_feed.Cancel();
    else if (id == LAYOUT_TOOLBAR_COMMAND && param)
        OnToolBarCommand(*param);
    else if (id == LAYOUT_SETTINGS_CHANGED && RenewColors())
        InValidate(nullptr, FALSE);
    else if (id == LAYOUT_SELECTION_TAKEN && param && param->GetInt("this_addr", 0) != GetDiagramId())
        RemoveAllActiveRow();
}

void CDrawQuoteGeneralSortUnit::OnToolBarCommand(IDrawBaseParam& param) {
    const common::CodeID code = SelectedCode();
    if (code.code.empty() || !m_pRegionNode)
        return;
    const CString id = param.GetString("id", ""), figure = param.GetString("wparam", "");
    if (id == "fenshi") {
        OpenLayoutForStock("FenShiChart", code);
    } else if (id == "tech") {
        OpenLayoutForStock("TechAnalysis", code);
    } else if (id == "f10") {
        OpenLayoutForStock("F10Info", code);
    } else if (id == "express" && (figure == "江恩正方" || figure == "江恩六角")) {
        CDrawBaseParam message;
        message.SetString("diagram_layout_name", figure == "江恩正方" ? "DiagramJiangeSquare" : "DiagramJiangeHexagon");
        message.SetInt("diagram_msg_id", LINKAGE_STOCK);
        message.SetCodeID(code);
        PostToHost(m_pRegionNode, LINKAGE_OPEN_LAYOUT, &message, "jiange_diagram");
    }
}

void CDrawQuoteGeneralSortUnit::OnTitleBtnClick(int) {
    const int command = TitleKeyboardCommand(m_linkCode, m_sortType);
    if (command == -1)
        return;
    CDrawBaseParam param;
    param.SetInt("keyboard_cmd", command);
    PostToHost(m_pRegionNode, LINKAGE_KEYBOARD_COMMAND, &param);
}

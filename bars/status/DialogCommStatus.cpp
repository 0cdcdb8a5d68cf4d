/*
 * Shows a grid of version facts and, for each kind of quote server, a list to pick a server from.
 * ReadRows collects everything once when the dialog opens, ShowRow turns one row into cells, and
 * OnOK compares the cell texts with the same servers again. OptionOf gives the text on both
 * occasions, so the text itself identifies the choice.
 */
#include "bars/status/DialogCommStatus.h"

#include "bars/status/StatuBar.h"
#include "config/FindSettings.h"
#include "config/ScrollNews.h"
#include "controls/GridCells.h"
#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/IConnectServer.h"
#include "platform/system/Machine.h"

namespace {

constexpr DialogItem c_items[] = {item::Button("确定", IDOK, 233, 183), item::Button("取消", IDCANCEL, 289, 183)};
constexpr DialogTemplate c_status{"系统状态", 0, 0, 347, 203, WS_POPUP | WS_CAPTION | WS_SYSMENU, c_items};
// The id must be the one the constructor passes to CPlainDialog.
const DialogResource c_res1029(ThisModule(), 1029, c_status);

constexpr int c_labelWidth = 150, c_rowHeight = 22;
constexpr COLORREF c_lines = RGB(218, 222, 229);

enum { TEXT_PRODUCT = 10351, TEXT_VERSION, TEXT_START, TEXT_NOT_CONNECTED, TEXT_CONNECTED };

}  // namespace

std::vector<CDialogCommStatus::CommStatusRow> CDialogCommStatus::ReadRows() {
    VersionRecord version;
    ReadVersionRecord((GetModulePath() + "Verstamp.dll").Str(), version);
    std::vector<CommStatusRow> rows{{QuoteText(TEXT_PRODUCT), version.product},
                                    {QuoteText(TEXT_VERSION), version.version},
                                    {QuoteText(TEXT_START), CStatuBar::GetStartTime().Format("%Y-%m-%d %H:%M:%S")}};
    std::map<int, std::vector<common::QuoteServerInfo>> kinds;
    IConnectServer::instance()->getQuoteServerList(kinds);
    // The map yields the kinds in ascending order. A kind without a name is left out, and the "not
    // connected" text stands until ShowRow finds a connected server.
    for (const auto& [kind, servers] : kinds) {
        if (const CString name = GetServerKindName(kind); !name.IsEmpty())
            rows.push_back({name, QuoteText(TEXT_NOT_CONNECTED), servers});
    }
    return rows;
}

CString CDialogCommStatus::OptionOf(const common::QuoteServerInfo& server) {
    constexpr int c_byName = 2;
    IQxScrollNews* settings = FindSettings(&IQXInterfaceMng::GetScrollNews);
    // Without settings the address and port are shown.
    const bool isByName = settings && settings->GetCommStatusSiteDisplay() == c_byName;
    const CString option = isByName ? server.name : server.ip + " : " + std::to_string(server.port);
    return server.connected ? option + "  " + QuoteText(TEXT_CONNECTED) : option;
}

void CDialogCommStatus::ShowRow(int index) {
    constexpr UINT c_showsArrow = 0x40000;
    CommStatusRow& row = m_rows[index];
    CStringArray options;
    for (const common::QuoteServerInfo& server : row.servers) {
        options.Add(OptionOf(server));
        // If several servers are connected, the last one gives the value.
        if (server.connected)
            row.value = OptionOf(server);
    }
    m_grid.SetItemText(index, 0, row.label);
    m_grid.SetItemState(index, 0, GVIS_READONLY);
    if (!options.IsEmpty()) {
        // The cell type must change first, since the cast relies on a CGridCellCombo being there.
        // Rows without servers keep their cell and become read-only.
        m_grid.SetCellType(index, 1, RUNTIME_CLASS(CGridCellCombo));
        static_cast<CGridCellCombo*>(m_grid.GetCell(index, 1))->SetOptions(options);
    }
    m_grid.SetItemState(index, 1, options.IsEmpty() ? GVIS_READONLY : c_showsArrow);
    m_grid.SetItemText(index, 1, row.value);
}

BOOL CDialogCommStatus::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    CRect place;
    GetClientRect(&place);
    place.DeflateRect(3, 3, 3, 40);
    m_rows = ReadRows();
    m_grid.Create(place, this, 101, WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP);
    m_grid.SetGridBkColor(GetSysColor(COLOR_WINDOW));  // a quote grid is dark, dialogs are light
    m_grid.SetTextBkColor(GetSysColor(COLOR_WINDOW));
    m_grid.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    m_grid.SetGridLineColor(c_lines);
    m_grid.EnableSelection(FALSE);
    m_grid.SetFrameFocusCell(FALSE);
    m_grid.SetDefCellHeight(c_rowHeight);
    m_grid.SetColumnCount(2);
    m_grid.GetClientRect(&place);
    m_grid.SetColumnWidth(0, c_labelWidth);
    // The second column takes the rest: a client width of 480 leaves 330.
    m_grid.SetColumnWidth(1, place.Width() - c_labelWidth);
    m_grid.SetRowCount(static_cast<int>(m_rows.size()));
    for (int row = 0; row < std::ssize(m_rows); ++row)
        ShowRow(row);
    return TRUE;
}

// The first click opens the list of servers.
BOOL CDialogCommStatus::OnNotify(WPARAM id, LPARAM lParam, LRESULT* result) {
    // Notifications begin with the NMHDR part, so its fields can be tested first; row and col are
    // read just when the grid has sent a click.
    const auto& notice = *reinterpret_cast<const GV_NOTIFYINFO*>(lParam);
    if (notice.hdr.hwndFrom == m_grid.m_hWnd && notice.hdr.code == UINT(NM_CLICK))
        m_grid.OnEditCell(notice.row, notice.col, {}, VK_LBUTTON);
    return CPlainDialog::OnNotify(id, lParam, result);
}

void CDialogCommStatus::OnOK() {
    SetFocus();  // a cell that is being edited takes its text
    for (int row = 0; row < std::ssize(m_rows); ++row) {
        for (const common::QuoteServerInfo& server : m_rows[row].servers) {
            // The connected server is skipped, and its text carries a suffix the others lack, so
            // leaving a row alone connects nothing. The "not connected" text matches no option
            // either.
            if (!server.connected && m_grid.GetItemText(row, 1) == OptionOf(server))
                IConnectServer::instance()->connect(server.serverId);
        }
    }
    EndDialog(IDOK);
}

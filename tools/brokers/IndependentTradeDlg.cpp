#include "tools/brokers/IndependentTradeDlg.h"

#include <string>

#include "config/Miscellany.h"
#include "helpers/text/Paths.h"
#include "platform/mfc/Dc.h"
#include "platform/system/Files.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"
#include "tools/brokers/InstallDialogs.h"
#include "tools/brokers/Launch.h"
#include "tools/core/Services.h"

namespace {

using Dlg = CIndependentTradeDlg;

constexpr int c_searchPictureOffset = 20;

constexpr DialogItem c_items[] = {
    item::Edit(Dlg::c_searchId, 22, 28, 110),
    {"Static", "Lumarin智能投顾云平台   专注网上交易", Dlg::c_bannerId, 7, 7, 626, 14, SS_CENTER},
    item::Label("输入券商名称或拼音首字母", 138, 30, 150),
    {"Static", "", Dlg::c_tilesId, 7, 46, 390, 250, SS_LEFT},
    {"Static", "", Dlg::c_brokerId, 406, 47, 168, 12, SS_LEFT | SS_NOPREFIX},
    item::Button("开始下载", Dlg::c_downloadId, 583, 46),
    {PROGRESS_CLASS, "", Dlg::c_progressId, 406, 66, 227, 8, 0},
    item::Label("", 406, 78, 227, Dlg::c_receivedId),
    item::List(Dlg::c_listId, 406, 92, 227, 184),
    item::Button("设置默认", Dlg::c_defaultId, 475, 282),
    item::Button("删除委托", Dlg::c_deleteId, 529, 282),
    item::Button("开始委托", Dlg::c_launchId, 583, 282),
};
constexpr DialogTemplate c_template{"委托设置", 0, 0, 640, 303, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

}  // namespace

BEGIN_MESSAGE_MAP(CIndependentTradeDlg, CInstallerDialog)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_DESTROY()
ON_EN_CHANGE(c_searchId, OnSearchChange)
ON_BN_CLICKED(c_downloadId, OnStartDownload)
ON_BN_CLICKED(c_defaultId, OnSetDefault)
ON_BN_CLICKED(c_deleteId, OnDeleteProgram)
ON_BN_CLICKED(c_launchId, OnStartProgram)
ON_NOTIFY(NM_DBLCLK, c_listId, OnListDoubleClick)
ON_NOTIFY(HDN_ITEMDBLCLICK, 0, OnListDoubleClick)
END_MESSAGE_MAP()

// The program starts when the list is saved: a repair writes a new path, which the list would overwrite.
void CIndependentTradeDlg::Run(CWnd* parent) {
    CIndependentTradeDlg dialog(parent);
    dialog.DoModal();
    if (const TradeProgramItem* program = dialog.m_toStart) {
        const CString parameter = program->needsDownload ? CString() : CellParameter(program->cellId);
        LaunchIndependentTrade(program->path, parameter, dialog.m_type, program->name);
    }
}

BOOL CIndependentTradeDlg::OnInitDialog() {
    CInstallerDialog::OnInitDialog();
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_bannerId), "redbigboldfontstatic");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_searchId), "searchedit");
    Facette_Static_SetFontEx(::GetDlgItem(m_hWnd, c_brokerId), HFONT(GetStockObject(SYSTEM_FIXED_FONT)), TRUE);
    m_tiles.LayoutTiles(RectOf(c_tilesId));
    return TRUE;
}

void CIndependentTradeDlg::Fill() {
    GetDlgItem(c_tilesId)->ShowWindow(SW_HIDE);
    m_searchPicture.Load(GetFolderByKind(FOLDER_SKIN) + "KZRSkins\\Default\\search_static.png");
    m_list.SubclassDlgItem(c_listId, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    m_list.InsertColumn(0, "状态", LVCFMT_LEFT, 85);
    m_list.InsertColumn(1, "序号", LVCFMT_LEFT, 100);
    m_list.InsertColumn(2, "委托名称", LVCFMT_LEFT, RectOf(c_listId).Width() - 215);
    LoadCatalogue();
    LoadProgramList();
    ShowProgramList();
}

void CIndependentTradeDlg::LoadCatalogue() {
    const std::vector<TradeProgramList> lists = ReadTradeCatalogue();
    if (lists.empty())
        return;
    m_type = lists.front().type;
    m_tiles.Load(lists.front().items);
}

void CIndependentTradeDlg::LoadProgramList() {
    IQxMiscellany* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    if (!settings)
        return;
    CStringArray names, paths;
    CUIntArray cellIds;
    CString defaultName, defaultPath;
    int defaultCell = 0;
    settings->GetIndependentTradeList(m_type, &names, &paths, &cellIds);
    settings->GetDefaultIndependentTrade(m_type, &defaultName, &defaultPath, &defaultCell);
    for (int i = 0; i < names.GetSize(); ++i) {
        for (TradeProgramItem& entry : m_tiles.Entries()) {
            if (entry.name != names[i] || entry.isAdded || paths[i].IsEmpty() || !files::Exists(paths[i].Str()))
                continue;
            entry.isAdded = true;
            entry.path = paths[i];
            entry.cellId = static_cast<int>(cellIds[i]);
            m_programs.push_back(&entry);
            if (entry.name == defaultName)
                m_default = &entry;
        }
    }
}

void CIndependentTradeDlg::SaveProgramList() {
    IQxMiscellany* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    if (!settings || m_tiles.Entries().empty())  // a catalogue that could not be read must not cost the user his list
        return;
    CStringArray names, paths;
    CUIntArray cellIds;
    for (const TradeProgramItem* program : m_programs) {
        names.Add(program->name);
        paths.Add(program->path);
        cellIds.Add(program->cellId);
    }
    settings->SetIndependentTradeList(m_type, names, paths, cellIds);
    settings->SetDefaultIndependentTrade(m_type, m_default ? m_default->name : CString());
    TellSettingsChanged(Delivery::Queued);
}

void CIndependentTradeDlg::OnDestroy() {
    SaveProgramList();
    CInstallerDialog::OnDestroy();
}

CRect CIndependentTradeDlg::RectOf(int id) {
    CRect rect;
    ::GetWindowRect(::GetDlgItem(m_hWnd, id), &rect);
    ScreenToClient(&rect);
    return rect;
}

void CIndependentTradeDlg::OnSize(UINT type, int width, int height) {
    CInstallerDialog::OnSize(type, width, height);
    m_tiles.LayoutTiles(RectOf(c_tilesId));
}

void CIndependentTradeDlg::OnPaint() {
    CPaintDC dc(this);
    const CRect search = RectOf(c_searchId);
    m_searchPicture.Draw(dc, search.left - c_searchPictureOffset,
                         search.top + (search.Height() - m_searchPicture.GetHeight()) / 2);
    m_tiles.PaintTiles(dc, m_selected);
}

void CIndependentTradeDlg::ShowSelection() {
    const bool canAdd = m_selected && !m_selected->isAdded;
    if (!canAdd && ::GetFocus() == ::GetDlgItem(m_hWnd, c_downloadId))
        GotoDlgCtrl(&m_list);  // a disabled control would keep the keys
    GetDlgItem(c_downloadId)->EnableWindow(canAdd);
    SetDlgItemText(c_brokerId, m_selected ? m_selected->name : CString());
    InvalidateRect(m_tiles.Area(), FALSE);
}

void CIndependentTradeDlg::ShowDownload() {
    SetDlgItemText(c_downloadId, text::InUsersCharacters(IsDownloading() ? "取消下载" : "开始下载"));
    SetDlgItemText(c_receivedId, text::InUsersCharacters(IsDownloading() ? "正在连接" : ""));
    SendDlgItemMessage(c_progressId, PBM_SETPOS, 0);
}

void CIndependentTradeDlg::ShowProgramList() {
    m_list.DeleteAllItems();
    for (const TradeProgramItem* program : m_programs)
        InsertListRow(*program);
    ShowSelection();
}

void CIndependentTradeDlg::InsertListRow(const TradeProgramItem& entry) {
    const int row = m_list.InsertItem(m_list.GetItemCount(), &entry == m_default ? "默认启动" : "");
    m_list.SetItemText(row, 1, std::to_string(row + 1).c_str());
    m_list.SetItemText(row, 2, entry.name);
}

void CIndependentTradeDlg::Choose(TradeProgramItem* entry) {
    if (!entry || IsDownloading())
        return;
    m_selected = entry;
    ShowSelection();
}

void CIndependentTradeDlg::OnSearchChange() {
    const CString wanted = TrimmedText(*this, c_searchId).MakeUpper();
    for (TradeProgramItem& entry : m_tiles.Entries())
        entry.isMatch = entry.Matches(wanted);
    m_searchFrom = 0;
    InvalidateRect(m_tiles.Area(), FALSE);
}

// Enter in the search box chooses the broker that was found, and once more the next one. It closes nothing.
void CIndependentTradeDlg::OnOK() {
    std::vector<TradeProgramItem>& entries = m_tiles.Entries();
    for (size_t i = 0; i < entries.size() && ::GetFocus() == ::GetDlgItem(m_hWnd, c_searchId); ++i) {
        const size_t at = (m_searchFrom + i) % entries.size();
        if (!entries[at].isMatch)
            continue;
        m_searchFrom = at + 1;
        return Choose(&entries[at]);
    }
}

void CIndependentTradeDlg::OnStartDownload() {
    if (IsDownloading()) {
        if (AskToStop("正在下载....是否需要停止"))
            ShowDownload();
        return;
    }
    if (!m_selected)
        return;
    if (!m_selected->needsDownload)
        return AddToProgramList(*m_selected);
    if (AddIfInstalled(*m_selected))
        return;
    StartDownload(m_selected->addresses);
    ShowDownload();
}

void CIndependentTradeDlg::OnDownloadProgress(int percent, double bytes) {
    CString size;
    size.Format("%.2fKB", bytes / 1024);
    if (bytes > 0)
        SetDlgItemText(c_receivedId, size);
    SendDlgItemMessage(c_progressId, PBM_SETPOS, percent);
}

void CIndependentTradeDlg::OnDownloadDone(const CString& installer) {
    ShowDownload();
    if (CIndependentTipDialog(installer, m_selected->name, this).DoModal() == IDOK && m_hWnd &&
        !AddIfInstalled(*m_selected))
        TellNotInstalled();
}

bool CIndependentTradeDlg::AddIfInstalled(TradeProgramItem& entry) {
    if (!FindInstalledProgram(entry, entry.path))
        return false;
    AddToProgramList(entry);
    return true;
}

void CIndependentTradeDlg::AddToProgramList(TradeProgramItem& entry) {
    if (entry.isAdded)
        return;
    entry.isAdded = true;
    if (m_programs.empty())
        m_default = &entry;
    m_programs.push_back(&entry);
    InsertListRow(entry);
    ShowSelection();
}

TradeProgramItem* CIndependentTradeDlg::SelectedProgram() {
    const size_t row = m_list.GetNextItem(-1, LVNI_SELECTED);
    return row < m_programs.size() ? m_programs[row] : nullptr;
}

void CIndependentTradeDlg::OnSetDefault() {
    if (!SelectedProgram())
        return;
    m_default = SelectedProgram();
    for (int row = 0; row < std::ssize(m_programs); ++row)
        m_list.SetItemText(row, 0, m_programs[row] == m_default ? "默认启动" : "");
}

void CIndependentTradeDlg::OnDeleteProgram() {
    TradeProgramItem* program = SelectedProgram();
    if (!program)
        return;
    program->isAdded = false;
    std::erase(m_programs, program);
    if (!m_default || m_default == program)
        m_default = m_programs.empty() ? nullptr : m_programs.front();
    ShowProgramList();
}

void CIndependentTradeDlg::OnStartProgram() {
    m_toStart = SelectedProgram();
    if (m_toStart)
        EndDialog(IDCANCEL);
}

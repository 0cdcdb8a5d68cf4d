#include "tools/brokers/InstallDialogs.h"

#include "config/Miscellany.h"
#include "helpers/text/StringTableRef.h"
#include "tools/core/Services.h"

namespace {

constexpr DialogItem c_tipItems[] = {
    item::Label("       正在安装 %s，请稍候。。。", 7, 20, 196, CIndependentTipDialog::c_textId),
};
constexpr DialogTemplate c_tip{"提示", 0, 0, 210, 50, item::c_dialog, c_tipItems};
const DialogResource c_tipResource(ThisModule(), CIndependentTipDialog::IDD, c_tip);

constexpr DialogItem c_repairItems[] = {
    item::Label("正在修复：", 10, 12, 44),
    item::Label("", 54, 12, 156, CTradeRepairDlg::c_brokerId),
    {PROGRESS_CLASS, "", CTradeRepairDlg::c_progressId, 10, 28, 200, 8, 0},
    item::Button("取消修复", CTradeRepairDlg::c_stopId, 160, 45),
};
constexpr DialogTemplate c_repair{"委托修复", 0, 0, 220, 66, item::c_dialog, c_repairItems};
const DialogResource c_repairResource(ThisModule(), CTradeRepairDlg::IDD, c_repair);

}  // namespace

void TellNotInstalled() {
    tools::Tell("委托程序没有安装成功，请重新安装!");
}

void CIndependentTipDialog::Fill() {
    CString pattern;
    GetDlgItemText(c_textId, pattern);
    SetDlgItemText(c_textId, FillIn(pattern, m_broker));
    InBackground(GetMailbox(), [this, installer = m_installer] {
        RunInstaller(installer);
        return [this] { EndDialog(IDOK); };
    });
}

BEGIN_MESSAGE_MAP(CTradeRepairDlg, CInstallerDialog)
ON_BN_CLICKED(c_stopId, OnCancel)
END_MESSAGE_MAP()

void CTradeRepairDlg::Fill() {
    SetDlgItemText(c_brokerId, m_program.name);
    StartDownload(m_program.addresses);
}

void CTradeRepairDlg::OnDownloadProgress(int percent, double) {
    SendDlgItemMessage(c_progressId, PBM_SETPOS, percent);
}

void CTradeRepairDlg::OnDownloadDone(const CString& installer) {
    InBackground(GetMailbox(), [this, installer] {
        RunInstaller(installer);
        return [this] { OnRepairInstalled(); };
    });
}

void CTradeRepairDlg::OnRepairInstalled() {
    const std::optional<CString> path = FindProgramInMenu(m_program.name, m_program.programName);
    IQxMiscellany* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    if (!path || !settings) {
        TellNotInstalled();
        return EndDialog(IDCANCEL);
    }
    m_program.path = *path;
    settings->SetIndependentTradePath(m_type, m_program.name, *path);
    EndDialog(IDOK);
}

void CTradeRepairDlg::OnCancel() {
    if (!IsDownloading() || AskToStop("当前正在修复中，是否需要中止修复？"))
        EndDialog(IDCANCEL);
}

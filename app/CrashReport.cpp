/*
 * Runs in the newly started process after a crash: asks the user if wanted, starts the reporting
 * program with the dump and the log, and starts the restarter if the user chose that. Report()
 * refuses a bad name first, then takes both answers from the dialog, and only then looks up the
 * address to send to. A program that cannot be started is logged and does not change the result.
 */
#include <tinyxml.h>

#include "app/CrashHandler.h"
#include "app/Log.h"
#include "app/SystemDocuments.h"
#include "app/ValtriApp.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Dialog.h"
#include "platform/system/Paths.h"

// What follows a crash, in a healthy process.

namespace {

constexpr DialogItem c_items[] = {
    {"Static", "", 1177, 7, 7, 245, 41, SS_LEFT},
    {"Button", "发送错误日志", 1178, 7, 55, 80, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Button", "重启系统", IDOK, 148, 83, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "退出", IDCANCEL, 202, 83, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
};
constexpr DialogTemplate c_warning{"崩溃提醒", 0, 0, 259, 104, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                   c_items};
const DialogResource c_res345(ThisModule(), 345, c_warning);

class CCrashWarningDlg : public CDialog {
public:
    CCrashWarningDlg() : CDialog(345) {}

    int m_send = TRUE;

protected:
    BOOL OnInitDialog() override {
        // Set before the base class, whose OnInitDialog() runs DoDataExchange() and so puts this
        // text and the ticked box on the screen.
        m_text = GetStringTable().GetString(10103, "system", "程序遇到问题，需要关闭。您可以重新启动系统，或退出。");
        CDialog::OnInitDialog();
        CenterWindow();
        return TRUE;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        CDialog::DoDataExchange(exchange);
        DDX_Text(exchange, 1177, m_text);
        DDX_Check(exchange, 1178, m_send);
    }
    // The box counts whatever the user chooses.
    void OnCancel() override {
        // CDialog::OnCancel() does not read the controls; without this, unticking the box and
        // leaving would still send.
        UpdateData();
        CDialog::OnCancel();
    }

private:
    CString m_text;
};

// Only the installation says where reports go.
CString ReportAddress() {
    ReadSystemConfig(CValtriApp::Get().GetSysConfig());
    const TiXmlHandle document(&CValtriApp::Get().GetSysConfig());
    const TiXmlElement* dump = document.FirstChildElement("SysConfig").FirstChildElement("Dump").ToElement();
    const char* address = dump ? dump->Attribute("name") : nullptr;
    // An absent Dump element or name attribute gives an empty address, and Report() then sends
    // nothing.
    return address ? address : "";
}

}  // namespace

// Puts the arguments into one line. A dump D.dmp and a log L.log give strDumpPath="D.dmp$L.log"
// and strExtraPath="D.dmpData"; a version 5.2 appears as _V5_2 after the product name.
CString crash::ReporterArguments(const CString& dump, const CString& log, const CString& address, bool ask) {
    IVersionDefine& version = *IVersionDefine::instance();
    CString product = version.GetProductName(version.GetEdition()) + "_V" + version.GetVersion();
    product.Replace(".", "_");
    CString text;
    text.Format("strDumpPath=\"%s$%s\" strExtraPath=\"%s\" strPostUrl=%s strVersion=%s strShowDlg=%d", dump, log,
                dump + "Data", address, product, ask ? 1 : 0);
    return text;
}

int crash::Report(const CString& name, bool ask) {
    const CString dump = GetFolderByKind(FOLDER_BIN) + "Record\\" + name;
    if (!paths::IsPlainName(name.Str()))  // the dump itself may be missing, as on a full disk or a read-only stick
        return 1;
    // These hold when nobody is asked: the dump is sent and nothing restarts.
    bool send = true, restart = false;
    if (ask) {
        CCrashWarningDlg dialog;
        restart = dialog.DoModal() == IDOK;
        send = dialog.m_send != FALSE;
    }
    const CString installation = IFilePath::instance()->GetFolderString(1);
    const CString address = ReportAddress();
    if (send && !address.IsEmpty()) {
        IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
        // Without settings the upload is silent; strShowDlg becomes 1 only when the setting is 0.
        const bool isSilent = !settings || settings->GetSilentUpLoadDump() != 0;
        const CString log = GetFolderByKind(FOLDER_BIN) + "log\\corvalen.log";
        if (!IFilePath::instance()->StartProgram(GetFolderByKind(FOLDER_BIN) + "Faultcap.exe",
                                                 ReporterArguments(dump, log, address, !isSilent), 1))
            valtriLog.Error("the crash reporter cannot be started");
    }
    if (restart && !IFilePath::instance()->StartProgram(installation + "\\Reboot.exe", "restart", 1))
        valtriLog.Error("the restarter cannot be started");
    return 0;
}

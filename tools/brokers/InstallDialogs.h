#pragma once

#include "tools/brokers/InstallerDialog.h"
#include "tools/brokers/TradeProgram.h"

void TellNotInstalled();  // the installer has ended, and its program is not there

// Stands while a downloaded installer runs. OK: it has ended.
class CIndependentTipDialog : public CPlainDialog {
public:
    enum { IDD = 10025, c_textId = 101 };

    CIndependentTipDialog(CString installer, CString broker, CWnd* parent)
        : CPlainDialog(IDD, parent), m_installer(std::move(installer)), m_broker(std::move(broker)) {}

private:
    void Fill() override;
    void OnOK() override {}  // Enter does not hurry the installer

    const CString m_installer, m_broker;
};

// Downloads and installs a broker's program anew. OK: it is there, and the user's list has its path.
class CTradeRepairDlg : public CInstallerDialog {
public:
    enum { IDD = 10024, c_stopId = 1015, c_brokerId = 10078, c_progressId = 10184 };

    CTradeRepairDlg(TradeProgramItem program, int type, CWnd* parent)
        : CInstallerDialog(IDD, parent), m_program(std::move(program)), m_type(type) {}

    const CString& InstalledPath() const { return m_program.path; }

private:
    void Fill() override;
    void OnDownloadProgress(int percent, double) override;
    void OnDownloadDone(const CString& installer) override;
    void OnDownloadFailed() override { EndDialog(IDCANCEL); }
    void OnRepairInstalled();
    void OnOK() override {}
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

    TradeProgramItem m_program;
    const int m_type;
};

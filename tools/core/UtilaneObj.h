#pragma once

#include <atomic>
#include <memory>

#include "tools/Utilane.h"

// The service "Utilane.MainInterface": leads each call to its dialog, and owns the windows that do not block.
class CUtilaneObj final : public IUtilane {
public:
    static CUtilaneObj& Get();

    void RunMenuCommand(const CString& command, const CString& parameter);
    void Open();
    void Close();  // the main window ends: later calls do nothing

    int MsgBox(const char* text, const char* caption, UINT style) override;
    void PushSystemMessage(common::MessageItem* message) override;
    int ShowWebPopup(const CString& url, const CString& caption, const CRect& rect) override;
    int ShowHtmlPage(const CString& url, const CString& caption, const CRect& rect) override;
    void ShowRelatedInfo(const common::CodeProperty* code) override;
    void ShowBlockAdscription(const common::CodeID* code) override;
    void ShowAssociatedSpecies(const common::CodeProperty* code, CWnd* parent) override;
    void ShowStockWarning(const CodeArray& codes, int reserved) override;
    int SelectStocks(CodeArray& out, CWnd* parent) override;
    int ShowSelfBlockMng(const CodeArray& codes, int, int) override;
    void ShowSelfBlockMngWnd(CWnd* parent) override;
    void BatchAddSelfBlock(const CodeArray& codes, CWnd* parent) override;
    void ShowSelfStockInput(CWnd* parent) override;
    int ShowTechUnionSaveAs(int chartKind, const std::vector<CString>& indicators, double mainShare) override;
    IDataToFileMng* GetDataOutputMng() override;
    void PrintPreview(IPrintFrameNotify* target) override;
    void PrintDiagram(IPrintFrameNotify* target) override;
    int ShowSystemSet(int page, int reserved) override;
    int ShowShortWizardFilter(CUIntArray* out, CWnd* parent) override;
    int ShowDownloadData(const CodeArray& codes, int showCommand) override;
    int IsDownloading() override;
    void ShowIndependentTrade(CWnd* parent) override;
    void ShowUserDefinedInfoMgr() override;
    void ShowWarningSystem(int mode) override;
    void ShowWelcome() override;
    int IsClipboardMonitorOn() override;
    void ShowIntelligentService(int mode) override;

private:
    struct Windows;

    CUtilaneObj();
    ~CUtilaneObj();

    std::unique_ptr<Windows> m_windows;
    std::atomic<bool> m_isClosed{false};
};

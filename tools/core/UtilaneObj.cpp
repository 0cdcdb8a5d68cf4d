#include "tools/core/UtilaneObj.h"

#include "platform/mfc/Wnd.h"
#include "tools/core/Services.h"

struct CUtilaneObj::Windows {};

CUtilaneObj::CUtilaneObj() : m_windows(std::make_unique<Windows>()) {}
CUtilaneObj::~CUtilaneObj() = default;

CUtilaneObj& CUtilaneObj::Get() {
    static CUtilaneObj service;
    return service;
}

void CUtilaneObj::Close() {
    m_isClosed = true;
}

void CUtilaneObj::RunMenuCommand(const CString&, const CString&) {}
int CUtilaneObj::ShowWebPopup(const CString&, const CString&, const CRect&) {
    return 0;
}
int CUtilaneObj::ShowHtmlPage(const CString&, const CString&, const CRect&) {
    return 0;
}
void CUtilaneObj::ShowRelatedInfo(const common::CodeProperty*) {}
void CUtilaneObj::ShowBlockAdscription(const common::CodeID*) {}
void CUtilaneObj::ShowAssociatedSpecies(const common::CodeProperty*, CWnd*) {}
void CUtilaneObj::ShowStockWarning(const CodeArray&, int) {}
int CUtilaneObj::SelectStocks(CodeArray&, CWnd*) {
    return 0;
}
int CUtilaneObj::ShowSelfBlockMng(const CodeArray&, int, int) {
    return 0;
}
void CUtilaneObj::ShowSelfBlockMngWnd(CWnd*) {}
void CUtilaneObj::BatchAddSelfBlock(const CodeArray&, CWnd*) {}
void CUtilaneObj::ShowSelfStockInput(CWnd*) {}
int CUtilaneObj::ShowTechUnionSaveAs(int, const std::vector<CString>&, double) {
    return 0;
}
IDataToFileMng* CUtilaneObj::GetDataOutputMng() {
    return nullptr;
}
void CUtilaneObj::PrintPreview(IPrintFrameNotify*) {}
void CUtilaneObj::PrintDiagram(IPrintFrameNotify*) {}
int CUtilaneObj::ShowSystemSet(int, int) {
    return 0;
}
int CUtilaneObj::ShowShortWizardFilter(CUIntArray*, CWnd*) {
    return 0;
}
int CUtilaneObj::ShowDownloadData(const CodeArray&, int) {
    return 0;
}
int CUtilaneObj::IsDownloading() {
    return 0;
}
void CUtilaneObj::ShowIndependentTrade(CWnd*) {}
void CUtilaneObj::ShowUserDefinedInfoMgr() {}
void CUtilaneObj::ShowWarningSystem(int) {}
void CUtilaneObj::ShowWelcome() {}
int CUtilaneObj::IsClipboardMonitorOn() {
    return 0;
}
void CUtilaneObj::ShowIntelligentService(int) {}

/*
 * Opens modal dialogs for the alert settings of a security, for a questionnaire and for the
 * agreements of orders. A call that shows a dialog returns only after it has closed, and the
 * updates that depend on it follow then.
 */
#include "web/DlgCefPopMgr.h"

#include "config/QuoteSys.h"
#include "marketdata/IMessages.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/VersionDefine.h"
#include "web/dialogs/DlgCCM.h"
#include "web/dialogs/Popups.h"
#include "web/plugin/Services.h"

IQxQuoteSys* CDlgCefPopMgr::_getQuoteSys() {
    return FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

void CDlgCefPopMgr::ShowDingPanDlg(common::CodeID& code) {
    IQxQuoteSys* settings = _getQuoteSys();
    if (!settings)
        return;
    const common::CodeID watched = code;  // the caller's may change under the dialog
    const CString address = WithToken(WithQuery(settings->GetDPUrl(), "stockCode", watched.toString()));
    CDlgCefDpPop dialog;
    dialog.SetUrl(WithQuery(address, "client_type", std::to_string(IVersionDefine::instance()->GetClientType())).Str());
    dialog.SetCaption("盯盘预警设置");
    dialog.SetSize({450, 600});
    dialog.DoModal();
    // The page may have changed the alerts, so the stock's data is updated after the dialog.
    ISelfBlockManager::instance()->updateStockDingPanData(watched);
}

void CDlgCefPopMgr::ShowQuestionnaireDlg(std::string& address, bool closable) {
    if (!IsWebAddress(address))
        return;
    // The caller's string is changed too: it has the token afterwards.
    address = WithToken(address).Str();
    CDlgCefDpPop dialog;
    dialog.SetQuestionnaire(address, closable);
    dialog.DoModal();
    CThreadPool::instance()->addTask([] { IMessages::instance()->postCloseQuestionnaireSyncToServer(); });
}

void CDlgCefPopMgr::ShowAgreementFrame(const AgreementFrameData& data) {
    // One order at a time: the next dialog opens when the one before has closed.
    for (const auto& [orderNo, order] : data.orders)
        CDlgCCM(data.documents, orderNo).DoModal();
}

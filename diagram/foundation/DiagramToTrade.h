#pragma once

#include "app/Verbs.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "helpers/window/BizDialog.h"

// The way from the quote pages to the trading panel.
class CDiagramToTrade {
public:
    // Shows the trading panel and asks it to cancel an order: it decides which.
    static void CancelTradeOrder(CQXBizDialog* host) {
        auto* main = MainWnd();
        IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
        if (!host || !main || !system || system->GetSupportTrade() != 1 || system->GetTradeName().IsEmpty())
            return;
        const CString panel = system->GetTradeName();
        const CString owner = "public_owner";
        if (!main->IsPanelVisible(panel, owner))
            ShowPanel(panel);
        if (!main->IsPanelVisible(panel, owner))
            return;
        CLinkageParam bag;
        host->PostLinkageMsg(LINKAGE_CANCEL_ORDER, &bag);
    }
};

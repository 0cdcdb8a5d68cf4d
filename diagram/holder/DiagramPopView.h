#pragma once

#include "diagram/holder/DiagramViewBase.h"

// An analysis page in a window of its own: the two Gann pages, the ranking, the history recall, the short-term wizard
// and the depth analysis.
class CDiagramPopView : public CDiagramViewBase {
public:
    BOOL CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) override;
    void InitView() override;
    void OnLinkageMsg(CLinkageParam* event) override;
    BOOL OnKeyboardCommand(WPARAM kind, LPARAM value) override;

private:
    void OnStockLinkage(CLinkageParam* event);
    void OnOpenLayout(CLinkageParam* event);
    void OnSecurityOpened();
    LRESULT OnTakeKeys(WPARAM, LPARAM);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    DECLARE_MESSAGE_MAP()
};

#pragma once

#include "diagram/holder/DiagramViewBase.h"

// One diagram alone, for the windows that other modules open through the layer factory.
class CDiagramSingleView : public CDiagramViewBase {
public:
    // The layout is the diagram's name.
    BOOL CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) override;
    BOOL OnKeyboardStock(const common::CodeProperty* stock) override;
    void OnLinkageMsg(CLinkageParam* event) override;

private:
    void HandOn(UINT message, UINT key, UINT repeat, UINT flags);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags) { HandOn(WM_UNUSED_KEY, key, repeat, flags); }
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags) { HandOn(WM_UNUSED_SYSKEY, key, repeat, flags); }
    DECLARE_MESSAGE_MAP()
};

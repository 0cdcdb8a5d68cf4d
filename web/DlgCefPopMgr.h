#pragma once

#include <string>

#include "common/CodeID.h"

class IQxQuoteSys;
struct AgreementFrameData;

// The browser's modal pop-ups. Made on the stack, on the user-interface thread.
class __attribute__((visibility("default"))) CDlgCefPopMgr {
public:
    virtual ~CDlgCefPopMgr() = default;

    void ShowDingPanDlg(common::CodeID& code);                       // the page where a security is watched
    void ShowQuestionnaireDlg(std::string& address, bool closable);  // the address gets the user's token
    void ShowAgreementFrame(const AgreementFrameData& data);         // one window for each order

private:
    IQxQuoteSys* _getQuoteSys();
};

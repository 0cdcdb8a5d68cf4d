#pragma once

#include "marketdata/IMessages.h"
#include "platform/mfc/Dialog.h"

// The three documents that the user reads and accepts for one order. Only its button ends the window.
class CDlgCCM : public CDialog {
public:
    CDlgCCM(std::vector<AgreementDocument> documents, std::string orderNo, CWnd* parent = nullptr);

private:
    bool WriteDocuments();
    void FitToTitles();

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    afx_msg void OnDocument(UINT id);
    afx_msg void OnAgree();
    DECLARE_MESSAGE_MAP()

    const std::vector<AgreementDocument> m_documents;
    const std::string m_orderNo;
    bool m_isReadable = false;
};

/*
 * Declares a dialog that leaves its result, the ids of the unticked rows, in a public array for
 * the caller to read.
 */
#pragma once

#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Containers.h"
#include "tools/core/RowList.h"

// Which kinds of events the short-term wizard shows.
class CShortWizardFilterDlg : public CPlainDialog {
public:
    // c_allId and c_invertId must stay neighbours, as one command range covers both.
    enum { IDD = 7020, c_listId = 101, c_allId, c_invertId };

    explicit CShortWizardFilterDlg(CWnd* parent) : CPlainDialog(IDD, parent) {}

    CUIntArray m_switchedOff;  // after OK

private:
    void Fill() override;
    void OnOK() override;
    afx_msg void OnTickAll(UINT id);
    DECLARE_MESSAGE_MAP()

    CRowList m_list;
    // The id of each row of m_list, by row number.
    CUIntArray m_ids;
};

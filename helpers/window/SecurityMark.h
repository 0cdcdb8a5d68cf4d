#pragma once

#include <optional>
#include <vector>

#include "common/CodeID.h"
#include "config/UserDataCfg.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Controls.h"

// The marks that the user gives securities: ten numbered ones, and texts.
constexpr int c_markTypes = 10, c_textMark = -1;

const QxCodeMark* FindMark(const common::CodeID& code);  // null: none
void StoreMark(const common::CodeID& code, int type, const CString& text);
void RemoveMark(const common::CodeID& code);
// Before marks are replaced or taken away: asks when much text would be lost. `known` is what the user had before him
// and changed.
bool MayDropMarkTexts(const std::vector<common::CodeID>& codes, const CString& known = {});

// Asks for the text with which the user marks a security.
class CMarkContentDlg : public CPlainDialog {
public:
    // It opens at the point of the screen; without one in the middle of its parent.
    CMarkContentDlg(const CString& text, CWnd* parent, std::optional<CPoint> screen = {});
    const CString& GetText() const { return m_text; }

protected:
    void DoDataExchange(CDataExchange* dx) override;
    BOOL OnInitDialog() override;
    void OnCancel() override;
    afx_msg void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void Arrange();

    const std::optional<CPoint> m_position;
    CString m_text;
    CEdit m_edit;
};

/*
 * Asks for printer, paper direction and copies in a dialog built from a table of items. The inner
 * window works directly on the caller's choice, fills its controls from it and writes to it only
 * when OK goes through. After that the outer class opens a device context for the choice;
 * GetDefaults does the same without asking.
 */
#include "platform/mfc/PrintDialog.h"

#include "platform/mfc/CommonDialog.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/FileDialog.h"

namespace {

constexpr DialogItem c_items[] = {
    {"Static", "打印机(&N):", -1, 7, 12, 44, 8},
    {"ComboBox", "", CPrintDialog::c_printerId, 54, 10, 159, 100, CBS_DROPDOWNLIST | WS_TABSTOP},
    {"Static", "方向:", -1, 7, 33, 44, 8},
    {"Button", "纵向(&O)", CPrintDialog::c_portraitId, 54, 32, 50, 10, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "横向(&A)", CPrintDialog::c_landscapeId, 110, 32, 50, 10, BS_AUTORADIOBUTTON},
    {"Static", "份数(&C):", -1, 7, 53, 44, 8, WS_GROUP},
    {"Edit", "", CPrintDialog::c_copiesId, 54, 50, 40, 14, ES_NUMBER | WS_BORDER | WS_TABSTOP},
    {"Button", "确定", IDOK, 109, 73, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 163, 73, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"打印", 0, 0, 220, 94, CCommonDialog::c_style, c_items};

class CPrintWindow : public CCommonDialog {
public:
    CPrintWindow(gdi::PrinterChoice& choice, CWnd* parent) : CCommonDialog(c_dialog, parent), m_choice(choice) {}

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    gdi::PrinterChoice& m_choice;
    CComboBox m_printers;
};

BOOL CPrintWindow::OnInitDialog() {
    m_printers.SubclassDlgItem(CPrintDialog::c_printerId, this);
    for (const std::string& name : gdi::PrinterNames())
        m_printers.AddString(name.c_str());
    // Must stay the last entry: OnOK knows the PDF choice by its position, not by its text.
    m_printers.AddString("打印到 PDF 文件");
    // A printer that is not in the list gives -1, which becomes the first entry.
    m_printers.SetCurSel(max(0, m_printers.FindStringExact(-1, m_choice.printer.c_str())));
    CheckDlgButton(m_choice.landscape ? CPrintDialog::c_landscapeId : CPrintDialog::c_portraitId, BST_CHECKED);
    // Two digits, so 99 copies at most.
    SendDlgItemMessage(CPrintDialog::c_copiesId, EM_LIMITTEXT, 2);
    SetDlgItemInt(CPrintDialog::c_copiesId, static_cast<UINT>(m_choice.copies));
    return TRUE;
}

void CPrintWindow::OnOK() {
    const bool toFile = m_printers.GetCurSel() == m_printers.GetCount() - 1;
    CFileDialog file(FALSE, "pdf", nullptr, OFN_OVERWRITEPROMPT, "PDF 文件 (*.pdf)|*.pdf||", this);
    // Cancelling the file dialog returns to this one, with the choice still untouched.
    if (toFile && file.DoModal() != IDOK)
        return;
    // The text is a temporary that lives to the end of this statement, long enough to be copied.
    m_choice.printer = toFile ? "" : TextOf(CPrintDialog::c_printerId).GetString();
    m_choice.file = toFile ? file.GetPathName().GetString() : "";
    m_choice.landscape = IsDlgButtonChecked(CPrintDialog::c_landscapeId);
    // An empty field reads as 0 and becomes one copy.
    m_choice.copies = max(1, static_cast<int>(GetDlgItemInt(CPrintDialog::c_copiesId)));
    EndDialog(IDOK);
}

}  // namespace

INT_PTR CPrintDialog::DoModal() {
    const INT_PTR result = CPrintWindow(m_choice, m_parent).DoModal();
    if (result == IDOK)
        GetDefaults();
    return result;
}

BOOL CPrintDialog::GetDefaults() {
    m_pd.hDC = gdi::OpenPrinter(m_choice);
    return m_pd.hDC != nullptr;
}

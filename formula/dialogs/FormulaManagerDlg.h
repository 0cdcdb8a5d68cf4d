#pragma once

#include "formula/dialogs/LibraryTabs.h"

// The whole library: formulas are written, changed, deleted, found, imported and exported here.
class CFormulaManagerDlg : public CLibraryTabsDlg {
public:
    CFormulaManagerDlg(CFormulaCore& core, CWnd* parent) : CLibraryTabsDlg(130, core, parent) {}
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    void Fill() override;
    void ShowNode(const CRootInfo& node) override;
    void ShowInTrees(CIndexFormula* formula);
    bool IsSecondPress(const MSG& message);
    CString AskFile(bool open);

    void OnEditorSettings();
    void OnNew();
    void OnModify();
    void OnDelete();
    void OnFind();
    void OnImport();
    void OnExport();

    DWORD m_pressed = 0;  // when the button that deletes was
};

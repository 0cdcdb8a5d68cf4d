#pragma once

#include "formula/dialogs/FormulaDialog.h"
#include "formula/library/FormulaCfg.h"
#include "platform/mfc/Buttons.h"

// The habits and colours of the formula editor.
class CInterfaceSetDlg : public CFormulaDialog {
public:
    CInterfaceSetDlg(CFormulaCfg& settings, CWnd* parent)
        : CFormulaDialog(141, parent), m_settings(settings), m_edited(settings.Get()) {}

protected:
    DECLARE_MESSAGE_MAP()

private:
    void Fill() override;
    void OnOK() override;
    void OnRestore();
    void OnItemChanged();
    void ShowSettings();
    void ShowColors();
    void TakeColors();

    CFormulaCfg& m_settings;
    EditorSettings m_edited;
    size_t m_shown = 0;  // the item whose colours are in the buttons
    CComboBox m_items;
    CMFCColorButton m_fore;
    CMFCColorButton m_back;
};

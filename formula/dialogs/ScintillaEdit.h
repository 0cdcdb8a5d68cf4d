#pragma once

#include <vector>

#include "formula/model/IndexFormula.h"
#include "platform/mfc/Wnd.h"

class CFormulaCore;

// The editor of a formula's source: colours, completion of function names, and their tips.
class CScintillaEdit : public CWnd {
public:
    CScintillaEdit();  // makes the window class known to the dialog that holds it

    void ApplySettings(CFormulaCore& core);
    CString GetText() const;
    int FindForeign() const;  // the place of a character that GetText cannot give, -1 without one
    void SetText(const CString& text);
    void ReplaceSel(const CString& text);
    void SetSel(int start, int end);
    void SetReadOnly(bool readOnly);

    void OnCharAdded(int character, const std::vector<CIndexParam>& params = {});  // of the formula
    void ShowCallTip(int position);
    void ShowCallTipAtCaret();
    void HideCallTip();

private:
    int Ask(UINT message, int first = 0, int second = 0) const;
    int Tell(UINT message, int first, const CString& text) const;
    CString GetTextRange(int start, int end) const;
    void FitLineNumbers();
    CString WrapCallTip(const CString& tip);

    const CFormulaCore* m_core = nullptr;
    bool m_completes = true;
    bool m_showsLineNumbers = false;
};

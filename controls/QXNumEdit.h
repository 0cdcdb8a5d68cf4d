#pragma once

#include "controls/Widgetra.h"
#include "helpers/window/RangeTip.h"
#include "platform/mfc/Controls.h"

// An edit box that takes a number with a bounded count of decimals, and tidies it when the focus leaves.
class WIDGETRA_API CQXNumEdit : public CEdit {
public:
    void SetDecimal(short decimals) { m_decimals = decimals; }
    short GetDecimal() const { return m_decimals; }
    void SetMin(int minimum) { m_min = minimum; }  // below 0: a minus sign may be typed
    void SetMax(int maximum) { m_max = maximum; }  // 0: none
    void SetStep(short step) { m_step = step; }
    void SetFormat(int format) { m_format = format; }
    void SetKeyFlag(int flag) { m_keyFlag = flag; }
    int GetKeyFlag() const { return m_keyFlag; }  // the user has changed the value

    void SetUpValue(double value) { m_up = Rounded(value); }
    void SetDownValue(double value) { m_down = Rounded(value); }
    int IsUp() const;
    int IsDown() const;

    int GetInt() const;
    double GetDouble() const;
    void SetValue(double value);
    void StepIt(short count);
    void TellRange();  // until the next key

protected:
    void FormatText();

    afx_msg void OnChar(UINT key, UINT repeat, UINT flags);
    afx_msg void OnKillFocus(CWnd* next);
    afx_msg void OnSetFocus(CWnd* previous);
    afx_msg LRESULT OnPaste(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    bool Accepts(const CString& entered) const;
    CString Formatted(double value) const;
    double Rounded(double value) const;

    int m_min = 0;
    int m_max = 0;
    short m_decimals = 3;
    int m_keyFlag = 0;
    double m_up = 99999999.0;
    double m_down = 0.0;
    short m_step = 1;
    int m_format = 1;
    CRangeTip m_tip;  // until the next key
};

#pragma once

#include <optional>

#include "helpers/window/RangeTip.h"
#include "platform/mfc/Controls.h"

// The numbers that an edit takes.
struct NumberRange {
    double min = 0;
    double max = 0;
    double step = 0;
    bool wraps = false;  // beyond one end begins the other
    int decimals = 2;

    double Fit(double value) const;
    CString Format(double value) const;
    // Whether the text may become one with `c` typed at `position`.
    bool AcceptsTyped(const CString& text, int position, char c) const;
    bool AcceptsTyped(const CEdit& edit, char c) const;  // in place of its selection
};

// Nothing when the text is no number from end to end.
std::optional<double> ReadNumber(const CString& text);

// What is left of a typed number when the user leaves the edit: 007 becomes 7, 5. becomes 5 and 1,000 becomes 1000.
CString TidyNumber(CString text);

// An edit for numbers.
class CNumEdit : public CEdit {
public:
    void SetParam(double min, double max, double step, int wrap);
    void SetValue(double value);
    double GetValue() const;
    bool HasValue() const;  // not while the text is empty or outside the range
    void Step(int delta);

protected:
    DECLARE_MESSAGE_MAP()

private:
    void OnChar(UINT c, UINT repeat, UINT flags);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnSetFocus(CWnd* before);
    void OnKillFocus(CWnd* next);
    BOOL OnUpdate();

    NumberRange m_range;
    double m_last = 0;  // in force while nothing that could be one stands here
    CRangeTip m_tip;    // until the next key
};

#include "controls/QXNumEdit.h"

#include <cmath>
#include <cstdlib>

#include "controls/small/Common.h"
#include "platform/text/Typed.h"

using namespace controls;

namespace {

constexpr double c_tolerance = 0.00001;

bool Exceeds(double a, double b) {
    return a - b > c_tolerance;
}

CString WithoutLeadingZeros(CString text) {
    text.TrimLeft('0');
    if (text.IsEmpty() || text[0] == '.')
        text = "0" + text;
    return text.TrimRight('.');
}

}  // namespace

BEGIN_MESSAGE_MAP(CQXNumEdit, CEdit)
ON_WM_CHAR()
ON_WM_KILLFOCUS()
ON_WM_SETFOCUS()
ON_MESSAGE(WM_PASTE, OnPaste)
END_MESSAGE_MAP()

int CQXNumEdit::IsUp() const {
    return Exceeds(GetDouble(), m_up);
}

int CQXNumEdit::IsDown() const {
    return Exceeds(m_down, GetDouble());
}

int CQXNumEdit::GetInt() const {
    return std::atoi(TextOf(*this));
}

double CQXNumEdit::GetDouble() const {
    return std::atof(TextOf(*this));
}

CString CQXNumEdit::Formatted(double value) const {
    CString pattern, text;
    pattern.Format("%%.%df", max<int>(m_decimals, 0));
    text.Format(pattern.GetString(), value);
    return text;
}

double CQXNumEdit::Rounded(double value) const {
    return std::atof(Formatted(value + c_tolerance * std::sin(value)));
}

void CQXNumEdit::SetValue(double value) {
    int start = 0, end = 0;
    GetSel(start, end);
    const bool wasSelected = end - start == GetWindowTextLength();
    SetWindowText(Formatted(value));
    if (wasSelected)
        SetSel(0, -1);
}

void CQXNumEdit::StepIt(short count) {
    double value = GetDouble() + m_step * std::pow(10.0, -max<int>(m_decimals, 0)) * count;
    if (m_max != 0 && Exceeds(value, m_max))
        value = m_max;
    if (Exceeds(m_min, value))
        value = m_min;
    SetValue(value);
    m_keyFlag = 1;
}

void CQXNumEdit::TellRange() {
    if (m_max != 0)
        m_tip.Show(*this, m_min, m_max, m_decimals);
}

void CQXNumEdit::FormatText() {
    SetWindowText(Formatted(GetDouble()));
}

// Judges the text as it would be with `entered` in the place of the selection.
bool CQXNumEdit::Accepts(const CString& entered) const {
    int start = 0, end = 0;
    GetSel(start, end);
    const CString old = TextOf(*this);
    const CString text = old.Left(start) + entered + old.Mid(end);
    if (entered == "-")
        return m_min < 0 && text == "-";
    const CString digits = text[0] == '-' && (m_min < 0 || start > 0) ? text.Mid(1) : text;
    if (digits.SpanIncluding("0123456789.") != digits || text == "-.")
        return false;
    const int point = digits.Find('.');
    if (point >= 0 &&
        (m_decimals <= 0 || digits.ReverseFind('.') != point || digits.GetLength() - point - 1 > m_decimals))
        return false;
    return m_max == 0 || !Exceeds(std::atof(text), m_max);
}

void CQXNumEdit::OnChar(UINT key, UINT repeat, UINT flags) {
    m_tip.Hide();
    if (key < ' ' && key != VK_BACK)  // the letters with Ctrl: select all, copy, paste
        return CEdit::OnChar(key, repeat, flags);
    if (key != VK_BACK && (key > '9' || !Accepts(CString(static_cast<char>(key))))) {
        if (key >= '0' && key <= '9')
            TellRange();
        return;
    }
    m_keyFlag = 1;
    CEdit::OnChar(key, repeat, flags);
}

LRESULT CQXNumEdit::OnPaste(WPARAM, LPARAM) {
    const CString text(text::PlainNumber(ClipboardText(m_hWnd).Str()));
    if (text.IsEmpty() || (GetStyle() & ES_READONLY))
        return 0;
    m_tip.Hide();
    if (!Accepts(text)) {
        TellRange();
        return 0;
    }
    m_keyFlag = 1;
    ReplaceSel(text, TRUE);
    return 0;
}

void CQXNumEdit::OnKillFocus(CWnd* next) {
    CEdit::OnKillFocus(next);
    m_tip.Hide();
    const CString old = TextOf(*this);
    if (old.IsEmpty())
        return;
    CString text = WithoutLeadingZeros(old);
    if (Exceeds(m_min, std::atof(old)))
        text.Format("%d", m_min);
    SetSel(0, -1);
    SetWindowText(text);
    if (m_format)
        FormatText();
}

void CQXNumEdit::OnSetFocus(CWnd* previous) {
    CEdit::OnSetFocus(previous);
    SetSel(0, -1);
}

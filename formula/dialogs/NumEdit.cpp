/*
 * Restricts a text box to numbers within a range, while the user types and again when the focus
 * leaves. A key is judged by the text it would produce, and refused if that text can no longer
 * become a valid number. Unfinished texts have to pass, so OnUpdate remembers the last valid value
 * and OnKillFocus repairs what is left. SetParam needs the window to exist, as it sets a property
 * on it.
 */
#include "formula/dialogs/NumEdit.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/text/Typed.h"
#include "platform/user/Typing.h"

namespace {

constexpr double TOLERANCE = 0.00001;

// Unreadable text counts as 0, which lets a lone minus pass the range test in AcceptsTyped.
double NumberOf(const CString& text) {
    return ReadNumber(text).value_or(0);
}

}  // namespace

std::optional<double> ReadNumber(const CString& text) {
    const std::string plain = text::PlainNumber(text.Str());
    double value = 0;
    const auto [stop, error] = std::from_chars(plain.data(), plain.data() + plain.size(), value);
    // from_chars stops quietly at the first foreign character and also reads "inf" and "nan",
    // hence the checks for the end and for a finite value.
    if (error != std::errc() || stop != plain.data() + plain.size() || !std::isfinite(value))
        return {};
    return value;
}

// Wrapping jumps to the other end and carries no remainder: in 0 to 23, 25 becomes 0, not 1.
double NumberRange::Fit(double value) const {
    if (value > max)
        return wraps ? min : max;
    if (value < min)
        return wraps ? max : min;
    return value;
}

CString NumberRange::Format(double value) const {
    CString text;
    text.Format("%.*f", decimals, value);
    return text;
}

bool NumberRange::AcceptsTyped(const CString& text, int position, char c) const {
    if (c > 0 && c < ' ')  // the back key, and the letters with Ctrl: select all, copy, paste
        return true;
    if (c == '-')
        return min < 0 && text.IsEmpty();
    if (c == '.' ? decimals == 0 || text.Find('.') >= 0 || text == "-" : c < '0' || c > '9')
        return false;
    CString typed = text;
    typed.Insert(position, c);
    const int point = typed.Find('.');
    if (point >= 0 && typed.GetLength() - point - 1 > decimals)
        return false;
    // More digits lead away from zero, so only that end can be judged yet: 2 may become 26.
    const double value = NumberOf(typed);
    return typed[0] == '-' ? value >= min - TOLERANCE : value <= max + TOLERANCE;
}

bool NumberRange::AcceptsTyped(const CEdit& edit, char c) const {
    CString text;
    edit.GetWindowText(text);
    int start = 0;
    int end = 0;
    edit.GetSel(start, end);
    // The key replaces the selection: 3 typed over a selected 12 is judged as 3, not as 123.
    text.Delete(start, end - start);
    return AcceptsTyped(text, start, c);
}

CString TidyNumber(CString text) {
    text = text::PlainNumber(text.Str()).c_str();
    if (text.IsEmpty())
        return text;
    text.TrimLeft('0');
    text.TrimRight('.');
    // Trimming turns 0.5 into .5 and 000 into nothing, so a zero goes back in front.
    return text.IsEmpty() || text[0] == '.' ? "0" + text : text;
}

BEGIN_MESSAGE_MAP(CNumEdit, CEdit)
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_CONTROL_REFLECT_EX(EN_UPDATE, OnUpdate)
END_MESSAGE_MAP()

void CNumEdit::SetParam(double min, double max, double step, int wrap) {
    m_range.min = min;
    m_range.max = max;
    m_range.step = step;
    m_range.wraps = wrap != 0;
    ::SetProp(m_hWnd, c_plainKeys, m_hWnd);
}

void CNumEdit::SetValue(double value) {
    SetWindowText(m_range.Format(m_range.Fit(value)));
}

double CNumEdit::GetValue() const {
    CString text;
    GetWindowText(text);
    return NumberOf(text);
}

bool CNumEdit::HasValue() const {
    CString text;
    GetWindowText(text);
    const std::optional<double> value = ReadNumber(text);
    return value && m_range.Fit(*value) == *value;
}

// An empty edit counts from 0. SetValue then fits the sum, so a step beyond max stays there or
// wraps to min.
void CNumEdit::Step(int delta) {
    SetValue(GetValue() + delta * m_range.step);
}

void CNumEdit::OnChar(UINT c, UINT repeat, UINT flags) {
    m_tip.Hide();
    if (m_range.AcceptsTyped(*this, static_cast<char>(c)))
        CEdit::OnChar(c, repeat, flags);
    else if (c >= '0' && c <= '9')
        m_tip.Show(*this, m_range.min, m_range.max, m_range.decimals);
}

// A typed number takes the place of the old one: added to it, most digits would lead out of the range.
void CNumEdit::OnSetFocus(CWnd* before) {
    CEdit::OnSetFocus(before);
    SetSel(0, -1);
}

// The first click only takes the focus; passed on, it would set the caret and undo the selection
// made by OnSetFocus.
void CNumEdit::OnLButtonDown(UINT flags, CPoint point) {
    if (::GetFocus() == m_hWnd)
        CEdit::OnLButtonDown(flags, point);
    else
        SetFocus();
}

BOOL CNumEdit::OnUpdate() {
    if (HasValue())
        m_last = GetValue();
    return FALSE;  // the owner hears of it, too
}

void CNumEdit::OnKillFocus(CWnd* next) {
    CEdit::OnKillFocus(next);
    m_tip.Hide();
    CString text;
    GetWindowText(text);
    const double value = ReadNumber(text).value_or(m_last);
    // A number outside the range goes to the nearer end even if the range wraps: in 0 to 23, 25
    // becomes 23. Text that is no number gives way to m_last. The inner max keeps the bounds in
    // the order that std::clamp requires.
    const CString tidy = HasValue()
                             ? TidyNumber(text)
                             : m_range.Format(std::clamp(value, m_range.min, std::max(m_range.min, m_range.max)));
    if (tidy != text)
        SetWindowText(tidy);
}

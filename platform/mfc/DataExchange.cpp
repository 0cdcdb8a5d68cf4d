/*
 * Moves values between dialog controls and variables, one call per value, in the direction that
 * m_bSaveAndValidate gives. PrepareCtrl and PrepareEditCtrl look up the control and record its id
 * and whether it is an edit. When a text is no number or a value breaks a limit, Refuse shows a
 * message and Fail uses that record to place the focus, then throws, so the exchanges after it do
 * not run. The limit checks get no id of their own and work on the recorded one, so another
 * exchange in between would send the focus or the length limit to the wrong control.
 */
#include "platform/mfc/DataExchange.h"

#include <charconv>
#include <cmath>

#include "platform/mfc/App.h"
#include "platform/mfc/CommonControls.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"

HWND CDataExchange::PrepareCtrl(int id) {
    m_idLastControl = id;
    // Cleared each time, or a refusal at a list or button would still be treated as one at the
    // edit before it.
    m_isEdit = FALSE;
    return ::GetDlgItem(m_pDlgWnd->m_hWnd, id);
}

HWND CDataExchange::PrepareEditCtrl(int id) {
    const HWND control = PrepareCtrl(id);
    // Must follow PrepareCtrl, which resets the flag.
    m_isEdit = TRUE;
    return control;
}

void CDataExchange::Fail() {
    // While the dialog is being filled the focus stays where it is; the exception is thrown in
    // both directions.
    const HWND control = m_bSaveAndValidate ? ::GetDlgItem(m_pDlgWnd->m_hWnd, m_idLastControl) : nullptr;
    if (control) {
        ::SetFocus(control);
        // From 0 to -1 selects the whole text, so typing replaces the refused entry.
        if (m_isEdit)
            ::SendMessage(control, EM_SETSEL, 0, -1);
    }
    throw Refused();
}

// Does not return, because Fail throws. Callers rely on that and go on as if the value were good.
static void Refuse(CDataExchange* dx, const CString& why) {
    AfxMessageBox(text::InUsersCharacters(why.Str()), MB_OK | MB_ICONEXCLAMATION);
    dx->Fail();
}

void DDX_Control(CDataExchange* dx, int id, CWnd& control) {
    // An object that already has a window is left alone, so later passes in either direction do
    // not subclass the control again.
    if (control.m_hWnd)
        return;
    if (const HWND window = dx->PrepareCtrl(id))
        control.SubclassWindow(window);
}

// --- Texts and numbers -----------------------------------------------------------------------------------------------

static CString TextOf(HWND control) {
    CString text;
    CWnd::FromHandle(control)->GetWindowText(text);
    return text;
}

// An unchanged text is not written again: that would move the caret and report a change.
static void ShowText(HWND control, const CString& text) {
    if (TextOf(control) != text)
        ::SetWindowText(control, text);
}

void DDX_Text(CDataExchange* dx, int id, CString& value) {
    const HWND control = dx->PrepareEditCtrl(id);
    if (!control)
        return;
    if (dx->m_bSaveAndValidate)
        value = TextOf(control);
    else
        ShowText(control, value);
}

// Converts with format on the way out and with from_chars on the way in. The variable is written
// only after the whole text has passed, so a refused text leaves its old value.
template <class Number>
static void ExchangeNumber(CDataExchange* dx, int id, Number& value, const char* format, const char* refusal) {
    const HWND control = dx->PrepareEditCtrl(id);
    if (!control)
        return;
    if (!dx->m_bSaveAndValidate) {
        CString text;
        text.Format(format, value);
        ShowText(control, text);
        return;
    }
    const std::string text = text::PlainNumber(TextOf(control).Str());
    const char* begin = text.c_str();
    const char* end = begin + text.size();
    Number read{};
    const auto [stop, error] = std::from_chars(begin, end, read);
    // Three refusals: no number at all or one too large for the type, something left behind the
    // number, and infinity or NaN. "12a" reads as 12 but stops before the "a", so it is refused;
    // an empty text fails in from_chars.
    if (error != std::errc() || stop != end || !std::isfinite(static_cast<double>(read)))
        Refuse(dx, refusal);
    value = read;
}

void DDX_Text(CDataExchange* dx, int id, int& value) {
    ExchangeNumber(dx, id, value, "%d", "请输入一个整数。");
}
void DDX_Text(CDataExchange* dx, int id, UINT& value) {
    // For an unsigned type from_chars takes no minus sign, so "-1" is refused and does not wrap
    // round to a huge number.
    ExchangeNumber(dx, id, value, "%u", "请输入一个正整数。");
}
void DDX_Text(CDataExchange* dx, int id, double& value) {
    // Fifteen digits show 0.1 as 0.1; seventeen would show 0.10000000000000001.
    ExchangeNumber(dx, id, value, "%.15g", "请输入一个数字。");
}

// --- Choices ---------------------------------------------------------------------------------------------------------

// A value that one message reads and another one sets.
static void ExchangeByMessage(CDataExchange* dx, int id, int& value, UINT get, UINT set) {
    const HWND control = dx->PrepareCtrl(id);
    if (!control)
        return;
    if (dx->m_bSaveAndValidate)
        value = static_cast<int>(::SendMessage(control, get, 0, 0));
    else
        ::SendMessage(control, set, static_cast<WPARAM>(value), 0);
}

void DDX_Check(CDataExchange* dx, int id, int& value) {
    ExchangeByMessage(dx, id, value, BM_GETCHECK, BM_SETCHECK);
}
void DDX_CBIndex(CDataExchange* dx, int id, int& index) {
    // An index of -1 means no selection in both directions: CB_ERR has that value, and setting -1
    // clears the choice.
    ExchangeByMessage(dx, id, index, CB_GETCURSEL, CB_SETCURSEL);
}
void DDX_LBIndex(CDataExchange* dx, int id, int& index) {
    ExchangeByMessage(dx, id, index, LB_GETCURSEL, LB_SETCURSEL);
}

// Not done by ExchangeByMessage, since TBM_SETPOS wants the redraw flag first and the position
// second.
void DDX_Slider(CDataExchange* dx, int id, int& value) {
    const HWND control = dx->PrepareCtrl(id);
    if (!control)
        return;
    if (dx->m_bSaveAndValidate)
        value = static_cast<int>(::SendMessage(control, TBM_GETPOS, 0, 0));
    else
        ::SendMessage(control, TBM_SETPOS, TRUE, value);
}

void DDX_Radio(CDataExchange* dx, int id, int& value) {
    HWND button = dx->PrepareCtrl(id);
    // Stays -1 if no button in the group turns out to be checked.
    if (dx->m_bSaveAndValidate)
        value = -1;
    // From the first button to the next group; what is no radio button does not count.
    for (int index = 0; button; button = ::GetWindow(button, GW_HWNDNEXT)) {
        // The index counts radio buttons only. With button, label, button, the second button is 1,
        // and a value of 1 checks it and clears the first.
        if (::SendMessage(button, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON) {
            if (!dx->m_bSaveAndValidate)
                ::SendMessage(button, BM_SETCHECK, index == value, 0);
            else if (::SendMessage(button, BM_GETCHECK, 0, 0))
                value = index;
            index++;
        }
        // Looks at the next window before stepping to it, since WS_GROUP marks the first control
        // of the following group. The starting button usually carries that style itself and must
        // not end the loop.
        const HWND next = ::GetWindow(button, GW_HWNDNEXT);
        if (next && ::GetWindowLong(next, GWL_STYLE) & WS_GROUP)
            break;
    }
}

void DDX_CBString(CDataExchange* dx, int id, CString& value) {
    const HWND control = dx->PrepareCtrl(id);
    if (!control)
        return;
    if (dx->m_bSaveAndValidate)
        value = TextOf(control);
    else if (::SendMessage(control, CB_SELECTSTRING, static_cast<WPARAM>(-1), LPARAM(value.GetString())) == CB_ERR)
        ShowText(control, value);  // not in the list, but its edit can show it
}

void DDX_LBString(CDataExchange* dx, int id, CString& value) {
    const HWND control = dx->PrepareCtrl(id);
    if (!control)
        return;
    auto* list = static_cast<CListBox*>(CWnd::FromHandle(control));
    // Reading without a selection empties the value, so an old choice does not survive.
    if (!dx->m_bSaveAndValidate)
        list->SelectString(-1, value);
    else if (const int selected = list->GetCurSel(); selected != LB_ERR)
        list->GetText(selected, value);
    else
        value.Empty();
}

// --- Limits ----------------------------------------------------------------------------------------------------------

void DDV_MaxChars(CDataExchange* dx, const CString& value, int bytes) {
    if (dx->m_bSaveAndValidate && value.GetLength() > bytes) {
        CString why;
        why.Format("请输入不超过 %d 个字符。", bytes);
        Refuse(dx, why);
    }
    // On the way to the controls the edit itself is told the limit, so the user cannot type past
    // it.
    if (const HWND control = ::GetDlgItem(dx->m_pDlgWnd->m_hWnd, dx->m_idLastControl);
        control && !dx->m_bSaveAndValidate)
        ::SendMessage(control, EM_SETLIMITTEXT, static_cast<WPARAM>(bytes), 0);
}

template <class Number>
static void CheckRange(CDataExchange* dx, Number value, Number minimum, Number maximum, const char* format) {
    // Both ends are allowed: for 1 to 100, 1 and 100 pass, 0 and 101 are refused. NaN fails both
    // comparisons and is refused too. The variable already holds the refused value by then, as the
    // exchange before has stored it.
    if (!dx->m_bSaveAndValidate || (value >= minimum && value <= maximum))
        return;
    CString why;
    why.Format(format, minimum, maximum);
    Refuse(dx, why);
}

void DDV_MinMaxInt(CDataExchange* dx, int value, int minimum, int maximum) {
    CheckRange(dx, value, minimum, maximum, "请输入 %d 到 %d 之间的整数。");
}
void DDV_MinMaxUInt(CDataExchange* dx, UINT value, UINT minimum, UINT maximum) {
    CheckRange(dx, value, minimum, maximum, "请输入 %u 到 %u 之间的整数。");
}
void DDV_MinMaxDouble(CDataExchange* dx, double value, double minimum, double maximum) {
    CheckRange(dx, value, minimum, maximum, "请输入 %g 到 %g 之间的数字。");
}

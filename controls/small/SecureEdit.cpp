#include "controls/SecureEdit.h"

#include <cctype>

#include "controls/small/Common.h"
#include "platform/text/Gbk.h"

using namespace controls;

// The start of the character that the position lies in.
static int Snapped(const CString& text, int position) {
    return static_cast<int>(text::Cut(text, max(position, 0)).size());
}

static CString Masked(const CString& text, int readable) {
    const int hidden = Snapped(text, text.GetLength() - readable);
    return CString('*', hidden) + text.Mid(hidden);
}

BEGIN_MESSAGE_MAP(CSecureEdit, CEdit)
ON_CONTROL_REFLECT_EX(EN_UPDATE, OnUpdate)
END_MESSAGE_MAP()

BOOL CSecureEdit::IsPassed(UINT character) const {
    if (character == VK_BACK)
        return TRUE;
    if (m_filter == 1)
        return character >= '0' && character <= '9';
    return !IsDown(VK_CONTROL) && (m_filter == 3 || (m_filter == 2 && character < 0x80 && std::isalnum(character)));
}

void CSecureEdit::OnShow() {
    const Raised guard(m_isShowing);
    SetWindowText(m_masks ? Masked(m_real, m_showCount) : m_real);
    SetSel(m_real.GetLength(), m_real.GetLength());
}

BOOL CSecureEdit::OnUpdate() {
    if (!m_masks && !m_isShowing)
        m_real = TextOf(*this);
    return FALSE;
}

// Without a selection, `reach` takes the character before (-1) or behind (1) the caret.
void CSecureEdit::Replace(const CString& entered, int reach) {
    int start = 0, end = 0;
    GetSel(start, end);
    const bool isCaret = start == end;
    start = Snapped(m_real, start - (isCaret && reach < 0));
    end = Snapped(m_real, end);
    if (isCaret && reach > 0)
        end += static_cast<int>(text::CharBytes(m_real.GetString() + end));
    const CString changed = m_real.Left(start) + entered + m_real.Mid(end);
    if ((GetStyle() & ES_READONLY) || (!entered.IsEmpty() && changed.Str().size() > GetLimitText()))
        return;
    m_real = changed;
    OnShow();
    SetSel(start + entered.GetLength(), start + entered.GetLength());
}

bool CSecureEdit::EditMasked(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CHAR:
            if (wParam == VK_BACK)
                Replace("", -1);
            else if (m_leadByte.IsEmpty() && text::IsLeadByte(static_cast<char>(wParam)))
                m_leadByte = static_cast<char>(wParam);
            else if (wParam >= ' ')
                Replace(std::exchange(m_leadByte, {}) + static_cast<char>(wParam));
            return true;
        case WM_KEYDOWN:
            if (wParam == VK_DELETE)
                Replace("", 1);
            return wParam == VK_DELETE;
        case WM_PASTE:
            Replace(ClipboardText(m_hWnd).SpanExcluding("\r\n"));
            return true;
        case EM_REPLACESEL:
            Replace(reinterpret_cast<const char*>(lParam));
            return true;
        case WM_CUT:
        case WM_CLEAR:
            Replace("");
            return true;
        case WM_SETTEXT:
            m_real = reinterpret_cast<const char*>(lParam);
            OnShow();
            return true;
    }
    return message == EM_UNDO || message == WM_IME_CHAR;
}

LRESULT CSecureEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_RBUTTONDOWN || message == WM_CONTEXTMENU ||
        (message == WM_CHAR && !IsPassed(static_cast<UINT>(wParam))))
        return 0;
    if (m_masks && !m_isShowing && EditMasked(message, wParam, lParam))
        return TRUE;
    return CEdit::WindowProc(message, wParam, lParam);
}

// --- The box of accounts ---

LRESULT CSecretComBox::CAccountEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN))
        return GetParent()->SendMessage(message, wParam, lParam);
    if (message != WM_SETTEXT || m_isShowing)
        return CSecureEdit::WindowProc(message, wParam, lParam);
    static_cast<CSecretComBox*>(GetParent())->TakeChosen();
    return TRUE;
}

CSecretComBox::CSecretComBox() {
    m_edit.SetCharFilter(3);
    m_edit.SetShowCount(2);
    m_edit.SetUsed(FALSE);
}

void CSecretComBox::AttachEdit() {
    constexpr int c_editId = 1001;
    if (!m_edit.m_hWnd && ::GetDlgItem(m_hWnd, c_editId))
        m_edit.SubclassDlgItem(c_editId, this);
}

int CSecretComBox::AddString(const char* entry) {
    m_entries.push_back(entry);
    return InsertString(-1, entry);
}

void CSecretComBox::SetHide(int hide) {
    const CString account = m_edit.GetRealText();  // not the chosen one if that was corrected
    CComboBox::ResetContent();
    for (const CString& entry : m_entries) {
        const int begin = entry.Find('-') + 1;
        InsertString(-1, hide ? entry.Left(begin) + Masked(entry.Mid(begin), 2) : entry);
    }
    CComboBox::SetCurSel(m_current);
    m_edit.SetRealText(account);
    m_edit.SetUsed(hide);
    if (m_edit.m_hWnd)
        m_edit.OnShow();
}

int CSecretComBox::SetCurSel(int index) {
    m_current = index;
    m_isComputed = false;
    const int result = CComboBox::SetCurSel(index);
    ShowText();
    return result;
}

BOOL CSecretComBox::RecalcText() {
    if (std::exchange(m_isComputed, true))
        return FALSE;
    const CString entry = m_current >= 0 && m_current < std::ssize(m_entries) ? m_entries[m_current] : CString();
    m_edit.SetRealText(entry.Mid(entry.Find('-') + 1));
    return TRUE;
}

void CSecretComBox::ShowText() {
    m_isComputed = false;
    if (m_edit.m_hWnd && RecalcText())
        m_edit.OnShow();
}

void CSecretComBox::RemoveAllItem() {
    m_entries.clear();
    m_current = -1;
    CComboBox::ResetContent();
}

void CSecretComBox::ResetContent() {
    RemoveAllItem();
    ShowText();
}

// Before the parent hears of it, which may ask for the account.
void CSecretComBox::TakeChosen() {
    if (const int chosen = GetCurSel(); chosen >= 0) {
        m_current = chosen;
        ShowText();
    }
}

LRESULT CSecretComBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isArrow = message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN);
    if (isArrow || (message == WM_MOUSEWHEEL && (GetFocus() == this || GetFocus() == &m_edit))) {
        const int steps = isArrow ? (wParam == VK_UP ? 1 : -1) : m_wheel.Turn(static_cast<short>(HIWORD(wParam)));
        if (steps != 0 && !m_entries.empty())
            SetCurSel(GetNextSel(steps));
        return 0;
    }
    const LRESULT result = CComboBox::WindowProc(message, wParam, lParam);
    if (message == WM_CREATE)
        AttachEdit();
    return result;
}

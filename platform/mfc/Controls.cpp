#include "platform/mfc/Controls.h"

#include <cstring>

IMPLEMENT_DYNAMIC(CStatic, CWnd)
IMPLEMENT_DYNAMIC(CButton, CWnd)
IMPLEMENT_DYNAMIC(CEdit, CWnd)
IMPLEMENT_DYNAMIC(CListBox, CWnd)
IMPLEMENT_DYNAMIC(CComboBox, CWnd)
IMPLEMENT_DYNAMIC(CScrollBar, CWnd)

// Owner-drawn controls that have an object of their own draw themselves.

BOOL CStatic::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

BOOL CButton::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

template <class List>
static BOOL AskList(List& list, UINT message, LPARAM lParam, LRESULT* result) {
    switch (message) {
        case WM_DRAWITEM:
            list.DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
            return TRUE;
        case WM_MEASUREITEM:
            list.MeasureItem(reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
            return TRUE;
        case WM_COMPAREITEM:
            *result = list.CompareItem(reinterpret_cast<COMPAREITEMSTRUCT*>(lParam));
            return TRUE;
        case WM_DELETEITEM:
            list.DeleteItem(reinterpret_cast<DELETEITEMSTRUCT*>(lParam));
            return TRUE;
    }
    return FALSE;
}

BOOL CListBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    return AskList(*this, message, lParam, result) || CWnd::OnChildNotify(message, wParam, lParam, result);
}

BOOL CComboBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    return AskList(*this, message, lParam, result) || CWnd::OnChildNotify(message, wParam, lParam, result);
}

void CEdit::GetSel(int& start, int& end) const {
    DWORD from = 0, to = 0;
    SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&from), reinterpret_cast<LPARAM>(&to));
    start = static_cast<int>(from);
    end = static_cast<int>(to);
}

int CEdit::GetLine(int line, LPSTR text, int size) const {
    if (size < static_cast<int>(sizeof(WORD)))
        return 0;
    // The control reads the size of the buffer in its first two bytes.
    const auto room = static_cast<WORD>(min(size, 0xFFFF));
    memcpy(text, &room, sizeof(room));
    return static_cast<int>(SendMessage(EM_GETLINE, static_cast<WPARAM>(line), reinterpret_cast<LPARAM>(text)));
}

// An item's text by the messages that tell its length and copy it.
static void ReadItem(const CWnd& control, int index, CString& text, UINT lengthMessage, UINT textMessage) {
    text.Empty();
    const LRESULT length = control.SendMessage(lengthMessage, static_cast<WPARAM>(index));
    if (length <= 0)
        return;
    std::string buffer(static_cast<size_t>(length) + 1, '\0');
    control.SendMessage(textMessage, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(buffer.data()));
    text = buffer.c_str();
}

void CListBox::GetText(int index, CString& text) const {
    ReadItem(*this, index, text, LB_GETTEXTLEN, LB_GETTEXT);
}
void CComboBox::GetLBText(int index, CString& text) const {
    ReadItem(*this, index, text, CB_GETLBTEXTLEN, CB_GETLBTEXT);
}

UINT CListBox::ItemFromPoint(CPoint point, BOOL& outside) const {
    const auto answer = static_cast<DWORD>(SendMessage(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y)));
    outside = HIWORD(answer);
    return LOWORD(answer);
}

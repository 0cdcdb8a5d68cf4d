/*
 * Joins a field, an optional edit and a list window into a combo box. The entries and the current
 * choice live in the list alone, which is asked by message each time; the combo box keeps only
 * sizes, focus and the choice to return to on cancel. Messages go through HandleBox, then
 * HandleWindow, then the base class, while the edit's procedure sends the keys meant for the list
 * up to the combo box. Drop sizes and shows the list, Close hides it and either takes or takes
 * back the choice, and both report to the owner on the way. MakeParts has to run first, since the
 * rest relies on its windows.
 */
#include <algorithm>
#include <cstring>

#include "platform/text/Gbk.h"
#include "platform/user/ComboBoxInfo.h"
#include "platform/user/WheelSteps.h"
#include "platform/user/controls/Control.h"
#include "platform/user/controls/DropList.h"

namespace controls {
namespace {

constexpr int c_buttonWidth = 17;
constexpr int c_editId = 1001;
// Bounds how many entries Drop measures, and with that the height the open list can ask for by its
// contents.
constexpr int c_mostRows = 30;

// A field with an edit or a chosen text, and a list that drops from it. The list is a window of its own.
class ComboBox : public Control {
public:
    explicit ComboBox(HWND window) : Control(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override;

private:
    LRESULT HandleBox(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleWindow(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);

    // The two low bits are one number: CBS_SIMPLE is 1, CBS_DROPDOWN 2 and CBS_DROPDOWNLIST 3,
    // which is why HasEdit and IsSimple compare instead of testing a bit.
    DWORD Type() const { return Style() & 3; }
    bool HasEdit() const { return Type() != CBS_DROPDOWNLIST; }
    bool IsSimple() const { return Type() == CBS_SIMPLE; }
    bool IsOwnerDrawn() const { return Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    // There is no flag for the open list; its visibility is the state. The list of a simple box is
    // always in sight and so never counts as dropped.
    bool IsDropped() const { return !IsSimple() && IsWindowVisible(m_list); }
    LRESULT Ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessage(m_list, message, wParam, lParam);
    }
    int Current() const { return static_cast<int>(Ask(LB_GETCURSEL)); }
    std::string TextAt(int index) const;

    void MakeParts();
    void FitHeight();
    void PlaceParts();
    RECT Field() const;
    RECT Button() const;
    int FieldHeight() const { return m_fieldHeight + 6; }

    void Drop();
    void Close(bool take);
    void SetCurrent(int index);
    void ShowCurrent();
    void Step(int key);
    void FromEdit(UINT code);
    LRESULT HandOn(UINT message, LPARAM lParam);
    void DrawField(HDC dc);

    HWND m_edit = nullptr;
    HWND m_list = nullptr;
    // Height of the row inside the field; FieldHeight adds 6 for frame and margin, so 14 makes a
    // window 20 high.
    int m_fieldHeight = 14;
    // Height of the open list in pixels, taken from what the window's height leaves beyond the
    // field.
    int m_listHeight = 100;
    int m_listWidth = 0;
    int m_before = -1;  // what was chosen when the list dropped
    CWheelSteps m_wheel;
    bool m_focused = false;
    // Set while FitHeight resizes its own window, so that the WM_SIZE this causes does not start
    // it again.
    bool m_resizing = false;
};

// The edit has the focus, but some keys and the wheel mean the list.
LRESULT EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    // The system's own edit procedure, fetched once at the first message; all that is not turned
    // aside below ends there.
    static const WNDPROC s_edit = [] {
        WNDCLASS record{};
        GetClassInfo(nullptr, "Edit", &record);
        return record.lpfnWndProc;
    }();
    const HWND combo = GetParent(edit);
    const bool dropped = SendMessage(combo, CB_GETDROPPEDSTATE, 0, 0);
    const bool closes = wParam == VK_RETURN || wParam == VK_ESCAPE;
    switch (message) {
        case WM_KEYDOWN:
            // Return and Escape go to the combo box only while the list is open; otherwise the
            // edit, and through it the dialog, gets them as usual.
            if (wParam == VK_UP || wParam == VK_DOWN || wParam == VK_PRIOR || wParam == VK_NEXT || wParam == VK_F4 ||
                (dropped && closes))
                return SendMessage(combo, message, wParam, lParam);
            break;
        case WM_SYSKEYDOWN:
            if (wParam == VK_UP || wParam == VK_DOWN)
                return SendMessage(combo, message, wParam, lParam);
            break;
        case WM_MOUSEWHEEL:
            return SendMessage(combo, message, wParam, lParam);
        case WM_GETDLGCODE:
            // A dialog asks the window with the focus, which is the edit, so the claim on Return
            // and Escape must be made here too and not just by the combo box.
            if (dropped && closes)
                return DLGC_WANTMESSAGE | DLGC_WANTCHARS | DLGC_WANTARROWS | DLGC_HASSETSEL;
            break;
        default:
            break;
    }
    return CallWindowProc(s_edit, edit, message, wParam, lParam);
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // The flag is needed because 0 is a proper answer to many messages and cannot also mean that
    // nobody took the message.
    bool handled = false;
    if (const LRESULT result = HandleBox(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleWindow(message, wParam, lParam, handled); handled)
        return result;
    return Control::Handle(message, wParam, lParam);
}

LRESULT ComboBox::HandleBox(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    // Most of it is the list's business.
    static constexpr struct {
        UINT mine, list;
    } c_same[] = {
        {CB_ADDSTRING, LB_ADDSTRING},
        {CB_INSERTSTRING, LB_INSERTSTRING},
        {CB_GETCOUNT, LB_GETCOUNT},
        {CB_GETCURSEL, LB_GETCURSEL},
        {CB_GETLBTEXT, LB_GETTEXT},
        {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
        {CB_FINDSTRING, LB_FINDSTRING},
        {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
        {CB_GETITEMDATA, LB_GETITEMDATA},
        {CB_SETITEMDATA, LB_SETITEMDATA},
        {CB_GETTOPINDEX, LB_GETTOPINDEX},
        {CB_SETTOPINDEX, LB_SETTOPINDEX},
        {CB_INITSTORAGE, LB_INITSTORAGE},
        {CB_GETHORIZONTALEXTENT, LB_GETHORIZONTALEXTENT},
        {CB_SETHORIZONTALEXTENT, LB_SETHORIZONTALEXTENT},
    };
    handled = true;
    // Both parameters go on unchanged, and so does the answer: LB_ERR and CB_ERR are both -1. A
    // message whose parameters differ between the two families must not be added to the table.
    for (const auto& [mine, list] : c_same) {
        if (message == mine)
            return Ask(list, wParam, lParam);
    }
    switch (message) {
        case CB_DELETESTRING: {
            // Asked before the deletion, since afterwards the same index stands for the next
            // entry.
            const bool wasCurrent = Current() == static_cast<int>(wParam);
            const LRESULT left = Ask(LB_DELETESTRING, wParam);
            if (wasCurrent)
                ShowCurrent();
            return left;
        }
        case CB_RESETCONTENT:
            Ask(LB_RESETCONTENT);
            if (m_edit)
                SetWindowText(m_edit, "");
            Redraw();
            return CB_OKAY;
        case CB_SETCURSEL:
            SetCurrent(static_cast<int>(wParam));
            return Current();
        case CB_SELECTSTRING: {
            // With no match the choice stays as it is, and the caller gets the negative answer of
            // the list.
            const int found = static_cast<int>(Ask(LB_FINDSTRING, wParam, lParam));
            if (found >= 0)
                SetCurrent(found);
            return found;
        }
        case CB_SHOWDROPDOWN:
            if (wParam)
                Drop();
            else
                Close(false);
            return TRUE;
        case CB_GETCOMBOBOXINFO: {
            const DWORD state = IsSimple() ? STATE_SYSTEM_INVISIBLE : IsDropped() ? STATE_SYSTEM_PRESSED : 0;
            *reinterpret_cast<COMBOBOXINFO*>(lParam) = {sizeof(COMBOBOXINFO),       Field(), Button(), state, m_window,
                                                        m_edit ? m_edit : m_window, m_list};
            return TRUE;
        }
        case CB_GETDROPPEDSTATE:
            return IsDropped();
        case CB_GETDROPPEDWIDTH:
            return max<int>(m_listWidth, Client().right);
        case CB_SETDROPPEDWIDTH:
            m_listWidth = static_cast<int>(wParam);
            return m_listWidth;
        case CB_GETDROPPEDCONTROLRECT: {
            RECT rect;
            // Worked out from the field and the stored list height, so it can be asked while the
            // list is closed; Drop may settle on another height.
            GetWindowRect(m_window, &rect);
            rect.bottom = rect.top + FieldHeight() + m_listHeight;
            *reinterpret_cast<RECT*>(lParam) = rect;
            return TRUE;
        }
        case CB_GETITEMHEIGHT:
            // Index -1 means the field itself and any other an entry of the list.
            return static_cast<int>(wParam) == -1 ? m_fieldHeight : Ask(LB_GETITEMHEIGHT, wParam);
        case CB_SETITEMHEIGHT:
            if (static_cast<int>(wParam) != -1)
                return Ask(LB_SETITEMHEIGHT, wParam, lParam);
            m_fieldHeight = max(1, static_cast<int>(lParam));
            FitHeight();
            return CB_OKAY;
        case CB_GETEDITSEL:
            return m_edit ? SendMessage(m_edit, EM_GETSEL, wParam, lParam) : CB_ERR;
        case CB_SETEDITSEL:
            // Start and end come packed as two signed halves of lParam, so the pair 0 and -1
            // reaches the edit intact and selects everything.
            return m_edit
                   ? SendMessage(m_edit, EM_SETSEL, static_cast<WPARAM>(GET_X_LPARAM(lParam)), GET_Y_LPARAM(lParam)),
                   TRUE : CB_ERR;
        case CB_LIMITTEXT:
            return m_edit ? SendMessage(m_edit, EM_LIMITTEXT, wParam, 0), TRUE : TRUE;
        case CB_GETEXTENDEDUI:
            return FALSE;
        case CB_SETEXTENDEDUI:
            return CB_OKAY;
        case EM_SETCUEBANNER:
            return m_edit ? SendMessage(m_edit, message, wParam, lParam) : FALSE;
        case c_closeList:
            Close(wParam);
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ComboBox::HandleWindow(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_NCCREATE:
            // The bar is the list's, the frame is drawn with the field.
            ChangeStyle(WS_VSCROLL | WS_HSCROLL | WS_BORDER, 0);
            break;
        case WM_CREATE:
            MakeParts();
            return 0;
        case WM_DESTROY:
            DestroyWindow(m_list);
            return 0;
        case WM_GETDLGCODE: {
            // While the list is open Return and Escape close it, not the dialog.
            const auto* const key = reinterpret_cast<const MSG*>(lParam);
            const bool closes = IsDropped() && key && key->message == WM_KEYDOWN &&
                                (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
            return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTMESSAGE : 0);
        }
        case WM_SIZE:
            FitHeight();
            PlaceParts();
            break;
        case WM_SETTEXT:
            // Without an edit the text is that of the chosen entry and cannot be set from outside.
            if (!m_edit)
                return CB_ERR;
            SetWindowText(m_edit, reinterpret_cast<const char*>(lParam));
            return TRUE;
        case WM_GETTEXT:
        case WM_GETTEXTLENGTH: {
            if (m_edit)
                return SendMessage(m_edit, message, wParam, lParam);
            const std::string text = TextAt(Current());
            if (message == WM_GETTEXTLENGTH)
                return static_cast<LRESULT>(text.size());
            // A buffer of size 0 has no room even for the terminator, so it is left untouched.
            // Otherwise the answer is the length that really fitted.
            if (!wParam)
                return 0;
            text::Copy(reinterpret_cast<char*>(lParam), wParam, text);
            return static_cast<LRESULT>(std::strlen(reinterpret_cast<char*>(lParam)));
        }
        case WM_ENABLE:
            if (m_edit)
                EnableWindow(m_edit, static_cast<BOOL>(wParam));
            break;
        case WM_SETFOCUS:
            // With an edit the focus is only passed on here; m_focused and CBN_SETFOCUS follow
            // when the edit reports EN_SETFOCUS. WM_KILLFOCUS keeps still for the same reason, or
            // the owner would hear of the loss too early.
            if (m_edit) {
                SetFocus(m_edit);
                return 0;
            }
            m_focused = true;
            SendCommand(CBN_SETFOCUS);
            Redraw();
            return 0;
        case WM_KILLFOCUS:
            if (m_edit)
                return 0;
            m_focused = false;
            Close(false);
            SendCommand(CBN_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            SetFocus(m_edit ? m_edit : m_window);
            if (IsDropped())
                Close(false);
            else
                Drop();
            return 0;
        case WM_KEYDOWN:
            Step(static_cast<int>(wParam));
            return 0;
        case WM_SYSKEYDOWN:
            // Alt with an arrow key opens the list, or closes it and takes the choice; other
            // system keys go on to the base class.
            if (wParam != VK_DOWN && wParam != VK_UP)
                break;
            if (IsDropped())
                Close(true);
            else
                Drop();
            return 0;
        case WM_CHAR:
            if (m_edit)
                return SendMessage(m_edit, message, wParam, lParam);
            // The list gets the character and may move its choice by it; the field is shown anew
            // only if it did. Control characters stop here.
            if (wParam >= ' ') {
                const int before = Current();
                Ask(WM_CHAR, wParam, lParam);
                if (Current() != before)
                    ShowCurrent();
            }
            return 0;
        case WM_MOUSEWHEEL:
            if (IsDropped())
                return Ask(message, wParam, lParam);
            if (!m_focused && (!m_edit || GetFocus() != m_edit))
                break;  // the page is turned, and the field only comes by
            // Turning up means the entry above. Only the sign of the step counts, so one message
            // moves by at most one entry.
            if (const int step = m_wheel.Step(static_cast<short>(HIWORD(wParam))))
                Step(step > 0 ? VK_UP : VK_DOWN);
            return 0;
        case WM_COMMAND:
            if (reinterpret_cast<HWND>(lParam) == m_edit)
                FromEdit(HIWORD(wParam));
            else if (reinterpret_cast<HWND>(lParam) == m_list && HIWORD(wParam) == LBN_SELCHANGE) {
                ShowCurrent();
                SendCommand(CBN_SELCHANGE);
            }
            return 0;
        case WM_MEASUREITEM:
        case WM_DRAWITEM:
        case WM_DELETEITEM:
        case WM_COMPAREITEM:
            return HandOn(message, lParam);
        // The parts ask the combo box for their colours, but the owner decides, so the question
        // goes one window further up.
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLORSTATIC:
            return SendMessage(GetParent(m_window), message, wParam, lParam);
        default:
            break;
    }
    handled = false;
    return 0;
}

std::string ComboBox::TextAt(int index) const {
    // A negative index, as from an empty choice, gives an empty text. So does an owner-drawn list
    // without strings, where LB_GETTEXT would deliver the entry's data instead of characters.
    const LRESULT length = index < 0 ? LB_ERR : Ask(LB_GETTEXTLEN, static_cast<WPARAM>(index));
    if (length < 0 || (IsOwnerDrawn() && !(Style() & CBS_HASSTRINGS)))
        return {};
    // One byte more than the length, because the list writes a terminator as well; it is dropped
    // again afterwards.
    std::string text(static_cast<size_t>(length) + 1, 0);
    Ask(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.data()));
    text.pop_back();
    return text;
}

void ComboBox::MakeParts() {
    const DWORD style = Style();
    const HINSTANCE instance = reinterpret_cast<HINSTANCE>(GetWindowLong(m_window, GWL_HINSTANCE));
    RECT window;
    GetWindowRect(m_window, &window);
    // Must be read before FontChanged below shrinks the window to its field. A window created 200
    // high with a field of 20 leaves 180 for the list.
    m_listHeight = max<int>(window.bottom - window.top - FieldHeight(), 0);
    const DWORD listStyle = LBS_COMBOBOX | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | WS_VSCROLL | WS_BORDER |
                            (style & CBS_SORT ? LBS_SORT : 0) | (style & CBS_HASSTRINGS ? LBS_HASSTRINGS : 0) |
                            (style & CBS_OWNERDRAWFIXED ? LBS_OWNERDRAWFIXED : 0) |
                            (style & CBS_OWNERDRAWVARIABLE ? LBS_OWNERDRAWVARIABLE : 0) |
                            (style & CBS_DISABLENOSCROLL ? LBS_DISABLENOSCROLL : 0);
    if (HasEdit())
        m_edit = CreateWindowEx(
            0, "Edit", "",
            WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | (style & WS_DISABLED) |
                (style & CBS_UPPERCASE ? ES_UPPERCASE : 0) | (style & CBS_LOWERCASE ? ES_LOWERCASE : 0),
            0, 0, 0, 0, m_window, reinterpret_cast<HMENU>(static_cast<intptr_t>(c_editId)), instance, nullptr);
    if (m_edit)
        SetWindowLong(m_edit, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(EditProcedure));
    // A simple box has its list as a child under the field. Otherwise it is a popup, so that it
    // can reach beyond the parent, and WS_EX_NOACTIVATE keeps it from taking the activation when
    // clicked.
    if (IsSimple())
        m_list = CreateWindowEx(0, "ComboLBox", "", (listStyle & ~LBS_COMBOBOX) | WS_CHILD | WS_VISIBLE, 0, 0, 0, 0,
                                m_window, nullptr, instance, nullptr);
    else
        m_list = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, "ComboLBox", "",
                                listStyle | WS_POPUP, 0, 0, 0, 0, m_window, nullptr, instance, m_window);
    // The parts were made with no size at all; this gives them font and place.
    FontChanged();
}

void ComboBox::FontChanged() {
    // A font may arrive before MakeParts has run; then there is nothing to pass it to, and
    // MakeParts calls here later.
    if (!m_list)
        return;
    const auto font = reinterpret_cast<WPARAM>(Font());
    if (m_edit)
        SendMessage(m_edit, WM_SETFONT, font, FALSE);
    Ask(WM_SETFONT, font);
    // Owner-drawn boxes take the height of an entry, the others a line of text plus 3: a line of
    // 12 gives 15, and a window of 21.
    m_fieldHeight = IsOwnerDrawn() ? static_cast<int>(Ask(LB_GETITEMHEIGHT)) : Measure(*this).LineHeight() + 3;
    FitHeight();
    PlaceParts();
}

// The height given to the window is that of field and open list; what stands there is the field alone.
void ComboBox::FitHeight() {
    if (IsSimple() || m_resizing || !m_list)
        return;
    RECT window;
    GetWindowRect(m_window, &window);
    const int height = window.bottom - window.top;
    if (height == FieldHeight())
        return;
    // Only a surplus of more than one row counts as a wish for the list's height. With a field of
    // 20 and a row of 14, a window of 120 sets it to 100, while one of 30 leaves the old value.
    if (height > FieldHeight() + m_fieldHeight)
        m_listHeight = height - FieldHeight();
    m_resizing = true;
    SetWindowPos(m_window, nullptr, 0, 0, window.right - window.left, FieldHeight(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    m_resizing = false;
}

// For a simple box an empty rectangle at the right edge, from which Field can still take its own
// right end. In a client of 100 by 20 the button of the others runs from 82 to 99 and the field
// from 3 to 81.
RECT ComboBox::Button() const {
    const RECT client = Client();
    if (IsSimple())
        return {client.right, 0, client.right, 0};
    return {max<LONG>(client.right - c_buttonWidth - 1, 0), 1, client.right - 1, client.bottom - 1};
}

RECT ComboBox::Field() const {
    const RECT client = Client();
    return {3, 2, Button().left - 1, IsSimple() ? FieldHeight() - 2 : client.bottom - 2};
}

// Only the child list of a simple box is placed here, in the space below the field; the popup gets
// its place in Drop, when the position on the screen is known.
void ComboBox::PlaceParts() {
    const RECT field = Field();
    if (m_edit)
        SetWindowPos(m_edit, nullptr, field.left, field.top, max<int>(field.right - field.left, 0),
                     field.bottom - field.top, SWP_NOZORDER | SWP_NOACTIVATE);
    const RECT client = Client();
    if (IsSimple() && m_list)
        SetWindowPos(m_list, nullptr, 0, FieldHeight(), client.right, max<int>(client.bottom - FieldHeight(), 0),
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

void ComboBox::Drop() {
    if (IsSimple() || IsDropped())
        return;
    // Sent before anything is counted, because owners often fill the list only on this notice.
    SendCommand(CBN_DROPDOWN);
    m_before = Current();
    const int count = static_cast<int>(Ask(LB_GETCOUNT));
    // Starts with 2 for the border lines above and below the entries.
    int needed = 2;
    for (int i = 0; i < min(count, c_mostRows); ++i)
        needed += static_cast<int>(Ask(LB_GETITEMHEIGHT, static_cast<WPARAM>(i)));
    // At least 1, since the height is divided by it further down.
    const int row = max(1, static_cast<int>(Ask(LB_GETITEMHEIGHT)));
    // A field without a height for its list gets one that shows all, as far as that is sensible.
    int height = max(min(needed, max(m_listHeight, 8 * row + 2)), row + 2);
    // With rows of 12, twenty entries need 242. A stored height of 100 is kept, as it exceeds 8 *
    // 12 + 2 = 98, and then loses (100 - 2) % 12 = 2, so that 98 shows eight whole rows.
    if (height < needed && !(Style() & (CBS_NOINTEGRALHEIGHT | CBS_OWNERDRAWVARIABLE)))
        height -= (height - 2) % row;  // no entry is cut
    RECT window;
    GetWindowRect(m_window, &window);
    MONITORINFO monitor{};
    monitor.cbSize = sizeof(monitor);
    GetMonitorInfo(MonitorFromWindow(m_window, MONITOR_DEFAULTTONEAREST), &monitor);
    // Opens upwards only if the list does not fit below and does fit above; if neither side has
    // room it stays below.
    const bool above = window.bottom + height > monitor.rcWork.bottom && window.top - height >= monitor.rcWork.top;
    SetWindowPos(m_list, HWND_TOPMOST, window.left, above ? window.top - height : window.bottom,
                 max<int>(m_listWidth, window.right - window.left), height, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    if (m_before >= 0)
        Ask(LB_SETCURSEL, static_cast<WPARAM>(m_before));
    // With the capture the list hears of clicks outside itself as well, which an open list must
    // notice.
    SetCapture(m_list);
    Redraw();
}

void ComboBox::Close(bool take) {
    if (!IsDropped())
        return;
    // The capture is given back before the list hides. Once it is hidden IsDropped is false, so a
    // further Close, set off by one of the notices below, returns at once.
    if (GetCapture() == m_list)
        ReleaseCapture();
    ShowWindow(m_list, SW_HIDE);
    const int chosen = Current();
    // On cancel the old choice comes back; a m_before of -1 leaves nothing chosen.
    if (!take && chosen != m_before)
        Ask(LB_SETCURSEL, static_cast<WPARAM>(m_before));
    Redraw();
    SendCommand(take ? CBN_SELENDOK : CBN_SELENDCANCEL);
    SendCommand(CBN_CLOSEUP);
    if (take && chosen >= 0) {
        ShowCurrent();
        // Taking the entry that was chosen before is no news, except with an edit, whose text may
        // have been typed over in the meantime.
        if (chosen != m_before || m_edit)
            SendCommand(CBN_SELCHANGE);
    }
}

void ComboBox::SetCurrent(int index) {
    Ask(LB_SETCURSEL, static_cast<WPARAM>(index));
    // A choice set by program becomes the one that a later cancel returns to. It is read back from
    // the list, which may have refused the index. No selection notice is sent from here.
    m_before = Current();
    ShowCurrent();
}

// Brings the field in line with the list: the edit gets the text of the choice, empty if there is
// none, and has it all selected. Without an edit repainting is enough, as DrawField asks the list.
void ComboBox::ShowCurrent() {
    if (m_edit) {
        SetWindowText(m_edit, TextAt(Current()).c_str());
        SendMessage(m_edit, EM_SETSEL, 0, -1);
    }
    Redraw();
}

void ComboBox::Step(int key) {
    if (key == VK_F4) {
        if (IsDropped())
            Close(true);
        else
            Drop();
        return;
    }
    if (IsDropped() && (key == VK_RETURN || key == VK_ESCAPE)) {
        Close(key == VK_RETURN);
        return;
    }
    // With an edit, Home, End, Left and Right belong to its caret and do not move the choice.
    const bool moves = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT ||
                       (!m_edit && (key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT));
    const int count = static_cast<int>(Ask(LB_GETCOUNT));
    if (!moves || !count)
        return;
    const int before = Current();
    const int page = 8;
    // Starts from -1 if nothing is chosen: Down gives 0, and Up gives -2, which the clamp below
    // turns into 0, so both pick the first entry. From entry 3 of 5, page down gives 11 and ends
    // at 4.
    int to = before;
    switch (key) {
        case VK_UP:
        case VK_LEFT:
            --to;
            break;
        case VK_DOWN:
        case VK_RIGHT:
            ++to;
            break;
        case VK_PRIOR:
            to -= page;
            break;
        case VK_NEXT:
            to += page;
            break;
        case VK_HOME:
            to = 0;
            break;
        default:
            to = count - 1;
            break;
    }
    to = std::clamp(to, 0, count - 1);
    if (to == before)
        return;
    Ask(LB_SETCURSEL, static_cast<WPARAM>(to));
    ShowCurrent();
    // While the list is open the choice is still provisional, and Close reports it when it is
    // taken. With the list closed each step is final and is reported at once.
    if (IsDropped())
        return;
    SendCommand(CBN_SELENDOK);
    SendCommand(CBN_SELCHANGE);
}

void ComboBox::FromEdit(UINT code) {
    switch (code) {
        case EN_CHANGE:
            SendCommand(CBN_EDITCHANGE);
            break;
        case EN_UPDATE:
            SendCommand(CBN_EDITUPDATE);
            break;
        case EN_SETFOCUS:
            m_focused = true;
            SendCommand(CBN_SETFOCUS);
            Redraw();
            break;
        case EN_KILLFOCUS:
            m_focused = false;
            // Leaving the edit cancels an open list, before the owner hears that the focus is
            // gone.
            Close(false);
            SendCommand(CBN_KILLFOCUS);
            Redraw();
            break;
        default:
            break;
    }
}

// Owner-drawn items of the list are asked for in the name of the combo box.
LRESULT ComboBox::HandOn(UINT message, LPARAM lParam) {
    // The record is changed in place and sent on by the same pointer, so what the owner writes
    // into it, such as the height of an entry, gets back to the list, as does its answer.
    const auto id = static_cast<UINT>(GetDlgCtrlID(m_window));
    const auto rename = [&](auto* record) {
        record->CtlType = ODT_COMBOBOX;
        record->CtlID = id;
    };
    switch (message) {
        case WM_MEASUREITEM:
            rename(reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
            break;
        case WM_DELETEITEM:
            rename(reinterpret_cast<DELETEITEMSTRUCT*>(lParam));
            break;
        case WM_COMPAREITEM:
            rename(reinterpret_cast<COMPAREITEMSTRUCT*>(lParam));
            break;
        default:
            rename(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
            break;
    }
    return SendMessage(GetParent(m_window), message, id, lParam);
}

void ComboBox::Paint(HDC dc) {
    RECT rect = Client();
    // Below the field of a simple box lies its list, which paints itself.
    if (IsSimple())
        rect.bottom = FieldHeight();
    FillRect(dc, &rect, AskColors(dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC));
    SetBkMode(dc, TRANSPARENT);
    const bool lit = m_focused || IsHot() || IsDropped();
    FrameColor(dc, rect, !IsEnabled() ? c_frameOff : lit ? c_frameHot : c_frame);
    if (!IsSimple()) {
        RECT button = Button();
        const UINT state = (IsEnabled() ? 0 : DFCS_INACTIVE) | (IsHot() ? DFCS_HOT : 0);
        DrawFrameControl(dc, &button, DFC_SCROLL, DFCS_SCROLLCOMBOBOX | (state & DFCS_INACTIVE));
    }
    if (!m_edit)
        DrawField(dc);
}

void ComboBox::DrawField(HDC dc) {
    const RECT field = Field();
    const int current = Current();
    if (IsOwnerDrawn()) {
        // With nothing chosen the owner gets itemID -1 and data 0. ODS_COMBOBOXEDIT tells it that
        // the field is meant and not a row of the list.
        ULONG_PTR data = current < 0 ? 0 : static_cast<ULONG_PTR>(Ask(LB_GETITEMDATA, static_cast<WPARAM>(current)));
        DRAWITEMSTRUCT item{ODT_COMBOBOX,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(current),
                            ODA_DRAWENTIRE,
                            ODS_COMBOBOXEDIT,
                            m_window,
                            dc,
                            field,
                            data};
        item.itemState |= (m_focused && !IsDropped() ? ODS_SELECTED | ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
        // Owners change colours, fonts and clipping as they like; restoring the DC undoes that and
        // the clip to the field.
        const int saved = SaveDC(dc);
        IntersectClipRect(dc, field.left, field.top, field.right, field.bottom);
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        RestoreDC(dc, saved);
        return;
    }
    const COLORREF color = GetTextColor(dc);
    // The bar of the selection shows only while the list is closed; once it is open, the list
    // marks the choice. The text colour changed here is put back at the end.
    if (m_focused && !IsDropped()) {
        FillColor(dc, field, GetSysColor(COLOR_HIGHLIGHT));
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    }
    // DT_NOPREFIX shows an ampersand in an entry as it is, instead of underlining the letter after
    // it.
    DrawLabel(dc, TextAt(current), {field.left + 2, field.top, field.right, field.bottom},
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX, IsEnabled());
    SetTextColor(dc, color);
}

}  // namespace
}  // namespace controls

void user::RegisterComboBox() {
    controls::Register<controls::ComboBox>("ComboBox");
}

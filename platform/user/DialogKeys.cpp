/*
 * Turns keystrokes meant for a dialog into focus moves and button presses, and gives the default
 * answers to dialog messages. A message loop hands each message to IsDialogMessage, which asks the
 * receiving control through WM_GETDLGCODE what it wants for itself, acts on the rest and
 * dispatches what is left. DefDlgProc is the window procedure: the program's DLGPROC answers
 * first, DefaultOfDialog after it. Both sides share the DialogState of the dialog and
 * FocusControl, which moves the default look along with the focus.
 */
#include <algorithm>
#include <vector>

#include "platform/gdi/Gdi.h"
#include "platform/text/Gbk.h"
#include "platform/user/Answers.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Dialog.h"
#include "platform/user/DialogState.h"
#include "platform/user/MenuData.h"

// Keys in dialogs: tab order, arrows within a group, the default button, letters after "&"; and the default procedure.
namespace user {
namespace {

// With a message the control sees the very key and can claim just that one by DLGC_WANTMESSAGE.
// Without one the answer describes the control in general, which callers use to tell its kind.
LRESULT CodeOf(HWND control, const MSG* message = nullptr) {
    return SendMessage(control, WM_GETDLGCODE, message ? message->wParam : 0, reinterpret_cast<LPARAM>(message));
}

bool TakesPart(const Window& window) {
    return window.style & WS_VISIBLE && !(window.style & WS_DISABLED);
}

// All controls in tab order; panels with WS_EX_CONTROLPARENT stand for what is in them.
void CollectControls(const Window& parent, std::vector<const Window*>& found) {
    for (const Window* child : parent.children) {
        // A hidden panel drops out with its contents, as the walk does not enter it. Children A, a
        // panel holding B and C, then D give A, B, C, D.
        if (!(child->style & WS_VISIBLE))
            continue;
        if (child->exStyle & WS_EX_CONTROLPARENT)
            CollectControls(*child, found);
        else
            found.push_back(child);
    }
}

// Climbs through child panels with WS_EX_CONTROLPARENT and stops at the first parent that is no
// such panel. Null if the control has no parent.
HWND DialogOf(HWND control) {
    HWND found = nullptr;
    for (HWND at = GetParent(control); at; at = GetParent(at)) {
        found = at;
        const LONG_PTR style = GetWindowLong(at, GWL_STYLE), exStyle = GetWindowLong(at, GWL_EXSTYLE);
        if (!(style & WS_CHILD) || !(exStyle & WS_EX_CONTROLPARENT))
            break;
    }
    return found;
}

bool IsPushButton(HWND control) {
    return CodeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

void SetDefaultLook(HWND button, bool isDefault) {
    // The button's own answer tells its present look. BM_SETSTYLE replaces the type, so it is sent
    // only to a push button that has the opposite look; a control that reports neither flag keeps
    // its style.
    const LRESULT code = CodeOf(button);
    if (isDefault ? code & DLGC_UNDEFPUSHBUTTON : code & DLGC_DEFPUSHBUTTON)
        SendMessage(button, BM_SETSTYLE, isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON, TRUE);
}

bool Tab(HWND dialog, bool back) {
    const HWND next = GetNextDlgTabItem(dialog, GetFocus(), back);
    if (!next)
        return false;
    FocusControl(next);
    return true;
}

void Arrow(HWND dialog, bool back) {
    const HWND from = GetFocus();
    const HWND next = GetNextDlgGroupItem(dialog, from, back);
    if (!next || next == from)
        return;
    FocusControl(next);
    // These style bits mean other things in other window classes, so they count only together with
    // DLGC_RADIOBUTTON. The click lets an automatic radio button check itself; other controls just
    // get the focus.
    const LONG_PTR type = GetWindowLong(next, GWL_STYLE) & BS_TYPEMASK;
    if (CodeOf(next) & DLGC_RADIOBUTTON && type == BS_AUTORADIOBUTTON)
        SendMessage(next, BM_CLICK, 0, 0);
}

// A null button is allowed: the dialog still gets the id, so Escape works without a Cancel button.
// A disabled button blocks the command.
void PressButton(HWND dialog, HWND button, int id) {
    if (button && !IsWindowEnabled(button))
        return;
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), reinterpret_cast<LPARAM>(button));
}

void Enter(HWND dialog) {
    const HWND focus = GetFocus();
    // A focused push button has the default look from FocusControl and goes before the dialog's
    // default id. Its command goes to its direct parent, which may be a panel.
    if (focus && IsChild(dialog, focus) && CodeOf(focus) & DLGC_DEFPUSHBUTTON) {
        PressButton(GetParent(focus), focus, GetDlgCtrlID(focus));
        return;
    }
    // The id counts only if the high word is DC_HASDEFID. After DM_SETDEFID with 1001 the low word
    // brings 1001; a plain 0 leads to IDOK.
    const LRESULT answer = SendMessage(dialog, DM_GETDEFID, 0, 0);
    const int id = HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : IDOK;
    PressButton(dialog, GetDlgItem(dialog, id), id);
}

bool Bears(const Window& control, char letter) {
    if (AccessKey(control.text) != text::UpperAscii(letter))
        return false;
    const LRESULT code = CodeOf(control.handle);
    const bool isTyped = code & DLGC_WANTCHARS;  // the user's own text, as "R&D" in a field
    return !isTyped && !(code & DLGC_STATIC && control.style & SS_NOPREFIX);
}

// A letter presses a button, or leads to the control after a label. That of several controls says not which is meant,
// and only leads from one to the next. The disabled ones count: or it would press another one as soon as they are.
bool Letter(HWND dialog, char letter) {
    const Window* window = Own(dialog);
    if (!window)
        return false;
    std::vector<const Window*> controls;
    CollectControls(*window, controls);
    const bool isShared = std::ranges::count_if(controls, [&](auto* control) { return Bears(*control, letter); }) > 1;
    const HWND focus = GetFocus();
    const auto hasFocus = [focus](auto* control) {
        return control->handle == focus || IsChild(control->handle, focus);
    };
    const size_t count = controls.size();
    // For a shared letter the search begins behind the focused control and goes round: with five
    // controls and the focus at index 2, first is 3 and the loop visits 3, 4, 0, 1, 2.
    const size_t first = isShared ? std::ranges::find_if(controls, hasFocus) - controls.begin() + 1 : 0;
    for (size_t i = first; i < first + count; ++i) {
        const size_t at = i % count;
        const Window* control = controls[at];
        if (control->style & WS_DISABLED || !Bears(*control, letter))
            continue;
        const HWND handle = control->handle;
        const LRESULT code = CodeOf(handle);
        // What is no button counts as a label. The inner search begins at the control itself, so a
        // tab stop takes the focus, while a static text at 0 without WS_TABSTOP passes it to the
        // field at 1. If nothing follows that can take it, the letter is used up all the same.
        const bool label = code & DLGC_STATIC || !(code & DLGC_BUTTON);
        if (label) {
            for (size_t next = at; next < count; ++next) {
                if (controls[next]->style & WS_TABSTOP && TakesPart(*controls[next])) {
                    FocusControl(controls[next]->handle);
                    return true;
                }
            }
            return true;
        }
        FocusControl(handle);
        if (!isShared)
            SendMessage(handle, BM_CLICK, 0, 0);
        return true;
    }
    return false;
}

// Enter that is held presses the same button again and again, as one that moves a row; Escape closes once. In a dialog
// that has come up since, or lay below, they would answer a question unread or lose what stands there.
bool IsHeldForAnother(HWND dialog, const MSG& message, bool isTaken) {
    static thread_local HWND enteredIn = nullptr;
    // Bit 30 of a key message is set when the key was already down, which marks a repeat.
    constexpr LPARAM c_wasDown = 1 << 30;
    if (message.lParam & c_wasDown)
        return message.wParam == VK_ESCAPE || (message.wParam == VK_RETURN && dialog != enteredIn);
    // An Enter that a control took notes no dialog, so its repeats press no button if the focus
    // moves on meanwhile.
    if (message.wParam == VK_RETURN)
        enteredIn = isTaken ? nullptr : dialog;
    return false;
}

// True means the key is used up; false lets IsDialogMessage dispatch it to the control.
bool KeyPressed(HWND dialog, const MSG& message) {
    const LRESULT code = CodeOf(message.hwnd, &message);
    const bool isTaken = code & DLGC_WANTMESSAGE;  // by the control
    // Asked even if the control takes the key, because the call also notes where Enter went down.
    const bool isForAnother = IsHeldForAnother(dialog, message, isTaken);
    if (isTaken || isForAnother)
        return !isTaken;
    switch (message.wParam) {
        case VK_TAB:
            if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0)
                return false;
            return Tab(dialog, GetKeyState(VK_SHIFT) < 0);
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            if (code & DLGC_WANTARROWS)
                return false;
            Arrow(dialog, message.wParam == VK_LEFT || message.wParam == VK_UP);
            return true;
        case VK_ESCAPE:
        case VK_CANCEL:
            PressButton(dialog, GetDlgItem(dialog, IDCANCEL), IDCANCEL);
            return true;
        case VK_EXECUTE:
        case VK_RETURN:
            Enter(dialog);
            return true;
        default:
            return false;
    }
}

void SaveFocus(HWND dialog) {
    // SendInactive sends WM_ACTIVATE before the focus moves, so GetFocus still names the control
    // being left.
    const HWND focus = GetFocus();
    if (DialogState* state = StateOf(dialog, true); state && focus && IsChild(dialog, focus))
        state->lastFocus = focus;
}

void RestoreFocus(HWND dialog) {
    if (IsIconic(dialog))
        return;
    DialogState* state = StateOf(dialog, true);
    if (state && state->firstFocus)  // also of a modeless one that was made hidden
        return IsWindowVisible(dialog) ? GiveFirstFocus(dialog) : void();
    // The control may have been destroyed, disabled or hidden meanwhile. SetFocus is used and not
    // FocusControl, so the selection in a field stays as the user left it.
    if (state && IsWindow(state->lastFocus) && IsWindowEnabled(state->lastFocus) && IsWindowVisible(state->lastFocus)) {
        SetFocus(state->lastFocus);
        return;
    }
    // Without a tab stop the dialog takes the focus itself. The WM_SETFOCUS from that leads back
    // here, but SetFocus returns at once for the window that has the focus, which ends the circle.
    if (const HWND first = GetNextDlgTabItem(dialog, nullptr, FALSE))
        FocusControl(first);
    else
        SetFocus(dialog);
}

LRESULT EraseDialog(HWND dialog, HDC context) {
    auto brush = reinterpret_cast<HBRUSH>(
        SendMessage(dialog, WM_CTLCOLORDLG, reinterpret_cast<WPARAM>(context), reinterpret_cast<LPARAM>(dialog)));
    if (!brush)
        brush = GetSysColorBrush(COLOR_BTNFACE);
    RECT area;
    GetClipBox(context, &area);
    FillRect(context, &area, brush);
    return TRUE;
}

LRESULT DefaultOfDialog(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    DialogState* state = StateOf(dialog, false);
    switch (message) {
        case WM_ERASEBKGND:
            return EraseDialog(dialog, reinterpret_cast<HDC>(wParam));
        case WM_NCDESTROY:
            DropState(dialog);
            return DefWindowProc(dialog, message, wParam, lParam);
        case WM_ACTIVATE:
            if (LOWORD(wParam) == WA_INACTIVE)
                SaveFocus(dialog);
            else
                RestoreFocus(dialog);
            return 0;
        case WM_SETFOCUS:
            RestoreFocus(dialog);
            return 0;
        case DM_GETDEFID:
            return state && state->defaultId ? MAKELRESULT(state->defaultId, DC_HASDEFID) : 0;
        case DM_SETDEFID:
            if (!StateOf(dialog, true))
                return 0;
            // The id is stored last, since the old one is needed to find the old button. The state
            // is looked up again after the messages to the buttons.
            MoveDefaultButton(GetDlgItem(dialog, StateOf(dialog, true)->defaultId),
                              GetDlgItem(dialog, static_cast<int>(wParam)));
            StateOf(dialog, true)->defaultId = static_cast<int>(wParam);
            return TRUE;
        case WM_NEXTDLGCTL: {
            // With lParam set, wParam is the control's handle; otherwise 0 asks for the next tab
            // stop and nonzero for the previous one.
            const HWND next =
                lParam ? reinterpret_cast<HWND>(wParam) : GetNextDlgTabItem(dialog, GetFocus(), wParam != 0);
            if (next)
                FocusControl(next);
            return 0;
        }
        case WM_CLOSE: {
            // Closing becomes a Cancel command, posted so that WM_CLOSE returns first. It goes out
            // without a Cancel button too; a disabled one gives a beep instead.
            const HWND cancel = GetDlgItem(dialog, IDCANCEL);
            if (cancel && !IsWindowEnabled(cancel))
                MessageBeep(0);
            else
                PostMessage(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), reinterpret_cast<LPARAM>(cancel));
            return 0;
        }
        case WM_GETFONT:
            return state ? reinterpret_cast<LRESULT>(state->font) : 0;
        default:
            return DefWindowProc(dialog, message, wParam, lParam);
    }
}

// These answer with their value, all others with "handled" and DWLP_MSGRESULT.
bool AnswersDirectly(UINT message) {
    return (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC) || message == WM_COMPAREITEM ||
           message == WM_VKEYTOITEM || message == WM_CHARTOITEM || message == WM_QUERYDRAGICON ||
           message == WM_INITDIALOG;
}

}  // namespace

void MoveDefaultButton(HWND from, HWND to) {
    if (from != to && from && IsPushButton(from))
        SetDefaultLook(from, false);
    if (to && IsPushButton(to))
        SetDefaultLook(to, true);
}

void FocusControl(HWND control) {
    const HWND dialog = DialogOf(control);
    const HWND before = GetFocus();
    if (CodeOf(control) & DLGC_HASSETSEL)
        SendMessage(control, EM_SETSEL, 0, -1);
    SetFocus(control);
    const DialogState* state = StateOf(dialog, false);
    const HWND standard = state ? GetDlgItem(dialog, state->defaultId) : nullptr;
    // The button that should look like the default: the focused push button, else the dialog's
    // own. With OK as default, moving to a Help button gives Help the look; moving on to a field
    // returns it to OK.
    const HWND pressed = IsPushButton(control) ? control : standard;
    if (before && before != pressed && IsChild(dialog, before) && IsPushButton(before))
        SetDefaultLook(before, false);
    if (standard && standard != pressed)
        SetDefaultLook(standard, false);
    if (pressed)
        SetDefaultLook(pressed, true);
}

}  // namespace user

using user::Own;
using user::Window;

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const Window* window = Own(dialog);
    if (!window)
        return nullptr;
    std::vector<const Window*> controls;
    user::CollectControls(*window, controls);
    const int count = static_cast<int>(controls.size());
    // Just outside the list, for a control that is null or not found: the first step then gives 0
    // forwards and count - 1 backwards.
    int at = previous ? count : -1;
    for (int i = 0; i < count; ++i) {
        if (controls[i]->handle == control || IsChild(controls[i]->handle, control))
            at = i;
    }
    for (int step = 0; step < count; ++step) {
        // Goes round at the ends: of 4 controls, 3 leads forwards to 0, and 0 backwards to 3. The
        // starting control is tried last, so a lone tab stop finds itself.
        at = previous ? (at <= 0 ? count - 1 : at - 1) : (at + 1) % count;
        if (controls[at]->style & WS_TABSTOP && user::TakesPart(*controls[at]))
            return controls[at]->handle;
    }
    return nullptr;
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
    const Window* window = Own(dialog);
    if (!window)
        return nullptr;
    std::vector<const Window*> controls;
    user::CollectControls(*window, controls);
    const int count = static_cast<int>(controls.size());
    int at = -1;
    for (int i = 0; i < count; ++i) {
        if (controls[i]->handle == control || IsChild(controls[i]->handle, control))
            at = i;
    }
    if (at < 0)
        return nullptr;
    // The group runs from the nearest WS_GROUP at or before the control up to the next one, or to
    // the ends of the list.
    int first = at, last = at + 1;
    while (first > 0 && !(controls[first]->style & WS_GROUP))
        --first;
    while (last < count && !(controls[last]->style & WS_GROUP))
        ++last;
    const int size = last - first;
    // With first 3, size 3 and the start at 4, forwards tries 5, 3, 4 and backwards 3, 5, 4. Using
    // size - step keeps the remainder from going negative.
    for (int step = 1; step <= size; ++step) {
        const int next = first + (at - first + (previous ? size - step : step)) % size;
        if (user::TakesPart(*controls[next]) && !(user::CodeOf(controls[next]->handle) & DLGC_STATIC))
            return controls[next]->handle;
    }
    return control;
}

// The controls hear once that the user has turned to the keyboard.
static void TellOfKeyboard(HWND dialog, const MSG& message) {
    const bool walks = message.message == WM_SYSKEYDOWN || (message.message == WM_KEYDOWN && message.wParam == VK_TAB);
    if (!walks || GetProp(dialog, "KeyboardInUse"))
        return;
    SetProp(dialog, "KeyboardInUse", dialog);
    const auto tell = [](HWND control, LPARAM) -> BOOL {
        SendMessage(control, WM_UPDATEUISTATE, MAKEWPARAM(UIS_CLEAR, UISF_HIDEFOCUS | UISF_HIDEACCEL), 0);
        return TRUE;
    };
    EnumChildWindows(dialog, tell, 0);
}

BOOL IsDialogMessage(HWND dialog, MSG* message) {
    // FALSE leaves the message to the caller, who must dispatch it; TRUE, also after the dispatch
    // below, means it must not be dispatched again.
    if (!IsWindow(dialog) || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;
    TellOfKeyboard(dialog, *message);
    if (CallMsgFilter(message, MSGF_DIALOGBOX))
        return TRUE;
    if (message->message == WM_KEYDOWN && user::KeyPressed(dialog, *message))
        return TRUE;
    if (message->message == WM_CHAR || message->message == WM_SYSCHAR) {
        const bool system = message->message == WM_SYSCHAR;
        const LRESULT code = user::CodeOf(message->hwnd, message);
        const bool wanted = code & (DLGC_WANTCHARS | DLGC_WANTMESSAGE);
        if (message->wParam == '\t' && !(code & (DLGC_WANTMESSAGE | DLGC_WANTTAB)))
            return TRUE;
        // With Alt the letter is looked up even if the control wants characters; without Alt a
        // text field keeps what is typed.
        if ((system || !wanted) && message->wParam > ' ' && user::Letter(dialog, static_cast<char>(message->wParam)))
            return TRUE;
    }
    TranslateMessage(message);
    DispatchMessage(message);
    return TRUE;
}

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    const Window* window = Own(dialog);
    if (!window)
        return 0;
    const auto procedure = reinterpret_cast<DLGPROC>(Trampoline_GetWindowLongA(dialog, DWLP_DLGPROC));
    if (procedure) {
        // Cleared first, so that a procedure that answers TRUE without setting a result yields 0
        // and not the value of an earlier message.
        Trampoline_SetWindowLongA(dialog, DWLP_MSGRESULT, 0);
        const INT_PTR answer = procedure(dialog, message, wParam, lParam);
        // The state must be dropped even if the procedure has answered, so the default runs in
        // either case.
        if (message == WM_NCDESTROY) {
            user::DefaultOfDialog(dialog, message, wParam, lParam);
            return 0;
        }
        if (!Own(dialog))
            return 0;
        // WM_INITDIALOG goes back even as 0, which says that the procedure has set the focus
        // itself. For other messages 0 means not handled and leads to the defaults.
        if (answer || message == WM_INITDIALOG)
            return user::AnswersDirectly(message) ? answer : Trampoline_GetWindowLongA(dialog, DWLP_MSGRESULT);
    }
    if (message == WM_INITDIALOG)
        return TRUE;
    return user::DefaultOfDialog(dialog, message, wParam, lParam);
}

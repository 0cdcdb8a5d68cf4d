#include "platform/user/Dialog.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/gdi/Gdi.h"
#include "platform/system/Machine.h"
#include "platform/text/Language.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Core.h"
#include "platform/user/DialogState.h"
#include "platform/user/Looks.h"
#include "platform/user/Resources.h"
#include "platform/user/System.h"

// Dialogs from templates: made, run, ended.
namespace user {
namespace {

constexpr LPCSTR c_state = "DialogState";
thread_local std::vector<HWND> t_modal;  // whose loops run, the innermost last
constexpr LONG c_leastRow = 13;          // pixels of eight units down: the sharp base font has no leading of its own

HFONT DialogFont(const DialogTemplate& dialog) {
    return CreateFont(-MulDiv(dialog.points, 96, 72), 0, 0, 0, FW_NORMAL, 0, 0, 0, GB2312_CHARSET, 0, 0, 0, 0,
                      dialog.face);
}

// Horizontal and vertical pixels of 4 and 8 dialog units.
SIZE BaseUnits(HFONT font) {
    constexpr const char* c_letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const HDC context = CreateCompatibleDC(nullptr);
    const HGDIOBJ before = SelectObject(context, font);
    SIZE size{};
    GetTextExtentPoint32(context, c_letters, 52, &size);
    TEXTMETRIC metrics{};
    GetTextMetrics(context, &metrics);
    SelectObject(context, before);
    DeleteDC(context);
    return {(size.cx / 26 + 1) / 2, max<LONG>(metrics.tmHeight, c_leastRow)};
}

RECT ToPixels(const SIZE& units, int x, int y, int width, int height) {
    return {MulDiv(x, units.cx, 4), MulDiv(y, units.cy, 8), MulDiv(x + width, units.cx, 4),
            MulDiv(y + height, units.cy, 8)};
}

// A place on the screen where all of the window is seen.
RECT Place(const DialogTemplate& dialog, const SIZE& units, HWND parent) {
    RECT rect = ToPixels(units, 0, 0, dialog.width, dialog.height);
    AdjustWindowRectEx(&rect, dialog.style, FALSE, dialog.exStyle);
    const int width = rect.right - rect.left, height = rect.bottom - rect.top;
    POINT corner{MulDiv(dialog.x, units.cx, 4), MulDiv(dialog.y, units.cy, 8)};
    if (dialog.style & WS_CHILD)
        return {corner.x, corner.y, corner.x + width, corner.y + height};
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(parent, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT& work = monitor.rcWork;
    if (dialog.style & DS_CENTER) {
        corner = {(work.left + work.right - width) / 2, (work.top + work.bottom - height) / 2};
    } else if (!(dialog.style & DS_ABSALIGN) && parent) {
        ClientToScreen(parent, &corner);
    }
    corner.x = max(work.left, min(corner.x, work.right - width));
    corner.y = max(work.top, min(corner.y, work.bottom - height));
    return {corner.x, corner.y, corner.x + width, corner.y + height};
}

// Templates are written in simplified characters. What a field begins with is data, and stays.
CString ShownText(const char* className, const char* written) {
    if (!written)
        return {};
    const bool isField = className && strcasecmp(className, "Edit") == 0;
    return isField ? CString(written) : text::InUsersCharacters(written);
}

bool MakeControls(HINSTANCE module, const DialogTemplate& dialog, HWND window, const SIZE& units, HFONT font) {
    for (int i = 0; i < dialog.count; ++i) {
        const DialogItem& item = dialog.items[i];
        const RECT place = ToPixels(units, item.x, item.y, item.width, item.height);
        const DWORD style = item.style | WS_CHILD | (item.hidden ? 0 : WS_VISIBLE);
        const HWND control =
            CreateWindowEx(item.exStyle | WS_EX_NOPARENTNOTIFY, item.className, ShownText(item.className, item.text),
                           style, place.left, place.top, place.right - place.left, place.bottom - place.top, window,
                           reinterpret_cast<HMENU>(static_cast<LONG_PTR>(item.id)), module, nullptr);
        if (!IsWindow(window))
            return false;
        if (!control && !(dialog.style & DS_NOFAILCREATE))
            return false;
        SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    }
    return true;
}

HWND DefaultButton(HWND dialog) {
    for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        if (SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON)
            return control;
    }
    return nullptr;
}

HWND Create(HINSTANCE module, const DialogTemplate& dialog, HWND parent, DLGPROC procedure, LPARAM param) {
    const HFONT font = DialogFont(dialog);
    const SIZE units = BaseUnits(font);
    const RECT place = Place(dialog, units, parent);
    const HWND window =
        CreateWindowEx(dialog.exStyle | WS_EX_CONTROLPARENT, dialog.className ? dialog.className : "#32770",
                       ShownText(dialog.className, dialog.title), dialog.style & ~WS_VISIBLE, place.left, place.top,
                       place.right - place.left, place.bottom - place.top, parent, nullptr, module, nullptr);
    if (!window) {
        DeleteObject(font);
        return nullptr;
    }
    DialogState& state = *StateOf(window, true);
    state.font = font;
    state.units = units;
    SetWindowLong(window, DWLP_DLGPROC, reinterpret_cast<LONG_PTR>(procedure));
    SendMessage(window, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    if (!IsWindow(window) || !MakeControls(module, dialog, window, units, font)) {
        if (IsWindow(window))
            DestroyWindow(window);
        return nullptr;
    }
    if (const HWND button = DefaultButton(window))
        state.defaultId = GetDlgCtrlID(button);
    const HWND first = dialog.style & DS_CONTROL ? nullptr : GetNextDlgTabItem(window, nullptr, FALSE);
    const bool setFocus = SendMessage(window, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), param) != 0;
    if (!IsWindow(window))
        return nullptr;
    DressDialog(window);
    // What WM_INITDIALOG did to the controls may have changed who comes first.
    state.firstFocus = setFocus ? GetNextDlgTabItem(window, nullptr, FALSE) : nullptr;
    if (dialog.style & WS_VISIBLE && !state.ended) {
        ShowWindow(window, SW_SHOW);
        if (IsWindow(window))
            GiveFirstFocus(window);
    }
    return IsWindow(window) ? window : nullptr;
}

void Disable(HWND window, DialogResult& result) {
    if (!IsWindow(window) || !IsWindowEnabled(window))
        return;
    result.disabled.push_back(window);
    EnableWindow(window, FALSE);
}

// The owner with all that it belongs to: none of these may end beneath the dialog. And the dialogs before it, also
// those of windows that stand beside its owner: whatever the user did there would wait until this one has ended.
void DisableOthers(HWND dialog, HWND owner, DialogResult& result) {
    for (HWND at = owner; IsWindow(at); at = GetWindow(at, GW_OWNER))
        Disable(at, result);
    for (const HWND waiting : t_modal) {
        if (waiting != dialog)
            Disable(waiting, result);
    }
}

// Before the dialog goes: one of them is to take the activation. While a later dialog runs they wait for that one.
void EnableAgain(HWND dialog, DialogResult& result) {
    const std::vector<HWND> disabled = std::exchange(result.disabled, {});
    const auto isRunning = [](HWND other) {
        const DialogState* state = StateOf(other, false);
        return state && !state->ended;
    };
    const auto own = std::ranges::find(t_modal, dialog);
    const auto later = own == t_modal.end() ? own : std::find_if(own + 1, t_modal.end(), isRunning);
    if (later != t_modal.end()) {
        std::ranges::copy(disabled, std::back_inserter(StateOf(*later, false)->result->disabled));
        return;
    }
    for (const HWND window : disabled) {
        if (IsWindow(window))
            EnableWindow(window, TRUE);
    }
}

}  // namespace

DialogState* StateOf(HWND dialog, bool make) {
    auto* state = static_cast<DialogState*>(GetProp(dialog, c_state));
    if (!state && make && Own(dialog)) {
        state = new DialogState;
        SetProp(dialog, c_state, state);
    }
    return state;
}

void DropState(HWND dialog) {
    const std::unique_ptr<DialogState> state(static_cast<DialogState*>(RemoveProp(dialog, c_state)));
    if (!state)
        return;
    if (state->font)
        DeleteObject(state->font);
    PostMessage(nullptr, WM_NULL, 0, 0);  // a modal loop may wait for a message and see only then that it is over
}

void GiveFirstFocus(HWND dialog) {
    DialogState* state = StateOf(dialog, false);
    const HWND first = state ? std::exchange(state->firstFocus, nullptr) : nullptr;
    if (!IsWindow(first))
        return;
    FocusControl(first);
}

HWND DialogOver(HWND disabled) {
    const auto belongs = [disabled](HWND window) {
        while (window && window != disabled)
            window = GetWindow(window, GW_OWNER);
        return window != nullptr;
    };
    const auto isUsable = [](HWND window) { return IsWindowVisible(window) && IsWindowEnabled(window); };
    // The dialog that belongs to the window may itself wait for a later one, which belongs to another.
    const auto end = std::make_reverse_iterator(std::ranges::find_if(t_modal, belongs));
    const auto modal = std::find_if(t_modal.rbegin(), end, isUsable);
    if (modal != end)
        return *modal;
    // Without a loop of ours it is what lies on top; a shadow does, too.
    const std::vector<HWND> order = TopOrder();
    const auto found = std::ranges::find_if(order, [&](HWND top) {
        return belongs(top) && isUsable(top) && !(GetWindowLong(top, GWL_EXSTYLE) & WS_EX_NOACTIVATE);
    });
    return found == order.end() ? nullptr : *found;
}

}  // namespace user

using user::StateOf;

HWND CreateDialogIndirectParam(HINSTANCE module, const DialogTemplate* dialog, HWND parent, DLGPROC procedure,
                               LPARAM param) {
    return dialog ? user::Create(module, *dialog, parent, procedure, param) : nullptr;
}

HWND CreateDialogParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure, LPARAM param) {
    const auto id = static_cast<int>(reinterpret_cast<uintptr_t>(name));
    return CreateDialogIndirectParam(module, FindDialogTemplate(module, id), parent, procedure, param);
}

INT_PTR DialogBoxIndirectParam(HINSTANCE module, const DialogTemplate* dialog, HWND parent, DLGPROC procedure,
                               LPARAM param) {
    const HWND owner = GetDialogOwner(parent);
    const HWND beside = parent && GetAncestor(parent, GA_ROOT) == owner ? parent : owner;
    const HWND window = CreateDialogIndirectParam(module, dialog, beside, procedure, param);
    return window ? RunModalDialog(window, owner) : -1;
}

INT_PTR DialogBoxParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure, LPARAM param) {
    const auto id = static_cast<int>(reinterpret_cast<uintptr_t>(name));
    return DialogBoxIndirectParam(module, FindDialogTemplate(module, id), parent, procedure, param);
}

HWND GetDialogOwner(HWND asking) {
    const HWND top = asking ? GetAncestor(asking, GA_ROOT) : nullptr;
    const HWND dialog = !top || IsWindowEnabled(top) ? nullptr : user::DialogOver(top);
    return dialog ? dialog : top;
}

HWND GetModalDialog() {
    return user::t_modal.empty() ? nullptr : user::t_modal.back();
}

INT_PTR RunModalDialog(HWND dialog, HWND owner, BOOL (*translate)(MSG* message)) {
    user::DialogState* state = StateOf(dialog, true);
    if (!state)
        return -1;
    // The record outlives the window: its end may come in the middle of the loop.
    const auto result = state->result;
    // First of all: becoming inactive, the owner notes its focus, and disabled it has none.
    if (!result->ended && IsWindow(dialog) && !IsWindowVisible(dialog)) {
        ShowWindow(dialog, SW_SHOW);
        if (IsWindow(dialog))
            user::GiveFirstFocus(dialog);
    }
    user::t_modal.push_back(dialog);
    if (!result->ended && IsWindow(dialog))
        user::DisableOthers(dialog, owner, *result);
    MSG message;
    while (IsWindow(dialog) && !result->ended) {
        if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
            if (IsWindow(owner) && !(GetWindowLong(dialog, GWL_STYLE) & DS_NOIDLEMSG))
                SendMessage(owner, WM_ENTERIDLE, MSGF_DIALOGBOX, reinterpret_cast<LPARAM>(dialog));
            if (result->ended || !IsWindow(dialog))
                break;
        }
        if (!GetMessage(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        if ((translate && translate(&message)) || IsDialogMessage(dialog, &message))
            continue;
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    user::t_modal.pop_back();
    user::EnableAgain(dialog, *result);
    if (IsWindow(dialog))
        DestroyWindow(dialog);
    return result->value;
}

BOOL EndDialog(HWND dialog, INT_PTR value) {
    user::DialogState* state = StateOf(dialog, true);
    if (!state)
        return FALSE;
    state->ended = true;
    state->result->ended = true;
    state->result->value = value;
    user::EnableAgain(dialog, *state->result);
    ShowWindow(dialog, SW_HIDE);
    PostMessage(dialog, WM_NULL, 0, 0);  // wakes the loop
    return TRUE;
}

BOOL MapDialogRect(HWND dialog, RECT* rect) {
    const user::DialogState* state = StateOf(dialog, false);
    if (!state)
        return FALSE;
    const RECT& r = *rect;
    *rect = user::ToPixels(state->units, r.left, r.top, r.right - r.left, r.bottom - r.top);
    return TRUE;
}

LONG GetDialogBaseUnits() {
    return MAKELONG(8, 16);
}

HWND GetDlgItem(HWND dialog, int id) {
    return user::ReadWindow(dialog, HWND(), [&](const user::Window& window) -> HWND {
        for (const user::Window* child : window.children) {
            if (child->id == id)
                return child->handle;
        }
        return nullptr;
    });
}

BOOL SetDlgItemText(HWND dialog, int id, LPCSTR text) {
    return SetWindowText(GetDlgItem(dialog, id), text);
}

UINT GetDlgItemText(HWND dialog, int id, LPSTR text, int size) {
    if (text && size > 0)
        text[0] = 0;
    return static_cast<UINT>(GetWindowText(GetDlgItem(dialog, id), text, size));
}

BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned) {
    const std::string text = isSigned ? std::to_string(static_cast<int>(value)) : std::to_string(value);
    return SetDlgItemText(dialog, id, text.c_str());
}

UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned) {
    char text[64];
    GetDlgItemText(dialog, id, text, sizeof(text));
    char* end = text;
    errno = 0;
    const long long value = strtoll(text, &end, 10);
    while (*end == ' ')
        ++end;
    const long long low = isSigned ? INT32_MIN : 0, high = isSigned ? INT32_MAX : UINT32_MAX;
    const bool good = end != text && !*end && !errno && value >= low && value <= high;
    if (translated)
        *translated = good;
    return good ? static_cast<UINT>(value) : 0;
}

LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessage(GetDlgItem(dialog, id), message, wParam, lParam);
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check) {
    SendDlgItemMessage(dialog, id, BM_SETCHECK, check, 0);
    return GetDlgItem(dialog, id) != nullptr;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return static_cast<UINT>(SendDlgItemMessage(dialog, id, BM_GETCHECK, 0, 0));
}

BOOL CheckRadioButton(HWND dialog, int first, int last, int check) {
    for (int id = first; id <= last; ++id)
        CheckDlgButton(dialog, id, id == check ? BST_CHECKED : BST_UNCHECKED);
    return TRUE;
}

/*
 * Shows the letters that an input method holds back in a small popup next to the caret. ShowTyping
 * makes, fills or destroys the popup, and PlaceTyping measures and moves it and tells the display
 * where the caret is. The field is the window with the caret, or else the one given to
 * SetTypingField. Its handle is kept in the popup's user data, where Paint finds it to borrow font
 * and colours.
 */
#include "platform/user/Typing.h"

#include "platform/gdi/Gdi.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Core.h"

// What an input method holds back until it is a word: underlined at the caret, in the font and colours of the field.
namespace user {
namespace {

constexpr int c_line = 1;  // under the letters

std::atomic<HWND> g_standIn{nullptr};

// The caret's window goes first. The answer is null when neither is set, so callers check it with
// IsWindow.
HWND FieldOf(const ThreadQueue& queue) {
    return queue.caret.window ? queue.caret.window : g_standIn.load();
}

bool IsSecret(HWND field) {
    return IsWindow(field) && SendMessage(field, EM_GETPASSWORDCHAR, 0, 0);
}

// In the field.
RECT CaretIn(const ThreadQueue& queue, HWND field) {
    RECT place{0, 0, 0, 0};
    // The right edge is left at 0 here because it is set below for both cases. Without a caret,
    // the field's text rectangle gives the place.
    if (field == queue.caret.window)
        place = {queue.caret.place.x, queue.caret.place.y, 0, queue.caret.place.y + queue.caret.size.cy};
    else
        SendMessage(field, EM_GETRECT, 0, reinterpret_cast<LPARAM>(&place));
    place.right = place.left + 1;
    place.bottom += c_line;  // the words to choose from open below
    return place;
}

HFONT FontOf(HWND field) {
    const auto font = reinterpret_cast<HFONT>(SendMessage(field, WM_GETFONT, 0, 0));
    return font ? font : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

void Paint(HWND window, HDC dc) {
    const auto field = reinterpret_cast<HWND>(GetWindowLong(window, GWL_USERDATA));
    // The field's parent is asked as if the field itself were painting. It may set the text colour
    // in dc, which is used below for letters and line, and the brush it returns fills the ground.
    const LRESULT ground =
        SendMessage(GetParent(field), WM_CTLCOLOREDIT, reinterpret_cast<WPARAM>(dc), reinterpret_cast<LPARAM>(field));
    char letters[256];
    const int size = GetWindowText(window, letters, sizeof(letters));
    RECT area;
    GetClientRect(window, &area);
    FillRect(dc, &area, ground ? reinterpret_cast<HBRUSH>(ground) : GetSysColorBrush(COLOR_WINDOW));
    SetBkMode(dc, TRANSPARENT);
    const HGDIOBJ before = SelectObject(dc, FontOf(field));
    TextOut(dc, 0, 0, letters, size);
    SelectObject(dc, before);
    // ETO_OPAQUE fills with the background colour, so that is set to the text colour to draw the
    // underline.
    SetBkColor(dc, GetTextColor(dc));
    area.top = area.bottom - c_line;
    ExtTextOut(dc, 0, 0, ETO_OPAQUE, &area, nullptr, 0, nullptr);
}

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Lets the pointer through to what lies beneath.
    if (message == WM_NCHITTEST)
        return HTTRANSPARENT;
    if (message != WM_PAINT)
        return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    Paint(window, BeginPaint(window, &paint));
    EndPaint(window, &paint);
    return 0;
}

HWND MakeWindow() {
    // The class is registered once, however many threads make a popup. WS_EX_NOACTIVATE keeps the
    // focus in the field while one types.
    static std::once_flag s_once;
    std::call_once(s_once, [] {
        WNDCLASS letters{};
        letters.lpfnWndProc = Procedure;
        letters.lpszClassName = "#typing";
        RegisterClass(&letters);
    });
    return CreateWindowEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, "#typing", "", WS_POPUP, 0, 0, 1, 1,
                          nullptr, nullptr, nullptr, nullptr);
}

SIZE SizeOf(const std::string& letters, HWND field) {
    SIZE size{};
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ before = SelectObject(dc, FontOf(field));
    GetTextExtentPoint32(dc, letters.data(), static_cast<int>(letters.size()), &size);
    SelectObject(dc, before);
    DeleteDC(dc);
    return size;
}

}  // namespace

void ShowTyping(ThreadQueue& queue, const std::string& letters) {
    const HWND field = FieldOf(queue);
    // A password field never shows its letters. The handle isn't cleared after destruction; Own
    // decides whether the popup still exists.
    if (letters.empty() || IsSecret(field)) {
        if (Own(queue.typing))
            DestroyWindow(queue.typing);
        return;
    }
    if (!Own(queue.typing)) {
        queue.typing = MakeWindow();
        // Told when the popup is made, not at each change of the letters.
        if (!queue.caret.window)
            PostMessage(GetFocus(), WM_IME_STARTCOMPOSITION, 0, 0);
    }
    // The text must be set before PlaceTyping, which measures it from the window.
    SetWindowText(queue.typing, letters.c_str());
    PlaceTyping(queue);
}

void PlaceTyping(ThreadQueue& queue) {
    const HWND field = FieldOf(queue);
    // This comes before the early returns, so the input method is switched even when no popup is
    // there.
    display::EnableInputMethod(!IsSecret(field));
    if (!IsWindow(field))
        return;
    RECT caret = CaretIn(queue, field);
    MapWindowPoints(field, nullptr, reinterpret_cast<POINT*>(&caret), 2);
    display::PlaceInputMethod(caret);
    const Window* typing = Own(queue.typing);
    if (!typing)
        return;
    SetWindowLong(queue.typing, GWL_USERDATA, reinterpret_cast<LONG_PTR>(field));
    const SIZE size = SizeOf(typing->text, field);
    // One to the right keeps the caret visible, and c_line makes room for the underline. A text of
    // 40 by 16 gets a window of 40 by 17.
    SetWindowPos(queue.typing, HWND_TOPMOST, caret.left + 1, caret.top, size.cx, size.cy + c_line,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    InvalidateRect(queue.typing, nullptr, FALSE);
}

}  // namespace user

void SetTypingField(HWND field) {
    // Stored before placing, since PlaceTyping reads it through FieldOf.
    user::g_standIn = field;
    user::PlaceTyping(user::ThisQueue());
}

/*
 * Translates keys, buttons and modifiers between Qt and the virtual keys, MK_ flags and GBK text
 * of the program. InputFromKey first settles the virtual key from the tables and the scan code,
 * then uses it to judge whether a press is a repetition and which text it carries. The way back
 * reads the same tables from the other end, so their order matters. The last release is remembered
 * between calls, so releases must pass through here too, in the order they happen.
 */
#include "platform/display/Keys.h"

#include <iterator>

#include "platform/text/Convert.h"
#include "platform/user/Numbers.h"

namespace display {
namespace {

// `extended` tells apart keys that share a virtual key: both Enter keys give VK_RETURN, and only
// the one of the keypad sets it.
struct Pair {
    int qt;
    int virtualKey;
    bool extended = false;
};
// Where several Qt keys share a virtual key, the first is the one QtKeyFrom answers: VK_TAB gives
// Key_Tab, not Key_Backtab, and VK_OEM_1 the semicolon, not the colon. Keep the plain key ahead of
// its variants.
constexpr Pair c_keys[] = {
    {Qt::Key_Backspace, VK_BACK},      {Qt::Key_Tab, VK_TAB},
    {Qt::Key_Backtab, VK_TAB},         {Qt::Key_Return, VK_RETURN},
    {Qt::Key_Enter, VK_RETURN, true},  {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},     {Qt::Key_Alt, VK_MENU},
    {Qt::Key_AltGr, VK_MENU, true},    {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL},    {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Space, VK_SPACE},         {Qt::Key_PageUp, VK_PRIOR, true},
    {Qt::Key_PageDown, VK_NEXT, true}, {Qt::Key_End, VK_END, true},
    {Qt::Key_Home, VK_HOME, true},     {Qt::Key_Left, VK_LEFT, true},
    {Qt::Key_Up, VK_UP, true},         {Qt::Key_Right, VK_RIGHT, true},
    {Qt::Key_Down, VK_DOWN, true},     {Qt::Key_Print, VK_SNAPSHOT, true},
    {Qt::Key_Insert, VK_INSERT, true}, {Qt::Key_Delete, VK_DELETE, true},
    {Qt::Key_Meta, VK_LWIN, true},     {Qt::Key_Super_L, VK_LWIN, true},
    {Qt::Key_Super_R, VK_RWIN, true},  {Qt::Key_Menu, VK_APPS, true},
    {Qt::Key_NumLock, VK_NUMLOCK},     {Qt::Key_ScrollLock, VK_SCROLL},
    {Qt::Key_Semicolon, VK_OEM_1},     {Qt::Key_Colon, VK_OEM_1},
    {Qt::Key_Equal, VK_OEM_PLUS},      {Qt::Key_Plus, VK_OEM_PLUS},
    {Qt::Key_Comma, VK_OEM_COMMA},     {Qt::Key_Less, VK_OEM_COMMA},
    {Qt::Key_Minus, VK_OEM_MINUS},     {Qt::Key_Underscore, VK_OEM_MINUS},
    {Qt::Key_Period, VK_OEM_PERIOD},   {Qt::Key_Greater, VK_OEM_PERIOD},
    {Qt::Key_Slash, VK_OEM_2},         {Qt::Key_Question, VK_OEM_2},
    {Qt::Key_QuoteLeft, VK_OEM_3},     {Qt::Key_AsciiTilde, VK_OEM_3},
    {Qt::Key_BracketLeft, VK_OEM_4},   {Qt::Key_BraceLeft, VK_OEM_4},
    {Qt::Key_Backslash, VK_OEM_5},     {Qt::Key_Bar, VK_OEM_5},
    {Qt::Key_BracketRight, VK_OEM_6},  {Qt::Key_BraceRight, VK_OEM_6},
    {Qt::Key_Apostrophe, VK_OEM_7},    {Qt::Key_QuoteDbl, VK_OEM_7},
};

// Asked before c_keys when Qt marks the key as one of the keypad; otherwise its plus would come
// out as VK_OEM_PLUS instead of VK_ADD.
constexpr Pair c_keypad[] = {
    {Qt::Key_Asterisk, VK_MULTIPLY}, {Qt::Key_Plus, VK_ADD},           {Qt::Key_Minus, VK_SUBTRACT},
    {Qt::Key_Period, VK_DECIMAL},    {Qt::Key_Slash, VK_DIVIDE, true}, {Qt::Key_Enter, VK_RETURN, true},
};

// The row of digits with shift held on the usual keyboard, for keys that do not tell their place.
constexpr Pair c_shifted[] = {
    {Qt::Key_Exclam, '1'},    {Qt::Key_At, '2'},          {Qt::Key_NumberSign, '3'}, {Qt::Key_Dollar, '4'},
    {Qt::Key_Percent, '5'},   {Qt::Key_AsciiCircum, '6'}, {Qt::Key_Ampersand, '7'},  {Qt::Key_Asterisk, '8'},
    {Qt::Key_ParenLeft, '9'}, {Qt::Key_ParenRight, '0'},
};

template <size_t Count>
const Pair* Find(const Pair (&pairs)[Count], int key) {
    const auto found =
        std::find_if(std::begin(pairs), std::end(pairs), [&](const Pair& pair) { return pair.qt == key; });
    return found == std::end(pairs) ? nullptr : found;
}

// The row's signs differ from country to country, and in some the digits are those with shift: with Ctrl its keys stand
// for their digits, alone for what they type. Wide signs come from an input method.
constexpr unsigned c_placeOf1 = 10, c_placeOf0 = 19;
// Qt numbers keys without a sign from 0x01000000 up, so this bound keeps those out as well.
constexpr int c_lastSign = 0x1FFF;

// The first rule that fits wins, from the most certain to the guess by sign. A virtual key of 0
// means that none did; the event may still carry text.
Pair KeyFrom(const QKeyEvent& event) {
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9)
            return {key, VK_NUMPAD0 + key - Qt::Key_0};
        if (const Pair* pair = Find(c_keypad, key))
            return *pair;
    }
    // Qt's codes for these are the ASCII ones, as are the virtual keys, so they pass unchanged.
    if ((key >= Qt::Key_0 && key <= Qt::Key_9) || (key >= Qt::Key_A && key <= Qt::Key_Z))
        return {key, key};
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return {key, VK_F1 + key - Qt::Key_F1};
    const unsigned place = event.nativeScanCode();
    const bool isOfRow = place >= c_placeOf1 && place <= c_placeOf0;
    // On a French keyboard the third key types a double quote: with Ctrl, place 12 gives '1' + 12
    // - 10 = '3', without it the key becomes VK_OEM_7 below. The 0 lies after the 9, where the sum
    // would give a colon, so it has its own case.
    if (isOfRow && event.modifiers() & Qt::ControlModifier && key <= c_lastSign)
        return {key, place == c_placeOf0 ? '0' : static_cast<int>('1' + place - c_placeOf1)};
    if (const Pair* pair = Find(c_keys, key))
        return *pair;
    // A known place outside the row rules the guess out: an asterisk typed by some other key must
    // not become '8'.
    if (const Pair* pair = place && !isOfRow ? nullptr : Find(c_shifted, key))
        return *pair;
    return {key, 0};
}

// What the key types. With Ctrl only letters and the keys below have a character; X sends others for most signs all the
// same, and one for Delete. Some desktops send Ctrl and Alt for AltGr, which gives a key another sign than its own.
QString TypedText(const QKeyEvent& event, int virtualKey) {
    const QString text = event.text();
    if (virtualKey == VK_DELETE || text.isEmpty())
        return {};
    if (!(event.modifiers() & Qt::ControlModifier))
        return text;
    const bool isLetter = virtualKey >= 'A' && virtualKey <= 'Z';
    if (isLetter || virtualKey == VK_BACK || virtualKey == VK_TAB || virtualKey == VK_RETURN || virtualKey == VK_ESCAPE)
        return text;
    // Qt names letters by their capitals, hence toUpper: Ctrl+Alt with ä is still the key's own
    // sign and gives no text, while a brace from the key 7 differs from it and is kept.
    const bool isOfAltGr =
        event.modifiers() & Qt::AltModifier && text[0].isPrint() && text[0].toUpper().unicode() != event.key();
    return isOfAltGr ? text : QString();
}

// X repeats a held key as a release and a press of one time. Qt marks both only when the press has come by the time it
// looks at the release, so on a busy machine it misses some. May be asked again about the same event.
bool IsRepetition(const QKeyEvent& event, int virtualKey) {
    // A release at time 5000 and a press of the same key at 5000 make a repetition; a press at
    // 5030 is a new one. Time 0 counts as no time, or events without one would all seem repeated.
    // A release is judged by Qt's mark alone, as its press is yet to come.
    static int released = 0;
    static quint64 releaseTime = 0;
    if (event.type() == QEvent::KeyRelease) {
        released = virtualKey;
        releaseTime = event.timestamp();
        return event.isAutoRepeat();
    }
    return event.isAutoRepeat() || (releaseTime && event.timestamp() == releaseTime && virtualKey == released);
}

}  // namespace

std::string GbkFrom(const QString& text) {
    return text::Utf8ToGbk(text.toStdString());
}
QString TextFrom(const std::string& gbk) {
    return QString::fromStdString(text::GbkToUtf8(gbk));
}

Input InputFromKey(const QKeyEvent& event) {
    Input input;
    const Pair key = KeyFrom(event);
    input.kind = event.type() == QEvent::KeyRelease ? Input::KeyUp : Input::KeyDown;
    input.key = key.virtualKey;
    input.extended = key.extended;
    input.alt = event.modifiers() & Qt::AltModifier;
    input.windowsKey = event.modifiers() & Qt::MetaModifier;
    input.buttons = FlagsFrom({}, event.modifiers());
    // Needed for releases too, since this call is what records them for the next press.
    input.repeated = IsRepetition(event, key.virtualKey);
    if (input.kind == Input::KeyDown)
        input.text = GbkFrom(TypedText(event, key.virtualKey));
    return input;
}

// Alt has no MK_ flag, so it travels apart from these, as Input::alt and as the second argument of
// ModifiersFrom.
int FlagsFrom(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    return (buttons & Qt::LeftButton ? MK_LBUTTON : 0) | (buttons & Qt::RightButton ? MK_RBUTTON : 0) |
           (buttons & Qt::MiddleButton ? MK_MBUTTON : 0) | (buttons & Qt::BackButton ? MK_XBUTTON1 : 0) |
           (buttons & Qt::ForwardButton ? MK_XBUTTON2 : 0) | (modifiers & Qt::ShiftModifier ? MK_SHIFT : 0) |
           (modifiers & Qt::ControlModifier ? MK_CONTROL : 0);
}

// Takes exactly one flag; a sum of several gives NoButton. ButtonsFrom takes sums apart and passes
// over the flags of Shift and Ctrl.
Qt::MouseButton ButtonFrom(int flag) {
    switch (flag) {
        case MK_LBUTTON:
            return Qt::LeftButton;
        case MK_RBUTTON:
            return Qt::RightButton;
        case MK_MBUTTON:
            return Qt::MiddleButton;
        case MK_XBUTTON1:
            return Qt::BackButton;
        case MK_XBUTTON2:
            return Qt::ForwardButton;
        default:
            return Qt::NoButton;
    }
}

Qt::MouseButtons ButtonsFrom(int flags) {
    Qt::MouseButtons buttons;
    for (const int flag : {MK_LBUTTON, MK_RBUTTON, MK_MBUTTON, MK_XBUTTON1, MK_XBUTTON2}) {
        if (flags & flag)
            buttons |= ButtonFrom(flag);
    }
    return buttons;
}

Qt::KeyboardModifiers ModifiersFrom(int flags, bool alt) {
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, flags & MK_SHIFT);
    modifiers.setFlag(Qt::ControlModifier, flags & MK_CONTROL);
    modifiers.setFlag(Qt::AltModifier, alt);
    return modifiers;
}

// The extended mark and the keypad are lost on this way: VK_NUMPAD7 gives Key_7, which KeyFrom
// reads as '7' again unless the event also has KeypadModifier. Virtual keys found in no range or
// table give Key_unknown.
int QtKeyFrom(int virtualKey) {
    if ((virtualKey >= '0' && virtualKey <= '9') || (virtualKey >= 'A' && virtualKey <= 'Z'))
        return virtualKey;
    if (virtualKey >= VK_F1 && virtualKey <= VK_F24)
        return Qt::Key_F1 + virtualKey - VK_F1;
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9)
        return Qt::Key_0 + virtualKey - VK_NUMPAD0;
    for (const Pair& pair : c_keys) {
        if (pair.virtualKey == virtualKey)
            return pair.qt;
    }
    for (const Pair& pair : c_keypad) {
        if (pair.virtualKey == virtualKey)
            return pair.qt;
    }
    return Qt::Key_unknown;
}

}  // namespace display

/*
 * Finds the text and the names of keys, makes characters from key messages and feeds in made-up
 * keys. TranslateMessage prefers the text that came with the last key taken, and otherwise works
 * it out with TextOfKey from the queue's key states. One byte goes to queue.characters, while
 * longer text returns to the input queue as a record of its own. The same table c_typed serves
 * VkKeyScan in the other direction.
 */
#include <cstring>

#include "platform/text/Gbk.h"
#include "platform/user/Core.h"
#include "platform/user/InputState.h"

// What keys type, and what they are called.
namespace user {
namespace {

struct Typed {
    int key;
    char plain;
    char shifted;
};
// For keys that no keyboard told the text of: posted and made-up ones.
constexpr Typed c_typed[] = {
    {'0', '0', ')'},          {'1', '1', '!'},          {'2', '2', '@'},           {'3', '3', '#'},
    {'4', '4', '$'},          {'5', '5', '%'},          {'6', '6', '^'},           {'7', '7', '&'},
    {'8', '8', '*'},          {'9', '9', '('},          {VK_OEM_1, ';', ':'},      {VK_OEM_PLUS, '=', '+'},
    {VK_OEM_COMMA, ',', '<'}, {VK_OEM_MINUS, '-', '_'}, {VK_OEM_PERIOD, '.', '>'}, {VK_OEM_2, '/', '?'},
    {VK_OEM_3, '`', '~'},     {VK_OEM_4, '[', '{'},     {VK_OEM_5, '\\', '|'},     {VK_OEM_6, ']', '}'},
    {VK_OEM_7, '\'', '"'},    {VK_MULTIPLY, '*', '*'},  {VK_ADD, '+', '+'},        {VK_SUBTRACT, '-', '-'},
    {VK_DECIMAL, '.', '.'},   {VK_DIVIDE, '/', '/'},    {VK_SPACE, ' ', ' '},      {VK_BACK, 8, 8},
    {VK_TAB, 9, 9},           {VK_RETURN, 13, 13},      {VK_ESCAPE, 27, 27},
};

using KeyStates = BYTE[256];
// No key held and no toggle on; with it TextOfKey gives the unshifted text, which names keys and
// answers MapVirtualKey.
constexpr KeyStates c_allUp = {};

// The text of a key under the given states, or an empty string if it types nothing. Ctrl turns
// letters into 1 to 26, so Ctrl+C gives 3. Shift and Caps Lock cancel each other out for letters;
// other keys ignore Caps Lock.
std::string TextOfKey(const KeyStates& keys, int key) {
    const bool shift = keys[VK_SHIFT] & 0x80, control = keys[VK_CONTROL] & 0x80;
    if (key >= 'A' && key <= 'Z') {
        if (control)
            return std::string(1, static_cast<char>(key - 'A' + 1));
        const bool capital = shift != ((keys[VK_CAPITAL] & 1) != 0);
        return std::string(1, static_cast<char>(capital ? key : key + 32));
    }
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD9)
        return control ? "" : std::string(1, static_cast<char>('0' + key - VK_NUMPAD0));
    for (const Typed& typed : c_typed) {
        // With Ctrl held, only keys that type a control character still type: Ctrl+Enter gives 13,
        // Ctrl+1 nothing.
        if (typed.key == key && (!control || typed.plain < ' '))
            return std::string(1, shift ? typed.shifted : typed.plain);
    }
    return "";
}

// Looked up before anything else in NameOf, because the text of these keys is invisible. Each
// second string holds the character whose code equals the key's number.
constexpr const char* c_names[][2] = {
    {"Backspace", "\x08"}, {"Tab", "\x09"}, {"Enter", "\x0D"}, {"Esc", "\x1B"}, {"Space", " "}};

std::string NameOf(int key) {
    for (const auto& name : c_names) {
        if (name[1][0] == key)
            return name[0];
    }
    if (key >= VK_F1 && key <= VK_F24)
        return "F" + std::to_string(key - VK_F1 + 1);
    switch (key) {
        case VK_PRIOR:
            return "Page Up";
        case VK_NEXT:
            return "Page Down";
        case VK_END:
            return "End";
        case VK_HOME:
            return "Home";
        case VK_LEFT:
            return "Left";
        case VK_UP:
            return "Up";
        case VK_RIGHT:
            return "Right";
        case VK_DOWN:
            return "Down";
        case VK_INSERT:
            return "Insert";
        case VK_DELETE:
            return "Delete";
        case VK_SHIFT:
            return "Shift";
        case VK_CONTROL:
            return "Ctrl";
        case VK_MENU:
            return "Alt";
        default:
            return text::Upper(TextOfKey(c_allUp, key));
    }
}

// Leaves the record's text empty, so TranslateMessage works the character out from the key states.
// The modifiers must be filled in, because NoteKey overwrites the queue's states with them.
void Press(int key, bool up) {
    display::Input input;
    input.kind = up ? display::Input::KeyUp : display::Input::KeyDown;
    input.key = key;
    // It queues up behind what the user has typed until now.
    input.alt = GetAsyncKeyState(VK_MENU) < 0;
    input.buttons =
        (GetAsyncKeyState(VK_SHIFT) < 0 ? MK_SHIFT : 0) | (GetAsyncKeyState(VK_CONTROL) < 0 ? MK_CONTROL : 0);
    input.window = reinterpret_cast<display::WindowId>(GetForegroundWindow());
    input.time = GetTickCountOfMessages();
    ReceiveInput(input);
}

}  // namespace
}  // namespace user

BOOL TranslateMessage(const MSG* message) {
    const bool plain = message->message == WM_KEYDOWN, system = message->message == WM_SYSKEYDOWN;
    if (!plain && !system)
        return message->message == WM_KEYUP || message->message == WM_SYSKEYUP;
    user::ThreadQueue& queue = user::ThisQueue();
    const auto& last = queue.lastKey;
    // A posted key, or one that is not the last taken, does not match here and falls back to
    // TextOfKey.
    const bool known = last.key == message->wParam && last.data == message->lParam && !last.text.empty();
    const std::string text = known ? last.text : user::TextOfKey(queue.keys, static_cast<int>(message->wParam));
    if (text.size() > 1) {
        // A Chinese character: its second byte must find the editor that the first one opens.
        display::Input input;
        input.kind = display::Input::Text;
        input.text = text;
        input.time = message->time;
        std::lock_guard guard(queue.lock);
        // At the front, so that keys already waiting cannot come before or between its bytes;
        // TakeText then hands out one byte at a time.
        queue.input.push_front(input);
        return TRUE;
    }
    if (!text.empty())
        queue.characters.push_back({message->hwnd, plain ? WM_CHAR : WM_SYSCHAR, static_cast<BYTE>(text[0]),
                                    message->lParam, message->time, message->pt});
    return TRUE;
}

void keybd_event(BYTE key, BYTE, DWORD flags, ULONG_PTR) {
    user::Press(key, flags & KEYEVENTF_KEYUP);
}

UINT MapVirtualKey(UINT code, UINT kind) {
    if (kind == 2) {  // the letter on the key
        const std::string text = user::TextOfKey(user::c_allUp, static_cast<int>(code));
        return text.empty() ? 0 : static_cast<BYTE>(text::UpperAscii(text[0]));
    }
    return code;  // scan codes are not told apart from virtual keys here
}

int GetKeyNameText(LONG data, LPSTR text, int size) {
    // Bits 16 to 23 hold the virtual key, as KeyData put it there: 0x00410001 gives 0x41, named A.
    text::Copy(text, static_cast<size_t>(size), user::NameOf(data >> 16 & 0xFF));
    return static_cast<int>(strlen(text));
}

// For letters, 'a' gives 0x41 and 'A' 0x141. Other characters take the first fitting row of
// c_typed, so its order matters: '*' is found as shifted 8, 0x138, before the key VK_MULTIPLY.
SHORT VkKeyScan(CHAR character) {
    if ((character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z'))
        return static_cast<SHORT>(text::UpperAscii(character) | (character <= 'Z' ? 0x100 : 0));
    for (const user::Typed& typed : user::c_typed) {
        if (typed.plain == character || typed.shifted == character)
            return static_cast<SHORT>(typed.key | (typed.plain == character ? 0 : 0x100));
    }
    return -1;
}

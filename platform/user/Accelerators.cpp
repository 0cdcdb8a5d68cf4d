/*
 * Keeps key tables behind made-up handles and turns a fitting key message into a command sent to a
 * window. One lock guards the map and the handle counter. TranslateAccelerator works on a copy
 * from Entries, so the lock is free while the command runs and its handler may create or destroy
 * tables.
 */
#include <map>
#include <mutex>
#include <vector>

#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

// Tables of keys that stand for commands.
namespace {

std::mutex g_lock;
std::map<HACCEL, std::vector<ACCEL>>& Tables() {
    static auto& tables = *new std::map<HACCEL, std::vector<ACCEL>>;
    return tables;
}

std::vector<ACCEL> Entries(HACCEL table) {
    std::lock_guard guard(g_lock);
    const auto found = Tables().find(table);
    return found == Tables().end() ? std::vector<ACCEL>() : found->second;
}

// A character message fits only entries without FVIRTKEY, a key-down only entries with it. For
// characters just Alt is compared, by WM_SYSCHAR; for keys Shift, Ctrl and Alt must all match, so
// an entry for Ctrl+S does not fire while Shift is held too.
bool Fits(const ACCEL& entry, const MSG& message) {
    const bool character = message.message == WM_CHAR || message.message == WM_SYSCHAR;
    if (entry.key != message.wParam || character == ((entry.fVirt & FVIRTKEY) != 0))
        return false;
    if (character)
        return ((entry.fVirt & FALT) != 0) == (message.message == WM_SYSCHAR);
    const auto held = [](int key) { return GetKeyState(key) < 0; };
    return held(VK_SHIFT) == ((entry.fVirt & FSHIFT) != 0) && held(VK_CONTROL) == ((entry.fVirt & FCONTROL) != 0) &&
           held(VK_MENU) == ((entry.fVirt & FALT) != 0);
}

}  // namespace

HACCEL CreateAcceleratorTable(const ACCEL* entries, int count) {
    std::lock_guard guard(g_lock);
    static uintptr_t s_last = 0x100;
    const auto handle = reinterpret_cast<HACCEL>(++s_last);
    Tables()[handle].assign(entries, entries + count);
    return handle;
}

BOOL DestroyAcceleratorTable(HACCEL table) {
    std::lock_guard guard(g_lock);
    return Tables().erase(table) != 0;
}

int CopyAcceleratorTable(HACCEL table, ACCEL* entries, int count) {
    const auto found = Entries(table);
    if (!entries)
        return static_cast<int>(found.size());
    const int copied = min(count, static_cast<int>(found.size()));
    std::copy_n(found.begin(), copied, entries);
    return copied;
}

int TranslateAccelerator(HWND window, HACCEL table, MSG* message) {
    const bool key = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    if (!window || (!key && message->message != WM_CHAR && message->message != WM_SYSCHAR))
        return 0;
    for (const ACCEL& entry : Entries(table)) {
        if (!Fits(entry, *message))
            continue;
        const HMENU menu = GetMenu(window);
        const UINT state = menu ? GetMenuState(menu, entry.cmd, MF_BYCOMMAND) : 0;
        // GetMenuState gives -1 for a command that the menu lacks; with all its bits set it would
        // otherwise look grayed.
        const bool disabled = state != static_cast<UINT>(-1) && state & (MF_GRAYED | MF_DISABLED);
        if (!disabled && IsWindowEnabled(window))
            SendMessage(window, entry.cmd >= 0xF000 ? WM_SYSCOMMAND : WM_COMMAND, MAKEWPARAM(entry.cmd, 1), 0);
        // A disabled command still uses up the key, and later entries are not tried.
        return 1;
    }
    return 0;
}

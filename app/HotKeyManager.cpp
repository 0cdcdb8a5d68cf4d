/*
 * Keeps two lists of windows: those registered for a pair of key values and those waiting for a
 * time. Register and Unregister fill and empty them, ReplaceHost follows a panel into another
 * window, and Tick sends NOTICE_IDLE. Handles stored beside the pointers show which windows are
 * gone.
 */
#include "app/HotKeyManager.h"

#include <algorithm>

#include "app/MainFrame.h"
#include "app/WindowNotice.h"
#include "platform/user/User.h"

CHotKeyManager& CHotKeyManager::Get() {
    // Allocated once and not deleted, so it outlasts static objects that are destroyed at exit.
    static CHotKeyManager& manager = *new CHotKeyManager;
    return manager;
}

static HWND FindHost(HWND window) {
    const CMainFrame* frame = CMainFrame::Get();
    for (; window && frame; window = GetParent(window)) {
        if (frame->IsPanelWindow(window))
            return window;
    }
    return nullptr;
}

int CHotKeyManager::Register(int kind, int value1, int value2, IBizWindow* window) {
    if (!window)
        return 1;
    const HWND hwnd = window->GetHwnd();
    if (kind == 0) {
        m_timed[window] = {value2, hwnd};
        return 1;
    }
    std::vector<HotKeyInfo>& keys = m_keys[{value1, value2}];
    std::erase_if(keys, [](const HotKeyInfo& key) { return !IsWindow(key.hwnd); });
    if (std::ranges::find(keys, window, &HotKeyInfo::window) == keys.end())
        keys.push_back({kind, window, hwnd, FindHost(hwnd)});
    return 1;
}

int CHotKeyManager::Unregister(int value1, int value2, IBizWindow* window) {
    if (m_timed.erase(window))
        return 1;
    const auto found = m_keys.find({value1, value2});
    if (found != m_keys.end())
        std::erase_if(found->second, [window](const HotKeyInfo& key) { return key.window == window; });
    return 1;
}

int CHotKeyManager::ReplaceHost(HWND from, HWND to) {
    if (!IsWindow(to))
        return 0;
    for (auto& [values, keys] : m_keys) {
        for (HotKeyInfo& key : keys) {
            if (key.host == from)
                key.host = to;
        }
    }
    return 1;
}

int CHotKeyManager::Tick(int seconds) {
    std::erase_if(m_timed, [](const auto& entry) { return !IsWindow(entry.second.hwnd); });
    // The loop runs over a copy because a window may register or unregister while it handles the
    // message. Those removed meanwhile fail the contains test. The comparison is strict: value2 30
    // is first told at Tick(31).
    for (const auto& [window, timed] : std::map(m_timed)) {
        if (timed.seconds < seconds && m_timed.contains(window))
            SendMessage(timed.hwnd, WM_LAYOUT_NOTIFY, NOTICE_IDLE, 0);
    }
    return 1;
}

/*
 * Delivers linkage messages to the windows registered for them, by message number. Register notes
 * a listener's window handle, and Send uses that note to drop listeners whose window was destroyed
 * before it calls into them.
 */
#include "app/LinkageMsgManager.h"

#include <memory>

#include "outside/sharedon/LinkageParam.h"
#include "platform/user/User.h"

CLinkageMsgManager& CLinkageMsgManager::Get() {
    static CLinkageMsgManager& manager = *new CLinkageMsgManager;
    return manager;
}

int CLinkageMsgManager::Register(int message, IBizWindow* listener) {
    if (listener)
        m_listeners[message][listener] = listener->GetHwnd();
    return 1;
}

int CLinkageMsgManager::Unregister(int message, IBizWindow* listener) {
    const auto found = m_listeners.find(message);
    if (found != m_listeners.end())
        found->second.erase(listener);
    return 1;
}

static CString LayoutKeyOf(IBizWindow* window) {
    ILayoutPanel* panel = window->GetLayoutPanel();
    ILayoutWindow* host = panel ? panel->GetLayoutWindow() : nullptr;
    return host ? host->GetWindowLayoutKey(window) : CString();
}

int CLinkageMsgManager::Send(int message, CLinkageParam* bag, int value, int post) {
    const auto found = m_listeners.find(message);
    if (found == m_listeners.end())
        return -1;
    // What a listener does may remove others, or add some.
    auto& listeners = found->second;
    // Walks a copy but looks each listener up in the live map: one removed by an earlier receiver
    // is skipped, and one added meanwhile waits for the next Send.
    for (const auto& [listener, noted] : std::map(listeners)) {
        const auto still = listeners.find(listener);
        if (still == listeners.end())
            continue;
        // A listener noted without a handle passes this test and stays registered.
        if (still->second && !IsWindow(still->second)) {
            listeners.erase(still);
            continue;
        }
        if (bag && bag->HasTarget() && LayoutKeyOf(listener) != bag->GetTarget())
            continue;
        const HWND window = listener->GetHwnd();
        if (!post) {
            SendMessage(window, WM_LINKAGE_NOTIFY, reinterpret_cast<WPARAM>(bag), value);
            continue;
        }
        // Each posted message needs its own clone, because the receiver handles it after Send has
        // returned. If posting fails, the pointer frees the clone here.
        std::unique_ptr<CLinkageParam> copy(bag ? bag->Clone() : nullptr);
        if (PostMessage(window, WM_LINKAGE_NOTIFY, reinterpret_cast<WPARAM>(copy.get()), value))
            copy.release();  // the receiver's
    }
    return 0;
}

/*
 * Keeps a list of hooks in every thread queue, oldest first, and runs them newest first. CallHooks
 * starts just the newest hook of a kind; an older one gets its turn when that procedure calls
 * CallNextHookEx, which finds its place in the list through t_running. The counts in hooksOf
 * answer HasHooks without a walk, so a change to the list must change them too.
 */
#include <algorithm>

#include "platform/system/Thread.h"
#include "platform/user/Core.h"

namespace user {
namespace {

// The hook that runs at this moment, for CallNextHookEx.
thread_local HHOOK t_running = nullptr;

// Puts the earlier handle back at the end because runs nest: once a hook that called
// CallNextHookEx goes on, it must again be the one found as running.
LRESULT Run(const Hook& hook, int code, WPARAM wParam, LPARAM lParam) {
    const HHOOK before = t_running;
    t_running = hook.handle;
    const LRESULT result = hook.procedure(code, wParam, lParam);
    t_running = before;
    return result;
}

HHOOK NewHook() {
    static std::atomic<uintptr_t> s_last{0x1000};
    return reinterpret_cast<HHOOK>(++s_last);
}

}  // namespace

// Kinds begin at -1, so kind -1 is counted in slot 0 and kind 14 in slot 15.
bool HasHooks(const ThreadQueue& queue, int kind) {
    return queue.hooksOf[kind + 1] != 0;
}

LRESULT CallHooks(ThreadQueue& queue, int kind, int code, WPARAM wParam, LPARAM lParam) {
    for (auto hook = queue.hooks.rbegin(); hook != queue.hooks.rend(); ++hook) {
        if (hook->kind == kind) {
            const Hook copy = *hook;  // it may unhook itself
            return Run(copy, code, wParam, lParam);
        }
    }
    return 0;
}

}  // namespace user

using user::Hook;

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD thread) {
    // The calling thread may have no queue yet.
    const auto queue =
        thread && thread != GetCurrentThreadId() ? user::QueueOfThread(thread) : user::ThisQueue().shared_from_this();
    if (!queue || !procedure || kind < -1 || kind > 14)
        return nullptr;
    const HHOOK handle = user::NewHook();
    user::CallOn(*queue, [&] {
        queue->hooks.push_back({kind, procedure, handle});
        ++queue->hooksOf[kind + 1];
    });
    return handle;
}

BOOL UnhookWindowsHookEx(HHOOK handle) {
    user::ThreadQueue& queue = user::ThisQueue();
    const auto found =
        std::find_if(queue.hooks.begin(), queue.hooks.end(), [&](const Hook& hook) { return hook.handle == handle; });
    if (found == queue.hooks.end())
        return FALSE;
    --queue.hooksOf[found->kind + 1];
    queue.hooks.erase(found);
    return TRUE;
}

LRESULT CallNextHookEx(HHOOK, int code, WPARAM wParam, LPARAM lParam) {
    user::ThreadQueue& queue = user::ThisQueue();
    auto at = std::find_if(queue.hooks.begin(), queue.hooks.end(),
                           [](const Hook& hook) { return hook.handle == user::t_running; });
    // A hook that has just unhooked itself is no longer found, and the chain ends here with 0.
    if (at == queue.hooks.end())
        return 0;
    const int kind = at->kind;
    while (at != queue.hooks.begin()) {
        --at;
        if (at->kind == kind) {
            const Hook copy = *at;
            return user::Run(copy, code, wParam, lParam);
        }
    }
    return 0;
}

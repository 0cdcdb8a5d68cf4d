#pragma once

#include <chrono>
#include <functional>

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Messages, queues, timers and hooks. Every thread that makes a window or asks for a message has a queue.

using TIMERPROC = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);
using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);
using SENDASYNCPROC = void (*)(HWND window, UINT message, ULONG_PTR data, LRESULT result);

struct COPYDATASTRUCT {
    ULONG_PTR dwData;
    DWORD cbData;
    PVOID lpData;
};
struct NMHDR {
    HWND hwndFrom;
    UINT_PTR idFrom;
    UINT code;
};
struct CWPSTRUCT {
    LPARAM lParam;
    WPARAM wParam;
    UINT message;
    HWND hwnd;
};
struct CWPRETSTRUCT {
    LRESULT lResult;
    LPARAM lParam;
    WPARAM wParam;
    UINT message;
    HWND hwnd;
};
struct CREATESTRUCT;
struct CBT_CREATEWND {
    CREATESTRUCT* lpcs;
    HWND hwndInsertAfter;
};
struct MOUSEHOOKSTRUCT {
    POINT pt;
    HWND hwnd;
    UINT wHitTestCode;
    ULONG_PTR dwExtraInfo;
};
using LPNMHDR = NMHDR*;
using PCOPYDATASTRUCT = COPYDATASTRUCT*;

// Sending to a window of another thread waits and serves messages sent to this one meanwhile.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags, UINT milliseconds,
                           DWORD_PTR* result);
BOOL SendNotifyMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL SendMessageCallback(HWND window, UINT message, WPARAM wParam, LPARAM lParam, SENDASYNCPROC done, ULONG_PTR data);
BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);
BOOL InSendMessage();
BOOL ReplyMessage(LRESULT result);
UINT RegisterWindowMessage(LPCSTR name);

// GetMessage answers 0 for WM_QUIT, -1 for a window that is none.
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last);
BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessage(const MSG* message);
BOOL CallMsgFilter(MSG* message, int code);
BOOL WaitMessage();
DWORD GetQueueStatus(UINT flags);
DWORD GetMessagePos();
LONG GetMessageTime();
LPARAM GetMessageExtraInfo();

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);

// Hooks of a thread; the last one set is called first.
HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE instance, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);

// Whoever waits for another thread waits here, or both hang as soon as that one sends a message.
// `done` is asked after each message served and after each WakeWaitingThread. False: time ran out.
bool WaitServingMessages(const std::function<bool()>& done, std::chrono::milliseconds limit);
void WakeWaitingThread(DWORD thread);

// Runs `call` on the window's thread, between its messages, and waits for its end. False: that window is gone.
bool CallOnThreadOf(HWND window, const std::function<void()>& call);

inline constexpr auto& SendMessageA = SendMessage;
inline constexpr auto& SendMessageTimeoutA = SendMessageTimeout;
inline constexpr auto& SendNotifyMessageA = SendNotifyMessage;
inline constexpr auto& PostMessageA = PostMessage;
inline constexpr auto& PostThreadMessageA = PostThreadMessage;
inline constexpr auto& RegisterWindowMessageA = RegisterWindowMessage;
inline constexpr auto& GetMessageA = GetMessage;
inline constexpr auto& PeekMessageA = PeekMessage;
inline constexpr auto& DispatchMessageA = DispatchMessage;
inline constexpr auto& CallMsgFilterA = CallMsgFilter;
inline constexpr auto& SetWindowsHookExA = SetWindowsHookEx;

/*
 * Routes the plain-named window, paint and scroll calls through Ask, which picks between a
 * function of the current Answers table and its Trampoline_ twin. The choice is made anew at each
 * call and for each member alone. The table pointer is the only state here, shared by all threads
 * without a lock. A function in the table that wants the layer's own work must call the
 * Trampoline_ name, since the plain one would lead back to itself.
 */
#include "platform/user/Answers.h"

#include <atomic>

namespace {

std::atomic<const Answers*> g_answers{nullptr};

// The skin's answer when it gives one, else the layer's.
template <typename Function, typename... Arguments>
auto Ask(Function Answers::*slot, Function direct, Arguments... arguments) {
    // Read once, so that the test and the call see the same table even if SetAnswers runs between
    // them. Acquire makes what was written to the table before SetAnswers visible here.
    const Answers* answers = g_answers.load(std::memory_order_acquire);
    const Function function = answers && answers->*slot ? answers->*slot : direct;
    return function(arguments...);
}

}  // namespace

void SetAnswers(const Answers* answers) {
    // Calls under way may still hold the old table, so it must outlive them after a change.
    g_answers = answers;
}

LONG_PTR GetWindowLong(HWND window, int index) {
    return Ask(&Answers::GetWindowLongA, &Trampoline_GetWindowLongA, window, index);
}
LONG_PTR SetWindowLong(HWND window, int index, LONG_PTR value) {
    return Ask(&Answers::SetWindowLongA, &Trampoline_SetWindowLongA, window, index, value);
}
int SetWindowRgn(HWND window, HRGN region, BOOL redraw) {
    return Ask(&Answers::SetWindowRgn, &Trampoline_SetWindowRgn, window, region, redraw);
}
HWND WindowFromDC(HDC context) {
    return Ask(&Answers::WindowFromDC, &Trampoline_WindowFromDC, context);
}
BOOL AnimateWindow(HWND window, DWORD time, DWORD flags) {
    return Ask(&Answers::AnimateWindow, &Trampoline_AnimateWindow, window, time, flags);
}
// A table with BeginPaint but no EndPaint splits the pair: the skin opens the paint and the layer
// closes it.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint) {
    return Ask(&Answers::BeginPaint, &Trampoline_BeginPaint, window, paint);
}
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    return Ask(&Answers::EndPaint, &Trampoline_EndPaint, window, paint);
}
HDC GetDC(HWND window) {
    return Ask(&Answers::GetDC, &Trampoline_GetDC, window);
}
HDC GetWindowDC(HWND window) {
    return Ask(&Answers::GetWindowDC, &Trampoline_GetWindowDC, window);
}
int ReleaseDC(HWND window, HDC context) {
    return Ask(&Answers::ReleaseDC, &Trampoline_ReleaseDC, window, context);
}
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw) {
    return Ask(&Answers::SetScrollInfo, &Trampoline_SetScrollInfo, window, bar, info, redraw);
}
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info) {
    return Ask(&Answers::GetScrollInfo, &Trampoline_GetScrollInfo, window, bar, info);
}
int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    return Ask(&Answers::SetScrollPos, &Trampoline_SetScrollPos, window, bar, position, redraw);
}
int GetScrollPos(HWND window, int bar) {
    return Ask(&Answers::GetScrollPos, &Trampoline_GetScrollPos, window, bar);
}
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw) {
    return Ask(&Answers::SetScrollRange, &Trampoline_SetScrollRange, window, bar, minimum, maximum, redraw);
}
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum) {
    return Ask(&Answers::GetScrollRange, &Trampoline_GetScrollRange, window, bar, minimum, maximum);
}
BOOL ShowScrollBar(HWND window, int bar, BOOL show) {
    return Ask(&Answers::ShowScrollBar, &Trampoline_ShowScrollBar, window, bar, show);
}
BOOL EnableScrollBar(HWND window, UINT bar, UINT arrows) {
    return Ask(&Answers::EnableScrollBar, &Trampoline_EnableScrollBar, window, bar, arrows);
}

#pragma once

#include "app/TimerScheduler.h"
#include "app/tests/StandInMainWnd.h"
#include "platform/mfc/Wnd.h"

// A hidden main window that owns message boxes and has the real one's timers.
class CSmallMainWnd : public StandInMainWnd, private CWnd {
public:
    CSmallMainWnd();
    ~CSmallMainWnd() override;

    void CloseTimers() { m_timers.Close(); }

    int AddClockTimer(ITimerCallback* callback, int hour, int minute, int second) override {
        return m_timers.AddClockTimer(callback, hour, minute, second);
    }
    int AddIntervalTimer(ITimerCallback* callback, int milliseconds) override {
        return m_timers.AddIntervalTimer(callback, milliseconds);
    }
    bool RemoveTimer(int timerId) override { return m_timers.RemoveTimer(timerId); }

private:
    // Swallows the timer messages that m_timers accepts.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    CTimerScheduler m_timers;
};

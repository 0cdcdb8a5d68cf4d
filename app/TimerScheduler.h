#pragma once

#include <map>

#include "app/MainWnd.h"

// Timers that modules set at the main frame. All callbacks run on its thread.
class CTimerScheduler {
public:
    void Start(int firstId, HWND owner);
    // Once, when it is that time next. -1: no such time, or no callback.
    int AddClockTimer(ITimerCallback* callback, int hour, int minute, int second);
    int AddIntervalTimer(ITimerCallback* callback, int milliseconds);
    bool RemoveTimer(int timerId);
    bool OnTimer(int timerId);  // false: none of its timers
    void Close();               // tells the owners of those still set

    // Until hour:minute:second comes next, local time.
    static int MillisecondsUntil(int64_t now, int hour, int minute, int second);

private:
    struct Entry {
        ITimerCallback* callback;
        bool once;
    };

    int Add(ITimerCallback* callback, int milliseconds, bool once);

    int m_nextId = 1;
    HWND m_owner = nullptr;
    std::map<int, Entry> m_entries;
};

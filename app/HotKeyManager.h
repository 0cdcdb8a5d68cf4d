#pragma once

#include <map>
#include <utility>
#include <vector>

#include "app/MainWnd.h"

// Keys and waiting times that windows registered for. Windows that are gone are dropped.
class CHotKeyManager {
public:
    static CHotKeyManager& Get();

    // Kind 0: the window is told each second once value2 seconds of the program's run have passed. Other kinds: a key.
    int Register(int kind, int value1, int value2, IBizWindow* window);
    int Unregister(int value1, int value2, IBizWindow* window);  // the waiting time first, if it has one
    int ReplaceHost(HWND from, HWND to);                         // a panel moved into another window
    int Tick(int seconds);

private:
    struct HotKeyInfo {
        int kind;
        IBizWindow* window;
        HWND hwnd;
        HWND host;  // the panel's window around it
    };
    struct TimedInfo {
        int seconds;
        HWND hwnd;
    };

    std::map<std::pair<int, int>, std::vector<HotKeyInfo>> m_keys;
    std::map<IBizWindow*, TimedInfo> m_timed;
};

#pragma once

#include <map>

#include "app/MainWnd.h"

// Which window hears which linkage message. One for the program; listeners whose window is gone are dropped.
class CLinkageMsgManager {
public:
    static CLinkageMsgManager& Get();

    int Register(int message, IBizWindow* listener);
    int Unregister(int message, IBizWindow* listener);
    // -1: nobody ever registered for it. A bag with a target reaches only the windows of that layout.
    int Send(int message, CLinkageParam* bag, int value, int post);

private:
    std::map<int, std::map<IBizWindow*, HWND>> m_listeners;
};

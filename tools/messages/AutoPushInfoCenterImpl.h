#pragma once

#include "platform/Types.h"
#include "tools/AutoPushInfoCenter.h"

class CAutoPushInfoCenter : public IAutoPushInfoCenter {
public:
    ~CAutoPushInfoCenter() override;

    void AttachOnce(HWND mainWindow);
    void ShowInfoWnd(common::MessageItem item) override;
    void ShowMessage(const char* json, int style) override;

private:
    void CloseCurrent();

    HWND m_mainWindow = nullptr;
    HWND m_current = nullptr;
};

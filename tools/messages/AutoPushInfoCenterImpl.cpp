/*
 * Lets a new message take the place of the window that shows the last one. The user may have
 * closed that window already, so m_current is tested with IsWindow before it is used.
 */
#include "tools/messages/AutoPushInfoCenterImpl.h"

#include <memory>

#include "tools/core/Log.h"
#include "tools/messages/InfoWnd.h"

constexpr CSize c_usualSize(300, 180), c_tallSize(300, 500);

CAutoPushInfoCenter::~CAutoPushInfoCenter() {
    if (IsWindow(m_current))
        DestroyWindow(m_current);
}

void CAutoPushInfoCenter::AttachOnce(HWND mainWindow) {
    if (!m_mainWindow)
        m_mainWindow = mainWindow;
}

void CAutoPushInfoCenter::CloseCurrent() {
    // Posted, not sent: the old window closes when its message loop comes to it, perhaps after the
    // new one has opened.
    if (IsWindow(m_current))
        PostMessage(m_current, WM_CLOSE, 0, 0);
}

void CAutoPushInfoCenter::ShowInfoWnd(common::MessageItem item) {
    CloseCurrent();
    const std::string title = (item.type == common::MessageColumn_Watch ? "盯盘消息：" : "系统消息：") + item.title;
    m_current = CInfoWnd::Open(std::make_unique<CInfoWnd>(title, item.content), c_usualSize, m_mainWindow);
}

void CAutoPushInfoCenter::ShowMessage(const char* json, int style) {
    CloseCurrent();
    const char* text = json ? json : "";
    theLog.Error("InitParamFromJson------pszJson:%s", text);
    auto window = std::make_unique<CInfoWnd>();
    window->InitParamFromJson(text);
    // A message with an address opens no window here, though the old one has already been told to
    // close.
    if (window->HasAddress())
        return;
    m_current = CInfoWnd::Open(std::move(window), style == c_tallStyle ? c_tallSize : c_usualSize, nullptr);
    if (m_current)
        CInfoWnd::PlayMusicWhenWanted();
}

#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// Pictures that change while the program loads its modules.
class CDlgNewWaitingAd : public CDialog {
public:
    explicit CDlgNewWaitingAd(const std::atomic<bool>& running)
        : CDialog(32778, CWnd::GetDesktopWindow()), m_running(running) {}

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}  // no key closes it
    void OnCancel() override {}
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    const std::atomic<bool>& m_running;
    std::vector<std::shared_ptr<CxImage>> m_pictures;
    size_t m_index = 0;
    unsigned m_ticks = 0;
};

// Shows them on a thread of its own for as long as it exists.
class WaitingWindow {
public:
    WaitingWindow();
    ~WaitingWindow();

private:
    std::atomic<bool> m_running{true};
    HANDLE m_thread;
};

/*
 * Declares the object behind the plug-in's main interface, which owns the F10 window and merely
 * remembers the host window.
 */
#pragma once

#include <memory>

#include "web/Webpane.h"
#include "web/dialogs/DlgCEFF10.h"

class CWebpaneObj : public IWebpane {
public:
    void ShowWebDialog(CWnd* parent, const char* caption, const char* address) override;
    void ReleaseF10Window() override { CloseF10Window(); }
    void CreateF10Window(CWnd* parent, int) override;
    /* The object can outlast its window, so both are tested; the other F10 calls rely on this. */
    BOOL IsF10WindowCreated() override { return m_f10 && m_f10->GetSafeHwnd(); }
    void MoveF10Window(int, int x, int y, int cx, int cy, UINT flags) override;
    void OpenF10Code(const char* address) override;
    void ShowF10Window(BOOL show) override;
    void CloseF10Window() override { m_f10.reset(); }
    /* GetSafeHwnd also accepts a null host, which leaves MoveHostWnd without effect. */
    void SetHostWnd(CWnd* host) override { m_host = host->GetSafeHwnd(); }
    void MoveHostWnd(int x, int y, int cx, int cy, UINT flags) override;
    void InitCef() override;
    void ShutdownCef() override;
    void RefreshF10Window() override;
    BOOL IsF10WindowVisible() override { return IsF10WindowCreated() && m_f10->IsWindowVisible(); }

private:
    std::unique_ptr<CDlgCEFF10> m_f10;
    HWND m_host = nullptr;
};

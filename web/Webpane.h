/*
 * Declares the calls by which other code drives the browser plug-in: a modal page dialog, the F10
 * window, the host window, and the start and end of CEF.
 */
#pragma once

#include "platform/Types.h"

class CWnd;

// The browser plug-in's windows: service "Webpane.MainInterface". User-interface thread only.
class IWebpane {
public:
    virtual void ShowWebDialog(CWnd* parent, const char* caption, const char* address) = 0;  // modal
    virtual void ReleaseF10Window() = 0;
    virtual void CreateF10Window(CWnd* parent, int reserved) = 0;
    virtual BOOL IsF10WindowCreated() = 0;
    virtual void MoveF10Window(int reserved, int x, int y, int cx, int cy, UINT flags) = 0;
    virtual void OpenF10Code(const char* address) = 0;
    virtual void ShowF10Window(BOOL show) = 0;
    virtual void CloseF10Window() = 0;
    virtual void SetHostWnd(CWnd* host) = 0;
    virtual void MoveHostWnd(int x, int y, int cx, int cy, UINT flags) = 0;
    virtual void InitCef() = 0;
    virtual void ShutdownCef() = 0;
    virtual void RefreshF10Window() = 0;
    virtual BOOL IsF10WindowVisible() = 0;

protected:
    // Protected and not virtual, so a caller cannot delete the service through this interface: it
    // uses the pointer but does not own it.
    ~IWebpane() = default;
};

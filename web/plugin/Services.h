#pragma once

#include "app/Verbs.h"
#include "config/FindSettings.h"
#include "outside/journa/QXLoggerWrapper.h"

class CWnd;

inline constinit CQXLoggerWrapper g_webLog("Webpane");

CWnd* MainFrame();  // null without a main window

void GoHome();
bool OpenStockAndInfoPage();

// --- Addresses ------------------------------------------------------------------------------------------------------

// A whole address as it is; "{Base}" and a bare path lead below the service's pages. Empty when it is no web page.
CString ResolveAddress(const CString& option);
CString WithQuery(const CString& address, const char* name, const CString& value);
CString WithToken(const CString& address);      // only where it may go
CString WithH5Version(const CString& address);  // when there is one

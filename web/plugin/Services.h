#pragma once

#include <functional>
#include <initializer_list>
#include <utility>

#include "app/MainWnd.h"
#include "common/CodeID.h"
#include "config/FindSettings.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "outside/sharedon/LinkageParam.h"

class CWnd;

inline constinit CQXLoggerWrapper g_webLog("Webpane");

CWnd* MainFrame();  // null without a main window

// --- Words to the main window; none is said without one -------------------------------------------------------------

using LinkagePairs = std::initializer_list<std::pair<const char*, CString>>;
enum class Delivery { AtOnce, Queued };
enum PanelMode { PANEL_OPEN = 1, PANEL_HIDE = 3 };

bool TellMainWnd(int message, Delivery delivery, LinkagePairs pairs, const CString& sender = "");
void ShowPanel(const char* panel, PanelMode mode);
void OpenSecurity(const common::CodeID& code, LinkagePairs more = {}, const CString& techType = "");
bool OpenSelfStocks(const char* layout);
bool OpenStockAndInfoPage();
void OpenBrowserPage(const CString& option);
void GoHome();

// --- Addresses ------------------------------------------------------------------------------------------------------

// A whole address as it is; "{Base}" and a bare path lead below the service's pages.
CString ResolveAddress(const CString& option);
CString WithQuery(const CString& address, const char* name, const CString& value);
CString WithToken(const CString& address);      // only where it may go
CString WithH5Version(const CString& address);  // when there is one

// Asks a server on another thread; what that returns runs later in the main window's message loop.
void InBackground(std::function<std::function<void()>()> ask);

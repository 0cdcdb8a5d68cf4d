/*
 * Names the type of each exported entry point once, so that its declaration and a pointer found by
 * its plain C name can share one signature.
 */
#pragma once

#include "platform/web/WebPage.h"

// The functions of the browser's library.
using CreateWebPageCall = web::Page*(HWND parent, const RECT& place, web::PageEvents& events,
                                     const web::PageSettings& settings, const web::BrowserSettings& browser,
                                     const CString& folder);
extern "C" __attribute__((visibility("default"))) CreateWebPageCall CreateWebPage;

using EndBrowserCall = void();
extern "C" __attribute__((visibility("default"))) EndBrowserCall EndBrowser;

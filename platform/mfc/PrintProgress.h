#pragma once

#include <functional>

#include "platform/mfc/Wnd.h"

// Has the pages from `first` to `last` printed, one by one. A job that is not done within a second goes on under a
// modal dialog that counts the pages and can cancel; messages are then served between the pages.
// False: cancelled, or `printPage` has failed.
bool PrintWithProgress(CWnd* parent, UINT first, UINT last, const std::function<bool(UINT page)>& printPage);

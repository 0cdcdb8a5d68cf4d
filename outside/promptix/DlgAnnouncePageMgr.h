#pragma once

#include "common/Messages.h"

class CDlgAnnouncePageMgr {
public:
    // From any thread; returns when the page is closed. A page that is open, or was closed in this run, is not shown.
    static void ShowDlg(const common::AnnouncePage& page);
};

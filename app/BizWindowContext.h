#pragma once

#include <map>

#include "platform/mfc/Menu.h"
#include "platform/text/CString.h"

class TiXmlDocument;

struct CBizWindowInfo {
    CString caption;
    CString location;  // the id of the window
};

// What the user can put into a layout of his own: section BizWindows of the system configuration.
class CBizWindowContext : public CObject {
public:
    enum { BASE = 1000, SPLIT_COLUMNS = BASE - 1, SPLIT_ROWS = BASE - 2, SAVE = BASE - 4 };

    explicit CBizWindowContext(TiXmlDocument& sysconfig);
    void FillMenu(CMenu& menu, bool canSplit) const;
    const CBizWindowInfo* Find(UINT command) const;

private:
    std::map<UINT, CBizWindowInfo> m_windows;
};

#pragma once

#include "config/ReleaseInfo.h"

class CQxReleaseInfo final : public IQxReleaseInfo {
public:
    CString GetSysVersion() override;
    CString GetSysDate() override;

private:
    void Load();  // until the file is there

    bool m_loaded = false;
    CString m_version;
    CString m_date;
};

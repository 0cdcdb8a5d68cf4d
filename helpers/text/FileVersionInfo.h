#pragma once

#include "platform/system/Machine.h"
#include "platform/text/CString.h"

// What a program or module file says of itself; empty texts when it says nothing.
class CFileVersionInfo {
public:
    BOOL Create(const char* path) {
        m_record = {};
        return path && ReadVersionRecord(path, m_record);
    }
    CString GetProductName() const { return m_record.product; }
    CString GetFileVersion() const { return m_record.version; }

private:
    VersionRecord m_record;
};

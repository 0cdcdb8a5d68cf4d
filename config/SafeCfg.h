#pragma once

#include "platform/text/CString.h"

// How the archive of interface resources is packed.
class IQXSafeCfg {
public:
    virtual CString GetUIResZipPassword() = 0;
    virtual bool IsUIResZip() = 0;

protected:
    ~IQXSafeCfg() = default;
};

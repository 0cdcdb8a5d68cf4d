#pragma once

#include <cstdint>

#include "platform/text/CString.h"

// The user's mark on a security.
struct QxCodeMark {
    int32_t type = 0;  // -1: a text mark
    char code[512] = {};
    CString text;
};

// Every change is written at once.
class IQxUserDataCfg {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual QxCodeMark* GetCodeMark(const char* code) = 0;  // null when the security has no mark
    virtual int RemoveCodeMark(const CString& code) = 0;
    virtual int SetCodeMark(const QxCodeMark* mark) = 0;
    virtual void Reload() = 0;

protected:
    ~IQxUserDataCfg() = default;
};

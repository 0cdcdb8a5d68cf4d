#pragma once

#include <cstdint>

#include "common/CodeInfo.h"
#include "platform/text/CString.h"

// Between the quote system's short codes and the long codes of security files.
class ICodeConvert {
public:
    virtual const char* FindLongCode(const char* code, uint16_t type) = 0;  // valid as long as the settings
    virtual bool LongCodeToCode(const char* longCode, int unused, char* code, uint16_t* type) = 0;  // 6 bytes
    virtual bool CodeToLongCode(const CodeInfo* code, char* longCode, uint16_t* type) = 0;          // 64 bytes
    virtual bool GetMarketCode(uint16_t type, char* buffer, int* size) = 0;

protected:
    ~ICodeConvert() = default;
};

class ICodeConvertFile {
public:
    virtual int GetId() = 0;
    virtual const char* GetRemoteFile() = 0;

protected:
    ~ICodeConvertFile() = default;
};

class ICodeConvertFiles {
public:
    virtual int GetCount() = 0;
    virtual ICodeConvertFile* GetAt(int index) = 0;

protected:
    ~ICodeConvertFiles() = default;
};

class ICodeConvertIniter {
public:
    virtual ICodeConvertFiles* GetFiles(int serverType) = 0;
    virtual bool LoadFile(int id, const char* folder, int* type) = 0;  // the folder ends with its separator
    virtual bool LoadMarkets(const char* path) = 0;

protected:
    ~ICodeConvertIniter() = default;
};

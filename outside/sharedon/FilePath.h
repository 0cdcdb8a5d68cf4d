#pragma once

#include <vector>

#include "platform/text/CString.h"

// Folders of the installation, without a separator at their end, and other programs.
class IFilePath {
public:
    static IFilePath* instance();

    virtual ~IFilePath() = default;
    virtual int GetFolderPath(char* buffer, int size, int kind) = 0;  // 0: too small, buffer is ""
    virtual CString GetFolderString(int kind) = 0;  // 0 the client's program file, 1 the installation folder
    virtual CString GetCachePath() = 0;             // of the browser; exists
    virtual bool StartProgram(const char* path, const char* arguments, int show) = 0;
    virtual bool EndProgram(const char* path, int wait) = 0;  // never ends the caller
    virtual int FindFiles(const char* folder, const char* suffix, char (*paths)[260], int count) = 0;
    virtual bool WriteLines(const CString& file, const std::vector<CString>& lines) = 0;
};

extern "C" __attribute__((visibility("default"))) IFilePath* getFilePathObject();

#pragma once

#include <string>
#include <vector>

#include "update/UpdateObj.h"

class RENEWKIT_API CUpdateHelper {
public:
    // Empty parts are dropped, and a tab always separates.
    static int SplitParam(const char* text, std::vector<CString>& parts, char separator);
    static CString GetCurrentDir();  // the installation, without a separator at its end
    static void CheckPath(const char* path);
    // Links are removed, never followed.
    static void RemoveDir(const char* path) { DelTree(path); }
    // 0: gone. What holds another user's things cannot be deleted, but takes another name.
    static int DelTree(const char* path);
    static void RemovePutAside(const char* path);  // as far as it can be deleted by now
    static void sliceFilePath(const CString& full, CString& name, CString& folder);

    template <class... Values>
    static void FormatLog(const char* file, const char* pattern, const Values&... values) {
        CString line;
        line.Format(pattern, values...);
        AppendLog(file, line);
    }

private:
    static void AppendLog(const char* file, const CString& line);
};

class RENEWKIT_API CFileCRC32 {
public:
    static unsigned GetFileCRC32(const char* path);  // 0 for a file that cannot be read
    static unsigned Of(std::string_view content);
    static std::string TextOf(std::string_view content);  // as manifests write it
};

#include "helpers/text/IniSettings.h"

#include "platform/system/Files.h"
#include "platform/system/Ini.h"

bool ReadIniInt(const char* section, const char* key, int& out, const char* path) {
    out = 0;
    if (!path || !files::Exists(path))
        return false;
    const int value = ini::GetInt(path, section, key, INT32_MAX);
    if (value == INT32_MAX)
        return false;
    out = value;
    return true;
}

bool ReadIniString(const char* section, const char* key, CString& out, const char* path) {
    out = path ? GetIniString(section, key, "", path) : CString();
    return !out.IsEmpty();
}

CString GetIniString(const char* section, const char* key, const char* absent, const char* path) {
    return path ? ini::GetString(path, section, key, absent ? absent : "") : std::string(absent ? absent : "");
}

int GetIniSectionNames(const char* section, CStringArray& out, const char* path) {
    out.RemoveAll();
    if (!path || files::Size(path) <= 0)
        return 0;
    for (const std::string& name : section ? ini::Keys(path, section) : ini::Sections(path))
        out.Add(name);
    return 1;
}

bool ReadIniKeys(const char* section, CStringArray& out, const char* path) {
    return GetIniSectionNames(section ? section : "", out, path);
}

bool WriteIniString(const char* section, const char* key, const char* value, const char* path) {
    return path && files::Exists(path) && WritePrivateProfileString(section, key, value, path);
}

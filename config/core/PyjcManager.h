#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "config/PyjcMgr.h"

// The table of initial letters: pyjc.ini.
class CPyjcManager {
public:
    void Load(const CString& path);
    bool Lookup(const CString& character, CString* out) const;  // several letters for several readings

private:
    struct PyjcTable {
        int start;  // UTF-16 codes
        int end;    // behind the last one
        std::string letters;
    };

    std::unordered_map<std::string, std::string> m_readings;  // by GBK character
    std::vector<PyjcTable> m_ranges;
};

class CQxPyjcMgr final : public IQxPyjcMgr {
public:
    int LoadTable();  // once

    void GetShortInitials(const char* text, int length, char* buffer, int size) override;
    CStringArray* GetCharInitials(const char*& text, int& position) override;
    void ReleaseArray(CStringArray* array) override { delete array; }
    bool GetInitials(const char* character, CString* out) override;
    void GetInitialsText(CString* out, const char* text) override;
    void GetAllInitials(const char* text, CStringArray* out) override;
    void GetCharInitialsOrSelf(CString* out, const char* character) override;

private:
    int m_loaded = 0;
    CPyjcManager m_table;
};

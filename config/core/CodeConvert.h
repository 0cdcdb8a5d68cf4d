/*
 * Holds the code tables behind two interfaces: one for lookups, one for whoever fetches and loads
 * the files. Files are grouped by server type and owned here, so the pointers handed out last as
 * long as this object. Nothing is locked; loading must not overlap with lookups.
 */
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "config/CodeConvert.h"

class TiXmlElement;

// One security file: short codes of one code type and their long codes.
class CCodeConvertFile final : public ICodeConvertFile {
public:
    explicit CCodeConvertFile(TiXmlElement* item);

    int GetId() override { return m_id; }
    const char* GetRemoteFile() override { return m_remoteFile; }

    int CodeType() const { return m_codeType; }
    bool Load(const CString& folder);  // adds to what is there
    const char* LongCode(const std::string& code) const;
    // Both lookups answer null when the entry is absent; the text belongs to the map.
    const char* Code(const std::string& longCode) const;

private:
    int m_id;
    int m_codeType;
    CString m_remoteFile;
    CString m_localFile;
    std::map<std::string, std::string> m_longCodes;  // by code
    std::map<std::string, std::string> m_codes;      // by long code
};

class CCodeConvertFiles final : public ICodeConvertFiles {
public:
    int GetCount() override { return static_cast<int>(files.size()); }
    ICodeConvertFile* GetAt(int index) override {
        // Null outside the range; the group keeps ownership.
        return index >= 0 && index < GetCount() ? files[index].get() : nullptr;
    }

    // Held by pointer, so a file keeps its address when the vector grows.
    std::vector<std::unique_ptr<CCodeConvertFile>> files;
};

class CCodeConvertImp final : public ICodeConvert, public ICodeConvertIniter {
public:
    void Init(TiXmlElement* config);  // code_convert_config

    const char* FindLongCode(const char* code, uint16_t type) override;
    bool LongCodeToCode(const char* longCode, int unused, char* code, uint16_t* type) override;
    bool CodeToLongCode(const CodeInfo* code, char* longCode, uint16_t* type) override;
    bool GetMarketCode(uint16_t type, char* buffer, int* size) override;

    ICodeConvertFiles* GetFiles(int serverType) override;
    bool LoadFile(int id, const char* folder, int* type) override;
    bool LoadMarkets(const char* path) override;

private:
    struct Market {
        std::string mic;
        // Keyed by the full type, while m_markets is looked up with the low byte cleared.
        std::map<int, std::string> groups;  // code-type texts by code type
    };

    // The sorted keys also set the order in which lookups search.
    std::map<unsigned, CCodeConvertFiles> m_files;  // by server type
    std::map<unsigned, Market> m_markets;
};

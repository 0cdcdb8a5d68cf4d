#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <string>

#include "config/core/Services.h"
#include "lang/Lexicana.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"

// Hands out the small documents of a test in place of the language library.
class LanguageStandIn : public ILexicana {
public:
    std::map<UINT, std::string> documents;

    char* LoadXmlWithLen(UINT id, int* length) override {
        const auto found = documents.find(id);
        if (found == documents.end())
            return nullptr;
        *length = static_cast<int>(found->second.size());
        char* buffer = new char[found->second.size() + 1];
        memcpy(buffer, found->second.c_str(), found->second.size() + 1);
        return buffer;
    }
    void FreeBuffer(void* buffer, BOOL) override { delete[] static_cast<char*>(buffer); }

    HICON LoadIconFrom(HMODULE, UINT) override { return {}; }
    HICON LoadIcon(UINT) override { return {}; }
    char* LoadXmlFrom(HMODULE, UINT, int*) override { return nullptr; }
    char* LoadXmlFromNoLen(HMODULE, UINT) override { return nullptr; }
    char* LoadXml(UINT) override { return nullptr; }
    CString GetStringFrom(HMODULE, UINT) override { return ""; }
    CString GetString(UINT) override { return ""; }
    HANDLE LoadImageFrom(HMODULE, UINT, UINT, int, int, UINT) override { return {}; }
    HANDLE LoadImage(UINT, UINT, int, int, UINT) override { return {}; }
    HBITMAP LoadPngBitmap(UINT, BOOL) override { return {}; }
    HMENU LoadMenuFrom(HMODULE, UINT) override { return {}; }
    HMENU LoadMenu(UINT) override { return {}; }
};

// An installation folder of its own for each test.
class TestInstallation : public testing::Test {
protected:
    TestInstallation() {
        char name[] = "/tmp/settings-XXXXXX";
        m_folder = mkdtemp(name);
        paths::SetInstallationFolder(m_folder);
        SetLanguageService(&m_language);
    }
    ~TestInstallation() override {
        SetLanguageService(nullptr);
        paths::SetInstallationFolder("");
        std::filesystem::remove_all(m_folder);
    }

    void Default(UINT id, const std::string& inside) { m_language.documents[id] = Document(inside); }
    void Install(const char* path, const std::string& inside) { files::Write(path, Document(inside)); }
    static std::string Document(const std::string& inside) {
        return "<?xml version=\"1.0\" encoding=\"GB2312\"?><root>" + inside + "</root>";
    }

    LanguageStandIn m_language;
    std::string m_folder;
};

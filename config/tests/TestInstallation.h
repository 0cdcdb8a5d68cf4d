#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <string>
#include <vector>

#include "config/core/Entry.h"
#include "config/core/Services.h"
#include "lang/Lexicana.h"
#include "outside/sharedon/PackedText.h"
#include "platform/mfc/Containers.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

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

// An installation and a user of their own for each test.
class TestInstallation : public testing::Test {
protected:
    TestInstallation() {
        setenv("XDG_CONFIG_HOME", m_installation.Folder().c_str(), 1);
        SetLanguageService(&m_language);
        InitEntity();
    }
    ~TestInstallation() override {
        UninitEntity();
        SetLanguageService(nullptr);
    }

    IQXInterfaceMng& Settings() { return *static_cast<IQXInterfaceMng*>(GetServiceObject("QuoteConfig", nullptr)); }
    // Ends the library as the program's end does, and starts it anew.
    void NextStart() {
        UninitEntity();
        InitEntity();
    }

    void Default(UINT id, const std::string& inside) { m_language.documents[id] = Document(inside); }
    void Install(const char* path, const std::string& inside) { files::Write(path, Document(inside)); }
    static std::string Document(const std::string& inside) {
        return "<?xml version=\"1.0\" encoding=\"GB2312\"?><root>" + inside + "</root>";
    }
    static std::string Unpacked(const char* path) {
        std::string text;
        packed::Unpack(files::Read(path), text);
        return text;
    }

    TemporaryInstallation m_installation;
    LanguageStandIn m_language;
};

// What a call adds to a list of texts, joined by blanks.
template <class Call>
CString Texts(Call call) {
    CStringArray texts;
    call(&texts);
    CString joined;
    for (const CString& text : texts)
        joined += (joined.IsEmpty() ? "" : " ") + text;
    return joined;
}

inline CStringArray List(std::initializer_list<const char*> texts) {
    CStringArray list;
    for (const char* text : texts)
        list.Add(text);
    return list;
}

/*
 * Declares the class behind ILexicana. Its only state is the map of the user's texts, which the
 * constructor fills and GetString reads, so a changed file shows only in a newly built object.
 */
#pragma once

#include <map>

#include "lang/Lexicana.h"

class CLexicana final : public ILexicana {
public:
    CLexicana();

    HICON LoadIconFrom(HMODULE module, UINT id) override;
    HICON LoadIcon(UINT id) override;
    char* LoadXmlFrom(HMODULE module, UINT id, int* length) override;
    char* LoadXmlWithLen(UINT id, int* length) override;
    char* LoadXmlFromNoLen(HMODULE module, UINT id) override;
    char* LoadXml(UINT id) override;
    CString GetStringFrom(HMODULE module, UINT id) override;
    CString GetString(UINT id) override;
    void FreeBuffer(void* buffer, BOOL isArray) override;
    HANDLE LoadImageFrom(HMODULE module, UINT id, UINT type, int width, int height, UINT flags) override;
    HANDLE LoadImage(UINT id, UINT type, int width, int height, UINT flags) override;
    HBITMAP LoadPngBitmap(UINT id, BOOL premultiply) override;
    HMENU LoadMenuFrom(HMODULE module, UINT id) override;
    HMENU LoadMenu(UINT id) override;

private:
    /* Keyed by text number. An entry with an empty text still counts as found. */
    std::map<UINT, CString> m_userTexts;
};

#pragma once

#include "outside/hostora/FindService.h"
#include "platform/Types.h"
#include "platform/gdi/Records.h"
#include "platform/text/CString.h"

// The language library's service "Lexicana.CLexicana": texts, default settings documents, pictures and menus by id.
// Operations ending in From read any module's resources and ignore the user's own texts.
// Handles pass to the caller; buffers go back through FreeBuffer.
class ILexicana {
public:
    virtual ~ILexicana() = default;
    virtual HICON LoadIconFrom(HMODULE module, UINT id) = 0;
    virtual HICON LoadIcon(UINT id) = 0;
    // A zero-terminated copy of the document; the length leaves out the zero. Null when absent.
    virtual char* LoadXmlFrom(HMODULE module, UINT id, int* length) = 0;
    virtual char* LoadXmlWithLen(UINT id, int* length) = 0;
    virtual char* LoadXmlFromNoLen(HMODULE module, UINT id) = 0;
    virtual char* LoadXml(UINT id) = 0;
    virtual CString GetStringFrom(HMODULE module, UINT id) = 0;
    virtual CString GetString(UINT id) = 0;  // the user's own text first
    virtual void FreeBuffer(void* buffer, BOOL isArray) = 0;
    virtual HANDLE LoadImageFrom(HMODULE module, UINT id, UINT type, int width, int height, UINT flags) = 0;
    virtual HANDLE LoadImage(UINT id, UINT type, int width, int height, UINT flags) = 0;
    virtual HBITMAP LoadPngBitmap(UINT id, BOOL premultiply) = 0;
    virtual HMENU LoadMenuFrom(HMODULE module, UINT id) = 0;
    virtual HMENU LoadMenu(UINT id) = 0;
};

// Empty without the library.
inline CString LanguageText(UINT id) {
    auto* language = FindService<ILexicana>("Lexicana.CLexicana");
    return language ? language->GetString(id) : CString();
}

// Passes to the caller. Null without the library.
inline HANDLE LanguagePicture(UINT id, UINT type = IMAGE_BITMAP) {
    auto* language = FindService<ILexicana>("Lexicana.CLexicana");
    return language ? language->LoadImage(id, type, 0, 0, 0) : nullptr;
}

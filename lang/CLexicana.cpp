/*
 * Serves texts, settings documents, icons, images and menus by number. The constructor reads the
 * user's texts once into a map, and GetString looks there before it falls back to InterfaceText.
 * The short icon, image and document calls pass ThisModule() on to the From forms. Documents and
 * texts exist only for that module, while icons and images are asked of the platform with
 * whichever module was given.
 */
#include "lang/CLexicana.h"

#include <cstdlib>
#include <cstring>

#include "lang/Documents.h"
#include "lang/EmbeddedFiles.h"
#include "lang/Menus.h"
#include "lang/Texts.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Picture.h"
#include "platform/system/Files.h"
#include "platform/user/User.h"

// The user's own texts: <StringTable><Item id="4021" str="..."/></StringTable> under any root.
CLexicana::CLexicana() {
    TiXmlDocument document;
    std::string content;
    // Without a readable, well-formed file the map stays empty and GetString gives the built-in
    // texts.
    if (!files::Read("system\\lmrconfig\\LangString.xml", content) || !XmlHelper::Parse(content, document))
        return;
    // Only a direct child of the root counts, and only the first such table.
    const TiXmlElement* table = document.RootElement()->FirstChildElement("StringTable");
    const TiXmlElement* item = table ? table->FirstChildElement("Item") : nullptr;
    for (; item; item = item->NextSiblingElement("Item")) {
        const char* id = item->Attribute("id");
        const char* text = item->Attribute("str");
        // A repeated id keeps its last text. An item without an id lands under 0, and one without
        // str stores an empty text, which still hides the built-in one.
        m_userTexts[id ? atoi(id) : 0] = text ? text : "";
    }
}

HICON CLexicana::LoadIconFrom(HMODULE module, UINT id) {
    return ::LoadIcon(module, MAKEINTRESOURCE(id));
}

HICON CLexicana::LoadIcon(UINT id) {
    return LoadIconFrom(ThisModule(), id);
}

char* CLexicana::LoadXmlFrom(HMODULE module, UINT id, int* length) {
    std::string document;
    if (module != ThisModule() || !DefaultDocument(id, document))
        return nullptr;
    // The extra byte takes the zero from c_str(): a document of 10 bytes needs 11 and reports a
    // length of 10.
    char* buffer = new char[document.size() + 1];
    std::memcpy(buffer, document.c_str(), document.size() + 1);
    // Written only on success, so after a null result the caller's variable keeps its old value.
    if (length)
        *length = static_cast<int>(document.size());
    return buffer;
}

char* CLexicana::LoadXmlWithLen(UINT id, int* length) {
    return LoadXmlFrom(ThisModule(), id, length);
}

char* CLexicana::LoadXmlFromNoLen(HMODULE module, UINT id) {
    return LoadXmlFrom(module, id, nullptr);
}

char* CLexicana::LoadXml(UINT id) {
    return LoadXmlFrom(ThisModule(), id, nullptr);
}

CString CLexicana::GetStringFrom(HMODULE module, UINT id) {
    return module == ThisModule() ? InterfaceText(id) : CString();
}

CString CLexicana::GetString(UINT id) {
    const auto found = m_userTexts.find(id);
    return found == m_userTexts.end() ? InterfaceText(id) : found->second;
}

void CLexicana::FreeBuffer(void* buffer, BOOL isArray) {
    // Must match how the buffer was allocated: the LoadXml calls use new[], so their buffers need
    // TRUE. Null is harmless in both branches.
    if (isArray)
        delete[] static_cast<char*>(buffer);
    else
        delete static_cast<char*>(buffer);
}

HANDLE CLexicana::LoadImageFrom(HMODULE module, UINT id, UINT type, int width, int height, UINT flags) {
    return ::LoadImage(module, MAKEINTRESOURCE(id), type, width, height, flags);
}

HANDLE CLexicana::LoadImage(UINT id, UINT type, int width, int height, UINT flags) {
    return LoadImageFrom(ThisModule(), id, type, width, height, flags);
}

// Bitmaps with transparency hold multiplied colours on this platform, whether asked for or not.
HBITMAP CLexicana::LoadPngBitmap(UINT id, BOOL) {
    const std::string_view file = EmbeddedFile("png" + std::to_string(id) + ".png");
    CxImage image;
    if (!image.Decode(reinterpret_cast<const BYTE*>(file.data()), static_cast<DWORD>(file.size())))
        return nullptr;
    return image.MakeBitmap();
}

HMENU CLexicana::LoadMenuFrom(HMODULE module, UINT id) {
    // The unqualified call is the member below, which also translates; the one with :: is the
    // platform's and leaves texts as they are.
    return module == ThisModule() ? LoadMenu(id) : ::LoadMenu(module, MAKEINTRESOURCE(id));
}

HMENU CLexicana::LoadMenu(UINT id) {
    return LoadMenuInLanguage(id);
}

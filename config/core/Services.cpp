/*
 * Keeps one shared pointer to the language library and reads numbered documents through it.
 */
#include "config/core/Services.h"

#include "lang/Lexicana.h"
#include "outside/hostora/FindService.h"

constinit CQXLoggerWrapper g_logger("Settara");

namespace {
ILexicana* g_language = nullptr;
}

ILexicana* LanguageService() {
    // A failed search is not remembered: while the pointer is null, the next call asks again.
    if (!g_language)
        g_language = FindService<ILexicana>("Lexicana.CLexicana");
    return g_language;
}

void SetLanguageService(ILexicana* service) {
    g_language = service;
}

std::string ResourceText(int id, bool& present) {
    ILexicana* language = LanguageService();
    int length = 0;
    char* buffer = language ? language->LoadXmlWithLen(id, &length) : nullptr;
    // Tells an empty document from a missing one, since both return an empty string.
    present = buffer != nullptr;
    const std::string text(buffer ? buffer : "", buffer ? length : 0);
    if (buffer)
        language->FreeBuffer(buffer, TRUE);
    return text;
}

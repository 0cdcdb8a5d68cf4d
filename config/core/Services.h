#pragma once

#include <string>

#include "outside/journa/QXLoggerWrapper.h"

class ILexicana;

extern CQXLoggerWrapper g_logger;  // "Settara"

// The language library, asked for once; null when there is none.
ILexicana* LanguageService();
void SetLanguageService(ILexicana* service);  // for tests

// The default document of that number. The formula module compiles the settings documents in too and has its own here.
std::string ResourceText(int id, bool& present);

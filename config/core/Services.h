#pragma once

#include "outside/journa/QXLoggerWrapper.h"

class ILexicana;

extern CQXLoggerWrapper g_logger;  // "Settara"

// The language library, asked for once; null when there is none.
ILexicana* LanguageService();
void SetLanguageService(ILexicana* service);  // for tests

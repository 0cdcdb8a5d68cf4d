#include "charts/data/Texts.h"

#include "lang/Lexicana.h"
#include "lang/Texts.h"
#include "outside/hostora/FindService.h"

// Without the library its table alone answers: the same texts, but not the user's own.
CString ChartText(UINT id) {
    auto* language = FindService<ILexicana>("Lexicana.CLexicana");
    return language ? language->GetString(id) : InterfaceText(id);
}

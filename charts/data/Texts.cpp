#include "charts/data/Texts.h"

#include "lang/Lexicana.h"
#include "outside/hostora/ModulePluginMgr.h"

CString ChartText(UINT id, const char* absent) {
    auto* language =
        static_cast<ILexicana*>(IModulePluginMgr::getInstance()->GetServiceObject("Lexicana.CLexicana", nullptr));
    const CString text = language ? language->GetString(id) : CString();
    return text.IsEmpty() ? CString(absent) : text;
}

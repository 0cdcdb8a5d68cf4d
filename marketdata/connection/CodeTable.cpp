/*
 * Sends code lookups to the program's table or to a replacement, which the next lookup already
 * uses; a code that is not found gives an empty result, not an error.
 */
#include "marketdata/connection/CodeTable.h"

#include <atomic>

static std::atomic<ICodePropertyMng*> s_replacement{nullptr};

ICodePropertyMng& codeTable() {
    // Read once, as another thread may end the replacement between the test and the use.
    ICodePropertyMng* replacement = s_replacement;
    return replacement ? *replacement : *ICodePropertyMng::instance();
}

void replaceCodeTable(ICodePropertyMng* table) {
    s_replacement = table;
}

std::optional<common::CodeID> canonicalCode(const common::CodeID& code) {
    std::shared_ptr<common::CodeProperty> property;
    if (!codeTable().getCodeProperty(code, property).ok || !property)
        return std::nullopt;
    return property->code;
}

common::CodeID codeFromWire(const std::string& text) {
    common::CodeID code;
    if (!codeTable().getCodeIDByCode(text, code).ok)
        return {};
    return code;
}

/*
 * Small text helpers around formulas: splitting, checking names, building keys, shortening numbers
 * and describing a formula for callers outside. They keep no state, and each result depends on the
 * arguments alone.
 */
#include "formula/model/FormulaText.h"

#include "formula/model/IndexFormula.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_noNameText = 10457, c_wrongStartText = 10458, c_wrongCharacterText = 10459;

}  // namespace

std::vector<CString> SplitString(const CString& text, const CString& delimiters) {
    std::vector<CString> parts;
    int start = 0;
    // Tokenize moves start past the piece it returns and makes it negative when none is left,
    // which ends the loop.
    for (CString part = text.Tokenize(delimiters, start); start >= 0; part = text.Tokenize(delimiters, start))
        parts.push_back(part);
    return parts;
}

int FaultInName(const CString& name) {
    if (name.IsEmpty())
        return c_noNameText;
    if (!IsIdentStartChar(name[0]))
        return c_wrongStartText;
    // Steps by whole characters, as the second byte of a double-byte one may fall in the ASCII
    // range and would be taken for a forbidden sign.
    for (const char* at = name; *at; at = text::NextChar(at)) {
        if (!IsIdentChar(*at))
            return c_wrongCharacterText;
    }
    return 0;
}

CString FormatIndexKey(const CString& name, int indexType) {
    CString key;
    key.Format("%s-%d", name, indexType);
    return key;
}

CString TrimNumberText(CString text) {
    // Without a point the zeros at the end count: 100 must not become 1.
    if (text.Find('.') < 0)
        return text;
    int length = text.GetLength();
    while (length > 1 && text[length - 1] == '0')
        --length;
    // The point goes only after the zeros behind it: 3.000 shrinks to 3. and then to 3, while
    // 12.500 stops at 12.5.
    if (length > 1 && text[length - 1] == '.')
        --length;
    return text.Left(length);
}

DWORD StyleToPropertyFlags(WORD style) {
    DWORD flags = 0;
    if (style & STYLE_PASSWORD)
        flags |= PROPERTY_PASSWORD;
    if (style & STYLE_MAIN_CHART)
        flags |= PROPERTY_MAIN_CHART;
    if (style & STYLE_SUB_CHART)
        flags |= PROPERTY_SUB_CHART;
    if (style & STYLE_SYSTEM)
        flags |= PROPERTY_SYSTEM;
    return flags;
}

ExpPropery PropertyOf(const CIndexFormula& formula) {
    return {formula.GetName(), formula.GetDescription(), static_cast<BYTE>(formula.GetIndexType()),
            StyleToPropertyFlags(formula.GetStyle()), 0};
}

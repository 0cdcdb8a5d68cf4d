#pragma once

#include <vector>

#include "formula/model/FunctionDef.h"

// The built-in functions, in the order in which the editor lists them. Compiled formulas point at its rows.
class CFunctionTable {
public:
    static const CFunctionTable& Get();

    const CFunctionDef* Find(const CString& name) const;  // in its exact case
    int GetCount() const;
    const CFunctionDef* GetAt(int index) const;
    // The names that begin with the typed text in any case, separated by blanks; false when there is none.
    bool MatchPrefix(const CString& typed, CString& names) const;
    // All names and those of the four trading signals, separated by blanks.
    CString GetKeywords() const;
};

// The lines that a trading system may have.
inline constexpr const char* TRADING_SIGNALS[] = {"ENTERLONG", "EXITLONG", "ENTERSHORT", "EXITSHORT"};

#pragma once

#include <memory>

class CFormulaCore;
class CIndexFormula;
class CWnd;

// Changes of the library that the manager and the charts both ask for. The user is told when one is refused.

CIndexFormula* AddToLibrary(std::shared_ptr<CIndexFormula> formula);  // null: not taken
bool ChangeInLibrary(CFormulaCore& core, CIndexFormula& formula, const CIndexFormula& edited);

// Through the editor. Null and false when the library stays as it was.
CIndexFormula* WriteNewFormula(CFormulaCore& core, int indexType, int group, CWnd* parent);
bool EditFormula(CFormulaCore& core, CIndexFormula& formula, CWnd* parent);

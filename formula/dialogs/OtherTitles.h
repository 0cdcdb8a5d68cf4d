#pragma once

#include "platform/text/CString.h"

class CFormulaCore;
class CIndexFormula;

// "MA.MA5 在图中显示为 MA60", behind a line's end, for each line that the formula calls by another name than charts
// show: they put a parameter's value into some names. Empty without one.
CString OtherTitles(const CIndexFormula& formula, CFormulaCore& core);

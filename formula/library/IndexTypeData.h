#pragma once

#include <vector>

#include "platform/text/CString.h"

// A group of formulas, or a way to draw them.
struct CFormulaTypeData {
    int type = 0;  // group number within the index type; of a way to draw the style bit
    CString name;
};

// One kind of formulas as the library divides it.
struct CIndexTypeData {
    int type = 0;
    CString name;
    std::vector<CFormulaTypeData> formulaTypes;
    std::vector<CFormulaTypeData> drawMethods;
};

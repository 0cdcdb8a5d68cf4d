/*
 * Declares functions with the same signature as the handlers made by handlers::Series: they take
 * the calculating item and the argument nodes, fill the result and report success.
 */
#pragma once

#include "formula/engine/FormulaCalcItem.h"

// Handlers of what a formula draws, of its colours and line styles.
namespace drawing {

bool DrawIcon(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool DrawKLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool DrawLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool DrawText(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool PolyLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool DrawBackground(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool DrawBackgroundLast(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool StickLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool SetMainKColor(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

// From here on the functions set attributes of the result and add no draw items.
bool Strip(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool ColorNumber(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool ColorParts(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

// The constant is a template argument, so each fixed colour is a function of its own and needs no
// argument nodes.
template <COLORREF color>
bool Color(CFormulaCalcItem&, const CNodeArgs&, CCalcDataInfo& result) {
    result.SetColor(color);
    return true;
}

// Adds its bits to those already set, so earlier flags survive.
template <DWORD style>
bool Style(CFormulaCalcItem&, const CNodeArgs&, CCalcDataInfo& result) {
    result.style |= style;
    return true;
}

// Replaces the width, unlike Style, which adds to what is there.
template <int width>
bool Width(CFormulaCalcItem&, const CNodeArgs&, CCalcDataInfo& result) {
    result.width = width;
    return true;
}

}  // namespace drawing

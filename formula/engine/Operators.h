#pragma once

struct COperateNodeElement;
class CFormulaCalcItem;
class CCalcDataInfo;

// Evaluates a node of a compiled formula. False: it could not be calculated; the result is then unfinished.
bool CalcOperation(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result);

#pragma once

#include <functional>
#include <vector>

#include "formula/engine/FormulaCalcItem.h"

struct CTechLineData;

// Default colours of indicator lines by their number from 1 on; none without settings.
using LineColors = std::function<COLORREF(int)>;

// Line styles of formulas as the chart has them.
DWORD LineFlagsToDrawStyle(DWORD flags);

// Writes calculated lines into the chart's records, as many lines and values as there is room for.
void FillDrawData(const std::vector<CIndexLine>& lines, const LineColors& colors, std::vector<CTechLineData*>& records);
// Names and styles alone.
void FillLineInfo(const std::vector<CIndexLine>& lines, std::vector<CTechLineData*>& records);

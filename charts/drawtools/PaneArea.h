#pragma once

#include "charts/drawtools/ToolArea.h"

class CTechKLineImp;

// The scale with which the pane was drawn last, so that figures meet the candles in every mode of the axis.
CToolArea AreaOfPane(CTechKLineImp& pane);

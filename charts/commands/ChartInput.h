#pragma once

#include "platform/Types.h"

class CTechKLineMgr;
class IDrawBaseParam;

// The ways from outside to a K-line chart and its commands. The chart may be gone after each of them.

// ChartKeys.cpp; 1: taken
int OnChartKey(CTechKLineMgr& chart, UINT key, UINT repeat, UINT flags);
int OnWizardMessage(CTechKLineMgr& chart, UINT message, LPARAM value);

// ChartMenus.cpp
void TrackContextMenu(CTechKLineMgr& chart, CPoint point);
void TrackSelectionMenu(CTechKLineMgr& chart);

// ChartMessages.cpp
void OnPageMessage(CTechKLineMgr& chart, UINT id, IDrawBaseParam* param);

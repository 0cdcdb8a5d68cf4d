#pragma once

class CDC;
class CTechKLineMgr;

// The memos on a chart of bars or minutes. The chart may be gone after a dialog.
void DrawMemosOf(CTechKLineMgr& chart, CDC* dc);
void NewMemo(CTechKLineMgr& chart);  // at the bar under the pointer
void BrowseMemos(CTechKLineMgr& chart);

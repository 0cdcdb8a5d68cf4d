#pragma once

#include "formula/Calcora.h"

// The charts' tabs and the combinations of indicators that the user keeps name their formulas: they follow a new name.
// True: some did, and the charts that are open do not know it yet.
bool RenameInChartLists(const CString& oldName, const CString& newName);

// The same for what the user drew in the formula's pane.
bool RenameInDrawings(const CString& oldName, const CString& newName);

// The stored panes follow, too: a chart that has not been opened yet will have them. An open one stores its own.
// `changes`: FormulaChange
void FollowInStoredPanes(const CString& oldName, const ExpPropery& formula, DWORD changes);

#pragma once

#include "platform/text/CString.h"

// The charts' tabs and the combinations of indicators that the user keeps name their formulas: they follow a new name.
void RenameInChartLists(const CString& oldName, const CString& newName);

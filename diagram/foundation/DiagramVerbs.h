#pragma once

// What a diagram asks of other windows. Its region says it, so that they know which page it comes from; nothing
// happens without one.

#include "app/Linkage.h"
#include "diagram/foundation/DrawBaseParam.h"
#include "diagram/foundation/RegionNode.h"

// For what has no verb of its own. Opens the panel that is named.
PLOTBASE_API void PostToHost(IRegionNode* node, Linkage message, IDrawBaseParam* param = nullptr,
                             const CString& panel = "");

// Its chart, or the page that is named. `keepList`: Page Down walks the list that was handed to the region. `kind`: of
// the chart or, for a page, of what it is to show; 0 as it was last.
PLOTBASE_API void OpenSecurity(IRegionNode* node, const common::CodeID& code, const CString& page = "",
                               bool keepList = true, int kind = 0);

#pragma once

#include "config/KLineTab.h"

// What the template service gets: the user's own templates of a chart kind, as JSON in UTF-8. Empty without any.
CString TempleteUploadBody(int kind, const CArray<TechTemplete*>& templetes);

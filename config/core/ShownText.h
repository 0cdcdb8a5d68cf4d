#pragma once

#include "platform/text/CString.h"

// On a Hong Kong system names from settings files appear in traditional characters; files keep the simplified ones.
CString ShownText(const CString& stored);
CString StoredText(const CString& shown);

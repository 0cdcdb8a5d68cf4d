#pragma once

#include <string>
#include <string_view>

#include "tools/core/Services.h"

// Lists of securities as text files.

// Every known code in the text, once, in its order.
tools::Securities FindCodesIn(std::string_view content);
std::string CodeFileOf(const tools::Securities& securities, bool hasCommas);  // else tabs

// Both ask for the file and tell how it went.
void ImportIntoGroup(CWnd* parent, const CString& proposedGroup);
void ExportGroup(CWnd* parent, const CString& group);

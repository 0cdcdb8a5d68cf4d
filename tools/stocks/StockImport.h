#pragma once

#include <string>
#include <string_view>

#include "tools/core/Services.h"

// Lists of securities as text files.

struct FoundCodes {
    tools::Securities known;  // each once, in the order of the text
    int unknown = 0;          // as those that a spreadsheet has robbed of their zeros
};
FoundCodes FindCodesIn(std::string_view content);
std::string CodeFileOf(const tools::Securities& securities, bool hasCommas);  // else tabs

// Both ask for the file and tell how it went.
void ImportIntoGroup(CWnd* parent, const CString& proposedGroup);
void ExportGroup(CWnd* parent, const CString& group);

#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "update/UpdateObj.h"

namespace update {

using Version = std::array<int, 4>;

std::optional<Version> ParseVersion(const CString& text);  // of four parts
Version LooseVersion(const CString& text);                 // also "31.2.5" for 3.1.2.5; else all zero
CString VersionText(const Version& version);
RENEWKIT_API CString InstalledVersion();
// A newer one, and the installed one when its manifest is missing: it is put in place anew.
bool MayFollowInstalled(const Version& version);

// Whether two texts name one version, in whichever form.
RENEWKIT_API bool IsSameVersion(const CString& one, const CString& other);

}  // namespace update

struct LOGITEM {
    update::Version version;
    CString text;
};

namespace update {

std::vector<LOGITEM> ParseLog(std::string_view log);
// What is new after `installed` up to `offered`, with lines for an edit control.
CString LogBetween(const std::vector<LOGITEM>& log, const Version& installed, const Version& offered);

}  // namespace update

#pragma once

#include "platform/text/CString.h"

// The user's warnings on a formula's lines follow its new name. True: some did, and who watches them knows the old one.
bool RenameInWarnings(const CString& oldName, const CString& newName);

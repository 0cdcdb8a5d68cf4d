#pragma once

#include "platform/text/CString.h"

// The user's warnings on a formula's lines follow its new name.
void RenameInWarnings(const CString& oldName, const CString& newName);

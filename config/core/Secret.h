#pragma once

#include "platform/text/CString.h"

// A saved password as it stands in a settings file: encrypted with a key that only this user of the machine has.
// Older files hold plain texts, which are still understood.
CString SealSecret(const CString& secret);
CString OpenSecret(const CString& stored);  // empty when another user wrote it

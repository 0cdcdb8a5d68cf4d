#pragma once

#include "platform/text/CString.h"

// A formula keeps its password as a salted hash. Old files hold the password itself.
CString HashPassword(const CString& password);
bool PasswordMatches(const CString& kept, const CString& typed);
CString AsHash(const CString& kept);  // converts that of an old file

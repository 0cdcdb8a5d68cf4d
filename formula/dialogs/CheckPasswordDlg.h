#pragma once

#include "platform/text/CString.h"

class CIndexFormula;
class CWnd;

inline constexpr int c_passwordBytes = 16;

// True for a formula without protection, and when the user knows its password.
bool MayOpenSource(const CIndexFormula& formula, CWnd* parent);
// Has a new password typed once more.
bool ConfirmPassword(const CString& password, CWnd* parent);

#pragma once

#include <functional>

#include "platform/mfc/Wnd.h"

// Asks for a name until `refusal` has nothing against it. Empty: the user gave up.
CString AskForName(CWnd* parent, const CString& caption, const CString& proposal,
                   std::function<CString(const CString& name)> refusal = nullptr);

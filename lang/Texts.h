#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

// A text of the interface by number, in the language of the system; empty when there is none.
CString InterfaceText(UINT id);

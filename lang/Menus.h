#pragma once

#include "platform/Types.h"

// A menu of the library by number, its texts in the language of the system; null when there is none.
HMENU LoadMenuInLanguage(UINT id);

#pragma once

#include "platform/user/Menu.h"

// Of an open menu: whether → (1) or ← (-1) leads from the selected entry to another column.
BOOL HasMenuColumnBeside(HMENU menu, int step);

#pragma once

#include "platform/user/Menu.h"

// Of an open menu: whether → (1) or ← (-1) leads from the selected entry to another column.
BOOL HasMenuColumnBeside(HMENU menu, int step);
// Whether the open menus have no use for that key: then it leads along the bar that they belong to.
BOOL LeadsOutOfMenus(int step);

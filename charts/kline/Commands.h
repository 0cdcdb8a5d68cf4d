#pragma once

// Whether something stands behind a command yet: menus, tool bars and keys leave out what leads nowhere.
bool IsCommandReady(int command);

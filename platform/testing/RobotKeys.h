#pragma once

#include <string>

namespace robot {

// "F5", "Ctrl+Shift+A", "Alt+F4", "PageDown". False for a name that is none.
bool PressKeys(const std::string& keys);

}  // namespace robot

#pragma once

#include "platform/user/Core.h"

namespace user {

// By name or atom; null when there is none.
std::shared_ptr<WindowClass> FindClass(LPCSTR name);
// The number of a name, the same for everybody in the process: 0xC000 and up.
UINT AtomOf(LPCSTR name);
// "#32770", "#32768" and those of the standard controls, on the first call.
void RegisterSystemClasses();

}  // namespace user

#pragma once

#include <functional>
#include <string>

#include "platform/Types.h"

// Starts a thread. The answer can be waited for (see Sync.h) and must be closed; the thread does not mind.
HANDLE StartThread(const std::string& name, std::function<void()> run);

DWORD GetCurrentThreadId();
// Shown by debuggers, which know 15 bytes of it, and by the log.
void SetThreadName(const std::string& name);
const std::string& GetThreadName();

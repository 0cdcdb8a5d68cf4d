#pragma once

#include <functional>

// Serves the messages and timers of the calling thread until the condition holds. False: the time ran out, or the
// program is to end; the message that says so stays in the queue.
bool PumpUntil(const std::function<bool()>& condition, int milliseconds = 30000);
void PumpFor(int milliseconds);

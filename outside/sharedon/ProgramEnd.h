#pragma once

#include <cstdint>

// The end of the program, as long waits and transfers see it. CThreadPool::exit begins it.
class ProgramEnd {
public:
    static void Begin();
    static bool HasBegun();
    static bool Wait(int milliseconds);  // true: the end has begun
    static bool IsOver();                // the time for last words is used up
};

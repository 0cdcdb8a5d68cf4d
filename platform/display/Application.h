#pragma once

#include <functional>

namespace display {

// The whole life of a process with windows. The first thread becomes the display thread; `program` runs on a thread of
// its own, and its answer is the answer of main:
//   int main(int argc, char** argv) { return display::RunApplication(argc, argv, [] { return TheProgram(); }); }
// When it returns, windows left over are destroyed and the display ends. Join your own threads before: a thread that
// draws text later than that crashes. Never call exit() on a program thread.
int RunApplication(int argc, char** argv, const std::function<int()>& program);

// Called once when the desktop goes away under us, with 3 seconds to save what must not be lost; then the process ends.
void SetEmergencySave(void (*save)());

// Changes with all that the user does in the program's windows, also in web pages, which tell of no key or click.
unsigned LastInputTime();

}  // namespace display

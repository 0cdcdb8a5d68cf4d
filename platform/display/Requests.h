#pragma once

#include "platform/display/Display.h"

// Between the files of the display thread.
namespace display {

// To the program's sink, with the time filled in.
void SendInput(Input input);
// Where the pointer is, told by an event.
void NotePointer(POINT screen);
// A made-up hand moves the mouse, as in tests; the real one stands elsewhere and does not count.
bool IsPointerInjected();
// The display began, with Qt's application object alive; then it ends.
void StartRequests();
void StopRequests();
void ReadScreens();
void TakeScreens(std::vector<Screen> screens);
void NoteWorkArea(const RECT& area);  // where the desktop has put a maximised window

}  // namespace display

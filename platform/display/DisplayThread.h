#pragma once

#include <functional>

#include "platform/display/Display.h"

// For what lives on the display thread beside the windows: web pages, the code editor, system dialogs.
namespace display {

// Runs `call` on the display thread, after all that was asked before. Returns at once; false when there is none.
bool OnDisplay(std::function<void()> call);
bool IsDisplayThread();

// The QWidget of a top-level window, null before it was shown. Display thread only.
void* NativeWidget(WindowId window);

// Hands a key event (a QKeyEvent) that an embedded page or editor did not use to the program.
void HandBackKey(WindowId window, void* keyEvent);

}  // namespace display

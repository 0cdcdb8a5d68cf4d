#pragma once

#include <functional>

#include "platform/Types.h"

// A widget of Qt (the code editor, a web page) inside a window of ours. It follows the window's place, visibility and
// focus and is cut off where other windows of ours lie on it. Keys that it does not use come to the window as usual.
// All functions that are handed over run on the display thread and get a QWidget*: write them in platform/.

// `make` creates the widget without a parent; it is deleted with the window. A web page asks for `ownNative`: as a
// plain child it would make every repaint of the whole window slow.
BOOL EmbedWidget(HWND host, std::function<void*()> make, bool ownNative = false);

// In order, without waiting. What a widget has to say to the program it posts: PostMessage works from there.
BOOL CallEmbedded(HWND host, std::function<void(void* widget)> call);

// Waits for the answer, serving messages sent to this thread meanwhile. False: no such widget, or it took 5 seconds.
BOOL AskEmbedded(HWND host, std::function<void(void* widget)> call);

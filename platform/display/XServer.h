#pragma once

#include <chrono>
#include <string>

#include "platform/Types.h"

// What Qt does not do, or would do on the display thread alone: asked over an X connection of our own, by any thread.
// Everything answers false without an X server.
namespace xserver {

bool QueryPointer(POINT& point);
bool HasCompositor();
bool HasManager();  // of windows
bool CornerOf(uint32_t window, POINT& dots);
// Puts a window directly behind the outermost frame of another one. Display thread: it must come in order with what Qt
// asks of the server.
bool StackBelow(uint32_t window, uint32_t above);
bool SetOwner(uint32_t window, uint32_t owner);       // of a window that is shown; display thread, as above
bool AskFullScreen(uint32_t window, bool isOn);       // of the desktop, for a window that is shown; as above
bool AskMaximized(uint32_t window, bool isOn);        // as above
bool PlaceInDots(uint32_t window, const RECT& dots);  // display thread, as above
// The notice of its place that the desktop owes a window of ours, to Qt alone; as above.
bool TellPlace(uint32_t window);
// The clipboard of another program as `target` ("UTF8_STRING", "image/png"); gives up when its owner hangs.
bool ReadClipboard(const std::string& target, std::string& data, std::chrono::milliseconds limit);

}  // namespace xserver

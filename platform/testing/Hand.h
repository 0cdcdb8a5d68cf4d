#pragma once

#include <functional>
#include <string>

#include "platform/gdi/Pixels.h"
#include "platform/user/User.h"

// Uses windows as a person does: everything takes the road of real input, through the display and the message queue.
// For tests, on the thread that owns the windows: each call serves that thread's messages until its effect is through.
// On another thread it waits for the window's thread instead.
namespace hand {

// Points are in the client area of the window; the middle without.
void MoveTo(HWND window, POINT client);
void Click(HWND window);
void Click(HWND window, POINT client, int button = MK_LBUTTON);
void DoubleClick(HWND window, POINT client);
void Press(HWND window, POINT client, int button = MK_LBUTTON);
void Release(HWND window, POINT client, int button = MK_LBUTTON);
void Drag(HWND window, POINT from, POINT to, int steps = 8);
void Wheel(HWND window, POINT client, int delta);
void ClickScreen(POINT screen, int button = MK_LBUTTON);

// Keys go to whatever has the focus. Type takes GBK, Chinese included, as an input method gives it.
void Key(int key, int modifiers = 0);  // MK_SHIFT, MK_CONTROL; c_alt
constexpr int c_alt = 0x1000;
void KeyDown(int key);
void KeyUp(int key);
void Type(const std::string& text);

// A click that opens a modal dialog or a menu returns only when that is closed. `steps` are done meanwhile, on another
// thread, as soon as such a loop has nothing else to do: say them before the click. A test that calls DialogBox or
// TrackPopupMenu itself calls Settle afterwards, or the last step may outlive it.
void Meanwhile(std::function<void()> steps);

// Serves messages until nothing is left but timers, and everything painted is shown.
void Settle();
// Serves messages until `true` or the time is over, which is long: machines that test are busy.
bool WaitUntil(const std::function<bool()>& done, int milliseconds = 20000);
// Until some visible window of the process shows the text: as its caption or written by a control.
HWND WaitForText(const std::string& text, int milliseconds = 20000);
HWND FindText(const std::string& text);
// A visible child by control id, anywhere below.
HWND FindChild(HWND parent, int id);

// Timers stand still from the first call on, until ReleaseTimers; each one due in the time stepped ticks in order.
void StepTimers(int milliseconds);
void ReleaseTimers();

// What the window shows, with its frame and children.
gdi::PixelsPtr Picture(HWND window);
COLORREF PixelAt(HWND window, POINT client);
bool SavePicture(HWND window, const std::string& path);

struct Counts {
    int windows;
    int timers;
    int drawingObjects;
};
Counts CountObjects();

}  // namespace hand

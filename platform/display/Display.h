#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/Types.h"
#include "platform/gdi/Pixels.h"
#include "platform/gdi/Region.h"

// Between the program's threads and the display thread: requests down, input up. Plain records, no Qt.
// Requests return at once and are carried out in order; the display never waits for the program.
namespace display {

// The handle of a top-level window of the program.
using WindowId = uintptr_t;

// What a window shows. The window's thread copies finished parts into it, the display reads it; both under `lock`.
struct Front {
    std::mutex lock;
    gdi::PixelsPtr pixels;  // its size is the native window's next size
    POINT corner{0, 0};     // on the screen; goes with the picture
    int report = 0;         // the newest one of the desktop's places that size and corner take into account
    gdi::Region fresh;      // not shown yet
    bool asked = false;     // the display knows that something is fresh
};
using FrontPtr = std::shared_ptr<Front>;

struct Look {
    WindowId owner = 0;
    bool managed = true;  // false: pop-ups, which never take the focus and stay out of the window manager
    bool taskbar = true;
    bool topmost = false;
    bool layered = false;  // alpha per pixel
    std::string title;     // UTF-8
    bool operator==(const Look&) const = default;
};

enum class ShowAs { Hidden, Shown, Minimized };

void CreateNative(WindowId window, const Look& look, FrontPtr front);
void DestroyNative(WindowId window);
void ChangeLook(WindowId window, const Look& look);
void ShowNative(WindowId window, ShowAs how, bool activate);
void MoveNative(WindowId window);      // to Front::corner
void MaximizeNative(WindowId window);  // that is maximised and may fill the screen
void ShapeNative(WindowId window, bool shaped, const gdi::Region& shape);
void FadeNative(WindowId window, int alpha);  // 0 to 255
void IconNative(WindowId window, gdi::PixelsPtr icon);
void RaiseNative(WindowId window, bool withOwner);  // above all others
void LowerNative(WindowId window, WindowId above);  // directly below `above`; 0: below all
void ActivateNative(WindowId window);
void FlashNative(WindowId window);
void Present(WindowId window);  // Front::fresh has grown

void GrabPointer(WindowId window);  // 0: let it go
void MovePointer(POINT screen);
POINT PointerPosition();
// 0: hidden; 32512 and so on: the system's own; else give the picture.
void ShowPointer(int systemCursor, gdi::PixelsPtr picture = nullptr, POINT hotSpot = {0, 0});
void PlaceInputMethod(const RECT& caret);  // on the screen
void EnableInputMethod(bool isEnabled);    // it would show what is typed

void Beep();

struct Screen {
    RECT full;
    RECT work;
    bool primary;
    int scale = 1;  // dots of the screen for one pixel of ours
};
std::vector<Screen> Screens();
gdi::PixelsPtr GrabScreens(const RECT& area);  // waits for the display; null without one
bool HasDisplay();                             // false under "offscreen"

// Texts in UTF-8. Reading gives up after 300 ms when the other program hangs.
void CopyText(const std::string& text);
bool PasteText(std::string& text);
void CopyPicture(gdi::PixelsPtr picture);
gdi::PixelsPtr PastePicture();
bool ClipboardHasText();
bool ClipboardHasPicture();
void EmptyClipboard();

struct Input {
    enum Kind {
        Move,
        Press,
        Release,
        Wheel,
        SideWheel,
        Leave,
        KeyDown,
        KeyUp,
        Text,
        Typing,  // the text that an input method holds back; empty when it is a word or given up
        Activated,
        Deactivated,  // the latter without a window: another program is in front
        Placed,       // by the desktop, as with the next two; answered in Front::report
        Maximized,
        Unmaximized,
        Minimized,
        Restored,
        CloseAsked,
        ScreensChanged,
        FocusTaken,  // by an embedded widget; the window is the one that holds it
    };
    Kind kind = Move;
    WindowId window = 0;
    POINT screen{0, 0};
    int button = 0;   // MK_LBUTTON and so on: the one that changed
    int buttons = 0;  // MK_ flags held after it, with MK_SHIFT and MK_CONTROL
    int delta = 0;    // of the wheel
    int key = 0;      // VK_
    bool alt = false;
    bool windowsKey = false;
    bool extended = false;
    bool repeated = false;
    std::string text;  // GBK; of a key-down: what it types
    RECT place{0, 0, 0, 0};
    RECT before{0, 0, 0, 0};  // where the window would be without the desktop
    int report = 0;
    DWORD time = 0;
};
// Called on the display thread; must not wait.
using InputSink = void (*)(const Input& input);
void SetInputSink(InputSink sink);

// As if the user did it: through the same events of the display as real input. Any thread.
void Inject(const Input& input);
// Returns when everything asked for and injected before has been carried out.
void WaitForDisplay();

}  // namespace display

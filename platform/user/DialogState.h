#pragma once

#include <memory>
#include <vector>

#include "platform/user/Core.h"

namespace user {

// How a modal run ended; the loop reads it after the window is gone.
struct DialogResult {
    bool ended = false;
    INT_PTR value = 0;
    std::vector<HWND> disabled;  // by the loop, until the dialog ends
};

struct DialogState {
    std::shared_ptr<DialogResult> result = std::make_shared<DialogResult>();
    bool ended = false;
    HFONT font = nullptr;
    SIZE units{6, 12};
    int defaultId = 0;          // Enter presses it when no button has the focus
    HWND firstFocus = nullptr;  // gets the focus when the dialog is shown
    HWND lastFocus = nullptr;   // had it when the dialog was left
};

DialogState* StateOf(HWND dialog, bool make);
void DropState(HWND dialog);
// The dialog that keeps a window disabled, the innermost one; a pop-up beside it is none.
HWND DialogOver(HWND disabled);
void GiveFirstFocus(HWND dialog);
// With what the dialog manager does besides: texts are selected, the default button follows.
void FocusControl(HWND control);
void MoveDefaultButton(HWND from, HWND to);

}  // namespace user

#pragma once

#include "platform/mfc/Dialog.h"

// The buttons above the pages of the site browser and of the assistant.
namespace navigation {

enum { ID_BACK = 4001, ID_FORWARD, ID_REFRESH, ID_CLOSE };
inline constexpr int c_height = 25;

constexpr DialogItem Button(const char* text, int id) {
    return {"Button", text, id, 0, 0, 16, 15, BS_PUSHBUTTON};
}

void SkinButtons(HWND dialog);
void PlaceButtons(HWND dialog, int width);
void EnableButtons(HWND dialog, bool canGoBack, bool canGoForward);

}  // namespace navigation

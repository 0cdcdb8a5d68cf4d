/*
 * Skins, places and enables the buttons of a navigation bar, with one table that gives each
 * button's id, skin and place.
 */
#include "web/sites/NavigationBar.h"

#include "skin/Facette.h"

namespace navigation {
namespace {

constexpr struct {
    int id;
    const char* skin;
    int left;  // below 0: from the right
} c_buttons[] = {{ID_BACK, "back.btn.htmlbrowser", 5},
                 {ID_FORWARD, "forward.btn.htmlbrowser", 35},
                 {ID_REFRESH, "refresh.btn.toolbar", 65},
                 {ID_CLOSE, "close.btn.htmlbrowser", -30}};

}  // namespace

void SkinButtons(HWND dialog) {
    for (const auto& button : c_buttons) {
        const HWND window = GetDlgItem(dialog, button.id);
        if (Facette_SubclassWindow(window, button.skin))
            SetWindowText(window, "");  // its picture says it
    }
}

void PlaceButtons(HWND dialog, int width) {
    // In a dialog narrower than one button they get size 0 and so disappear.
    const int size = width < c_height ? 0 : c_height;
    // A negative left counts from the right edge: at width 400 the close button's -30 gives 370,
    // so it moves with the edge.
    for (const auto& button : c_buttons)
        MoveWindow(GetDlgItem(dialog, button.id), button.left < 0 ? width + button.left : button.left, 0, size, size,
                   TRUE);
}

void EnableButtons(HWND dialog, bool canGoBack, bool canGoForward) {
    EnableWindow(GetDlgItem(dialog, ID_BACK), canGoBack);
    EnableWindow(GetDlgItem(dialog, ID_FORWARD), canGoForward);
}

}  // namespace navigation

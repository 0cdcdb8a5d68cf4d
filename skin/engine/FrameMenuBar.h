#pragma once

#include <vector>

#include "platform/user/MenuData.h"
#include "skin/theme/Element.h"

namespace skin {

// The menu of a skinned frame as a bar. Rectangles and points count from the window's corner.
class CSkinMenuBarSB {
public:
    explicit CSkinMenuBarSB(HWND window) : m_window(window) {}

    void SetElement(CSkinElement element) { m_element = std::move(element); }
    // Places the items between the edges of `room`, from its top down, and answers the height they take; 0 without a
    // menu. In the caption they stand at the right end, or in rows that share its height.
    int Arrange(const RECT& room, bool isInCaption);
    const RECT& Rect() const { return m_rect; }
    void Draw(HDC dc) const;

    int ItemAt(POINT at) const;
    int ItemOfKey(char key) const;  // without a key, as by Alt alone: the first with a pop-up
    bool SetHot(int item);  // true: it changed
    // An item without a pop-up gives its command when it is let go. False: this one does nothing of that kind.
    bool Press(int item);
    void Release(int item);
    // Shows the item's pop-up, and those of the items that the pointer slides to; or gives the item's command.
    void Open(int item);

private:
    static void FollowPointer(HWND window, UINT, UINT_PTR, DWORD);
    static LRESULT FilterKeys(int code, WPARAM wParam, LPARAM lParam);
    void StepFromOpen(int step);
    HMENU Menu() const;
    HFONT Font() const;
    Picture ChildButton(const user::MenuItem& item) const;
    int WidthOfItem(HDC dc, const user::MenuItem& item) const;
    void DrawItem(HDC dc, int position, const user::MenuItem& item) const;

    const HWND m_window;
    CSkinElement m_element;
    std::vector<RECT> m_items;
    RECT m_rect{};
    bool m_isInCaption = false;
    int m_hot = -1, m_open = -1, m_next = -1;
    POINT m_pointer{};  // where it was when a menu opened or it moved
};

}  // namespace skin

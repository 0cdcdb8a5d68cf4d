#pragma once

#include "platform/user/Menu.h"

// While it lives, pop-up menus are painted by the visual manager, unless a skin paints them all.
class VisualMenus {
public:
    VisualMenus();
    ~VisualMenus();
    VisualMenus(const VisualMenus&) = delete;
    VisualMenus& operator=(const VisualMenus&) = delete;

private:
    MenuPainter* m_before;
};

#include "platform/user/Desktop.h"

#include <ranges>

#include "platform/gdi/Picture.h"
#include "platform/user/Core.h"
#include "platform/user/System.h"

static gdi::PixelsPtr OwnWindows(const RECT& area) {
    const gdi::PixelsPtr all = gdi::MakePixels(area.right - area.left, area.bottom - area.top);
    all->Fill(0xFF000000);
    const std::vector<HWND> order = user::TopOrder();
    for (const HWND top : order | std::views::reverse) {
        user::ChangeWindow(top, false, [&](user::Window& window) {
            const gdi::PixelsPtr& own = window.surface->pixels;
            if (own && user::IsShown(window))
                gdi::CopyPixels(*all, window.rect.left - area.left, window.rect.top - area.top, *own, own->Bounds());
            return true;
        });
    }
    return all;
}

HBITMAP CaptureDesktop() {
    const CRect area(CPoint(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN)),
                     CSize(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN)));
    user::HandOverAll(user::ThisQueue());
    const gdi::PixelsPtr screens = display::GrabScreens(area);
    return CxImage::FromPixels(screens ? screens : OwnWindows(area), false).MakeBitmap();
}

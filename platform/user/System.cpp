/*
 * Answers questions about measures, settings and screens. Sizes of frames, icons and scroll bars
 * are fixed numbers; what depends on screens is worked out anew from display::Screens at each
 * call, and Primary and Everything need at least one screen in that list. Monitor handles are
 * places in the list, so they hold only as long as its order does. A few menu and cue settings can
 * be changed in memory.
 */
#include "platform/user/System.h"

#include <atomic>
#include <cstring>

#include "platform/display/Display.h"
#include "platform/text/Gbk.h"
#include "platform/user/Core.h"

namespace {

const display::Screen& Primary(const std::vector<display::Screen>& screens) {
    for (const display::Screen& screen : screens) {
        if (screen.primary)
            return screen;
    }
    return screens.front();
}

// Screens are numbered from 1 in their handles.
HMONITOR HandleOf(size_t index) {
    // Screen 0 gets handle 1, which leaves null free to mean no screen.
    return reinterpret_cast<HMONITOR>(index + 1);
}

int Width(const RECT& rect) {
    return rect.right - rect.left;
}
int Height(const RECT& rect) {
    return rect.bottom - rect.top;
}

// The smallest rectangle around all screens. Its corner can be negative: a screen from -1280 to 0
// beside one from 0 to 1920 gives left -1280 and width 3200.
RECT Everything(const std::vector<display::Screen>& screens) {
    RECT all = screens.front().full;
    for (const display::Screen& screen : screens)
        UnionRect(&all, &all, &screen.full);
    return all;
}

LOGFONT SystemFont(int weight = 400) {
    LOGFONT font{};
    // By GDI convention a negative height measures the characters, not the whole cell.
    font.lfHeight = -12;
    font.lfWeight = weight;
    font.lfCharSet = GB2312_CHARSET;
    text::Copy(font.lfFaceName, "宋体");
    return font;
}

NONCLIENTMETRICS FrameMetrics() {
    const LOGFONT font = SystemFont();
    // Filled by position, so the order must follow the fields in System.h. The heights of caption,
    // small caption and menu, 22, 17 and 19, are each one less than GetSystemMetrics gives: 23, 18
    // and 20.
    return {sizeof(NONCLIENTMETRICS), 1, 16, 16, 18, 22, font, 17, 17, font, 19, 19, font, font, font};
}

// Menu animation and shadow: remembered for this process, so that whoever switches them off can put them back.
std::atomic<BOOL> g_menuAnimation{FALSE}, g_menuFade{FALSE}, g_dropShadow{FALSE}, g_keyboardCues{TRUE};

}  // namespace

// The first switch answers without asking for the screens; only an index it does not know reaches
// the second. An index unknown to both gives 0.
int GetSystemMetrics(int index) {
    switch (index) {
        case SM_CXVSCROLL:
        case SM_CYHSCROLL:
        case SM_CYVSCROLL:
        case SM_CXHSCROLL:
        case SM_CYVTHUMB:
        case SM_CXHTHUMB:
            return 16;
        case SM_CYCAPTION:
            return 23;
        case SM_CYSMCAPTION:
            return 18;
        case SM_CXBORDER:
        case SM_CYBORDER:
        case SM_CXFOCUSBORDER:
        case SM_CYFOCUSBORDER:
            return 1;
        case SM_CXEDGE:
        case SM_CYEDGE:
            return 2;
        case SM_CXFIXEDFRAME:
        case SM_CYFIXEDFRAME:
            return 3;
        case SM_CXSIZEFRAME:
        case SM_CYSIZEFRAME:
            return 4;
        case SM_CXICON:
        case SM_CYICON:
        case SM_CXCURSOR:
        case SM_CYCURSOR:
            return 32;
        case SM_CXSMICON:
        case SM_CYSMICON:
            return 16;
        case SM_CYMENU:
            return 20;
        case SM_CXSIZE:
            return 26;
        case SM_CYSIZE:
            return 22;
        case SM_CXSMSIZE:
        case SM_CYSMSIZE:
            return 17;
        case SM_CXMENUSIZE:
        case SM_CYMENUSIZE:
            return 19;
        case SM_CXMENUCHECK:
        case SM_CYMENUCHECK:
            return 15;
        case SM_CXMIN:
        case SM_CXMINTRACK:
            return 136;
        case SM_CYMIN:
        case SM_CYMINTRACK:
            return 39;
        case SM_CXDOUBLECLK:
        case SM_CYDOUBLECLK:
        case SM_CXDRAG:
        case SM_CYDRAG:
            return 4;
        case SM_CXICONSPACING:
        case SM_CYICONSPACING:
            return 75;
        case SM_MOUSEPRESENT:
        case SM_MOUSEWHEELPRESENT:
        case SM_DBCSENABLED:
            return 1;
        case SM_CMOUSEBUTTONS:
            return 3;
        default:
            break;
    }
    // Must live to the end of the function, since full and work refer into it.
    const auto screens = display::Screens();
    const RECT& full = Primary(screens).full;
    const RECT& work = Primary(screens).work;
    switch (index) {
        case SM_CXSCREEN:
            return Width(full);
        case SM_CYSCREEN:
            return Height(full);
        case SM_CXFULLSCREEN:
            return Width(work);
        case SM_CYFULLSCREEN:
            // The inner call ends in the first switch with 23 and goes no deeper. A work area 1040
            // high gives 1017.
            return Height(work) - GetSystemMetrics(SM_CYCAPTION);
        case SM_CXMAXIMIZED:
            return Width(work);
        case SM_CYMAXIMIZED:
            return Height(work);
        case SM_XVIRTUALSCREEN:
            return Everything(screens).left;
        case SM_YVIRTUALSCREEN:
            return Everything(screens).top;
        case SM_CXVIRTUALSCREEN:
            return Width(Everything(screens));
        case SM_CYVIRTUALSCREEN:
            return Height(Everything(screens));
        case SM_CXMAXTRACK:
            return Width(Everything(screens)) + 12;
        case SM_CYMAXTRACK:
            return Height(Everything(screens)) + 12;
        case SM_CMONITORS:
            return static_cast<int>(screens.size());
        default:
            return 0;
    }
}

BOOL SystemParametersInfo(UINT action, UINT value, PVOID data, UINT) {
    // The type of answer decides how many bytes are written, hence the explicit UINT, BOOL and
    // DWORD below. data must have room for them; null gives FALSE.
    const auto get = [&](auto answer) {
        if (!data)
            return FALSE;
        memcpy(data, &answer, sizeof(answer));
        return TRUE;
    };
    const auto set = [&](std::atomic<BOOL>& stored) {
        stored = data ? *static_cast<BOOL*>(data) : static_cast<BOOL>(value);
        return TRUE;
    };
    switch (action) {
        case SPI_GETWORKAREA:
            return get(Primary(display::Screens()).work);
        case SPI_GETNONCLIENTMETRICS:
            return get(FrameMetrics());
        case SPI_GETICONTITLELOGFONT:
            return get(SystemFont());
        case SPI_GETWHEELSCROLLLINES:
        case SPI_GETWHEELSCROLLCHARS:
            return get(UINT(3));
        case SPI_GETMOUSEHOVERTIME:
        case SPI_GETMENUSHOWDELAY:
            return get(UINT(400));
        case SPI_GETFLATMENU:
        case SPI_GETDRAGFULLWINDOWS:
            return get(BOOL(TRUE));
        case SPI_GETMENUANIMATION:
            return get(g_menuAnimation.load());
        case SPI_SETMENUANIMATION:
            return set(g_menuAnimation);
        case SPI_GETMENUFADE:
            return get(g_menuFade.load());
        case SPI_SETMENUFADE:
            return set(g_menuFade);
        case SPI_GETDROPSHADOW:
            return get(g_dropShadow.load());
        case SPI_SETDROPSHADOW:
            return set(g_dropShadow);
        case SPI_GETKEYBOARDCUES:
            return get(g_keyboardCues.load());
        case SPI_SETKEYBOARDCUES:
            return set(g_keyboardCues);
        case SPI_GETFOREGROUNDLOCKTIMEOUT:
            return get(DWORD(0));
        case SPI_SETFOREGROUNDLOCKTIMEOUT:
            // Accepted but not kept: the matching question goes on answering 0.
            return TRUE;
        default:
            return FALSE;
    }
}

// Picks the screen that shares the largest area with rect, the earlier one on a tie. If rect meets
// none, flags choose between null, the primary screen and the nearest.
HMONITOR MonitorFromRect(const RECT* rect, DWORD flags) {
    const auto screens = display::Screens();
    long long best = 0;
    HMONITOR found = nullptr;
    for (size_t i = 0; i < screens.size(); ++i) {
        RECT common;
        if (!IntersectRect(&common, rect, &screens[i].full))
            continue;
        // In 64 bits, since the product of two int sides can overflow.
        const long long area = static_cast<long long>(Width(common)) * Height(common);
        if (area > best) {
            best = area;
            found = HandleOf(i);
        }
    }
    if (found || flags == MONITOR_DEFAULTTONULL)
        return found;
    if (flags == MONITOR_DEFAULTTOPRIMARY) {
        for (size_t i = 0; i < screens.size(); ++i) {
            if (screens[i].primary)
                return HandleOf(i);
        }
        return HandleOf(0);
    }
    // Distance counts from the left top corner of rect and stays squared, which gives the same
    // order without a root. For corner (2000, 500) and a screen of 1920 by 1080 at the origin, dx
    // is 80, dy is 0 and the square is 6400. -1 means that no screen was measured yet.
    long long nearest = -1;
    const long long x = rect->left, y = rect->top;
    for (size_t i = 0; i < screens.size(); ++i) {
        const RECT& full = screens[i].full;
        const long long dx = max<long long>(max<long long>(full.left - x, x - full.right), 0);
        const long long dy = max<long long>(max<long long>(full.top - y, y - full.bottom), 0);
        if (nearest < 0 || dx * dx + dy * dy < nearest) {
            nearest = dx * dx + dy * dy;
            found = HandleOf(i);
        }
    }
    return found;
}

HMONITOR MonitorFromPoint(POINT point, DWORD flags) {
    // One pixel in size, because an empty rectangle would meet no screen, not even the one under
    // the point.
    const RECT pixel{point.x, point.y, point.x + 1, point.y + 1};
    return MonitorFromRect(&pixel, flags);
}

HMONITOR MonitorFromWindow(HWND window, DWORD flags) {
    // Stands in if GetWindowRect leaves rect as it is: the pixel at the origin is then looked up.
    RECT rect{0, 0, 1, 1};
    GetWindowRect(window, &rect);
    return MonitorFromRect(&rect, flags);
}

BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* info) {
    const auto screens = display::Screens();
    // Null wraps round to the largest unsigned number, so one test refuses both it and handles
    // past the list. Handle 2 gives index 1.
    const auto index = reinterpret_cast<uintptr_t>(monitor) - 1;
    if (index >= screens.size())
        return FALSE;
    const display::Screen& screen = screens[index];
    *info = {info->cbSize, screen.full, screen.work, screen.primary ? MONITORINFOF_PRIMARY : 0};
    return TRUE;
}

// Hands function the part of each screen inside clip, as a copy, and passes over screens outside
// it. FALSE from function ends the walk and becomes the result. context is only handed on.
BOOL EnumDisplayMonitors(HDC context, const RECT* clip, MONITORENUMPROC function, LPARAM data) {
    const auto screens = display::Screens();
    for (size_t i = 0; i < screens.size(); ++i) {
        RECT rect = screens[i].full;
        if (clip && !IntersectRect(&rect, &rect, clip))
            continue;
        if (!function(HandleOf(i), context, &rect, data))
            return FALSE;
    }
    return TRUE;
}

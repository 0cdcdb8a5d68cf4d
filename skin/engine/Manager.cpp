#include "skin/engine/Manager.h"

#include <atomic>
#include <mutex>
#include <set>
#include <utility>

#include "platform/system/Thread.h"
#include "platform/user/Answers.h"
#include "platform/user/Looks.h"
#include "skin/Log.h"
#include "skin/engine/Bars.h"
#include "skin/engine/Dispatch.h"
#include "skin/engine/Frame.h"
#include "skin/engine/Menus.h"

namespace skin {
namespace {

constexpr const char* c_typeCode = "FACETTE_C";

std::atomic<int> g_lastError{0};
std::mutex g_lock;
int g_users = 0;
std::set<std::string> g_sources;
thread_local HHOOK t_hook = nullptr;

// Whoever subclasses a skinned window goes under the skin.
LONG_PTR GetLong(HWND window, int index) {
    CSkinBase* skin = index == GWL_WNDPROC ? CSkinBase::Of(window) : nullptr;
    return skin ? reinterpret_cast<LONG_PTR>(skin->ProgramProcedure()) : Trampoline_GetWindowLongA(window, index);
}

LONG_PTR SetLong(HWND window, int index, LONG_PTR value) {
    CSkinBase* skin = index == GWL_WNDPROC ? CSkinBase::Of(window) : nullptr;
    return skin ? reinterpret_cast<LONG_PTR>(std::exchange(skin->ProgramProcedure(), reinterpret_cast<WNDPROC>(value)))
                : Trampoline_SetWindowLongA(window, index, value);
}

// The shape of a frame with a caption is the skin's.
int SetRegion(HWND window, HRGN region, BOOL redraw) {
    const auto* frame = CSkinBase::Of<CSkinWndSB>(window);
    if (!frame || !frame->HasCaption())
        return Trampoline_SetWindowRgn(window, region, redraw);
    DeleteObject(region);
    return 1;
}

constexpr Answers c_answers{.GetWindowLongA = GetLong, .SetWindowLongA = SetLong, .SetWindowRgn = SetRegion};

// Message boxes, and dialogs with a caption (and their pages) that did not ask for a skin themselves. A label with a
// procedure of its own may well paint itself, and is left alone.
void DressDialog(HWND dialog) {
    const HWND root = GetAncestor(dialog, GA_ROOT);
    if (CSkinBase::Of(dialog) || ClassOf(root) != "#32770" || (StyleOf(root) & WS_CAPTION) != WS_CAPTION ||
        !SubclassByType(dialog, TYPE_FRAME, {}))
        return;
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const bool isPlain =
            static_cast<ULONG_PTR>(GetWindowLong(child, GWL_WNDPROC)) == GetClassLongPtr(child, GCL_WNDPROC);
        if (!CSkinBase::Of(child) && (isPlain || ClassOf(child) != "Static"))
            SubclassById(child);
    }
}

// So that what no skin reaches fits in as well.
void SetSystemColors() {
    constexpr std::pair<int, const char*> c_colors[] = {{COLOR_BTNFACE, "face"},
                                                        {COLOR_MENU, "face"},
                                                        {COLOR_MENUBAR, "face"},
                                                        {COLOR_HIGHLIGHT, "accent"},
                                                        {COLOR_GRAYTEXT, "disabled"},
                                                        {COLOR_BTNTEXT, "text"},
                                                        {COLOR_MENUTEXT, "text"},
                                                        {COLOR_WINDOWTEXT, "text"},
                                                        {COLOR_INFOBK, "market.raised"},
                                                        {COLOR_INFOTEXT, "market.text"},
                                                        {COLOR_ACTIVECAPTION, "market.raised"},
                                                        {COLOR_CAPTIONTEXT, "market.white"},
                                                        {COLOR_INACTIVECAPTION, "market.line"},
                                                        {COLOR_INACTIVECAPTIONTEXT, "market.third"}};
    for (const auto& [index, name] : c_colors) {
        if (const std::optional<COLORREF> color = Resources().GetColor(name))
            SetSysColors(1, &index, &*color);
    }
}

void SetColorsOfFields() {
    FieldColors colors = GetFieldColors();
    for (const auto& [color, name] : {std::pair(&colors.accent, "accent"),
                                      {&colors.hovered, "hovered"},
                                      {&colors.line, "soft_line"},
                                      {&colors.second, "second"},
                                      {&colors.disabledText, "second"}})
        *color = Resources().GetColor(name).value_or(*color);
    SetFieldColors(&colors);
}

void ForEachSkin(const std::function<void(CSkinBase&)>& visit) {
    for (const HWND window : CSkinBase::AllWindows()) {
        CallOnThreadOf(window, [&] {
            if (CSkinBase* skin = CSkinBase::Of(window))
                visit(*skin);
        });
    }
}

void SkinNewWindow(HWND window) {
    if (CSkinBase::Of(window))
        return;
    if (const auto code = reinterpret_cast<intptr_t>(GetProp(window, c_typeCode)))
        SubclassByType(window, static_cast<int>(code), std::to_string(GetDlgCtrlID(window)));
    else
        SubclassById(window);
}

// Behind WM_CREATE: the control has its parts by then.
LRESULT HookProc(int code, WPARAM wParam, LPARAM lParam) {
    if (const auto& call = *reinterpret_cast<const CWPRETSTRUCT*>(lParam);
        code == HC_ACTION && call.message == WM_CREATE)
        SkinNewWindow(call.hwnd);
    return CallNextHookEx(t_hook, code, wParam, lParam);
}

BOOL RefreshWindow(HWND window, LPARAM) {
    if (t_hook)
        SkinNewWindow(window);
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
    return TRUE;
}

}  // namespace

void SetLastSkinError(int error) {
    g_lastError = error;
}

int LastSkinError() {
    return g_lastError;
}

bool LoadSkin(const std::string& source, const std::function<std::optional<Theme>()>& read) {
    {
        const std::lock_guard guard(g_lock);
        ++g_users;
        if (g_sources.contains(source))
            return true;
        std::optional<Theme> theme = read();
        if (!theme) {
            g_log.Error("The skin %s cannot be read; windows keep their look", source.c_str());
            return false;
        }
        if (theme->hasBadFont)
            SetLastSkinError(ERROR_ELEMENT_MISSING);
        if (!source.empty())
            g_sources.insert(source);
        Resources().Add(std::move(*theme));
        SetSystemColors();
        SetColorsOfFields();
        SetAnswers(&c_answers);
        SetBarPainter(&SheetBarPainter());
        SetDialogDresser(DressDialog);
    }
    ReskinAll();
    return true;
}

void ReleaseSkin() {
    {
        const std::lock_guard guard(g_lock);
        if (g_users > 0 && --g_users > 0)
            return;
        g_sources.clear();
    }
    EnableHook(false);
    EnableMenuSkin(false);
    SetDialogDresser(nullptr);
    SetBarPainter(nullptr);
    SetFieldColors(nullptr);
    ForEachSkin([](CSkinBase& skin) { skin.Leave(); });
    SetAnswers(nullptr);
    SetMessageCallback(nullptr);
    ForgetBarSheets();
    Resources().Clear();
    SetHsb(std::nullopt);
    SetLastSkinError(0);
}

void ReskinAll() {
    ForEachSkin([](CSkinBase& skin) {
        const bool isPartOfOther = ClassOf(skin.Window()) == "ComboLBox";
        if (const auto element = Resources().GetElement(skin.Element().kind, skin.Name()); element && !isPartOfOther)
            skin.SetElement(*element, skin.Name());
    });
}

bool EnableHook(bool on) {
    if (on == IsHookOn())
        return false;
    if (!on)
        return UnhookWindowsHookEx(std::exchange(t_hook, nullptr));
    t_hook = SetWindowsHookEx(WH_CALLWNDPROCRET, HookProc, nullptr, GetCurrentThreadId());
    RefreshAllControls();
    return t_hook;
}

bool IsHookOn() {
    return t_hook;
}

void RefreshAllControls() {
    const auto withChildren = [](HWND window, LPARAM) -> BOOL {
        RefreshWindow(window, 0);
        EnumChildWindows(window, RefreshWindow, 0);
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), withChildren, 0);
}

}  // namespace skin

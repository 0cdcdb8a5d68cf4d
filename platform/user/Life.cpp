/*
 * Makes windows, reads and changes their data, and destroys them. CreateWindowEx packs its
 * arguments and runs Create on the thread that will own the window; Create links the window into
 * the tree and then sends the creation messages, each of which may destroy it again. DestroyWindow
 * works in two passes over the subtree: SendDestroy tells parents before children, then Finish
 * frees children before parents. Code that has sent a message or called a hook asks Own(handle)
 * whether the window still exists before going on. The data functions work inside ReadWindow or
 * ChangeWindow.
 */
#include <algorithm>
#include <cstring>

#include "platform/text/Gbk.h"
#include "platform/user/Classes.h"
#include "platform/user/Core.h"
#include "platform/user/Menu.h"
#include "platform/user/Native.h"

// The life of a window: made, given data, destroyed.
namespace user {
namespace {

// The arguments in the form that hooks and WM_NCCREATE receive, with two facts about them.
// messageOnly is noted separately because CreateWindowEx clears hwndParent for HWND_MESSAGE.
struct Wanted {
    CREATESTRUCT create;
    bool messageOnly;
    bool show;
};

// Only x and cx are tested; a default there replaces y or cy too. With a work area of 1920 x 1040
// at 0, 0 the first window lands at 26, 26, the eighth at 208, 208 and the ninth at 26, 26 again,
// each 1440 x 780 if the size is also left open.
void ChooseDefaults(CREATESTRUCT& create) {
    static std::atomic<int> s_made{0};
    const RECT work = display::Screens().front().work;
    if (create.x == CW_USEDEFAULT) {
        const int step = 26 * (s_made++ % 8);
        create.x = work.left + 26 + step;
        create.y = work.top + 26 + step;
    }
    if (create.cx == CW_USEDEFAULT) {
        create.cx = (work.right - work.left) * 3 / 4;
        create.cy = (work.bottom - work.top) * 3 / 4;
    }
}

// A window that is neither child nor pop-up gets a caption even if none was asked for, and
// whatever is not a child clips its siblings.
DWORD CompleteStyle(DWORD style) {
    if (!(style & (WS_CHILD | WS_POPUP)))
        style |= WS_CAPTION;
    if (!(style & WS_CHILD))
        style |= WS_CLIPSIBLINGS;
    return style;
}

// WS_EX_WINDOWEDGE follows from the other bits, whatever the caller passed. A dialog frame in
// exStyle forces it; otherwise a caption or sizing border brings it, unless WS_EX_STATICEDGE is
// set.
DWORD CompleteExStyle(DWORD style, DWORD exStyle) {
    const bool edge =
        exStyle & WS_EX_DLGMODALFRAME || (!(exStyle & WS_EX_STATICEDGE) && style & (WS_DLGFRAME | WS_THICKFRAME));
    return edge ? exStyle | WS_EX_WINDOWEDGE : exStyle & ~WS_EX_WINDOWEDGE;
}

// Tells every ancestor in turn, not just the direct parent, and stops at the first one that Own
// does not find.
void NotifyParent(Window& window, UINT event) {
    if (!window.parent || window.exStyle & WS_EX_NOPARENTNOTIFY)
        return;
    for (HWND parent = window.parent->handle; parent;) {
        Window* at = Own(parent);
        if (!at)
            return;
        // Read before sending, since the handler may destroy this ancestor.
        parent = at->parent ? at->parent->handle : nullptr;
        Send(*at, WM_PARENTNOTIFY, MAKEWPARAM(event, window.id), reinterpret_cast<LPARAM>(window.handle));
    }
}

// The handler shrinks a copy of the window's rectangle, and the result is stored relative to the
// window's corner: a window at 100, 100, 500, 400 answered with 104, 130, 496, 396 has the client
// 4, 30, 396, 296. A right or bottom edge that crosses over gives an empty client, not a negative
// one.
void CalculateFirstClient(Window& window) {
    RECT rect = window.rect;
    Send(window, WM_NCCALCSIZE, 0, reinterpret_cast<LPARAM>(&rect));
    // Taken only after the message, so that the handler runs without the lock.
    std::lock_guard guard(TreeLock());
    window.client = {rect.left - window.rect.left, rect.top - window.rect.top,
                     std::max(rect.left, rect.right) - window.rect.left,
                     std::max(rect.top, rect.bottom) - window.rect.top};
}

// Runs on the thread that the window will belong to.
HWND Create(Wanted wanted, std::shared_ptr<WindowClass> windowClass) {
    ThreadQueue& queue = ThisQueue();
    CREATESTRUCT& create = wanted.create;
    const DWORD style = CompleteStyle(create.style);
    const bool child = style & WS_CHILD;
    // A child cannot be made unless its parent is found from this thread.
    Window* relative = Own(create.hwndParent);
    if (child && !relative)
        return nullptr;
    // A child has no cascade to fall back on: a default x or cx sets all four numbers to zero,
    // even those that were given.
    if (!child)
        ChooseDefaults(create);
    else if (create.x == CW_USEDEFAULT || create.cx == CW_USEDEFAULT)
        create.x = create.y = create.cx = create.cy = 0;

    // The messages below can destroy the window. The pointer is used after them under the
    // protection of keep, while Own(handle) tells whether the window still lives.
    auto* window = new Window;
    Keep keep(*window);
    window->queue = &queue;
    window->windowClass = windowClass;
    window->procedure = windowClass->record.lpfnWndProc;
    // These three bits describe a window already shown. They stay in the local style until
    // ShowWindow applies them at the end.
    window->style = style & ~(WS_VISIBLE | WS_MAXIMIZE | WS_MINIMIZE);
    window->exStyle = CompleteExStyle(style, create.dwExStyle);
    window->instance = create.hInstance;
    window->extra.resize(windowClass->record.cbWndExtra);
    // Negative sizes count as zero, so right and bottom never lie before left and top.
    window->rect = {create.x, create.y, create.x + std::max(0, create.cx), create.y + std::max(0, create.cy)};
    window->normal = window->rect;
    window->client = {0, 0, window->Width(), window->Height()};
    // For a child the menu argument carries its number. Any other window takes the root of the
    // given parent as its owner, so an owner is not itself a child.
    if (child)
        window->id = reinterpret_cast<LONG_PTR>(create.hMenu);
    else if (create.hwndParent && !wanted.messageOnly)
        window->owner = GetAncestor(create.hwndParent, GA_ROOT);
    // Only windows without a parent get a surface of their own.
    if (!child)
        window->surface = std::make_unique<Surface>();
    const HWND handle = NewHandle(window, &queue);
    // Nothing is linked and no message has been sent yet, so marking the window is all the undoing
    // needed.
    if (!handle) {
        window->destroyed = true;
        return nullptr;
    }
    window->handle = handle;
    Link(*window, child ? relative : nullptr, child ? HWND_BOTTOM : HWND_TOP);

    // A hook refuses the window with a nonzero answer. It is already linked by then and has to go
    // through DestroyWindow.
    if (HasHooks(queue, WH_CBT)) {
        CBT_CREATEWND about{&create, child ? HWND_BOTTOM : HWND_TOP};
        if (CallHooks(queue, WH_CBT, HCBT_CREATEWND, reinterpret_cast<WPARAM>(handle),
                      reinterpret_cast<LPARAM>(&about))) {
            DestroyWindow(handle);
            return nullptr;
        }
    }
    // The hook may have destroyed the window itself and still have answered zero.
    if (!Own(handle))
        return nullptr;
    if (!child) {
        // The menu of the class serves only when the caller gave none.
        window->menu = create.hMenu;
        if (!window->menu && windowClass->record.lpszMenuName)
            window->menu = LoadMenu(create.hInstance, windowClass->record.lpszMenuName);
    }

    // Handlers see the completed style, including the show bits that window->style still lacks.
    create.style = static_cast<LONG>(style);
    const auto data = reinterpret_cast<LPARAM>(&create);
    // Zero refuses the window. The handler may also have destroyed it, and then there is nothing
    // left to destroy here.
    if (!Send(*window, WM_NCCREATE, 0, data) || !Own(handle)) {
        if (Own(handle))
            DestroyWindow(handle);
        return nullptr;
    }
    CalculateFirstClient(*window);
    // Here the refusal is -1, unlike the zero of WM_NCCREATE.
    if (Send(*window, WM_CREATE, 0, data) == -1) {
        if (Own(handle))
            DestroyWindow(handle);
        return nullptr;
    }
    if (!Own(handle))
        return nullptr;
    // The client's corner as WM_MOVE reports it: in the parent's coordinates for a child, on the
    // screen for the others.
    const POINT place = child ? POINT{window->rect.left + window->client.left, window->rect.top + window->client.top}
                              : ClientOnScreen(*window);
    Send(*window, WM_SIZE, SIZE_RESTORED,
         MAKELPARAM(window->client.right - window->client.left, window->client.bottom - window->client.top));
    if (Own(handle))
        Send(*window, WM_MOVE, 0, MAKELPARAM(place.x, place.y));
    // Ancestors hear of the window only after it has had its own first size and place.
    if (Own(handle))
        NotifyParent(*window, WM_CREATE);
    if (!Own(handle))
        return nullptr;
    if (wanted.show && !wanted.messageOnly) {
        // Maximised wins if both bits are set. A child is shown without being activated.
        const int command = style & WS_MAXIMIZE   ? SW_SHOWMAXIMIZED
                            : style & WS_MINIMIZE ? SW_SHOWMINIMIZED
                            : child               ? SW_SHOWNA
                                                  : SW_SHOW;
        ShowWindow(handle, command);
    } else if (style & WS_MAXIMIZE && !child) {
        window->style |= WS_MAXIMIZE;  // shown so later
    }
    // Showing sends messages too, so the window is looked up one last time.
    return Own(handle) ? handle : nullptr;
}

// A parent hears WM_DESTROY before its children, while they are still linked to it.
void SendDestroy(HWND handle) {
    Window* window = Own(handle);
    if (!window)
        return;
    Keep keep(*window);
    Send(*window, WM_DESTROY);
    // Handles are copied because handlers may change window->children during the walk. A child
    // that has gone meanwhile is skipped by the lookup at the start of its own call.
    std::vector<HWND> children;
    for (const Window* child : window->children)
        children.push_back(child->handle);
    for (const HWND child : children)
        SendDestroy(child);
}

// Frees a subtree from the leaves up, so WM_NCDESTROY reaches a window after its children are
// finished.
void Finish(HWND handle) {
    Window* window = Own(handle);
    if (!window)
        return;
    Keep keep(*window);
    while (!window->children.empty()) {
        const HWND child = window->children.back()->handle;
        Finish(child);
        // Finish returns without unlinking a child that Own does not find; without this check the
        // loop would try the same child forever.
        if (!window->children.empty() && window->children.back()->handle == child)
            break;
    }
    Send(*window, WM_NCDESTROY);
    // The clearing up comes after WM_NCDESTROY, whose handler can still cause new messages and
    // updates.
    ThreadQueue& queue = *window->queue;
    ForgetUpdates(*window);
    DropMessagesOf(queue, handle);
    DropEmbeddedWidget(queue, handle);
    if (window->surface && window->surface->native)
        display::DestroyNative(reinterpret_cast<display::WindowId>(handle));
    // A menu still attached dies with its window. To keep it, the program must detach it with
    // SetMenu first.
    for (const HMENU menu : {window->menu, window->systemMenu}) {
        if (menu)
            DestroyMenu(menu);
    }
    Unlink(*window);
    FreeHandle(handle);
    if (queue.caret.window == handle)
        DestroyCaret();
    window->destroyed = true;
}

// Each handle is looked up anew, because destroying one window also takes those that it owns.
void DestroyOwned(HWND owner) {
    for (const HWND top : TopOrder()) {
        const Window* window = Own(top);
        if (window && window->owner == owner)
            DestroyWindow(top);
    }
}

}  // namespace

// DestroyWindow can decline, because a hook refuses or destruction is already under way. Finish
// asks nobody, so the last window goes anyway and the loop moves on.
void DestroyWindowsOf(ThreadQueue& queue) {
    while (!queue.tops.empty()) {
        const HWND last = queue.tops.back()->handle;
        if (!DestroyWindow(last))
            Finish(last);
    }
}

}  // namespace user

using user::Own;
using user::ReadWindow;
using user::Window;

HWND CreateWindowEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width, int height,
                    HWND parent, HMENU menuOrId, HINSTANCE instance, LPVOID param) {
    // Must precede the lookup, or the system's own classes would not be found.
    user::RegisterSystemClasses();
    const auto windowClass = user::FindClass(className);
    if (!windowClass)
        return nullptr;
    // CREATESTRUCT lists height before width and y before x, the reverse of the parameters. Null
    // text becomes an empty string for the handlers.
    user::Wanted wanted{{param, instance, menuOrId, parent, height, width, y, x, static_cast<LONG>(style),
                         text ? text : "", windowClass->name.c_str(), exStyle},
                        parent == HWND_MESSAGE,
                        (style & WS_VISIBLE) != 0};
    // Both stand for having no parent window; messageOnly has already recorded which one it was.
    if (parent == HWND_MESSAGE || parent == GetDesktopWindow())
        wanted.create.hwndParent = nullptr;

    // A child belongs to its parent's thread.
    user::ThreadQueue* queue = style & WS_CHILD ? user::QueueOf(parent) : nullptr;
    // A child whose parent has no queue also comes here, and Create then turns it down.
    if (!queue || queue == &user::ThisQueue())
        return user::Create(wanted, windowClass);
    HWND made = nullptr;
    // The lambda writes to made and reads locals by reference, so the call has to be over before
    // this function returns.
    user::CallOn(*queue, [&] { made = user::Create(wanted, windowClass); });
    return made;
}

BOOL DestroyWindow(HWND handle) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        // Stops a second run when a handler calls DestroyWindow on the window being destroyed.
        if (window.destroying)
            return FALSE;
        // The hook is asked before anything has changed, so a refusal leaves the window as it was.
        if (user::HasHooks(*window.queue, WH_CBT) &&
            user::CallHooks(*window.queue, WH_CBT, HCBT_DESTROYWND, reinterpret_cast<WPARAM>(handle), 0))
            return FALSE;
        if (!Own(handle))
            return FALSE;
        user::Keep keep(window);
        window.destroying = true;
        // Ancestors are told and owned windows destroyed while this window is still whole.
        user::NotifyParent(window, WM_DESTROY);
        if (window.IsTop())
            user::DestroyOwned(handle);
        // Destroying the owned windows ran their handlers, hence the new lookup. Hiding comes
        // before WM_DESTROY.
        if (Own(handle) && window.style & WS_VISIBLE) {
            if (window.IsTop())
                ShowWindow(handle, SW_HIDE);
            else
                SetWindowPos(handle, nullptr, 0, 0, 0, 0,
                             SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_HIDEWINDOW);
        }
        user::LoseFocus(window);
        user::SendDestroy(handle);
        user::Finish(handle);
        return TRUE;
    });
}

// --- Data ------------------------------------------------------------------------------------------------------------

static LONG_PTR ReadExtra(const std::vector<BYTE>& extra, int index) {
    // Bytes beyond the end read as zero: with 10 extra bytes, index 8 and an eight-byte LONG_PTR,
    // two bytes are copied and six stay zero.
    LONG_PTR value = 0;
    if (index < 0 || index >= static_cast<int>(extra.size()))
        return 0;
    memcpy(&value, extra.data() + index, std::min(sizeof(value), extra.size() - index));
    return value;
}

LONG_PTR Trampoline_GetWindowLongA(HWND handle, int index) {
    return ReadWindow(handle, LONG_PTR(0), [&](const Window& window) -> LONG_PTR {
        switch (index) {
            case GWL_WNDPROC:
                return reinterpret_cast<LONG_PTR>(window.procedure);
            case GWL_STYLE:
                return window.style;
            case GWL_EXSTYLE:
                return window.exStyle;
            case GWL_ID:
                return window.id;
            case GWL_USERDATA:
                return window.userData;
            case GWL_HINSTANCE:
                return reinterpret_cast<LONG_PTR>(window.instance);
            // One index serves both relations: the parent of a child, otherwise the owner.
            case GWL_HWNDPARENT:
                return reinterpret_cast<LONG_PTR>(window.parent ? window.parent->handle : window.owner);
            // Indexes of zero and up are byte offsets into the extra memory of the window.
            default:
                return ReadExtra(window.extra, index);
        }
    });
}

// The WM_STYLECHANGING handler gets a pointer to change and may alter styleNew; what it leaves
// there is stored. Both messages are sent outside the lock, and keep guards the window, into which
// stored refers.
static LONG_PTR ChangeStyle(Window& window, int which, DWORD style) {
    DWORD& stored = which == GWL_STYLE ? window.style : window.exStyle;
    STYLESTRUCT change{stored, style};
    const auto data = reinterpret_cast<LPARAM>(&change);
    user::Keep keep(window);
    user::Send(window, WM_STYLECHANGING, which, data);
    if (which == GWL_EXSTYLE)  // only SetWindowPos makes a window topmost
        change.styleNew = (change.styleNew & ~WS_EX_TOPMOST) | (window.exStyle & WS_EX_TOPMOST);
    {
        std::lock_guard guard(user::TreeLock());
        stored = change.styleNew;
    }
    user::TreeChanged(window);
    user::LookChanged(window);
    user::Send(window, WM_STYLECHANGED, which, data);
    return change.styleOld;
}

LONG_PTR Trampoline_SetWindowLongA(HWND handle, int index, LONG_PTR value) {
    return user::ChangeWindow(handle, LONG_PTR(0), [&](Window& window) -> LONG_PTR {
        // Branches off before the lock is taken, because changing a style sends messages.
        if (index == GWL_STYLE || index == GWL_EXSTYLE)
            return ChangeStyle(window, index, static_cast<DWORD>(value));
        std::lock_guard guard(user::TreeLock());
        // The fields are pointers, handles and integers, so C-style casts carry all of them to
        // LONG_PTR and back.
        const auto exchange = [&](auto& stored) {
            const auto old = (LONG_PTR)stored;
            stored = (std::remove_reference_t<decltype(stored)>)value;
            return old;
        };
        switch (index) {
            case GWL_WNDPROC:
                return exchange(window.procedure);
            case GWL_ID:
                return exchange(window.id);
            case GWL_USERDATA:
                return exchange(window.userData);
            case GWL_HINSTANCE:
                return exchange(window.instance);
            // Sets the owner only; a child keeps its parent and the answer is 0.
            case GWL_HWNDPARENT:
                return window.parent ? 0 : exchange(window.owner);
            default:
                break;
        }
        if (index < 0 || index >= static_cast<int>(window.extra.size()))
            return 0;
        const LONG_PTR old = ReadExtra(window.extra, index);
        // Cut off at the end of the extra memory, just as ReadExtra does.
        memcpy(window.extra.data() + index, &value, std::min(sizeof(value), window.extra.size() - index));
        return old;
    });
}

// Names are compared by content. Null means a missing property as well as one stored with a null
// value.
HANDLE GetProp(HWND handle, LPCSTR name) {
    return ReadWindow(handle, HANDLE(), [&](const Window& window) -> HANDLE {
        for (const auto& [key, value] : window.properties) {
            if (key == name)
                return value;
        }
        return nullptr;
    });
}

BOOL SetProp(HWND handle, LPCSTR name, HANDLE value) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        std::lock_guard guard(user::TreeLock());
        // Replacing in place keeps each name unique in the list.
        for (auto& [key, stored] : window.properties) {
            if (key == name) {
                stored = value;
                return TRUE;
            }
        }
        window.properties.emplace_back(name, value);
        return TRUE;
    });
}

// Gives the stored handle back without releasing it.
HANDLE RemoveProp(HWND handle, LPCSTR name) {
    return user::ChangeWindow(handle, HANDLE(), [&](Window& window) {
        std::lock_guard guard(user::TreeLock());
        HANDLE value = nullptr;
        std::erase_if(window.properties, [&](const auto& property) {
            if (property.first != name)
                return false;
            value = property.second;
            return true;
        });
        return value;
    });
}

int EnumProps(HWND handle, PROPENUMPROC function) {
    // Walks a copy, so the callback may set or remove properties of the same window.
    const auto properties = ReadWindow(handle, std::vector<std::pair<std::string, HANDLE>>(),
                                       [](const Window& window) { return window.properties; });
    // Remains -1 when there is no property to show; otherwise the callback's last answer is
    // returned, 0 if it stopped the walk.
    int result = -1;
    for (const auto& [name, value] : properties) {
        result = function(handle, name.c_str(), value);
        if (!result)
            break;
    }
    return result;
}

// The text travels as a message, so the window's procedure decides what becomes of it.
BOOL SetWindowText(HWND window, LPCSTR text) {
    return SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : "")) != 0;
}

int GetWindowText(HWND window, LPSTR text, int size) {
    if (!text || size <= 0)
        return 0;
    // The caller finds an empty string if the window writes nothing.
    text[0] = 0;
    return static_cast<int>(SendMessage(window, WM_GETTEXT, size, reinterpret_cast<LPARAM>(text)));
}

int GetWindowTextLength(HWND window) {
    return static_cast<int>(SendMessage(window, WM_GETTEXTLENGTH, 0, 0));
}

BOOL SetFramePainted(HWND handle, BOOL painted) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        // Only records the flag; nothing is repainted here.
        window.framePainted = painted;
        return TRUE;
    });
}

BOOL IsFramePainted(HWND handle) {
    return ReadWindow(handle, FALSE, [](const Window& window) { return window.framePainted ? TRUE : FALSE; });
}

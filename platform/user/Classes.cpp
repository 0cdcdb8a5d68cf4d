/*
 * Keeps the process's window classes by name, and the numbers given to class names and registered
 * messages. One lock guards both maps: functions ending in Locked expect it to be held, while
 * FindClass and AtomOf take it themselves and would deadlock under it. Windows hold their class by
 * shared_ptr, so one record serves them all, and the count of holders decides whether a class may
 * be unregistered.
 */
#include <cstring>
#include <map>

#include "platform/text/Gbk.h"
#include "platform/user/Classes.h"

namespace user {
namespace {

std::mutex g_lock;

// "EDIT" is "Edit".
struct NoCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return text::CompareNoCase(a.c_str(), b.c_str()) < 0;
    }
};

struct Known {
    std::map<std::string, std::shared_ptr<WindowClass>, NoCase> byName;
    std::map<std::string, ATOM, NoCase> atoms;  // names of classes and registered messages, never given back
};
Known& All() {
    static auto& known = *new Known;
    return known;
}

ATOM AtomLocked(const std::string& name) {
    auto& atoms = All().atoms;
    const auto found = atoms.find(name);
    if (found != atoms.end())
        return found->second;
    // Names are never removed, so the size gives a new number each time: the first name gets
    // 0xC000, the third 0xC002. A class registered again after UnregisterClass gets its old atom
    // back.
    const auto atom = static_cast<ATOM>(0xC000 + atoms.size());
    atoms.emplace(name, atom);
    return atom;
}

std::shared_ptr<WindowClass> FindLocked(LPCSTR name) {
    // A name may be an atom in the low word of the pointer. Null counts as atom 0, which no class
    // has, so it finds nothing.
    if (!IS_INTRESOURCE(name)) {
        const auto found = All().byName.find(name);
        return found == All().byName.end() ? nullptr : found->second;
    }
    const auto atom = static_cast<ATOM>(reinterpret_cast<uintptr_t>(name));
    for (const auto& [key, known] : All().byName) {
        if (known->atom == atom)
            return known;
    }
    return nullptr;
}

}  // namespace

std::shared_ptr<WindowClass> FindClass(LPCSTR name) {
    if (!name)
        return nullptr;
    std::lock_guard guard(g_lock);
    return FindLocked(name);
}

UINT AtomOf(LPCSTR name) {
    std::lock_guard guard(g_lock);
    return AtomLocked(name);
}

}  // namespace user

using user::All;

ATOM RegisterClassEx(const WNDCLASSEX* record) {
    if (!record || !record->lpfnWndProc || !record->lpszClassName || IS_INTRESOURCE(record->lpszClassName))
        return 0;
    auto made = std::make_shared<user::WindowClass>();
    made->record = *record;
    made->name = record->lpszClassName;
    // The record must point at the class's own copies, since the caller's strings may go away
    // after the call. The object must stay where it is from here on: a short string can lie inside
    // it, and a copied record would still point into the old one.
    made->record.lpszClassName = made->name.c_str();
    if (!IS_INTRESOURCE(record->lpszMenuName)) {
        made->menuName = record->lpszMenuName;
        made->record.lpszMenuName = made->menuName.c_str();
    }
    std::lock_guard guard(user::g_lock);
    // hInstance plays no part, so a name can be registered only once in the whole process.
    if (All().byName.contains(made->name))
        return 0;
    made->atom = user::AtomLocked(made->name);
    All().byName.emplace(made->name, made);
    return made->atom;
}

ATOM RegisterClass(const WNDCLASS* record) {
    if (!record)
        return 0;
    const WNDCLASSEX full{sizeof(WNDCLASSEX),    record->style,        record->lpfnWndProc,   record->cbClsExtra,
                          record->cbWndExtra,    record->hInstance,    record->hIcon,         record->hCursor,
                          record->hbrBackground, record->lpszMenuName, record->lpszClassName, nullptr};
    return RegisterClassEx(&full);
}

BOOL UnregisterClass(LPCSTR name, HINSTANCE) {
    std::lock_guard guard(user::g_lock);
    const auto found = user::FindLocked(name);
    // The map and found make two holders, so a third is somebody else who still uses the class.
    if (!found || found.use_count() > 2)  // windows of it live on
        return FALSE;
    All().byName.erase(found->name);
    return TRUE;
}

BOOL GetClassInfoEx(HINSTANCE, LPCSTR name, WNDCLASSEX* record) {
    // The strings in the record handed out belong to the class and last only as long as it does.
    const auto found = user::FindClass(name);
    if (!found)
        return FALSE;
    *record = found->record;
    return TRUE;
}

BOOL GetClassInfo(HINSTANCE, LPCSTR name, WNDCLASS* record) {
    const auto found = user::FindClass(name);
    if (!found)
        return FALSE;
    const WNDCLASSEX& full = found->record;
    *record = {full.style, full.lpfnWndProc, full.cbClsExtra,    full.cbWndExtra,   full.hInstance,
               full.hIcon, full.hCursor,     full.hbrBackground, full.lpszMenuName, full.lpszClassName};
    return TRUE;
}

int GetClassName(HWND window, LPSTR text, int size) {
    if (!text || size <= 0)
        return 0;
    const auto windowClass = user::ReadWindow(window, std::shared_ptr<user::WindowClass>(),
                                              [](const user::Window& w) { return w.windowClass; });
    text::Copy(text, size, windowClass ? windowClass->name : "");
    return static_cast<int>(strlen(text));
}

namespace {

// The class data that a number of Get/SetClassLong stands for.
template <typename Visit>
ULONG_PTR VisitClassData(HWND window, int index, Visit&& visit) {
    const auto windowClass = user::ReadWindow(window, std::shared_ptr<user::WindowClass>(),
                                              [](const user::Window& w) { return w.windowClass; });
    if (!windowClass)
        return 0;
    // The visitor gets the field itself, so a change reaches all windows of the class.
    WNDCLASSEX& record = windowClass->record;
    switch (index) {
        case GCL_HBRBACKGROUND:
            return visit(record.hbrBackground);
        case GCL_HCURSOR:
            return visit(record.hCursor);
        case GCL_HICON:
            return visit(record.hIcon);
        case GCL_HICONSM:
            return visit(record.hIconSm);
        case GCL_HMODULE:
            return visit(record.hInstance);
        case GCL_WNDPROC:
            return visit(record.lpfnWndProc);
        case GCL_STYLE:
            return visit(record.style);
        case GCL_CBWNDEXTRA:
            return visit(record.cbWndExtra);
        case GCW_ATOM:
            // Not passed to visit, so SetClassLongPtr returns the atom and leaves it unchanged.
            return windowClass->atom;
        default:
            return 0;
    }
}

}  // namespace

ULONG_PTR GetClassLongPtr(HWND window, int index) {
    return VisitClassData(window, index, [](auto& value) { return (ULONG_PTR)value; });
}

ULONG_PTR SetClassLongPtr(HWND window, int index, LONG_PTR changed) {
    return VisitClassData(window, index, [&](auto& value) {
        const auto old = (ULONG_PTR)value;
        // Cast to the field's own type: style and cbWndExtra take only the low 32 bits.
        value = (std::remove_reference_t<decltype(value)>)changed;
        return old;
    });
}

UINT RegisterWindowMessage(LPCSTR name) {
    // The same name gives the same number whatever the case of its letters, and a class of that
    // name shares it. A null or empty name gives 0.
    return name && *name ? user::AtomOf(name) : 0;
}

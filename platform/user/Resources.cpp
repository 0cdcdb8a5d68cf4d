/*
 * Keeps two lists, one of dialog templates and one of menus, that map a module and a number to a
 * table. Constructing a DialogResource or MenuResource adds an entry and destroying it removes
 * that entry, while the Find functions search. A mutex in each registry covers all three.
 */
#include "platform/user/Resources.h"

#include <mutex>
#include <vector>

namespace {

template <typename Table>
struct Entry {
    HINSTANCE module;
    int id;
    // Not owned and not copied: the table must live as long as its entry.
    const Table* table;
};

// Filled while modules load, before main as well.
template <typename Table>
class Registry {
public:
    void Add(HINSTANCE module, int id, const Table* table) {
        std::lock_guard guard(m_lock);
        m_entries.push_back({module, id, table});
    }
    void Remove(HINSTANCE module, int id) {
        std::lock_guard guard(m_lock);
        // Removes all entries with this module and number, so a pair registered twice is gone
        // after the first removal.
        std::erase_if(m_entries, [&](const auto& entry) { return entry.module == module && entry.id == id; });
    }
    const Table* Find(HINSTANCE module, int id) {
        std::lock_guard guard(m_lock);
        for (const auto& entry : m_entries) {
            if (entry.id == id && (!module || entry.module == module))
                return entry.table;
        }
        return nullptr;
    }

private:
    std::mutex m_lock;
    std::vector<Entry<Table>> m_entries;
};

Registry<DialogTemplate>& Dialogs() {
    // Made on first use, so it is ready for static objects of other files whatever their order. It
    // is never deleted, so their destructors can still call Remove at exit.
    static auto& registry = *new Registry<DialogTemplate>;
    return registry;
}
Registry<MenuEntry>& Menus() {
    static auto& registry = *new Registry<MenuEntry>;
    return registry;
}

}  // namespace

DialogResource::DialogResource(HINSTANCE module, int id, const DialogTemplate& dialog) : m_module(module), m_id(id) {
    Dialogs().Add(module, id, &dialog);
}
DialogResource::~DialogResource() {
    Dialogs().Remove(m_module, m_id);
}

MenuResource::MenuResource(HINSTANCE module, int id, const MenuEntry* items) : m_module(module), m_id(id) {
    Menus().Add(module, id, items);
}
MenuResource::~MenuResource() {
    Menus().Remove(m_module, m_id);
}

const DialogTemplate* FindDialogTemplate(HINSTANCE module, int id) {
    return Dialogs().Find(module, id);
}
const MenuEntry* FindMenuTable(HINSTANCE module, int id) {
    return Menus().Find(module, id);
}

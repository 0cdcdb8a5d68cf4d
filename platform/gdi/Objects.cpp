/*
 * Keeps the table that turns handles into objects. Enter puts an object into a slot, freed slots
 * first, and Remove empties the slot and drops the table's reference. Both change the table under
 * its lock, while Find takes none and relies on the order in which Enter stores a slot's fields.
 * Stock objects stay out of the counts that CountObjects reads.
 */
#include "platform/gdi/Objects.h"

#include <mutex>

#include "platform/gdi/Surface.h"

namespace gdi {
namespace {

// A handle is the generation of its slot and the slot's number, so a stale one never meets the next object there.
// Slots are read without a lock and never move.
struct Slot {
    std::atomic<uint64_t> generation{0};
    std::atomic<Object*> object{nullptr};
};

constexpr size_t c_slotsInPage = 1024;
constexpr size_t c_pages = 1024;
constexpr int c_slotBits = 20;

struct Table {
    std::mutex lock;
    std::atomic<Slot*> pages[c_pages] = {};
    std::vector<uint32_t> free;
    uint32_t used = 0;
    std::atomic<int> counts[static_cast<int>(Kind::Count)] = {};
};

// Never destroyed: module objects delete their pens while the process ends.
Table& TheTable() {
    static Table* const table = new Table;
    return *table;
}

// Drops the four low bits, which Enter leaves zero, then splits generation from slot number. Null
// and small integers have generation 0, which no object gets. Slot 1500 is on page 1 at place 476.
Slot* SlotOf(HGDIOBJ handle, uint64_t& generation) {
    const auto value = reinterpret_cast<uintptr_t>(handle) >> 4;
    generation = value >> c_slotBits;
    const size_t number = value & ((1u << c_slotBits) - 1);
    if (!generation)
        return nullptr;
    Slot* const page = TheTable().pages[number / c_slotsInPage].load(std::memory_order_acquire);
    return page ? page + number % c_slotsInPage : nullptr;
}

}  // namespace

HGDIOBJ Enter(Object* object, bool stock) {
    Table& table = TheTable();
    std::lock_guard guard(table.lock);
    uint32_t number;
    if (!table.free.empty()) {
        number = table.free.back();
        table.free.pop_back();
    } else {
        number = table.used;
        if (number == c_slotsInPage * c_pages) {
            // The table owns the reference an object is born with, so a full table drops it; the
            // caller must not touch the object afterwards.
            object->Release();
            return nullptr;
        }
        ++table.used;
        if (number % c_slotsInPage == 0)
            table.pages[number / c_slotsInPage].store(new Slot[c_slotsInPage], std::memory_order_release);
    }
    Slot& slot = table.pages[number / c_slotsInPage].load()[number % c_slotsInPage];
    const uint64_t generation = slot.generation.load() + 1;
    // The first object gets slot 0 and generation 1, so its handle is 0x1000000; the second gets
    // 0x1000010.
    object->m_handle = reinterpret_cast<HGDIOBJ>((generation << c_slotBits | number) << 4);
    object->m_stock = stock;
    slot.object.store(object, std::memory_order_release);
    // Stored last: a reader that sees this generation also sees the object, with its handle and
    // stock mark set.
    slot.generation.store(generation, std::memory_order_release);
    if (!stock)
        ++table.counts[static_cast<int>(object->GetKind())];
    return object->m_handle;
}

Object* Find(HGDIOBJ handle) {
    uint64_t generation;
    const Slot* const slot = SlotOf(handle, generation);
    if (!slot || slot->generation.load(std::memory_order_acquire) != generation)
        return nullptr;
    return slot->object.load(std::memory_order_acquire);
}

Object* Find(HGDIOBJ handle, Kind kind) {
    Object* const object = Find(handle);
    return object && object->GetKind() == kind ? object : nullptr;
}

bool Remove(HGDIOBJ handle, Kind kind) {
    Table& table = TheTable();
    Object* object;
    {
        std::lock_guard guard(table.lock);
        object = Find(handle, kind);
        if (!object)
            return false;
        if (object->IsStock())
            return true;
        uint64_t generation;
        Slot* const slot = SlotOf(handle, generation);
        slot->object.store(nullptr, std::memory_order_release);
        table.free.push_back(
            static_cast<uint32_t>(reinterpret_cast<uintptr_t>(handle) >> 4 & ((1u << c_slotBits) - 1)));
        --table.counts[static_cast<int>(kind)];
    }
    // Outside the lock, because the last release runs the destructor, and one that enters or
    // removes a handle needs the same lock.
    object->Release();
    return true;
}

ObjectCounts CountObjects() {
    const auto count = [](Kind kind) { return TheTable().counts[static_cast<int>(kind)].load(); };
    return {count(Kind::Context), count(Kind::Pen),    count(Kind::Brush), count(Kind::Font),
            count(Kind::Bitmap),  count(Kind::Region), count(Kind::Icon),  count(Kind::ImageList)};
}

}  // namespace gdi

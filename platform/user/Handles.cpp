/*
 * Maps window handles to their Window and their thread's message queue through a fixed table of
 * slots, and keeps one queue per thread. NewHandle and FreeHandle change slots under TreeLock,
 * while QueueOf and Own read them without it; for this a slot's generation is written last when it
 * is filled and first when it is cleared. ThisQueue creates a thread's queue on first use, and
 * QueueHolder winds it up when the thread ends.
 */
#include <sys/syscall.h>
#include <unistd.h>

#include <array>

#include "platform/user/Core.h"

namespace user {
namespace {

// A handle is a small positive number: generation and slot. Freed slots wait in line, so that a stale handle stays
// dead for long.
constexpr int c_slotBits = 18;
constexpr uint32_t c_slots = 1u << c_slotBits;
constexpr uint32_t c_generations = 1u << (31 - c_slotBits);

struct Slot {
    std::atomic<uint32_t> generation{0};  // 0: free
    std::atomic<ThreadQueue*> queue{nullptr};
    std::atomic<Window*> window{nullptr};
    uint32_t lastGeneration = 0;
};

std::array<Slot, c_slots> g_slots;
std::deque<uint32_t> g_free;  // under TreeLock, as the three below
uint32_t g_used = 1;
int g_live = 0;
// Allocated and never freed, so that it is still there for thread destructors that run late at
// exit.
std::vector<std::shared_ptr<ThreadQueue>>& Queues() {
    static auto& queues = *new std::vector<std::shared_ptr<ThreadQueue>>;
    return queues;
}

Slot* SlotOf(HWND window, uint32_t& generation) {
    const auto value = reinterpret_cast<uintptr_t>(window);
    if (value >> 31)
        return nullptr;
    generation = static_cast<uint32_t>(value >> c_slotBits);
    // Generation 0 means free, so null and any other value below 262144 gets no slot.
    return generation ? &g_slots[value & (c_slots - 1)] : nullptr;
}

thread_local ThreadQueue* t_queue = nullptr;  // a plain pointer is read faster

// The thread's queue dies with the thread: whoever waits for it gets an answer.
struct QueueHolder {
    ThreadQueue* queue = nullptr;

    ~QueueHolder() {
        if (!queue)
            return;
        DestroyWindowsOf(*queue);
        std::deque<std::shared_ptr<SentMessage>> unanswered;
        {
            std::lock_guard guard(queue->lock);
            queue->dead = true;
            unanswered.swap(queue->sent);
            queue->posted.clear();
            queue->input.clear();
            queue->invalidations.clear();
        }
        // The queue's own lock is released by now, so no two queue locks are held at once here.
        for (const auto& message : unanswered) {
            if (!message->sender)
                continue;
            {
                std::lock_guard guard(message->sender->lock);
                message->answered = true;
            }
            message->sender->wake.notify_all();
        }
        // Other threads may still hold the plain pointer QueueOf gave them, so a queue that ever
        // had windows stays in the list.
        if (queue->hadWindows)
            return;
        t_queue = nullptr;
        std::lock_guard guard(TreeLock());
        std::erase_if(Queues(), [this](const auto& other) { return other.get() == queue; });
    }
};

thread_local QueueHolder t_holder;

ThreadQueue& MakeQueue() {
    auto queue = std::make_shared<ThreadQueue>();
    queue->thread = static_cast<DWORD>(syscall(SYS_gettid));
    ThreadQueue* made = queue.get();
    {
        std::lock_guard guard(TreeLock());
        Queues().push_back(std::move(queue));
    }
    t_holder.queue = made;
    t_queue = made;
    waits::SetServeHook([] {
        if (t_queue)
            ServeSent(*t_queue);
    });
    return *made;
}

}  // namespace

std::mutex& TreeLock() {
    static auto& lock = *new std::mutex;
    return lock;
}

ThreadQueue& ThisQueue() {
    return t_queue ? *t_queue : MakeQueue();
}

ThreadQueue* QueueOf(HWND window) {
    uint32_t generation = 0;
    const Slot* slot = SlotOf(window, generation);
    if (!slot)
        return nullptr;
    // The queue is read before the generation: if the slot was freed or refilled in between, the
    // generation no longer matches.
    ThreadQueue* queue = slot->queue.load(std::memory_order_acquire);
    return slot->generation.load(std::memory_order_acquire) == generation ? queue : nullptr;
}

std::shared_ptr<ThreadQueue> QueueOfThread(DWORD thread) {
    std::lock_guard guard(TreeLock());
    // Thread ids are reused and queues of ended threads can remain, so the newest match is taken.
    for (auto queue = Queues().rbegin(); queue != Queues().rend(); ++queue) {
        if ((*queue)->thread == thread)
            return *queue;
    }
    return nullptr;
}

Window* Own(HWND window) {
    uint32_t generation = 0;
    const Slot* slot = SlotOf(window, generation);
    // A free slot has a null queue, which would equal the t_queue of a thread without one; hence
    // the last test.
    if (!slot || slot->queue.load(std::memory_order_relaxed) != t_queue || !t_queue)
        return nullptr;
    return slot->generation.load(std::memory_order_relaxed) == generation ? slot->window.load(std::memory_order_relaxed)
                                                                          : nullptr;
}

Window* AnyLocked(HWND window) {
    uint32_t generation = 0;
    const Slot* slot = SlotOf(window, generation);
    return slot && slot->generation.load() == generation ? slot->window.load() : nullptr;
}

HWND NewHandle(Window* window, ThreadQueue* queue) {
    std::lock_guard guard(TreeLock());
    uint32_t index = 0;
    // Fresh slots are used first until 4096 freed ones wait; then the longest freed is reused.
    // With no slot left the handle is null.
    if (g_used < c_slots && g_free.size() < 4096) {
        index = g_used++;
    } else if (!g_free.empty()) {
        index = g_free.front();
        g_free.pop_front();
    } else {
        return nullptr;
    }
    Slot& slot = g_slots[index];
    // Runs from 1 to 8191 and back to 1, skipping 0. Slot 5 with generation 1 gives the handle
    // 262149.
    slot.lastGeneration = slot.lastGeneration % (c_generations - 1) + 1;
    slot.window.store(window);
    slot.queue.store(queue, std::memory_order_release);
    slot.generation.store(slot.lastGeneration, std::memory_order_release);
    ++g_live;
    queue->hadWindows = true;
    return reinterpret_cast<HWND>(static_cast<uintptr_t>(slot.lastGeneration) << c_slotBits | index);
}

void FreeHandle(HWND window) {
    std::lock_guard guard(TreeLock());
    uint32_t generation = 0;
    Slot* slot = SlotOf(window, generation);
    // A second call with the same handle ends here, so a slot can't enter g_free twice.
    if (!slot || slot->generation.load() != generation)
        return;
    slot->generation.store(0);
    slot->window.store(nullptr);
    slot->queue.store(nullptr);
    g_free.push_back(static_cast<uint32_t>(slot - g_slots.data()));
    --g_live;
}

int LiveWindows() {
    std::lock_guard guard(TreeLock());
    return g_live;
}

int LiveQueues() {
    std::lock_guard guard(TreeLock());
    return static_cast<int>(Queues().size());
}

// With nested Keeps the last one to go deletes the window, and only if it has been destroyed.
Keep::~Keep() {
    if (--m_window.running == 0 && m_window.destroyed)
        delete &m_window;
}

}  // namespace user

BOOL IsWindow(HWND window) {
    return user::QueueOf(window) != nullptr;
}

/*
 * Provides events, mutexes and waits in the manner of Windows for the threads of this process. One
 * table holds the objects by handle and the list of waiting threads, and its one lock also covers
 * the state of the objects. A waiting thread enters itself in the list and then tests its objects
 * again and again inside waits::Until(). waits::Change() alters an object under the lock and then
 * wakes the threads that have it in their list.
 */
#include "platform/system/Sync.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>
#include <thread>
#include <vector>

#include "platform/text/Gbk.h"

namespace {

thread_local DWORD t_error = 0;

// Lies on the stack of the waiting thread and points to a vector there, so it must leave the list
// before the wait returns.
struct Waiting {
    std::shared_ptr<waits::Waker> waker;
    const std::vector<std::shared_ptr<waits::Object>>* objects;
};

struct Objects {
    std::mutex mutex;
    std::map<uintptr_t, std::shared_ptr<waits::Object>> byHandle;
    std::vector<Waiting*> waiting;
    // Counts up by 4 and does not go back, so a closed handle does not come to mean a newer
    // object.
    uintptr_t next = 0x10004;
};

// Never destroyed: static objects of other modules hold events until the process has ended.
Objects& All() {
    static auto* const objects = new Objects;
    return *objects;
}

class Event : public waits::Object {
public:
    Event(bool manual, bool set) : isSet(set), m_manual(manual) {}
    bool IsReady() const override { return isSet; }
    // An event that is not manual goes back to unset with the first wait it satisfies; a manual
    // one stays set.
    void Take() override { isSet = m_manual; }

    bool isSet;

private:
    bool m_manual;
};

// Tells whether other processes know the same name. All of them hold a shared lock on one small file, which the
// system takes away when they end.
class SharedName {
public:
    explicit SharedName(const std::string& name) {
        const char* const folder = getenv("XDG_RUNTIME_DIR");
        std::string path = (folder ? std::string(folder) : "/tmp") + "/velmora-" + std::to_string(getuid()) + "-";
        path += std::to_string(std::hash<std::string>()(name));
        const int guard = Open(path + ".guard");
        flock(guard, LOCK_EX);  // looking and joining must be one step
        m_file = Open(path);
        // The exclusive lock is refused while another holder has its shared one. The first to come
        // gets it, so `existed` is false; it then changes to a shared lock, at which the second
        // one fails and learns that the name is known.
        existed = m_file >= 0 && flock(m_file, LOCK_EX | LOCK_NB) != 0;
        flock(m_file, LOCK_SH);
        close(guard);
    }
    ~SharedName() { close(m_file); }

    bool existed = false;

private:
    static int Open(const std::string& path) {
        // Without O_CLOEXEC the programs we start would inherit the file and keep the name alive
        // after our end.
        return open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    }

    int m_file = -1;
};

class Mutex : public waits::Object {
public:
    // The owner may take it again and must release it as often. After the last release `owner` is
    // stale, and the depth of 0 decides.
    bool IsReady() const override { return depth == 0 || owner == std::this_thread::get_id(); }
    void Take() override {
        owner = std::this_thread::get_id();
        ++depth;
    }

    std::thread::id owner;
    int depth = 0;
    // Only makes the name known to other processes; owner and depth concern the threads of this
    // one.
    std::unique_ptr<SharedName> name;
};

template <class Kind>
std::shared_ptr<Kind> FindAs(HANDLE handle) {
    // Null for an unknown handle and also for an object of another kind.
    auto object = std::dynamic_pointer_cast<Kind>(waits::Find(handle));
    if (!object)
        SetLastError(ERROR_INVALID_HANDLE);
    return object;
}

// Under the lock: the index of the first ready object, or 0 when all are and all are wanted; -1 while there is none.
int TakeReady(const std::vector<std::shared_ptr<waits::Object>>& objects, bool all) {
    const auto isReady = [](const auto& object) { return object->IsReady(); };
    if (all) {
        // All are tested before the first is taken, so a wait for all never holds just some of
        // them.
        if (!std::all_of(objects.begin(), objects.end(), isReady))
            return -1;
        for (const auto& object : objects)
            object->Take();
        return 0;
    }
    // The lowest index wins and only that object is taken: with 1 and 2 ready the answer is 1, and
    // 2 stays ready.
    const auto first = std::find_if(objects.begin(), objects.end(), isReady);
    if (first == objects.end())
        return -1;
    (*first)->Take();
    return static_cast<int>(first - objects.begin());
}

}  // namespace

namespace waits {

HANDLE Open(std::shared_ptr<Object> object) {
    Objects& all = All();
    const std::lock_guard lock(all.mutex);
    all.byHandle[all.next] = std::move(object);
    all.next += 4;
    return reinterpret_cast<HANDLE>(all.next - 4);
}

std::shared_ptr<Object> Find(HANDLE handle) {
    Objects& all = All();
    const std::lock_guard lock(all.mutex);
    const auto found = all.byHandle.find(reinterpret_cast<uintptr_t>(handle));
    // The caller shares ownership, so the object lives on when another thread closes the handle.
    return found == all.byHandle.end() ? nullptr : found->second;
}

void Change(const Object& object, const std::function<void()>& change) {
    std::vector<std::shared_ptr<Waker>> woken;
    {
        Objects& all = All();
        const std::lock_guard lock(all.mutex);
        // Runs under a lock that is not recursive, so it must not open, find, close or change
        // objects itself.
        change();
        for (const Waiting* waiting : all.waiting) {
            for (const auto& wanted : *waiting->objects) {
                if (wanted.get() == &object)
                    woken.push_back(waiting->waker);
            }
        }
    }
    // Woken after the lock is free, since they need it at once for their test. The copied pointers
    // keep each waker alive even if its wait has ended meanwhile.
    for (const auto& waker : woken)
        waker->Wake();
}

}  // namespace waits

DWORD GetLastError() {
    return t_error;
}
void SetLastError(DWORD error) {
    t_error = error;
}

HANDLE CreateEvent(const void*, BOOL manual, BOOL set, LPCTSTR) {
    return waits::Open(std::make_shared<Event>(manual, set));
}

BOOL SetEvent(HANDLE handle) {
    const auto event = FindAs<Event>(handle);
    // Wakes all who wait for it, but the first to take an automatic event unsets it, and the
    // others go on waiting.
    if (event)
        waits::Change(*event, [&] { event->isSet = true; });
    return event != nullptr;
}

BOOL ResetEvent(HANDLE handle) {
    const auto event = FindAs<Event>(handle);
    if (event)
        waits::Change(*event, [&] { event->isSet = false; });
    return event != nullptr;
}

HANDLE CreateMutex(const void*, BOOL owned, LPCTSTR name) {
    const auto mutex = std::make_shared<Mutex>();
    // The caller tells a new name from a known one by this error alone, as a handle comes back in
    // both cases. An older error must not remain.
    SetLastError(ERROR_SUCCESS);
    if (name && *name) {
        mutex->name = std::make_unique<SharedName>(name);
        if (mutex->name->existed)
            SetLastError(ERROR_ALREADY_EXISTS);
    }
    // Needs no lock, because no other thread can know the object yet.
    if (owned)
        mutex->Take();
    return waits::Open(mutex);
}

BOOL ReleaseMutex(HANDLE handle) {
    const auto mutex = FindAs<Mutex>(handle);
    // Only the owner may release. After two takes the first release leaves a depth of 1, and other
    // threads still wait.
    if (!mutex || mutex->depth == 0 || mutex->owner != std::this_thread::get_id())
        return FALSE;
    waits::Change(*mutex, [&] { --mutex->depth; });
    return TRUE;
}

BOOL CloseHandle(HANDLE handle) {
    std::shared_ptr<waits::Object> object;  // dies without the lock
    Objects& all = All();
    const std::lock_guard lock(all.mutex);
    const auto found = all.byHandle.find(reinterpret_cast<uintptr_t>(handle));
    if (found == all.byHandle.end())
        return FALSE;
    object = std::move(found->second);
    // Threads that already wait for the object hold it themselves and go on waiting.
    all.byHandle.erase(found);
    return TRUE;
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds) {
    return WaitForMultipleObjects(1, &handle, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds) {
    std::vector<std::shared_ptr<waits::Object>> objects;
    for (DWORD i = 0; i < count; ++i) {
        objects.push_back(waits::Find(handles[i]));
        // One unknown handle fails the whole call before anything is waited for or taken.
        if (!objects.back()) {
            SetLastError(ERROR_INVALID_HANDLE);
            return WAIT_FAILED;
        }
    }
    Waiting waiting{waits::Waker::OfThisThread(), &objects};
    Objects& table = All();
    {
        const std::lock_guard lock(table.mutex);
        // Entered before the first test; otherwise a change between test and entry would wake
        // nobody.
        table.waiting.push_back(&waiting);
    }
    int ready = -1;
    waits::Until(
        [&] {
            const std::lock_guard lock(table.mutex);
            // Testing and taking happen under one lock, so two threads cannot both get the same
            // automatic event.
            ready = TakeReady(objects, all);
            return ready >= 0;
        },
        milliseconds);
    const std::lock_guard lock(table.mutex);
    // Under the lock, because waits::Change() walks through this list and would follow a pointer
    // to a stack that is gone.
    std::erase(table.waiting, &waiting);
    return ready < 0 ? WAIT_TIMEOUT : WAIT_OBJECT_0 + ready;
}

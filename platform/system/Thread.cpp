/*
 * Runs work on named threads whose handles become ready when the work is over. The thread's
 * closure shares ownership of the object behind the handle, so closing the handle early does not
 * pull the object away from running work.
 */
#include "platform/system/Thread.h"

#include <pthread.h>
#include <unistd.h>

#include <thread>

#include "platform/system/Sync.h"
#include "platform/text/Convert.h"

namespace {

thread_local std::string t_name;

class ThreadObject : public waits::Object {
public:
    ~ThreadObject() override {
        // Joined when it has done its work, so that nothing of it is left when the process ends in order.
        if (isDone && thread.get_id() != std::this_thread::get_id())
            thread.join();
        else if (thread.joinable())
            thread.detach();
    }
    bool IsReady() const override { return isDone; }

    std::thread thread;
    bool isDone = false;
};

}  // namespace

HANDLE StartThread(const std::string& name, std::function<void()> run) {
    const auto object = std::make_shared<ThreadObject>();
    const HANDLE handle = waits::Open(object);
    object->thread = std::thread([object, name, run = std::move(run)]() mutable {
        SetThreadName(name);
        run();
        // Destroys what the closure captured before any waiter is let go, so a finished wait means
        // that those destructors have run too.
        run = nullptr;
        waits::Change(*object, [&] { object->isDone = true; });
    });
    return handle;
}

DWORD GetCurrentThreadId() {
    thread_local const DWORD id = gettid();
    return id;
}

void SetThreadName(const std::string& name) {
    t_name = name;
    // t_name keeps the whole name as given, while the system gets UTF-8 cut to the length it
    // accepts.
    pthread_setname_np(pthread_self(), text::GbkToUtf8(name).substr(0, 15).c_str());
}

const std::string& GetThreadName() {
    return t_name;
}

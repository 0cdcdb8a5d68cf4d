/*
 * Checks the thread pool in three uses: loose tasks that each start at once, tasks with an id that
 * can be removed, and named threads that run their tasks one after another. Promises, latches and
 * atomics put the tasks into a known state before the test goes on. Most tasks refer to locals of
 * the test, so a test has to wait for them before it returns. The shutdown tests run in a child
 * process, because the pool takes no more work after exit.
 */
#include "outside/sharedon/ThreadPool.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <future>
#include <latch>
#include <mutex>
#include <set>
#include <stdexcept>
#include <thread>
#include <vector>

#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"

using namespace std::chrono_literals;

namespace {

// Counts calls of Detach, which the pool makes for a task that it will not run. By default the
// task itself does nothing.
class Task : public IThreadPoolTask {
public:
    explicit Task(std::function<void()> run = [] {}) : m_run(std::move(run)) {}
    void doTask() override { m_run(); }
    void Detach() override { ++detached; }
    std::atomic<int> detached{0};

private:
    std::function<void()> m_run;
};

}  // namespace

TEST(CThreadPool, StartsATaskAtOnceHoweverManyRun) {
    // Holds 50 tasks in place together. A pool with a fixed number of threads would leave the next
    // task waiting behind them.
    std::promise<void> end;
    const std::shared_future<void> ended = end.get_future().share();
    std::atomic<int> running{0};
    for (int i = 0; i < 50; ++i)
        CThreadPool::instance()->addTask([&, ended] {
            ++running;
            ended.wait();
            --running;
        });
    // Shared with the task, because set_value may still be at work when the waiting test goes on.
    auto started = std::make_shared<std::promise<void>>();
    CThreadPool::instance()->addTask([started] { started->set_value(); });
    // EXPECT and not ASSERT, since leaving here would destroy locals that the 50 tasks still use.
    EXPECT_EQ(started->get_future().wait_for(1s), std::future_status::ready);
    while (running < 50)
        std::this_thread::yield();
    end.set_value();
    // The last task must have finished with `running` before it goes out of scope.
    while (running > 0)
        std::this_thread::yield();
}

// The others can end. Each thread keeps some memory that it has used.
TEST(CThreadPool, KeepsToFewThreadsAfterAPeak) {
    constexpr int c_peak = 30;
    // `peak` lets no task pass until 30 run together, which forces 30 threads. `over` tells when
    // they are through.
    std::latch peak(c_peak), over(c_peak);
    for (int i = 0; i < c_peak; ++i)
        CThreadPool::instance()->addTask([&] {
            peak.arrive_and_wait();
            over.count_down();
        });
    over.wait();
    std::set<std::thread::id> used;
    // 90 tasks run strictly one at a time, with a short pause that lets the previous thread become
    // idle. Handing them round to all threads would show up to 30 ids; fewer than 10 are accepted.
    for (int i = 0; i < 3 * c_peak; ++i) {
        std::this_thread::sleep_for(1ms);
        std::promise<void> done;
        CThreadPool::instance()->addTask([&] {
            // Needs no lock: only one task runs at a time, and the promise orders it before the
            // next.
            used.insert(std::this_thread::get_id());
            done.set_value();
        });
        done.get_future().wait();
    }
    EXPECT_LT(used.size(), c_peak / 3);
}

TEST(CThreadPool, NeverWaitsForARunningTask) {
    std::mutex wanted;
    // Keeps the task blocked inside its run until the test lets go.
    std::unique_lock held(wanted);
    std::promise<void> running, done;
    const unsigned id = CThreadPool::instance()->generateTaskId();
    CThreadPool::instance()->addTask(id, std::make_shared<Task>([&] {
                                         running.set_value();
                                         wanted.lock();
                                         wanted.unlock();
                                         done.set_value();
                                     }));
    running.get_future().wait();
    // A running task can't be removed, so the answer is false. If removeTask waited for it, both
    // would hang, because the mutex is released only afterwards.
    EXPECT_FALSE(CThreadPool::instance()->removeTask(id));
    held.unlock();
    done.get_future().wait();
}

TEST(CThreadPool, SurvivesAnException) {
    const auto thread = CThreadPool::instance()->createThread("exceptions");
    std::promise<void> next;
    // An exception that left the function of a std::thread would end the program, so the pool has
    // to catch it and go on with the next task.
    thread->addTask(std::make_shared<Task>([] { throw std::runtime_error("number"); }));
    thread->addTask(std::make_shared<Task>([&] { next.set_value(); }));
    EXPECT_EQ(next.get_future().wait_for(1s), std::future_status::ready);
}

TEST(CTaskThread, KeepsTheOrderOfEachSender) {
    constexpr int each = 3000;
    std::vector<int> order[3];
    std::atomic<int> atOnce{0};
    std::promise<void> done;
    // A plain int, like the vectors above, because the tasks are expected to run one at a time.
    // `atOnce` checks this: two overlapping tasks would raise it to 2.
    int left = 3 * each;
    std::vector<std::thread> senders;
    for (int sender = 0; sender < 3; ++sender)
        senders.emplace_back([&, sender] {
            // All senders ask for the thread by the same name and must get the same one. The last
            // two arguments change from task to task, and the order of a sender must hold all the
            // same.
            for (int i = 0; i < each; ++i)
                CThreadPool::instance()->createThread("KLINE")->addTask(std::make_shared<Task>([&, sender, i] {
                                                                            EXPECT_EQ(++atOnce, 1);
                                                                            order[sender].push_back(i);
                                                                            --atOnce;
                                                                            if (--left == 0)
                                                                                done.set_value();
                                                                        }),
                                                                        i % 4, static_cast<TASK_FLAG>(i % 3));
        });
    for (std::thread& sender : senders)
        sender.join();
    ASSERT_EQ(done.get_future().wait_for(10s), std::future_status::ready);
    for (const std::vector<int>& tasks : order)
        EXPECT_TRUE(std::is_sorted(tasks.begin(), tasks.end()));
}

// Exits with one digit for each task that was told that it will not run.
void EndWithAnEndlessTask() {
    // Shortens the time that exit waits for running tasks; the endless one would outlast any
    // limit.
    TimeLimits::Get().poolExit = 200;
    CThreadPool* pool = CThreadPool::instance();
    std::promise<void> running;
    const auto thread = pool->createThread("endless");
    thread->addTask(std::make_shared<Task>([&] {
        running.set_value();
        std::this_thread::sleep_for(1h);
    }));
    const auto waiting = std::make_shared<Task>(), late = std::make_shared<Task>(), last = std::make_shared<Task>();
    thread->addTask(waiting);
    // Makes sure that the endless task has begun, so that exit finds one running and one waiting
    // task.
    running.get_future().wait();
    pool->exit();
    thread->addTask(late);
    pool->addTask(1, last);
    // One Detach for each of the three tasks gives 100 + 10 + 1 = 111. _exit skips the
    // destructors, which could otherwise wait for the sleeping thread.
    _exit(waiting->detached * 100 + late->detached * 10 + last->detached);
}

// 0: the end of the program broke off a request that nobody answers.
int EndWithAHangingRequest() {
    std::promise<void> running;
    StandInWebServer server([&](const WebRequest&) {
        // Allowed once only: a second request would set the promise again and throw.
        running.set_value();
        return StandInWebServer::Answer{.hangs = true};
    });
    // Starts at 2, a value that stays if exit returns before the request does.
    std::atomic<int> result{2};
    CThreadPool::instance()->addTask([&] {
        CString reply;
        result = HttpHelper::getInstance()->get(server.Address("/"), reply);
    });
    running.get_future().wait();
    // Must make the blocked get return, and return only after the task has stored its result,
    // since the task refers to locals here.
    CThreadPool::instance()->exit();
    return result;
}

// In a process of its own: after the end nothing runs any more.
TEST(CThreadPoolDeathTest, EndsWithAnEndlessTask) {
    // Starts the test program anew for the child instead of only forking. A fork would copy just
    // the calling thread, and the pool's other threads would be missing in the child.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(EndWithAnEndlessTask(), testing::ExitedWithCode(111), "");
}

TEST(CThreadPoolDeathTest, BreaksOffRequests) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(_exit(EndWithAHangingRequest()), testing::ExitedWithCode(0), "");
}

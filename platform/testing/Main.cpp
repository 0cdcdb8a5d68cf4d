// Where every test program begins and ends. With windows its first thread shows them, and the tests run on another.
#include <gmock/gmock.h>

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/system/Paths.h"
#ifdef WINDOW_TESTS
#include "platform/display/Application.h"
#endif

namespace {

namespace fs = std::filesystem;

// The user's font cache: reading all fonts anew takes a program longer than most of its tests.
fs::path FontCache() {
    const char* const cache = std::getenv("XDG_CACHE_HOME");
    const char* const home = std::getenv("HOME");
    return (cache && *cache ? fs::path(cache) : fs::path(home ? home : "/tmp") / ".cache") / "fontconfig";
}

// A home, a folder for temporary files and an installation for the whole program, so that no test reaches what the user
// or the built client has. Whatever is saved while the program ends still goes there.
class OwnFolder {
public:
    OwnFolder() {
        std::string folder = fs::temp_directory_path() / "velmora-tests-XXXXXX";
        if (!mkdtemp(folder.data()))
            std::abort();
        m_folder = folder;
        fs::permissions(m_folder, fs::perms(0755));  // some tests act as another user
        for (const char* inside : {"installation", "temporary", "runtime", ".cache"})
            fs::create_directory(m_folder / inside);
        fs::permissions(m_folder / "runtime", fs::perms::owner_all);
        std::error_code unwritable;
        fs::create_directories(FontCache(), unwritable);
        fs::create_directory_symlink(FontCache(), m_folder / ".cache/fontconfig");

        for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME"})
            unsetenv(name);
        setenv("HOME", m_folder.c_str(), 1);
        setenv("TMPDIR", (m_folder / "temporary").c_str(), 1);
        setenv("XDG_RUNTIME_DIR", (m_folder / "runtime").c_str(), 1);
        paths::SetInstallationFolder(paths::FromNative((m_folder / "installation").string()));
    }
    ~OwnFolder() {
        std::error_code ignored;
        fs::remove_all(m_folder, ignored);
    }

private:
    fs::path m_folder;
};

// Made before all other objects of the program, and gone after them.
const OwnFolder g_folder __attribute__((init_priority(101)));

// Ends the program when a test stands still, as behind a dialog that nobody closes, and says which one it was.
class TimeLimit : public testing::EmptyTestEventListener {
public:
    void OnTestStart(const testing::TestInfo&) override { m_seconds = 0; }

private:
    // Seconds in which the program ran: a debugger or a sleeping computer takes none.
    void Watch(const std::stop_token& end) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any wake;
        while (!wake.wait_for(lock, end, std::chrono::seconds(1), [&end] { return end.stop_requested(); })) {
            const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
            if (++m_seconds < c_longestTest || !test)
                continue;
            std::fprintf(stderr, "%s.%s still runs after %d s: given up.\n", test->test_suite_name(), test->name(),
                         c_longestTest);
            std::_Exit(1);
        }
    }

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    static constexpr int c_longestTest = 600;
#else
    static constexpr int c_longestTest = 120;
#endif
    std::atomic<int> m_seconds = 0;
    std::jthread m_watch{[this](const std::stop_token& end) { Watch(end); }};
};

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new TimeLimit);
#ifdef WINDOW_TESTS
    return display::RunApplication(argc, argv, [] { return RUN_ALL_TESTS(); });
#else
    return RUN_ALL_TESTS();
#endif
}

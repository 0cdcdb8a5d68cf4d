// Where every test program begins and ends. With windows its first thread shows them, and the tests run on another.
#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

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

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
#ifdef WINDOW_TESTS
    return display::RunApplication(argc, argv, [] { return RUN_ALL_TESTS(); });
#else
    return RUN_ALL_TESTS();
#endif
}

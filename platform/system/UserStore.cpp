/*
 * Keeps a user's small values in one INI file below his configuration folder, whose path is worked
 * out anew at each call. Both setters go through SetString, which creates the file before the
 * first value is written.
 */
#include "platform/system/UserStore.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/system/Files.h"
#include "platform/system/Ini.h"
#include "platform/system/Paths.h"

namespace userstore {
namespace {

// XDG_CONFIG_HOME and then HOME count only as absolute paths; next comes the password database,
// and /tmp if the user has no entry there. HOME=/home/a alone leads to
// /home/a/.config/velmora/user.ini.
std::string File() {
    if (const char* folder = getenv("XDG_CONFIG_HOME"); folder && *folder == '/')
        return paths::FromNative(folder) + "/velmora/user.ini";
    const char* home = getenv("HOME");
    if (!home || *home != '/') {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : "/tmp";
    }
    return paths::FromNative(home) + "/.config/velmora/user.ini";
}

}  // namespace

std::string GetString(std::string_view key, std::string_view name, std::string_view absent, bool* present) {
    return ini::GetString(File(), key, name, absent, present);
}
int GetInt(std::string_view key, std::string_view name, int absent) {
    return ini::GetInt(File(), key, name, absent);
}
bool SetString(std::string_view key, std::string_view name, std::string_view value) {
    if (!files::Exists(File()))
        files::Write(File(), "", true);  // keys lie here: nobody else may read them
    return ini::SetString(File(), key, name, value);
}
bool SetInt(std::string_view key, std::string_view name, int value) {
    return SetString(key, name, std::to_string(value));
}
bool Delete(std::string_view key, std::string_view name) {
    return ini::DeleteKey(File(), key, name);
}

}  // namespace userstore

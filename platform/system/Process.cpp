/*
 * Starts, finds and ends programs by means of posix_spawn, /proc and process descriptors. Start()
 * leaves each new program to a thread of Watch(), which collects it and records its end in a
 * ProcessObject; this wakes whoever waits for the handle, and ExitCode() reads the result. The
 * variables set by SetOwnVariable() are kept with their earlier values, from which Start() builds
 * the environment of the new program. IsRunning() and FindByPath() both search a fresh List().
 */
#include "platform/system/Process.h"

#include <dirent.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Sync.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

extern char** environ;

namespace process {
namespace {

std::string ReadLink(const std::string& link) {
    char target[4096];
    const ssize_t length = readlink(link.c_str(), target, sizeof target);
    std::string path(target, length > 0 ? length : 0);
    constexpr std::string_view c_replaced = " (deleted)";  // an update wrote a new file under a running program
    // Without the cut, FindByPath() would miss a program whose file was replaced while it runs.
    if (path.ends_with(c_replaced))
        path.resize(path.size() - c_replaced.size());
    return path;
}

std::string WithoutExe(std::string_view name) {
    // "Updater.exe", "bin/UPDATER" and "updater" all become "updater".
    return text::Lower(text::Lower(paths::Extension(name)) == ".exe" ? paths::Stem(name) : paths::FileName(name));
}

// Once done it stays done, so later waits return at once too. Both fields are written under the
// lock of the waits.
class ProcessObject : public waits::Object {
public:
    bool IsReady() const override { return isDone; }
    bool isDone = false;
    int exitCode = -1;
};

struct OwnVariables {
    std::mutex lock;
    // The value from before the first SetOwnVariable() of each name; nullopt when the variable did
    // not exist.
    std::map<std::string, std::optional<std::string>, std::less<>> before;
};

// Also asked while modules are loaded.
OwnVariables& TheOwnVariables() {
    static OwnVariables& variables = *new OwnVariables;
    return variables;
}

std::vector<std::string> EnvironmentOfOthers() {
    std::vector<std::string> environment;
    OwnVariables& own = TheOwnVariables();
    const std::lock_guard lock(own.lock);
    // Leaves out what we set ourselves; the loop below adds the earlier values. If X was "a" and
    // is now "b", others get "X=a"; if X did not exist, they get no X.
    for (char** variable = environ; *variable; ++variable) {
        const std::string_view text = *variable;
        if (!own.before.contains(text.substr(0, text.find('='))))
            environment.emplace_back(text);
    }
    for (const auto& [name, value] : own.before) {
        if (value)
            environment.push_back(name + "=" + *value);
    }
    return environment;
}

// The pointers lead into `texts`, which must stay alive and unchanged while they are used. The
// null at the end marks where the list stops.
std::vector<char*> PointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

// Waits on a thread of its own: the program must be collected even when nobody asks for it.
void Watch(pid_t id, const std::shared_ptr<ProcessObject>& object) {
    // The thread holds the object itself, so the handle may be closed while the program still
    // runs.
    std::thread([id, object] {
        int status = 0;
        while (waitpid(id, &status, 0) < 0 && errno == EINTR) {
        }
        // Both fields change in one step, so a thread woken by the end also finds the exit code.
        waits::Change(*object, [&] {
            object->isDone = true;
            object->exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        });
    }).detach();
}

}  // namespace

std::vector<Info> List() {
    std::vector<Info> all;
    DIR* directory = opendir("/proc");
    while (const dirent* entry = directory ? readdir(directory) : nullptr) {
        // Names that are no numbers, such as "self", give 0 and are skipped.
        const int id = atoi(entry->d_name);
        if (id <= 0)
            continue;
        const std::string path = paths::FromNative(ReadLink("/proc/" + std::string(entry->d_name) + "/exe"));
        std::string name = paths::FileName(path);
        // The link is unreadable for programs of other users and missing for kernel threads. The
        // name in comm is cut to 15 characters by the kernel.
        if (name.empty())
            name = text::Trim(files::Read("/proc/" + std::string(entry->d_name) + "/comm"));
        if (!name.empty())
            all.push_back({id, name, path});
    }
    if (directory)
        closedir(directory);
    return all;
}

bool IsRunning(std::string_view name) {
    const std::string wanted = WithoutExe(name);
    for (const Info& info : List()) {
        if (!wanted.empty() && text::Lower(info.name) == wanted)
            return true;
    }
    return false;
}

std::vector<int> FindByPath(std::string_view path) {
    std::vector<int> found;
    // There and back again brings the path into the letter case and slashes of the disk, as /proc
    // shows it.
    const std::string wanted = paths::FromNative(paths::Native(path));
    for (const Info& info : List()) {
        if (!info.path.empty() && info.path == wanted && info.id != getpid())
            found.push_back(info.id);
    }
    return found;
}

HANDLE Start(std::string_view program, const std::vector<std::string>& arguments, std::string_view folder) {
    const std::string file = paths::Native(program);
    // Folders need a check of their own, since they usually have the execute permission too.
    if (file.empty() || access(file.c_str(), X_OK) != 0 || files::IsFolder(program)) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    // By convention the first argument is the program itself.
    std::vector<std::string> texts = {file};
    for (const std::string& argument : arguments)
        texts.push_back(text::GbkToUtf8(argument));
    std::vector<std::string> environment = EnvironmentOfOthers();

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // Applies to the new program alone; our own working directory stays as it is.
    const std::string place = folder.empty() ? file.substr(0, file.rfind('/') + 1) : paths::Native(folder);
    posix_spawn_file_actions_addchdir_np(&files, place.c_str());
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;  // a thread that blocks signals must not hand that on
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    // In a session of its own the program does not get the signals of our terminal, such as
    // Ctrl+C.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
    pid_t id = 0;
    // Reports errors by its result, not through errno. The two pointer lists are temporaries that
    // last until the call has returned.
    const int result =
        posix_spawn(&id, file.c_str(), &files, &attributes, PointersTo(texts).data(), PointersTo(environment).data());
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    if (result != 0) {
        SetLastError(ERROR_ACCESS_DENIED);
        return nullptr;
    }
    const auto object = std::make_shared<ProcessObject>();
    // The program may end before the handle exists; the object then is done already and the first
    // wait returns at once.
    Watch(id, object);
    return waits::Open(object);
}

void SetOwnVariable(const char* name, const std::string& value) {
    OwnVariables& own = TheOwnVariables();
    const std::lock_guard lock(own.lock);
    const char* const before = getenv(name);
    // Keeps the first value only: after A, B and C in turn, other programs still get A. The text
    // is copied here because setenv may invalidate what getenv returned.
    own.before.try_emplace(name, before ? std::optional<std::string>(before) : std::nullopt);
    setenv(name, value.c_str(), 1);
}

std::string VariableOfOthers(const char* name) {
    OwnVariables& own = TheOwnVariables();
    const std::lock_guard lock(own.lock);
    const auto before = own.before.find(name);
    if (before != own.before.end())
        return before->second.value_or("");
    const char* const value = getenv(name);
    return value ? value : "";
}

int ExitCode(HANDLE process) {
    const auto object = std::dynamic_pointer_cast<ProcessObject>(waits::Find(process));
    int code = -1;
    // Changes nothing; it serves to read the code under the lock under which Watch() writes it.
    if (object)
        waits::Change(*object, [&] { code = object->exitCode; });
    return code;
}

bool End(int id, DWORD milliseconds) {
    // By descriptor: a number may belong to another process by the time we end it hard.
    const int process = id > 1 && id != getpid() ? static_cast<int>(syscall(SYS_pidfd_open, id, 0)) : -1;
    // Ids up to 1 and our own are refused. A process that has ended and been collected already
    // gives no descriptor either, so the answer for it is false.
    if (process < 0)
        return false;
    const auto isGone = [process](int time) {
        pollfd ended{process, POLLIN, 0};
        // The descriptor becomes readable when the process ends; a time of 0 only looks.
        return poll(&ended, 1, time) > 0;
    };
    // In short turns, so that a window thread serves what the ending program sends it.
    const auto waitFor = [&](DWORD time) {
        const HANDLE never = CreateEvent(nullptr, TRUE, FALSE);
        // The time is counted in turns of 20 ms and so is rounded up: 50 gives three turns, at 0,
        // 20 and 40.
        for (DWORD passed = 0; passed < time && !isGone(0); passed += 20)
            WaitForSingleObject(never, 20);
        CloseHandle(never);
        return isGone(0);
    };
    bool gone = syscall(SYS_pidfd_send_signal, process, SIGTERM, nullptr, 0) == 0 && waitFor(milliseconds);
    // Also tried when SIGTERM could not be sent. Even a killed process needs a moment to go, hence
    // the second wait.
    if (!gone)
        gone = syscall(SYS_pidfd_send_signal, process, SIGKILL, nullptr, 0) == 0 && waitFor(3000);
    close(process);
    return gone;
}

// The system writes no core file, and whoever is handed the dump instead gets it without memory. The client's own crash
// report holds none anyway.
void KeepMemoryOutOfDumps() {
    if (rlimit limit; getrlimit(RLIMIT_CORE, &limit) == 0) {
        // Only the soft limit drops; the hard one is passed back as it was read. Programs started
        // later inherit the limit.
        limit.rlim_cur = 0;
        setrlimit(RLIMIT_CORE, &limit);
    }
    std::ofstream("/proc/self/coredump_filter") << "0";
}

std::vector<std::string> SplitArguments(std::string_view line) {
    std::vector<std::string> arguments;
    std::string current;
    bool quoted = false;
    // Tells an empty argument from none: a "" "b c" gives three arguments, the second of them
    // empty.
    bool begun = false;
    const char* const end = line.data() + line.size();
    for (const char* at = line.data(); at < end;) {
        const size_t bytes = text::CharBytes(at, end);
        // Must come before the test for a plain quotation mark. Any other backslash is an ordinary
        // character, so paths keep theirs.
        if (*at == '\\' && at + 1 < end && at[1] == '"') {
            current += '"';
            begun = true;
            at += 2;
        } else if (*at == '"') {
            quoted = !quoted;
            begun = true;
            ++at;
        } else if (!quoted && (*at == ' ' || *at == '\t')) {
            if (begun)
                arguments.push_back(std::exchange(current, {}));
            begun = false;
            ++at;
        } else {
            // Whole characters are copied, so a second byte that looks like a backslash is never
            // examined by itself.
            current.append(at, bytes);
            begun = true;
            at += bytes;
        }
    }
    // The last argument has no blank behind it. A quotation that is never closed reaches to the
    // end of the line.
    if (begun)
        arguments.push_back(current);
    return arguments;
}

}  // namespace process

DWORD GetCurrentProcessId() {
    return getpid();
}

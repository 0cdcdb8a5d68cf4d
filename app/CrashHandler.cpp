/*
 * Catches fatal signals, writes a text dump, starts the program again as a reporter and lets the
 * process die by the same signal. Install() prepares what would be risky after a crash: it builds
 * the paths, loads what backtrace() needs and sets up the signal stack, and only then registers
 * OnCrash(). From there control runs through WriteDump() and StartReporter(), with Text assembling
 * strings in fixed buffers. Crashes on several threads pass one at a time, and the last one
 * through ends the process.
 */
#include "app/CrashHandler.h"

#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <ucontext.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <ctime>
#include <memory>

#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"

// A crashed process can trust nothing: what follows uses prepared texts and plain system calls only.

namespace {

constexpr int SIGNALS[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

struct Prepared {
    char folder[1024];  // of the dumps
    char product[128];  // Velmora_V5_2_0_1
    char program[1024];
    long zone;  // seconds east of UTC
};
Prepared g_prepared;
std::atomic<bool> g_dumps{true}, g_dialog{true};
std::atomic<int> g_crashes{0}, g_inHandler{0};
std::atomic_flag g_busy = ATOMIC_FLAG_INIT;

// --- Texts without a library -----------------------------------------------------------------------------------------

struct Text {
    char bytes[2048];
    size_t length = 0;

    Text& Add(const char* text) {
        while (*text && length + 1 < sizeof bytes)
            bytes[length++] = *text++;
        bytes[length] = '\0';
        return *this;
    }
    // Digits come out in reverse and are then turned round. The parameter digits is the least
    // width, filled with zeros: 7 with digits 2 gives 07, and 0 with digits 1 gives 0.
    Text& Add(unsigned long number, unsigned base = 10, int digits = 1) {
        char reversed[32];
        int count = 0;
        for (; number || count < digits; number /= base)
            reversed[count++] = "0123456789abcdef"[number % base];
        while (count && length + 1 < sizeof bytes)
            bytes[length++] = reversed[--count];
        bytes[length] = '\0';
        return *this;
    }
    void Write(int file) {
        const ssize_t written = write(file, bytes, length);
        (void)written;
        // Empties the buffer, so one Text serves several parts of the dump.
        length = 0;
    }
};

// Year, month and day from the days since 1970; the C library's own conversion takes a lock.
void AddTime(Text& name) {
    const long now = time(nullptr) + g_prepared.zone;
    const long days = now / 86400, seconds = now % 86400;
    // Counts from 1 March of the year 0 in eras of 400 years, or 146097 days, so that a leap day
    // falls at the end of a year. Day 0 gives z 719468, era 4 and dayOfEra 135080.
    const long z = days + 719468, era = z / 146097, dayOfEra = z - era * 146097;
    const long yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const long dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    // Months count from March. In the same example yearOfEra is 369, dayOfYear 306 and shifted 10,
    // so month is 1, the year 369 + 1600 + 1 = 1970 and the day 306 - 306 + 1 = 1.
    const long shifted = (5 * dayOfYear + 2) / 153, month = shifted < 10 ? shifted + 3 : shifted - 9;
    name.Add(yearOfEra + era * 400 + (month <= 2)).Add("-").Add(month, 10, 2).Add("-");
    name.Add(dayOfYear - (153 * shifted + 2) / 5 + 1, 10, 2).Add("-").Add(seconds / 3600, 10, 2).Add("-");
    name.Add(seconds / 60 % 60, 10, 2).Add("-").Add(seconds % 60, 10, 2);
}

// --- The dump --------------------------------------------------------------------------------------------------------

void CopyFile(const char* from, int to) {
    const int source = open(from, O_RDONLY | O_CLOEXEC);
    char buffer[4096];
    for (ssize_t size; source >= 0 && (size = read(source, buffer, sizeof buffer)) > 0;)
        size = write(to, buffer, static_cast<size_t>(size));
    close(source);
}

void WriteDump(const char* path, int signal, const siginfo_t& info, const ucontext_t& context) {
    const int file = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    Text text;
    text.Add(g_prepared.product).Add("\nsignal ").Add(static_cast<unsigned long>(signal));
    text.Add(" code ").Add(static_cast<unsigned>(info.si_code)).Add(" address 0x");
    text.Add(reinterpret_cast<unsigned long>(info.si_addr), 16).Add(" thread ");
    text.Add(static_cast<unsigned long>(syscall(SYS_gettid))).Add("\n\nregisters\n");
#ifdef __x86_64__
    for (const greg_t value : context.uc_mcontext.gregs)
        text.Add("0x").Add(static_cast<unsigned long>(value), 16, 16).Add("\n");
#else
    (void)context;
#endif
    text.Add("\nstack\n").Write(file);
    void* frames[128];
    // Writes straight to the descriptor; backtrace_symbols() would allocate memory, and the heap
    // may be damaged.
    backtrace_symbols_fd(frames, backtrace(frames, 128), file);
    text.Add("\nmemory\n").Write(file);
    CopyFile("/proc/self/maps", file);
    close(file);
}

// --- The signal ------------------------------------------------------------------------------------------------------

void StartReporter(const char* dumpName, bool ask) {
    Text dump;
    dump.Add("crash_dump=").Add(dumpName);
    char askWord[] = "crash_ask=0";
    askWord[sizeof askWord - 2] = ask ? '1' : '0';
    char* arguments[] = {g_prepared.program, dump.bytes, askWord, nullptr};
    const pid_t child = static_cast<pid_t>(syscall(SYS_fork));  // without the library's handlers
    if (child != 0)
        return;
    // The signal being handled is blocked here, and the mask survives execv(), so without this the
    // reporter would start with that signal blocked.
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    setsid();
    execv(g_prepared.program, arguments);
    // Reached only if execv() fails; _exit() runs no exit handlers of the crashed program.
    _exit(127);
}

void OnCrash(int signal, siginfo_t* info, void* context) {
    // Counted before the wait, so a thread that has finished its dump knows that others are still
    // queued and does not end the process under them.
    ++g_inHandler;
    while (g_busy.test_and_set())  // crashes on several threads, one after another
        usleep(1000);
    const int number = ++g_crashes;
    Text name;
    name.Add(g_prepared.product).Add("(");
    AddTime(name);
    name.Add(")").Add(static_cast<unsigned long>(number)).Add(".dmp");
    Text path;
    path.Add(g_prepared.folder).Add(name.bytes);
    WriteDump(path.bytes, signal, *info, *static_cast<ucontext_t*>(context));
    // Only the first crash may ask, or several crashing threads would each bring up a dialog.
    StartReporter(name.bytes, g_dialog && number == 1);
    g_busy.clear();
    if (--g_inHandler > 0)
        pause();  // the last one ends the process
    // The end that the system gives such a process, for whoever started it.
    ::signal(signal, SIG_DFL);
    sigset_t unblocked;
    sigemptyset(&unblocked);
    sigaddset(&unblocked, signal);
    // The signal is still blocked inside its handler, so raise() leaves it pending and the
    // unblocking delivers it with the default action. _exit() remains for the case that the
    // process survives that.
    raise(signal);
    pthread_sigmask(SIG_UNBLOCK, &unblocked, nullptr);
    _exit(128 + signal);
}

void Copy(char* to, size_t size, const std::string& from) {
    to[from.copy(to, size - 1)] = '\0';
}

}  // namespace

void crash::Install() {
    IVersionDefine& version = *IVersionDefine::instance();
    CString product = version.GetProductName(version.GetEdition()) + "_V" + version.GetVersion();
    product.Replace(".", "_");
    const std::string folder = paths::BinFolder() + "Record/";
    files::MakeFolders(folder);
    Copy(g_prepared.folder, sizeof g_prepared.folder, paths::Native(folder) + "/");
    Copy(g_prepared.product, sizeof g_prepared.product, product.Str());
    Copy(g_prepared.program, sizeof g_prepared.program, paths::Native(paths::ProgramFile()));
    const time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    g_prepared.zone = local.tm_gmtoff;

    void* first[1];
    backtrace(first, 1);  // loads what it needs
    CoverThisThread();
    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : SIGNALS)
        sigaction(signal, &action, nullptr);
}

namespace {

class SignalStack {
public:
    SignalStack() {
        stack_t stack{};
        stack.ss_sp = m_bytes.get();
        stack.ss_size = SIZE;
        sigaltstack(&stack, nullptr);
    }
    ~SignalStack() {
        // Runs before m_bytes is freed, so that the system lets go of the memory first.
        stack_t none{};
        none.ss_flags = SS_DISABLE;
        sigaltstack(&none, nullptr);
    }

private:
    static constexpr size_t SIZE = 64 * 1024;
    const std::unique_ptr<char[]> m_bytes = std::make_unique<char[]>(SIZE);
};

}  // namespace

void crash::CoverThisThread() {
    // Built on a thread's first call and destroyed when the thread ends; later calls change
    // nothing.
    static thread_local SignalStack s_stack;
    (void)s_stack;
}

void crash::SetDumpsEnabled(bool enabled) {
    // Enabling does nothing: Install() sets the handlers, and once they are removed below only
    // Install() brings them back.
    if (enabled)
        return;
    for (const int signal : SIGNALS)
        ::signal(signal, SIG_DFL);
}

void crash::SetDialogEnabled(bool enabled) {
    g_dialog = enabled;
}

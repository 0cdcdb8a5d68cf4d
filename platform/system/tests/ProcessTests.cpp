/*
 * Checks starting, finding and ending of programs, the splitting of arguments, module lookups,
 * rounding and version records, against the real system. Children are ordinary programs under
 * /bin, and their exit code carries the verdict back. The program also serves as its own test
 * object: the version record it declares is read back from its own file. The process and module
 * tests need a Unix system with /tmp and the PlatformBase library loaded.
 */
#include "platform/system/Process.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/system/Module.h"
#include "platform/system/Paths.h"
#include "platform/system/Sync.h"

extern "C" __attribute__((visibility("default"))) int OwnFunction() {
    return 1;
}
VERSION_RECORD("Velmora", "5.2.0.1");

TEST(Process, StartsWithoutAShellAndTellsTheEnd) {
    // The program test exits with 0 here only if it gets exactly three arguments and the outer two
    // are equal. A shell in between would split at the blank and the semicolon.
    const HANDLE process = process::Start("/bin/test", {"a b;$HOME", "=", "a b;$HOME"});
    ASSERT_TRUE(process);
    EXPECT_EQ(WaitForSingleObject(process, 10000), WAIT_OBJECT_0);
    EXPECT_EQ(process::ExitCode(process), 0);
    CloseHandle(process);
    EXPECT_FALSE(process::Start("/bin/no-such-program", {}));
}

TEST(Process, OtherProgramsGetTheEnvironmentAsItWas) {
    setenv("VELMORA_TEST_SET", "before", 1);
    // Two rounds, since the second call must not take "ours" for the value to give back to
    // children.
    for (const char* value : {"ours", "ours again"}) {
        process::SetOwnVariable("VELMORA_TEST_SET", value);
        process::SetOwnVariable("VELMORA_TEST_UNSET", value);
    }
    EXPECT_STREQ(getenv("VELMORA_TEST_SET"), "ours again");
    setenv("VELMORA_TEST_OTHER", "kept", 1);
    // ${NAME-none} gives none only for a variable that is unset; an empty one would give nothing
    // and fail the comparison.
    const char c_check[] =
        "test \"$VELMORA_TEST_SET-${VELMORA_TEST_UNSET-none}-$VELMORA_TEST_OTHER\" = before-none-kept";
    const HANDLE process = process::Start("/bin/sh", {"-c", c_check});
    EXPECT_EQ(WaitForSingleObject(process, 10000), WAIT_OBJECT_0);
    EXPECT_EQ(process::ExitCode(process), 0);
    CloseHandle(process);
}

TEST(Process, IsFoundByPathAndEnded) {
    const std::string folder = "/tmp/velmora-process-" + std::to_string(GetCurrentProcessId());
    const std::string program = folder + "/Sleeper";
    ASSERT_TRUE(files::Copy("/bin/sleep", program));
    // Backslash and capitals differ from the path on disk on purpose: Start has to find the file
    // all the same.
    const HANDLE process = process::Start(folder + "\\SLEEPER", {"60"});
    ASSERT_TRUE(process);
    EXPECT_TRUE(process::IsRunning("sleeper.exe"));
    EXPECT_FALSE(process::IsRunning("no-such-program"));
    const std::vector<int> found = process::FindByPath(program);
    ASSERT_EQ(found.size(), 1u);
    // A wait of 0 ms only asks: the child must still run, or End would prove nothing.
    EXPECT_EQ(WaitForSingleObject(process, 0), WAIT_TIMEOUT);
    EXPECT_TRUE(process::End(found[0], 5000));
    EXPECT_EQ(WaitForSingleObject(process, 5000), WAIT_OBJECT_0);
    EXPECT_TRUE(process::FindByPath(program).empty());
    EXPECT_FALSE(process::End(GetCurrentProcessId(), 0));
    CloseHandle(process);
    files::Delete(program);
    // rmdir takes only an empty folder, so the program has to be deleted first.
    rmdir(folder.c_str());
}

TEST(Process, SplitsArguments) {
    EXPECT_EQ(process::SplitArguments(R"( restart "a b" x\"y "" "昞")"),
              (std::vector<std::string>{"restart", "a b", "x\"y", "", "昞"}));
}

TEST(Module, AnswersOnlyItsOwnFunctions) {
    const HMODULE program = GetModuleHandle(nullptr);
    EXPECT_EQ(program, ThisModule());
    // MulDiv can be called from here, as the Machine test does, yet it is not the program's own; a
    // plain dlsym would also search the libraries the program depends on.
    EXPECT_EQ(GetProcAddress(program, "MulDiv"), nullptr);
    const HMODULE base = GetModuleHandle("C:\\any\\platformbase.DLL");
    ASSERT_TRUE(base);
    EXPECT_NE(base, program);
    EXPECT_EQ(base, ModuleOfAddress(GetProcAddress(base, "_Z12GetLastErrorv")));
    EXPECT_EQ(GetProcAddress(base, "malloc"), nullptr);
    EXPECT_EQ(paths::FileName(GetModuleFileName(base)), "PlatformBase.so");
    EXPECT_EQ(LoadLibrary("uxtheme.dll"), nullptr);
    EXPECT_NE(GetModuleError(), "");
    const HMODULE again = LoadLibrary("PlatformBase.dll");
    EXPECT_EQ(again, base);
    EXPECT_TRUE(FreeLibrary(again));
}

TEST(Machine, RoundsAndReadsVersionRecords) {
    // Halves go away from zero: 3.5 becomes 4 and -3.5 becomes -4. A result beyond 32 bits and a
    // divisor of zero both give -1.
    EXPECT_EQ(MulDiv(7, 1, 2), 4);
    EXPECT_EQ(MulDiv(-7, 1, 2), -4);
    EXPECT_EQ(MulDiv(INT32_MAX, 2, 1), -1);
    EXPECT_EQ(MulDiv(1, 1, 0), -1);
    VersionRecord record;
    ASSERT_TRUE(ReadVersionRecord(paths::ProgramFile(), record));
    EXPECT_EQ(record.product, "Velmora");
    EXPECT_EQ(record.version, "5.2.0.1");
    EXPECT_FALSE(ReadVersionRecord(GetModuleFileName(GetModuleHandle("PlatformBase.dll")), record));
}

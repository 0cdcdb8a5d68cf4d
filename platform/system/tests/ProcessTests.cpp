#include "platform/system/Process.h"

#include <gtest/gtest.h>

#include "platform/system/Machine.h"
#include "platform/system/Module.h"
#include "platform/system/Paths.h"
#include "platform/system/Sync.h"

extern "C" __attribute__((visibility("default"))) int OwnFunction() { return 1; }
VERSION_RECORD("Velmora", "5.2.0.1");

TEST(Process, StartsWithoutAShellAndTellsTheEnd) {
    const HANDLE process = process::Start("/bin/test", {"a b;$HOME", "=", "a b;$HOME"});
    ASSERT_TRUE(process);
    EXPECT_EQ(WaitForSingleObject(process, 10000), WAIT_OBJECT_0);
    EXPECT_EQ(process::ExitCode(process), 0);
    CloseHandle(process);
    EXPECT_FALSE(process::Start("/bin/no-such-program", {}));
}

TEST(Process, IsFoundByPathAndEnded) {
    const std::string program = paths::FromNative(paths::Native("/bin/sleep"));
    const HANDLE process = process::Start(program, {"300"});
    ASSERT_TRUE(process);
    EXPECT_TRUE(process::IsRunning("SLEEP.exe"));
    EXPECT_FALSE(process::IsRunning("no-such-program"));
    EXPECT_EQ(process::ExitCode(process), -1);
    int ended = 0;
    for (const process::Info& info : process::List()) {
        if (info.name == "sleep" && info.path.ends_with("/sleep"))
            ended = ended ? ended : info.id;
    }
    EXPECT_GT(ended, 0);
    CloseHandle(process);
}

TEST(Process, SplitsArguments) {
    EXPECT_EQ(process::SplitArguments(R"( restart "a b" x\"y "" "昞")"),
              (std::vector<std::string>{"restart", "a b", "x\"y", "", "昞"}));
}

TEST(Module, AnswersOnlyItsOwnFunctions) {
    const HMODULE program = GetModuleHandle(nullptr);
    EXPECT_EQ(program, ThisModule());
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

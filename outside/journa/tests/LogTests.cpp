#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <thread>

#include "outside/journa/LogFile.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

std::vector<std::string> Lines(const std::string& path) {
    std::vector<std::string> lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    return lines;
}

constinit CQXLoggerWrapper testLog("Test");

// Writes before main() begins and after it has ended.
struct Early {
    Early() { testLog.Error("early"); }
    ~Early() { testLog.Error("late"); }
} early;

}  // namespace

TEST(LogFile, KeepsTheLinesOfTwoThreadsAndTwoProgramsWhole) {
    TemporaryInstallation folder;
    const std::string path = folder.Folder() + "/log/a.log";
    LogFile ours(path, 1 << 30), others(path, 1 << 30);
    std::vector<std::thread> writers;
    for (int writer = 0; writer < 2; ++writer)
        writers.emplace_back([&, writer] {
            for (int i = 0; i < 50000; ++i)
                (writer ? ours : others).Add(std::to_string(writer) + " " + std::to_string(i) + " end\n");
        });
    for (std::thread& writer : writers)
        writer.join();

    std::map<int, int> next;
    for (const std::string& line : Lines(path)) {
        const int writer = line[0] - '0';
        ASSERT_EQ(line, std::to_string(writer) + " " + std::to_string(next[writer]++) + " end");
    }
    EXPECT_EQ(next[0] + next[1], 100000);
}

TEST(LogFile, BeginsAnewAtItsLimitWithoutLosingALine) {
    TemporaryInstallation folder;
    const std::string path = folder.Folder() + "/a.log";
    LogFile ours(path, 1000), others(path, 1000);
    for (int i = 100; i < 500; ++i)
        (i % 3 ? ours : others).Add(std::to_string(i) + " 5678\n");
    std::vector<std::string> lines;
    for (const char* name : {"/a.3.log", "/a.2.log", "/a.1.log", "/a.log"}) {
        const std::vector<std::string> part = Lines(folder.Folder() + name);
        EXPECT_LE(part.size(), 112u);
        lines.insert(lines.end(), part.begin(), part.end());
    }
    ASSERT_GT(lines.size(), 300u);
    EXPECT_EQ(lines.back(), "499 5678");
    EXPECT_EQ(lines.front(), std::to_string(500 - lines.size()) + " 5678");
    EXPECT_FALSE(files::Exists(folder.Folder() + "/a.4.log"));
}

TEST(LogFile, NeverFailsWhereItCannotWrite) {
    LogFile log("/proc/none/a.log", 1000);
    log.Add("x\n");
}

TEST(CQXLoggerWrapper, WritesWhatTheLevelAllowsInOneLine) {
    const std::string path = paths::Native("bin\\log\\corvalen.log");
    EXPECT_TRUE(testLog.IsEnabledFor(20000));
    EXPECT_FALSE(testLog.IsEnabledFor(10000));
    testLog.FormatLog(40000, "%d>%s ", "%s %I64d", 12, "Do", CString("成交%d\r\n2024"), 5000000000LL);
    testLog.Info("here %s", "too");
    testLog.Debug("not this");
    const std::vector<std::string> lines = Lines(path);
    ASSERT_GE(lines.size(), 2u);
    const std::string first = lines[lines.size() - 2], second = lines.back();
    EXPECT_TRUE(first.ends_with(u8"] 40000 Test 12>Do 成交%d  2024 5000000000")) << first;
    EXPECT_TRUE(second.ends_with("TestBody here too")) << second;
    EXPECT_EQ(first[4], '-');
    EXPECT_EQ(first.find(" ["), 23u);
}

TEST(GetQxLogger, GivesOneLoggerForAName) {
    EXPECT_EQ(GetQxLogger("Orderix"), GetQxLogger("Orderix"));
    EXPECT_NE(GetQxLogger("Orderix"), GetQxLogger("Valtri"));
}

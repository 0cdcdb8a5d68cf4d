/*
 * Tests file access, path lookup, INI files and the choice between an installation and a user's
 * own copy, on real files in a temporary installation. Simple tests write by relative name and
 * compare what is read or listed. Those about users and copies repeat the start of the program, as
 * the chosen folder is state of the whole process, and need root to take on the part of another
 * user. Whatever lies outside the fixture, such as environment variables and the lists of files
 * set aside or unsaved, is put back or emptied by the tests themselves.
 */
#include "platform/system/Files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <functional>
#include <thread>

#include "BuildFolders.h"
#include "platform/system/Ini.h"
#include "platform/system/OwnFolder.h"
#include "platform/system/Paths.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

// A file system without hard links, as on a USB stick.
extern "C" int link(const char*, const char*) noexcept {
    // Defined here, this takes the place of the C library's function for the whole test program,
    // not just for the tests on setting aside.
    errno = EPERM;
    return -1;
}

// Relative names are looked up in the temporary installation, while m_folder serves the calls that
// need a native path. m_installation must stay declared first, because m_folder is initialized
// from it.
class Files : public testing::Test {
protected:
    const TemporaryInstallation m_installation;
    const std::string m_folder = m_installation.Folder();
};

TEST_F(Files, AreFoundWithAnySeparatorAndLetterCase) {
    ASSERT_TRUE(files::Write("System\\运行\\昞.xml", "x"));
    // What exists is answered as it is spelled on disk. A part that does not exist, such as
    // New/a.txt below, keeps the caller's spelling, so that it can be created under that name.
    EXPECT_EQ(paths::Native("system/运行\\昞.XML"), m_folder + u8"/System/运行/昞.xml");
    EXPECT_EQ(files::Read("SYSTEM\\运行\\昞.xml"), "x");
    EXPECT_EQ(paths::Native("system\\New\\a.txt"), m_folder + "/System/New/a.txt");
    EXPECT_EQ(Gbk(paths::FileName("a\\昞.tar.xml")), "昞.tar.xml");
    EXPECT_EQ(Gbk(paths::Folder("a\\昞")), "a\\");
    EXPECT_EQ(Gbk(paths::Stem("a\\昞.tar.xml")), "昞.tar");
}

TEST_F(Files, AreReplacedWholeOrNotAtAll) {
    ASSERT_TRUE(files::Write("a.txt", "old"));
    // A new file would get 0644 under the common umask 022, so finding 0640 afterwards shows that
    // the rights of the replaced file were carried over.
    chmod((m_folder + "/a.txt").c_str(), 0640);
    ASSERT_TRUE(files::Write("a.txt", "new"));
    struct stat status;
    stat((m_folder + "/a.txt").c_str(), &status);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    EXPECT_EQ(files::Read("a.txt"), "new");
    ASSERT_TRUE(files::MakeFolders("folder/inner"));
    EXPECT_FALSE(files::Write("folder", "x"));
    // The two are a.txt and folder itself; inner lies one level deeper and is not counted.
    EXPECT_EQ(files::Find("*").size(), 2u);  // nothing half written is left

    const std::string aside = files::SetAside("a.txt");
    EXPECT_EQ(files::Read(aside), "new");
    EXPECT_FALSE(files::Exists("a.txt"));
    // Setting aside a missing file answers an empty name and adds nothing to the list, which is
    // handed out once and is then empty.
    EXPECT_EQ(files::SetAside("a.txt"), "");
    EXPECT_EQ(files::TakeSetAside(), std::vector{aside});
    EXPECT_TRUE(files::TakeSetAside().empty());
}

TEST_F(Files, AreSetAsideOnAnyFileSystemAndNeverOverEarlierOnes) {
    for (const char* content : {"first", "second"}) {
        // Setting aside frees the name, so the second round writes a.xml afresh. It then needs a
        // name other than a.xml.damaged1, which must still hold "first" at the end.
        ASSERT_TRUE(files::Write("a.xml", content));
        EXPECT_EQ(files::Read(files::SetAside("a.xml")), content);
    }
    EXPECT_EQ(files::SetAside("a.xml"), "");
    EXPECT_EQ(files::Read("a.xml.damaged1"), "first");
    EXPECT_EQ(files::Find("*").size(), 2u);
    // Empties the list, which outlives the fixture: a test that compares the whole of it, as the
    // one above does, would find these names too.
    files::TakeSetAside();
}

TEST_F(Files, LeftoversOfKilledSavesGoWithTheNextSave) {
    // Temporary names carry a process number. The parent is alive, so its file must stay; 99999999
    // lies above the highest number Linux gives out, so that file has no living owner and goes,
    // though it belongs to b.txt and a.txt is being saved. The file with this process's own number
    // must go as well, and notes.new stays because it lacks the pattern.
    const std::string own = "a.txt." + std::to_string(getpid()) + "-1.new";
    const std::string ofTheLiving = "a.txt." + std::to_string(getppid()) + "-1.new";
    for (const std::string& name : {own, ofTheLiving, std::string("b.txt.99999999-7.new"), std::string("notes.new")})
        std::ofstream(m_folder + "/" + name) << "half";
    ASSERT_TRUE(files::Write("a.txt", "whole"));
    std::vector<std::string> left;
    for (const files::Entry& entry : files::Find("*"))
        left.push_back(entry.name);
    EXPECT_EQ(left, (std::vector<std::string>{"a.txt", ofTheLiving, "notes.new"}));
}

// A folder in its place keeps the file from being written, as a full disk does.
TEST_F(Files, AFailedSaveIsToldOnceEachTimeThatTheDiskIsFull) {
    // Drops what earlier tests left, since the counts below start from nothing.
    files::TakeUnsaved();
    for (const char* time : {"first", "second"}) {
        ASSERT_TRUE(files::MakeFolders("marks.xml"));
        // The first failure puts one name on the list, the second in a row none. The save that
        // succeeds at the end of the round makes the next failure count as new, so the second
        // round expects 1 and 0 again.
        for (const size_t told : {1, 0}) {
            EXPECT_FALSE(files::Save("marks.xml", "x"));
            EXPECT_EQ(files::TakeUnsaved().size(), told) << time;
        }
        std::filesystem::remove(m_folder + "/marks.xml");
        EXPECT_TRUE(files::Save("marks.xml", "x"));
        ASSERT_TRUE(files::Delete("marks.xml"));
    }
}

TEST_F(Files, TheUsersCopyOfAnInstallationFollowsItAndKeepsHisOwn) {
    // Installs a file with a date of its own; a negative daysAgo lies in the future, so -1 means
    // tomorrow.
    const auto install = [this](const std::string& name, const char* content, int daysAgo) {
        const std::string file = "shared/system/" + name;
        ASSERT_TRUE(files::Write(file, content));
        std::filesystem::last_write_time(
            m_folder + "/" + file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(24 * daysAgo));
    };
    // Brings the copy up to date and joins the five contents in the order of the names, a blank
    // after each. A missing file reads as empty, so "1 own own 2  " ends in two blanks because
    // withdrawn is gone.
    const auto copies = [this] {
        std::string contents;
        EXPECT_TRUE(paths::CopyInstallation(m_folder + "/shared/", m_folder + "/own/"));
        for (const char* name : {"same", "his", "his-withdrawn", "replaced", "withdrawn"})
            contents += files::Read(std::string("own/system/") + name) + " ";
        return contents;
    };
    for (const char* name : {"same", "his", "his-withdrawn", "replaced", "withdrawn"})
        install(name, "1", 20);
    ASSERT_TRUE(files::Write("shared/bin/program", "1"));
    EXPECT_EQ(copies(), "1 1 1 1 1 ");
    // Programs are not copied, only the data beside them.
    EXPECT_FALSE(files::Exists("own/bin"));

    // Packages keep the date of their making: the next one is older than the copies, one put back even than its files.
    ASSERT_TRUE(files::Write("own/system/his", "own") && files::Write("own/system/his-withdrawn", "own"));
    // The first round's files are newer than the installed ones of 20 days ago but older than the
    // copies made just now; those of the second are older than both. replaced must follow each
    // time, to 2 and then 3, so a plain comparison with the copy's date would not do.
    for (const int daysAgo : {10, 30}) {
        install("his", "2", daysAgo);
        install("replaced", daysAgo == 10 ? "2" : "3", daysAgo);
        files::Delete("shared/system/his-withdrawn");
        files::Delete("shared/system/withdrawn");
        // The second start finds nothing new installed and must leave everything as the first did.
        for (int start = 0; start < 2; ++start)
            EXPECT_EQ(copies(), daysAgo == 10 ? "1 own own 2  " : "1 own own 3  ");
    }
    // The user's own version gives way to an installed one dated after it, here tomorrow. One that
    // returns after it was withdrawn is taken even with a date 40 days back.
    install("his", "4", -1);
    install("his-withdrawn", "5", 40);
    EXPECT_EQ(copies(), "1 4 5 3  ");

    // Nobody knows any more what the copies were made of.
    files::Delete("own/copies.txt");
    ASSERT_TRUE(files::Write("own/system/lmrconfig/ServerUser.xml", "his logins"));
    install("lmrconfig/ServerUser.xml", "another's", -1);
    install("same", "6", 30);
    EXPECT_EQ(copies(), "6 4 5 3  ");
    EXPECT_EQ(files::Read("own/system/lmrconfig/ServerUser.xml"), "his logins");
}

constexpr int c_user = 65534;  // an ordinary one, as root may write to every installation

// The plain system call changes this thread only.
static void AsOrdinaryUser(const std::function<void()>& act) {
    // Real, effective and saved ids all change, so the thread cannot become root again and is
    // thrown away after the act. The join keeps the caller from going on meanwhile, as both use
    // the same variables and the same installation folder.
    std::jthread([&] {
        // A failed ASSERT leaves just this lambda, so act is skipped rather than run as root.
        ASSERT_EQ(syscall(SYS_setresuid, c_user, c_user, c_user), 0);
        act();
    }).join();
}

TEST_F(Files, WhatOneUserSavesInAnInstallationReachesNoOther) {
    if (getuid() != 0)
        GTEST_SKIP() << "only root can give a file away";
    const std::string shared = m_folder + "/shared", data = m_folder + "/data";
    const char* const names[] = {"system/lmrconfig/TechKLineUser.xml",
                                 "system/lmrconfig/ColorFont/KZRFontUser.xml",
                                 "system/lmrconfig/formula.xml",
                                 "system/lmrsetting/UnsentGroups.json",
                                 "system/lmrsetting/guide.ini",
                                 "system/lmrsetting/UseTime.dat",
                                 "system/lmrconfig/ServerUser.xml.damaged1",
                                 "public/layout/self/mine.xml",
                                 "sound/bell.wav"};
    ASSERT_TRUE(files::Write("shared/system/lmrconfig/Server.xml", "installed") && files::MakeFolders("data"));
    // The ordinary user must be able to create his copy in data, and 0755 on the folder above lets
    // him reach it.
    ASSERT_EQ(chown(data.c_str(), c_user, c_user), 0);
    ASSERT_EQ(chmod(m_folder.c_str(), 0755), 0);
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    // Stands for a start of the program: sets the shared installation, lets
    // EnsureWritableInstallation decide, and answers the folder chosen. It has to run after each
    // change of user, or the previous user's choice would still hold.
    const auto start = [&] {
        paths::SetInstallationFolder(shared);
        EXPECT_TRUE(paths::EnsureWritableInstallation());
        EXPECT_EQ(files::Read("system/lmrconfig/Server.xml"), "installed");
        return paths::Native(paths::InstallationFolder());
    };
    for (const int rights : {0755, 0777}) {  // who may read it only, and who may write to it
        const auto save = [&](const char* content, bool isOwner) {
            for (const char* name : names)
                EXPECT_TRUE(files::Write(name, content)) << name;
            // Only the owner writes ServerUser.xml, so finding "newer" in it at the end of the
            // round shows that the other user's saves went elsewhere.
            if (isOwner) {
                EXPECT_TRUE(files::Write("system/lmrconfig/ServerUser.xml", content, true));
            }
        };
        chmod(shared.c_str(), rights);
        EXPECT_EQ(start(), shared + "/");
        save("the owner's", true);
        AsOrdinaryUser([&] {
            EXPECT_EQ(start(), data + "/velmora/");
            // In the first round his copy is new and must hold none of the owner's files. In the
            // second, with 0777, it still has what he saved in the first.
            for (const char* name : names)
                EXPECT_EQ(files::Read(name), rights == 0755 ? "" : "his") << name;
            save("his", false);
        });
        EXPECT_EQ(start(), shared + "/");
        save("newer", true);
        // Dated an hour ahead, the owner's files are newer than the other user's, and even so they
        // must not replace his.
        for (const char* name : names)
            std::filesystem::last_write_time(shared + "/" + name,
                                             std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
        AsOrdinaryUser([&] {
            EXPECT_EQ(start(), data + "/velmora/");
            for (const char* name : names)
                EXPECT_EQ(files::Read(name), "his") << name;
        });
        EXPECT_EQ(start(), shared + "/");
        EXPECT_EQ(files::Read("system/lmrconfig/ServerUser.xml"), "newer");
    }
    // The folder still has the rights 0777 of the last round. Once ServerUser.xml is out of the
    // way the ordinary user is sent to the shared folder itself, so it was this file that kept him
    // out before, not the rights.
    ASSERT_NE(files::SetAside("system/lmrconfig/ServerUser.xml"), "");
    files::TakeSetAside();
    AsOrdinaryUser([&] { EXPECT_EQ(start(), shared + "/") << "nobody works there any more"; });
    unsetenv("XDG_DATA_HOME");
}

TEST_F(Files, OnAStickThatBecameReadOnlyTheUserFindsWhatHeSavedThere) {
    if (getuid() != 0)
        GTEST_SKIP() << "only root can become an ordinary user";
    auto date = std::filesystem::file_time_type::clock::now();
    constexpr char c_his[] = "system/aUser.xml", c_waiting[] = "system/lmrsetting/UnsentGroups.json",
                   c_ofAccount[] = "user/a.xml", c_ids[] = "system/lmrsetting/BlockNameToID.fi";
    const std::string stick = m_folder + "/stick";
    ASSERT_TRUE(files::Write("stick/sound/bell.wav", "another's") && files::MakeFolders("stick/system"));
    // Only these folders change hands. sound and bell.wav remain root's, which makes the sound
    // another user's file that must not come along into the copy.
    for (const std::string& folder : {m_folder, stick, stick + "/system"})
        ASSERT_EQ(chown(folder.c_str(), c_user, c_user), 0);
    setenv("XDG_DATA_HOME", (m_folder + "/data").c_str(), 1);
    AsOrdinaryUser([&] {
        const auto start = [&] {
            paths::SetInstallationFolder(stick);
            EXPECT_TRUE(paths::EnsureWritableInstallation());
            return paths::Native(paths::InstallationFolder());
        };
        EXPECT_EQ(start(), stick + "/");
        EXPECT_TRUE(files::Write(c_his, "his", true) && files::Write(c_waiting, "{}"));
        EXPECT_TRUE(files::Write(c_ofAccount, "his"));
        // Closing the top folder is enough to make the next start leave the stick; system below it
        // keeps its rights.
        chmod(stick.c_str(), 0555);
        // A file named user stands where the copy needs a folder for user/a.xml, so copying fails.
        // The second try shows that what the first left behind is not taken for a complete copy.
        const std::string wall = m_folder + "/data/velmora/user";
        EXPECT_TRUE(files::Write(wall, "no folder"));
        for (int times = 0; times < 2; ++times)
            EXPECT_FALSE(paths::EnsureWritableInstallation()) << "without all that is his";
        files::Delete(wall);
        EXPECT_EQ(start(), m_folder + "/data/velmora/");
        EXPECT_EQ(files::Read(c_his) + files::Read(c_ofAccount), "hishis");
        EXPECT_FALSE(files::Exists(c_waiting)) << "the server would get it twice";
        EXPECT_FALSE(files::Exists("sound/bell.wav"));
        // A further start must not fetch the stick's older version over what was saved in the
        // copy.
        EXPECT_TRUE(files::Write(c_his, "newer"));
        start();
        EXPECT_EQ(files::Read(c_his), "newer");

        // Opens the stick, works there as the given account and closes it again. The date moves on
        // by an hour with each file: after the first call aUser.xml is one hour ahead, bUser.xml
        // and the empty BlockNameToID.fi two.
        const auto workOnTheStick = [&](const char* content, const char* owner) {
            chmod(stick.c_str(), 0755);
            EXPECT_EQ(start(), stick + "/");
            for (const char* name : {c_his, "system/bUser.xml"}) {
                EXPECT_TRUE(files::Write(name, content));
                std::filesystem::last_write_time(stick + "/" + name, date += std::chrono::hours(1));
            }
            EXPECT_TRUE(files::Write(paths::c_filesOwner, owner) && files::Write(c_ids, ""));
            std::filesystem::last_write_time(stick + "/" + c_ids, date);
            chmod(stick.c_str(), 0555);
            EXPECT_EQ(start(), m_folder + "/data/velmora/");
        };
        EXPECT_TRUE(files::Write(c_ids, "his"));
        workOnTheStick("newest", "first account");
        EXPECT_EQ(files::Read(c_his), "newest");
        EXPECT_EQ(files::Find("system/aUser.xml.before*").size(), 1u) << "what he saved in the copy";
        EXPECT_EQ(files::Read(c_ids), "his") << "each version brings an empty one";
        // What was taken from the stick once is not taken again: a file deleted in the copy stays
        // deleted, and "his since" stays although the stick's file is dated an hour ahead.
        files::Delete("system/bUser.xml");
        EXPECT_TRUE(files::Write(c_his, "his since"));
        start();
        EXPECT_EQ(files::Read(c_his), "his since") << "older by the stick's clock";
        EXPECT_FALSE(files::Exists("system/bUser.xml"));
        // These files are newer still, but the stick now names another account than the one whose
        // files were taken over, so the copy keeps its own.
        workOnTheStick("another's", "second account");
        EXPECT_EQ(files::Read(c_his), "his since");
    });
    unsetenv("XDG_DATA_HOME");
}

TEST_F(Files, TheUsersCopyIsFoundUnderAnEarlierName) {
    if (getuid() != 0)
        GTEST_SKIP() << "only root can give a file away";
    ASSERT_TRUE(files::Write("shared/system/aUser.xml", "another's"));
    // The earlier copy lies in Velmora, with a capital letter, and must win over the installed
    // file of the same name. The user is given its folders and the one above, so that he can
    // rename and create there.
    ASSERT_TRUE(files::Write("data/Velmora/copies.txt", "") && files::Write("data/Velmora/system/aUser.xml", "his"));
    for (const char* folder : {"", "/data", "/data/Velmora", "/data/Velmora/system"})
        ASSERT_EQ(chown((m_folder + folder).c_str(), c_user, c_user), 0);
    ASSERT_EQ(chown((m_folder + "/data/Velmora/copies.txt").c_str(), c_user, c_user), 0);
    setenv("XDG_DATA_HOME", (m_folder + "/data").c_str(), 1);
    paths::SetInstallationFolder(m_folder + "/shared");
    AsOrdinaryUser([&] {
        // The first start has to bring the old copy to velmora; the second finds it there and must
        // answer the same.
        for (int start = 0; start < 2; ++start) {
            paths::SetInstallationFolder(m_folder + "/shared");
            EXPECT_TRUE(paths::EnsureWritableInstallation());
            EXPECT_EQ(paths::Native("system/aUser.xml"), m_folder + "/data/velmora/system/aUser.xml");
            EXPECT_EQ(files::Read("system/aUser.xml"), "his");
        }
    });
    unsetenv("XDG_DATA_HOME");
}

// Or no release and no second user would get it.
TEST(UsersFiles, AreNoSoundsOfTheInstallation) {
    // Walks the folder in the source tree, so a sound added there is checked without a change
    // here. An extra one, like bell.wav above, does count as a user's.
    for (const auto& sound : std::filesystem::directory_iterator(VELMORA_SOURCE_DIR "/install/sound"))
        EXPECT_FALSE(paths::IsUsersFile("sound/" + sound.path().filename().string())) << sound.path();
}

TEST_F(Files, AreNotDeletedForAModuleOfAnotherFolder) {
    const char* bin = getenv("VELMORA_BIN");
    // Copied, because setenv may invalidate what getenv returned; afterwards bin only tells
    // whether the variable was set.
    const std::string before = bin ? bin : "";
    setenv("VELMORA_BIN", (m_folder + "/bin").c_str(), 1);
    ASSERT_TRUE(files::Write("bin/Packer.so", "x"));
    // A module asked for as a DLL is found as the .so in the VELMORA_BIN folder, in any letter
    // case. Deleting is stricter: the name in public must not reach the module in bin, while the
    // one in bin removes Packer.so.
    EXPECT_TRUE(files::Exists("packer.DLL"));
    EXPECT_FALSE(files::Delete("public\\Packer.dll"));
    EXPECT_TRUE(files::Delete("bin\\Packer.dll"));
    EXPECT_FALSE(files::Exists("bin/Packer.so"));
    bin ? setenv("VELMORA_BIN", before.c_str(), 1) : unsetenv("VELMORA_BIN");
}

TEST_F(Files, AreListedInOrder) {
    for (const char* name : {"b.xml", "A.XML", "c.txt", "x.xml.bak", "昞.xml"})
        files::Write(name, "");
    std::vector<std::string> names;
    // The pattern ignores letter case but must fit the whole name, so x.xml.bak is left out.
    for (const files::Entry& entry : files::Find("*.Xml"))
        names.push_back(entry.name);
    EXPECT_EQ(names, (std::vector<std::string>{"A.XML", "b.xml", "昞.xml"}));
    EXPECT_EQ(files::Find("*.*").size(), 5u);
}

TEST_F(Files, IniKeepsOrderCommentsAndQuotes) {
    files::Write("a.ini", "; first\r\n[Two]\r\nb=2\r\nA = \" x \"\r\n\r\n[one]\r\n昞=亅\r\n");
    EXPECT_EQ(ini::Sections("a.ini"), (std::vector<std::string>{"Two", "one"}));
    EXPECT_EQ(ini::Keys("a.ini", "two"), (std::vector<std::string>{"b", "A"}));
    EXPECT_EQ(ini::GetString("a.ini", "TWO", "a"), " x ");
    EXPECT_EQ(Gbk(ini::GetString("a.ini", "One", "昞")), "亅");
    EXPECT_EQ(ini::GetInt("a.ini", "two", "c", 7), 7);
    // An existing key is changed in its place and takes the new spelling, b=2 becoming B=3. A new
    // key goes behind the last one of its section, before the blank line.
    EXPECT_TRUE(ini::SetInt("a.ini", "two", "B", 3));
    // The line feed is written as a blank; otherwise [one] would start a line of its own and read
    // as a section.
    EXPECT_TRUE(ini::SetString("a.ini", "two", "c", "\"q\"\n[one]"));
    EXPECT_TRUE(ini::DeleteKey("a.ini", "Two", "a"));
    EXPECT_EQ(files::Read("a.ini"), "; first\r\n[Two]\r\nB=3\r\nc=\"q\" [one]\r\n\r\n[one]\r\n昞=亅\r\n");

    EXPECT_TRUE(WritePrivateProfileString("new", "k", " v ", "b.ini"));
    // Room for two characters and the closing zero: " v " is cut to " v", and the answer 2 does
    // not count the zero.
    char buffer[3];
    EXPECT_EQ(GetPrivateProfileString("new", "k", "", buffer, sizeof buffer, "b.ini"), 2u);
    EXPECT_STREQ(buffer, " v");
}

/*
 * Checks the helpers that touch files, settings, menu entries, text encodings and colours. The
 * tests that need files run in a temporary installation with a neighbouring folder outside it,
 * which shows whether a deletion went too far. Those on texts and colours need no such set-up.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "helpers/text/Drawing.h"
#include "helpers/text/IniSettings.h"
#include "helpers/text/Paths.h"
#include "helpers/text/Programs.h"
#include "helpers/text/Texts.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

class InFolder : public testing::Test {
protected:
    InFolder() {
        files::Write(m_folder + "/outside/keep.txt", "x");
        paths::SetInstallationFolder(m_folder + "/client");
        files::MakeFolders(m_folder + "/client");
    }
    // Must stay declared before m_folder, which is initialised from it.
    const TemporaryInstallation m_installation;
    const std::string m_folder = m_installation.Folder();
};

TEST_F(InFolder, DeletesOnlyBelowTheInstallation) {
    EXPECT_EQ(GetFolderByKind(4), m_folder + "/client/bin/lmrdata/");
    EXPECT_EQ(GetFolderByKind(11), "");
    ASSERT_TRUE(EnsureFileExists(GetFolderByKind(FOLDER_DATA) + "a\\b.txt"));
    // The link in bin leads out of the installation. Deleting bin must remove the link without
    // following it, so keep.txt has to survive.
    ASSERT_EQ(symlink((m_folder + "/outside").c_str(), (m_folder + "/client/bin/link").c_str()), 0);

    EXPECT_FALSE(DeleteFolderTree("../outside"));
    EXPECT_FALSE(DeleteFolderTree("bin\\link"));
    EXPECT_FALSE(DeleteFolderTree("/"));
    EXPECT_FALSE(DeleteFolderTree(GetModulePath()));
    EXPECT_TRUE(DeleteFolderTree("bin\\"));
    // The folder is already gone by now, and that counts as success.
    EXPECT_TRUE(DeleteFolderTree("bin"));
    EXPECT_FALSE(files::Exists("bin"));
    EXPECT_TRUE(files::Exists(m_folder + "/outside/keep.txt"));
}

TEST_F(InFolder, IniSettingsTellAbsentFromZero) {
    int number = 5;
    EXPECT_FALSE(WriteIniString("a", "b", "1", "x.ini"));
    EXPECT_FALSE(ReadIniInt("a", "b", number, "x.ini"));
    // A failed read sets the number to 0, so only the return value tells a missing key from a
    // stored zero.
    EXPECT_EQ(number, 0);
    files::Write("x.ini", "[a]\nlast=2147483647\nzero=0\n");
    // The largest int reads as absent even when it is in the file.
    EXPECT_FALSE(ReadIniInt("a", "last", number, "x.ini"));
    EXPECT_TRUE(ReadIniInt("a", "zero", number, "x.ini"));
    const CString text('x', 1000);
    EXPECT_TRUE(WriteIniString("a", "long", text, "x.ini"));
    CString read;
    EXPECT_TRUE(ReadIniString("a", "long", read, "x.ini"));
    EXPECT_EQ(read, text);
    CStringArray keys;
    EXPECT_TRUE(ReadIniKeys("A", keys, "x.ini"));
    // The section name matches without regard to case; the keys are last, zero and long.
    EXPECT_EQ(keys.GetSize(), 3);
}

TEST_F(InFolder, FindsProgramsByTheirMenuEntries) {
    // Points the search for menu entries at the test's own folder; it is unset at the end so that
    // later tests do not inherit it.
    setenv("XDG_DATA_HOME", (m_folder + "/client").c_str(), 1);
    files::Write("applications/委托/Trade.desktop", u8"[Desktop Entry]\nExec=\"/opt/交易/Xiadan\" %U\n");
    CMapStringToString wanted, found;
    EXPECT_FALSE(FindProgramShortcuts(wanted, found));
    wanted.SetAt("委托", "xiadan.exe");
    wanted.SetAt("none", "xiadan.exe");
    EXPECT_TRUE(FindProgramShortcuts(wanted, found));
    // "none" has no menu entry and is left out. The path found has lost its quotes and the %U.
    EXPECT_EQ(found.GetCount(), 1);
    EXPECT_EQ(found["委托"], "/opt/交易/Xiadan");
    unsetenv("XDG_DATA_HOME");
}

TEST(Texts, SplitsConvertsAndMatchesByCharacter) {
    CStringArray pieces;
    EXPECT_EQ(SplitString("a,,b", ",", pieces), 2);
    // The second byte of 亅 in GBK is 0x7C, the same as "|". A split by bytes would tear the
    // character apart.
    EXPECT_EQ(SplitString("亅|b;", "|;", pieces), 2);
    EXPECT_EQ(pieces[0], "亅");
    CString text;
    ToTraditionalChinese("证券", text);
    // The traditional text comes out in Big5, not in GBK.
    EXPECT_EQ(text, "\xC3\xD2\xA8\xE9");
    ToSimplifiedChinese(CString(text), text);
    EXPECT_EQ(text, "证券");
    EXPECT_TRUE(RegexMatch("^.{2}[0-9]+$", "证券12"));
    // The pattern has to cover the whole text, and one that does not compile matches nothing. An
    // empty pattern accepts everything.
    EXPECT_FALSE(RegexMatch("[0-9]", "12"));
    EXPECT_FALSE(RegexMatch("(", "("));
    EXPECT_TRUE(RegexMatch("", "x"));
}

TEST(Texts, BlendsColours) {
    // Half of 255 is 127.5, cut off to 0x7F. Percentages above 100 count as 100.
    EXPECT_EQ(BlendColor(0x000000, 0xFFFFFF, 50), 0x7F7F7Fu);
    EXPECT_EQ(BlendColor(0x000000, 0xFFFFFF, 150), 0xFFFFFFu);
    EXPECT_EQ(BlendColor(0xFF0000, 0x000000, 100), 0x000000u);
}

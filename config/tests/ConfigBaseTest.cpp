/*
 * Checks the layered XML file on which the settings rest. A question goes through the user's file,
 * the installed file and the built-in document in this order, and the first that has the attribute
 * answers; changes go only to the user's file. The tests write files directly, load a CConfigBase
 * over them and then look at both its answers and the disk. Changes reach the disk by Save, by
 * SaveSoon through the message queue, or when the object ends.
 */
#include "config/core/ConfigBase.h"

#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "config/tests/TestInstallation.h"
#include "outside/sharedon/PackedText.h"
#include "platform/user/Message.h"

namespace {

constexpr char c_installed[] = "system/lmrconfig/Some.xml";
// Load derives this name from the installed one when it gets no path for the user's file.
constexpr char c_user[] = "system/lmrconfig/SomeUser.xml";

class ConfigBase : public TestInstallation {
protected:
    // The values tell the layers apart: x of C is 1 in the built-in document and 2 in the
    // installed file, t and D exist only in the former and F only in the latter.
    ConfigBase() {
        Default(
            7, "<A name='a' k='1'><B><C x='1' t='默认'/><D x='5'/></B></A><E><I id='1' v='10'/><I id='2' v='20'/></E>");
        Install(c_installed, "<A name='a' k='2'><B><C x='2'/></B></A><F x='3'/>");
    }

    void Open(CConfigBase& file, int compressed = 0, bool secret = false) {
        file.Load(7, c_installed, "", compressed, secret);
    }
    // What a new process reads.
    int ReadAgain(const char* path, const char* attribute, const char* name = "", const char* value = "") {
        // A second object shares nothing with the first but the disk. The -1 marks an answer that
        // no layer gave.
        CConfigBase file;
        Open(file);
        return file.GetInt(path, attribute, -1, name, value);
    }
};

TEST_F(ConfigBase, TheFirstLayerThatHasTheAttributeAnswers) {
    files::Write(c_user, Document("<A><B><C t=''/></B></A>"));
    CConfigBase file;
    Open(file);
    EXPECT_EQ(file.GetInt("//A/B/C", "x", -1), 2);
    // The user's t is empty and the installed C has none, so the search goes on to the built-in
    // text: an empty value does not count as an answer.
    EXPECT_EQ(file.GetString("//A/B/C", "t"), "默认");
    EXPECT_EQ(file.GetInt("//D", "x", -1), 5);
    // The element exists in the last layer and lacks only the attribute, which gives 0. The
    // caller's -1 is for a missing element.
    EXPECT_EQ(file.GetInt("//D", "none", -1), 0);
    EXPECT_EQ(file.GetInt("//None", "x", -1), -1);
    EXPECT_EQ(file.GetInt("//F", "none", -1), -1);  // the last layer has no such element
    EXPECT_EQ(file.GetInt("//E/I", "v", -1, "id", "2"), 20);
    // Naming a layer asks it alone, so the installed 2 is passed over.
    EXPECT_EQ(file.GetInt("//A/B/C", "x", -1, "", "", defaultLayer), 1);
}

TEST_F(ConfigBase, AChangeIsFoundAgainAndTheInstalledFileStays) {
    const std::string installed = files::Read(c_installed);
    {
        // Nobody calls Save in this block: the changes are written when the object ends at the
        // closing brace.
        CConfigBase file;
        Open(file);
        EXPECT_EQ(file.SetInt("//A/B/C", "x", 9), 1);
        EXPECT_EQ(file.SetInt("//E/I", "v", 21, "id", "2"), 1);
        EXPECT_EQ(file.SetString("//E/I", "v", "中\"'<&\n文", "id", "1"), 1);
        // Setting a value does not create an element that no layer has. It is refused with 0.
        EXPECT_EQ(file.SetInt("//None", "x", 1), 0);
    }
    CConfigBase file;
    Open(file);
    EXPECT_EQ(file.GetInt("//A/B/C", "x", -1), 9);
    EXPECT_EQ(file.GetInt("//E/I", "v", -1, "id", "2"), 21);
    EXPECT_EQ(file.GetString("//E/I", "v", "", "id", "1"), "中\"'<&\n文");
    EXPECT_EQ(file.IsModified(), 0);
    EXPECT_EQ(files::Read(c_installed), installed);

    const std::string own = files::Read(c_user);
    EXPECT_NE(own.find("encoding=\"GB2312\""), std::string::npos);
    // The 2 shows that the copied ancestor comes from the installed file, as the built-in A has
    // k='1'.
    EXPECT_NE(own.find("<A name=\"a\" k=\"2\">"), std::string::npos);  // ancestors come with their attributes
    EXPECT_EQ(own.find("<D"), std::string::npos);                      // and nothing that was not changed
    // The changed element itself gets just the attribute that was set, so t of C still follows the
    // built-in document.
    EXPECT_EQ(own.find("t="), std::string::npos);
}

TEST_F(ConfigBase, NothingIsWrittenWithoutAChange) {
    {
        CConfigBase file;
        Open(file);
    }
    EXPECT_FALSE(files::Exists(c_user));
}

TEST_F(ConfigBase, ValuesWithQuotesChooseOnlyTheirOwnElement) {
    // Put between double quotes as it is, this would turn the condition into id="a" or "1"="1" and
    // match each I.
    const char* value = "a\" or \"1\"=\"1";
    CConfigBase file;
    Open(file);
    EXPECT_EQ(file.FindNodeByAttr("//E/I", "id", value), nullptr);
    EXPECT_EQ(file.RemoveUserNode("//E/I", "id", value), 0);
    // The element has to exist before SetInt can find it.
    ASSERT_NE(file.GetOrCreateUserNode("//E/I", "id", value), nullptr);
    EXPECT_EQ(file.SetInt("//E/I", "v", 5, "id", value), 1);
    file.Save();
    EXPECT_EQ(ReadAgain("//E/I", "v", "id", value), 5);
    EXPECT_EQ(ReadAgain("//E/I", "v", "id", "1"), 10);
}

TEST_F(ConfigBase, ADamagedUserFileIsSetAside) {
    // The closing tags of A and root are missing. The 7 must not be used, although it could be
    // read before the fault.
    files::Write(c_user, "<root><A><B><C x='7'/></B>");
    CConfigBase file;
    Open(file);
    EXPECT_EQ(file.GetInt("//A/B/C", "x", -1), 2);
    EXPECT_FALSE(files::Exists(c_user));
    // The pattern finds the file under its new name. Its content must be untouched, so that the
    // user's settings can still be recovered by hand.
    const auto kept = files::Find("system/lmrconfig/SomeUser*");
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(files::Read(kept[0].path), "<root><A><B><C x='7'/></B>");
}

TEST_F(ConfigBase, AKilledSaveLeavesTheOldOrTheNewFile) {
    for (int i = 0; i < 100; ++i) {
        const pid_t child = fork();
        // The child alternates between 1 and 2 (3 - 1 = 2, 3 - 2 = 1) and saves each time. It
        // never leaves the loop, so it cannot run on into the code of the parent.
        if (child == 0) {
            CConfigBase file;
            Open(file);
            for (int value = 1;; value = 3 - value) {
                file.SetInt("//D", "x", value);
                file.Save();
            }
        }
        // The wait grows from 500 to 4163 microseconds, so that the kill meets different moments
        // of a save.
        usleep(500 + 37 * i);
        kill(child, SIGKILL);
        // The child must be gone before the file is read, or it could still be writing.
        waitpid(child, nullptr, 0);
        const int value = ReadAgain("//D", "x");
        // The built-in 5 is right only if the child was killed before its first save was complete,
        // and then there is no user file.
        EXPECT_TRUE(value == 1 || value == 2 || (value == 5 && !files::Exists(c_user))) << value;
    }
    EXPECT_EQ(files::Find("system/lmrconfig/*.damaged*").size(), 0u);
}

TEST_F(ConfigBase, AFailedSaveIsToldAndTriedAgain) {
    CConfigBase file;
    file.Load(7, c_installed, "blocked/SomeUser.xml", 0);
    files::Write("blocked", "a file where the folder should be");
    file.SetInt("//D", "x", 6);
    EXPECT_EQ(file.Save(), 0);
    // A failed save leaves the change pending. Without this the second Save would have no reason
    // to write.
    EXPECT_EQ(file.IsModified(), 1);
    files::Delete("blocked");
    EXPECT_EQ(file.Save(), 1);
    EXPECT_EQ(file.IsModified(), 0);
    EXPECT_TRUE(files::Exists("blocked/SomeUser.xml"));
}

TEST_F(ConfigBase, CompressedFilesAreReadInBothForms) {
    const std::string installed = files::Read(c_installed);
    files::Write(c_user, Document("<D x='8'/>"));
    // The built-in document is now packed while the user's file is plain, and one object has to
    // read both.
    m_language.documents[7] = packed::Pack(m_language.documents[7]);
    {
        CConfigBase file;
        Open(file, 1, true);
        EXPECT_EQ(file.GetInt("//D", "x", -1), 8);
        EXPECT_EQ(file.GetInt("//E/I", "v", -1), 10);
        struct stat rights;
        // Looked at before anything is saved: the rights must be narrow as soon as a secret file
        // is loaded.
        ASSERT_EQ(stat(paths::Native(c_user).c_str(), &rights), 0);
        EXPECT_EQ(rights.st_mode & 0777, 0600u);
        file.SetInt("//D", "x", 9);
    }
    std::string text;
    EXPECT_TRUE(packed::Unpack(files::Read(c_user), text));
    EXPECT_EQ(text.find('\n'), std::string::npos);
    // ReadAgain opens without the flag for compression and still reads the packed file, so reading
    // goes by the content and the flag matters for writing.
    EXPECT_EQ(ReadAgain("//D", "x"), 9);
    EXPECT_EQ(files::Read(c_installed), installed);
}

TEST_F(ConfigBase, TheUserFileStandsBesideTheInstalledOne) {
    CConfigBase ownOnly;
    // Neither a built-in document nor an installed file: the user's file is the only layer, and
    // its elements have to be added before values can be set.
    ownOnly.Load(0, "", "system/lmrconfig/formula.xml", 0);
    EXPECT_EQ(ownOnly.SetInt("//x", "v", 1), 0);
    ASSERT_NE(ownOnly.AddUserNode("//x", "id", "1"), nullptr);
    // Adding the same element again returns the existing one instead of a duplicate.
    EXPECT_EQ(ownOnly.AddUserNode("//x", "id", "1"), ownOnly.AddUserNode("//x", "id", "1"));
    EXPECT_EQ(ownOnly.SetInt("//x", "v", 1), 1);
    ownOnly.Save();
    EXPECT_TRUE(files::Exists("system/lmrconfig/formula.xml"));

    CConfigBase resourceOnly;
    resourceOnly.Load(7, "", "", 0);
    // Without an installed file the built-in document also answers for the installed layer.
    EXPECT_EQ(resourceOnly.GetInt("//D", "x", -1, "", "", installedLayer), 5);
    resourceOnly.SetInt("//D", "x", 6);
    resourceOnly.Save();
    EXPECT_TRUE(files::Exists("system/lmrconfig/User.xml"));
}

// A list is cleared and filled again within one handler: the disk sees only the whole new one.
TEST_F(ConfigBase, SavesWhenTheRunningHandlerIsThrough) {
    CConfigBase file;
    Open(file);
    TiXmlElement* list = file.GetOrCreateUserNode("//A/B");
    file.ClearChildren(list);
    file.SaveSoon();
    file.AddChild(list, "C");
    file.SaveSoon();
    EXPECT_FALSE(files::Exists(c_user));
    // GetMessage waits until a message is there. One message is enough for both calls of SaveSoon,
    // and the file is written while it is dispatched.
    MSG message;
    GetMessage(&message, nullptr, 0, 0);
    DispatchMessage(&message);
    EXPECT_NE(files::Read(c_user).find("<C"), std::string::npos);
}

TEST_F(ConfigBase, ReloadForgetsWhatWasNotSaved) {
    CConfigBase file;
    Open(file);
    file.SetInt("//D", "x", 6);
    file.Save();
    file.SetInt("//D", "x", 7);
    file.Reload();
    // Reload goes back to the last saved state, 6, and not to the built-in 5.
    EXPECT_EQ(file.GetInt("//D", "x", -1), 6);
    EXPECT_EQ(file.IsModified(), 0);
}

TEST_F(ConfigBase, AContextNarrowsPathsToItsElementFirst) {
    Install(c_installed, "<P><Item v='1'/></P><Q><Item v='2'/></Q><R/>");
    CConfigBase file;
    Open(file);
    ASSERT_EQ(file.SetContextByPath("//Q", "", "", installedLayer), 1);
    // Without the context the first Item of the document, with 1, would be found.
    EXPECT_EQ(file.GetInt("//Item", "v", -1), 2);
    // R lies outside Q: what the context does not contain is looked for in the whole document.
    EXPECT_NE(file.FindNode("//R", installedLayer), nullptr);
    // An element that does not belong to the layer's tree is refused as a context.
    TiXmlElement stranger("X");
    EXPECT_EQ(file.SetContextNode(&stranger, installedLayer), 0);
}

TEST_F(ConfigBase, ValuesAreReadWhileAListIsWritten) {
    CConfigBase file;
    Open(file);
    TiXmlElement* list = file.GetOrCreateUserNode("//A/B");
    std::atomic<bool> done = false;
    // Reads one list while the main thread clears and fills another in the same object. The value
    // must stay 20 throughout.
    std::thread reader([&] {
        while (!done)
            EXPECT_EQ(file.GetInt("//E/I", "v", -1, "id", "2"), 20);
    });
    for (int i = 0; i < 500; ++i) {
        file.ClearChildren(list);
        for (int k = 0; k < 20; ++k)
            file.SetNodeInt(file.AddChild(list, "C"), "x", k);
    }
    // Has to come before join, since the reader ends only when it sees this.
    done = true;
    reader.join();
}

TEST_F(ConfigBase, TextsHaveTheirOwnRoad) {
    Install(c_installed, "<Note>旧</Note>");
    CConfigBase file;
    Open(file);
    EXPECT_EQ(file.GetText("//Note/text()"), "旧");
    // The new text goes to the user's layer; the installed one can still be asked for by its
    // layer.
    EXPECT_EQ(file.SetText("//Note/text()", "新"), 1);
    EXPECT_EQ(file.GetText("//Note/text()"), "新");
    EXPECT_EQ(file.GetText("//Note/text()", "", "", installedLayer), "旧");
}

}  // namespace

/*
 * Checks the code that works on an installed folder: packing texts into files, reading XML,
 * finding files and running programs. Tests with the Installation fixture write sample files under
 * relative names, then hand the same names or the folder's full path to the library. Texts that
 * come back are compared as GBK, whatever encoding went in. The XML depth test and the version
 * test need no files and do without the fixture.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <memory>

#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/PackedText.h"
#include "outside/sharedon/Packwell.h"
#include "outside/sharedon/VersionDefine.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

// GoogleTest builds a new fixture object for each test, so a test starts with its own
// TemporaryInstallation and has to write the files it needs itself.
class Installation : public testing::Test {
protected:
    TemporaryInstallation m_installation;
};

TEST_F(Installation, PackedTextsComeBackWholeOrNotAtAll) {
    CPackwell& packer = CPackwell::GetInstance();
    ASSERT_EQ(packer.StrCompressToFile("<a>昞</a>", "a.dat"), 0);
    char* text = nullptr;
    int length = 0;
    ASSERT_EQ(packer.FileDecompressToStrEx("a.dat", &text, &length), 0);
    // The caller owns the returned buffer and has to free it with delete[].
    std::unique_ptr<char[]> owned(text);
    EXPECT_EQ(Gbk(text), "<a>昞</a>");
    EXPECT_EQ(length, 9);

    const std::string packed = files::Read("a.dat");
    // The file starts with the unpacked length in 8 bytes, lowest byte first. Here that is 9: 3
    // bytes for the opening tag, 2 for the GBK character, 4 for the closing tag. The explicit size
    // 8 keeps the zero bytes, at which the literal would otherwise end.
    EXPECT_EQ(packed.substr(0, 8), std::string("\x09\0\0\0\0\0\0\0", 8));
    std::string shorter = packed, longer = packed;
    shorter[0] = 8;
    longer[0] = 10;
    const std::string huge = std::string("\xFF\xFF\xFF\x7F\0\0\0\0", 8) + packed.substr(8);
    // Refused are a text that was never packed, a copy cut to 12 bytes, and stated lengths of 8,
    // 10 and 2147483647 before a body that unpacks to 9 bytes.
    for (const std::string& bad : {std::string("<?xml version=\"1.0\"?>"), packed.substr(0, 12), shorter, longer, huge})
        EXPECT_NE(packer.StrDeCompressToStr(bad.data(), static_cast<int>(bad.size()), &text, &length), 0);
    EXPECT_NE(packer.FileDecompressToStrEx("none.dat", &text, &length), 0);
}

TEST_F(Installation, XmlTextsAreGbkWhateverTheFileDeclares) {
    const std::string utf8 =
        u8"<?xml version=\"1.0\" encoding=\"UTF-8\"?><Url><API><昞 url=\"晎&amp;\"/><!-- x --><B/></API></Url>";
    const std::string gbk =
        "<?xml version=\"1.0\" encoding=\"gb2312\"?><Url><API><昞 url=\"晎&amp;\"/><B/></API></Url>";
    // The same document comes as UTF-8, as UTF-8 behind a byte order mark, and as GBK. Each is
    // read both plain and packed.
    for (const std::string& content : {utf8, "\xEF\xBB\xBF" + utf8, gbk}) {
        ASSERT_TRUE(files::Write("a.xml", content) && files::Write("a.dat", packed::Pack(content)));
        for (const bool compressed : {false, true}) {
            XmlHelper xml;
            ASSERT_TRUE(xml.LoadFromFile(compressed ? "a.dat" : "a.xml", compressed));
            const auto entries = xml.GetChildNode("/Url/API");
            // Two entries, because the comment between the elements in the UTF-8 text must not
            // count as a child.
            ASSERT_EQ(entries.size(), 2u);
            EXPECT_EQ(Gbk(entries[0]->ValueStr()), "昞");
            EXPECT_EQ(Gbk(xml.GetNodeAttrString(entries[0], "url")), "晎&");
            EXPECT_EQ(xml.GetNodeAttrInt(xml.GetNode("B"), "none", 4), 4);
        }
    }
    XmlHelper xml;
    EXPECT_FALSE(xml.LoadFromFile("none.xml", false));
    EXPECT_EQ(xml.GetNode("B"), nullptr);
}

TEST(XmlHelper, RefusesWhatWouldOverflowTheStack) {
    const auto parses = [](const std::string& opening, const std::string& closing, int count) {
        std::string head, tail;
        for (int i = 0; i < count; ++i) {
            head += opening;
            tail += closing;
        }
        TiXmlDocument document;
        return XmlHelper::Parse("<root>" + head + tail + "</root>", document);
    };
    EXPECT_TRUE(parses("<a>", "</a>", 200));
    // These 1000 repeats are siblings, so the depth does not grow. Tags inside an attribute, a
    // comment or CDATA must not be counted as openings.
    EXPECT_TRUE(parses("<a b='>'/><c></c><!-- <d> --><e><![CDATA[<f>]]></e>", "", 1000));
    // Here the depth really grows to 100000. The "/>" inside quotes and the closing tag inside the
    // comment close nothing, so a check that counted them would miss the nesting.
    for (const char* opening : {"<a>", "<a b='/>'>", "<a><!-- </a> -->"})
        EXPECT_FALSE(parses(opening, "</a>", 100000)) << opening;
}

TEST_F(Installation, FoldersHaveNoSeparatorAtTheirEnd) {
    IFilePath* folders = getFilePathObject();
    char buffer[260];
    EXPECT_GT(folders->GetFolderPath(buffer, sizeof buffer, 1), 0);
    EXPECT_EQ(buffer, m_installation.Folder());
    // A buffer that is too small gives 0 and an empty string, not a shortened path.
    EXPECT_EQ(folders->GetFolderPath(buffer, 5, 1), 0);
    EXPECT_STREQ(buffer, "");
}

TEST_F(Installation, FindsWhatAPatchLeftInAnyFolder) {
    files::Write("bin/0.CopyReNameFile", "x");
    files::Write("1.copyrenamefile", "x");
    files::Write("a.txt", "x");
    char found[2][260];
    // The match ignores case and reaches into subfolders: one file lies in bin, the other is
    // written in small letters.
    EXPECT_EQ(IFilePath::instance()->FindFiles(m_installation.Folder().c_str(), ".CopyReNameFile", found, 2), 2);
    // The last argument is the number of rows in the array, so the search has to stop there.
    EXPECT_EQ(IFilePath::instance()->FindFiles(m_installation.Folder().c_str(), ".CopyReNameFile", found, 1), 1);
}

TEST_F(Installation, StartsAndEndsOtherPrograms) {
    // A copy under its own path makes sure that ending the program and searching for it cannot hit
    // another sleep on this machine.
    ASSERT_TRUE(files::Copy("/bin/sleep", "sleeper"));
    ASSERT_EQ(chmod((m_installation.Folder() + "/sleeper").c_str(), 0700), 0);
    const std::string program = m_installation.Folder() + "/sleeper";
    // The quotes must be gone when the program gets its argument, since sleep rejects a number
    // with quotes around it.
    EXPECT_TRUE(IFilePath::instance()->StartProgram(program.c_str(), "\"300\"", 1));
    EXPECT_TRUE(IFilePath::instance()->EndProgram(program.c_str(), 1));
    EXPECT_TRUE(process::FindByPath(program).empty());
    EXPECT_FALSE(IFilePath::instance()->StartProgram("none.exe", "", 1));
}

TEST(VersionDefine, IsVelmoraWithoutSettings) {
    IVersionDefine* version = getIVersionDefineObject();
    EXPECT_EQ(version->GetEdition(), 5);
    EXPECT_TRUE(version->IsTesmirEdition());
    EXPECT_FALSE(version->IsSorvaneEdition());
    EXPECT_EQ(version->GetProductName(9), "Dravon");
    EXPECT_EQ(version->GetProductName(0), "Velmora");
}

/*
 * Checks how a skin is read, from single values up to whole themes out of folders, archives and
 * resources. The first tests call the parsers directly and need no window. Those based on Sources
 * load a skin themselves in a temporary installation, and compare the picture of a dialog or ask
 * whether its frame is plain. Those based on Bitmaps follow a picture of two pixels through colour
 * shifts. The shift and the loaded skin outlive a single call, so each test takes them back.
 */
#include <zip.h>

#include <filesystem>

#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Convert.h"
#include "skin/tests/Fixture.h"
#include "skin/theme/Document.h"

using namespace skin;

namespace {

// Makes rectangles comparable and readable in a failure, in the order left, top, right, bottom.
std::vector<int> Numbers(const RECT& rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}

TEST(Values, MalformedOnesReadAsTheirDefaults) {
    EXPECT_EQ(ParseColor("RGB(255,128,0)"), 0x0080FFu);
    // Numbers above 255 keep their low byte: 300 - 256 = 44, which is 0x2C. Red is the lowest byte
    // of the colour.
    EXPECT_EQ(ParseColor("RGB(300,0,0)"), 0x2Cu);
    EXPECT_EQ(ParseColor("0"), 0u);
    // An empty field is skipped, so the later numbers move up and the last place reads -1. Without
    // parentheses the first and last numbers are lost, as if those characters were the
    // parentheses: ",6,7," is left of the text.
    EXPECT_EQ(Numbers(ParseRect("(1,,3,4)")), (std::vector{1, 3, 4, -1}));
    EXPECT_EQ(Numbers(ParseRect("5,6,7,8")), (std::vector{6, 7, -1, -1}));
    // The mask joins the bits of several states: "over down" has one bit for each word, 2 and 4,
    // and "checkeddisable" has 0x10 and 8.
    for (const auto& [text, mask] : {std::pair("normal,checkednormal", 0x20u),
                                     {"checkeddisable", 0x18u},
                                     {"over down", 6u},
                                     {"ALL", 0u},
                                     {"", 512u}})
        EXPECT_EQ(ParseState(text), mask) << text;
}

TEST(Values, ALayoutCountsFromEitherEdge) {
    const RECT room{10, 0, 311, 100};
    // The room is 301 wide, so 201 pixels are left over, and half of them, rounded down, goes
    // before the 100: 10 + 100 = 110. Top and bottom are not given and fill the room.
    EXPECT_EQ(Numbers(Layout{.left = Layout::c_center, .width = 100}.In(room)), (std::vector{110, 0, 210, 100}));
    // The fields come in the order left, right, top, bottom. Negative ones count from the far
    // edge: 311 - 20 = 291 and 311 - 5 = 306.
    EXPECT_EQ(Numbers((Layout{-20, -5, 10, 50}).In(room)), (std::vector{291, 10, 306, 50}));
}

TEST(Colors, ShiftByHueSaturationAndBrightness) {
    // Full brightness goes only half the way: black rises by 127, and white falls by the same
    // amount to 128.
    EXPECT_EQ(Hsb::FromDegrees(0, 0, 100).Apply(RGB(0, 0, 0)), RGB(127, 127, 127));
    EXPECT_EQ(Hsb::FromDegrees(0, 0, -100).Apply(RGB(255, 255, 255)), RGB(128, 128, 128));
    EXPECT_EQ(Hsb::FromDegrees(0, -100, 0).Apply(RGB(255, 0, 0)), RGB(127, 127, 127));
    EXPECT_EQ(Hsb::FromDegrees(180, 0, 0).Apply(RGB(255, 0, 0)), RGB(0, 255, 252));
    EXPECT_EQ(Facette_SetColorHSB(RGB(1, 2, 3)), RGB(1, 2, 3));
    Facette_SetHSB(-180, -100, -100);  // all three stored as 0, and still a shift
    EXPECT_EQ(Facette_SetColorHSB(RGB(255, 255, 255)), RGB(128, 128, 128));
    // The shift belongs to the library and not to this test, so it has to be gone before the next
    // one.
    UnstallFacette();
}

// The cursor section stands before the others and is not taken, while a font size that is no
// number is only noted. A colour named with # is looked up among the colours read before it. The
// rectangle is the first item although a text is written ahead of it.
TEST(Document, SectionsCountInTheirOrderAndItemsByTheirKind) {
    const auto theme = ReadTheme(R"x(<theme><cursor><item id="early" value="#32649"/></cursor>
        <font><item id="bad" fontface="x" fontsize="abc"/></font><color><item id="red" value="RGB(255,0,0)"/></color>
        <constrol><item class="static" id="a" left="center"><attribute textColor="#red"/><text/><rectangle/></item></constrol></theme>)x",
                                 [](const std::string&) { return std::nullopt; });
    ASSERT_TRUE(theme);
    EXPECT_TRUE(theme->cursors.empty());
    EXPECT_TRUE(theme->hasBadFont);
    const CSkinElement& element = theme->elements.at(0);
    EXPECT_EQ(element.Color("textColor"), RGB(255, 0, 0));
    EXPECT_EQ(element.layout.left, Layout::c_center);
    EXPECT_EQ(element.items.at(0).kind, DirectUI_ItemDesc::RECTANGLE);
}

TEST(Document, ASlipCostsNoMoreThanItself) {
    // Wraps a fragment in a small but complete theme, so that only the fragment can be at fault.
    // The second argument never finds a file.
    const auto read = [](const std::string& attribute) {
        return ReadTheme("<theme><constrol><item class='edit' id='a'>" + attribute + "</item></constrol></theme>",
                         [](const std::string&) { return std::nullopt; });
    };
    // A name without a value stands for itself, the first of two equal names wins, and an
    // ampersand that starts no known escape stays as written, as does a reference with a capital
    // X. Escapes are undone once: what comes out of one is not read as another.
    for (const auto& [written, value] : {std::pair("told", "told"),
                                         {"told='1' told='2'", "1"},
                                         {"told='&#X41;'", "&#X41;"},
                                         {"told='R&D'", "R&D"},
                                         {"told='&lt;&#65;&#x42;&amp;amp;'", "<AB&amp;"}}) {
        // The comment in front holds an opened tag, which must not count as one.
        const auto theme = read(std::string("<!-- <b --><attribute ") + written + "/>");
        ASSERT_TRUE(theme) << written;
        EXPECT_EQ(theme->elements.at(0).Text("told"), value);
    }
    // 100,000 elements within one another, none of them closed. The reader has to refuse them
    // without running out of stack.
    std::string deep;
    for (int level = 0; level < 100'000; ++level)
        deep += "<b c>";
    // The length is given for the text with a zero byte in it, as it would otherwise end there.
    // Unlike the slips above, each of these makes the whole document unreadable.
    for (const std::string& damaged : {std::string("<b c"), std::string("<b c>"), std::string("<b c='>"),
                                       std::string("</b>"), std::string("<\0\1\2>", 5), deep})
        EXPECT_FALSE(read(damaged)) << damaged.substr(0, 10);
}

TEST(DrawnSkin, ItsAnimationMovesAndLeavesTheWindowAroundIt) {
    const CxImage logo((std::string(c_skinFolder) + "/Login/updater/updater.gif").c_str(), CXIMAGE_FORMAT_GIF);
    ASSERT_EQ(logo.GetNumFrames(), 12);
    // One place keeps its colour in all frames, one stays see-through, and one differs from frame
    // to frame. The remainder compares the last frame with the first: (11 + 1) % 12 = 0.
    for (int frame = 0; frame < 12; ++frame) {
        const CxImage& shown = *logo.GetFrame(frame);
        EXPECT_EQ(shown.GetPixelColor(17, 12), RGB(0xEA, 0x42, 0x2A)) << frame;
        EXPECT_EQ(shown.AlphaGet(20, 2), 0) << frame;
        EXPECT_NE(shown.GetPixelColor(82, 88), logo.GetFrame((frame + 1) % 12)->GetPixelColor(82, 88)) << frame;
    }
}

// Leaves out the loading and the dialog of its base, so that each test picks its own source. The
// test then calls Open and Skinned::TearDown itself, which also takes back the load. The
// installation is a member and lasts for the whole test, and relative paths lead into it.
class Sources : public Skinned {
protected:
    void SetUp() override {}
    void TearDown() override {}

    std::string Zip(const char* password) {
        const std::string path = m_installation.Folder() + "/" + (password ? "locked.zip" : "open.zip");
        zip_t* archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
        for (const auto& file : std::filesystem::recursive_directory_iterator(c_skinFolder)) {
            if (!file.is_regular_file())
                continue;
            // Entries are named relative to the skin's folder, as the theme document refers to
            // them.
            const auto index = zip_file_add(archive, file.path().lexically_relative(c_skinFolder).c_str(),
                                            zip_source_file(archive, file.path().c_str(), 0, 0), 0);
            // Without a password the files are stored as they are. The test with a damaged archive
            // relies on this, since it looks for a piece of the document in the archive's bytes.
            zip_set_file_compression(archive, index, password ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
            if (password)
                zip_file_set_encryption(archive, index, ZIP_EM_TRAD_PKWARE, password);
        }
        // The library reads the added files only now, so they have to be there until this call.
        zip_close(archive);
        return path;
    }

    // The picture of a dialog under what was loaded; the skin goes afterwards.
    std::vector<uint32_t> Look() {
        Open();
        Add("Button", 0, IDOK);
        hand::Settle();
        const gdi::PixelsPtr picture = hand::Picture(m_dialog);
        Skinned::TearDown();
        return {picture->Row(0), picture->Row(picture->Height() - 1)};
    }

    TemporaryInstallation m_installation;
};

TEST_F(Sources, AllGiveTheSameLook) {
    ASSERT_TRUE(Facette_LoadSkinResourceFromFolder(c_skinFolder));
    const auto look = Look();
    const std::string locked = Zip("secret"), bytes = files::Read(Zip(nullptr));
    ASSERT_TRUE(Facette_LoadSkinResourceFromZIP("open.zip", nullptr));
    EXPECT_TRUE(Look() == look);

    EXPECT_FALSE(Facette_LoadSkinResourceFromZIP(locked.c_str(), "wrong"));
    ASSERT_TRUE(Facette_LoadSkinResourceFromZIP(locked.c_str(), "secret"));
    // The refused load counts as well: after two loads one is taken back here, and the skin is
    // still there for Look, which takes back the other.
    UnstallFacette();
    EXPECT_TRUE(Look() == look);

    // An archive is found from its end, so bytes in front of it must not matter.
    files::Write("behind.zip", "a program in front" + bytes);
    ASSERT_TRUE(Facette_LoadSkinResourceFromZIP("behind.zip", nullptr));
    EXPECT_TRUE(Look() == look);

    Facette_AddResource("SKIN", 7, bytes.data(), bytes.size());
    ASSERT_TRUE(Facette_LoadSkinResourceFromRes("SKIN", 7, ""));
    EXPECT_TRUE(Look() == look);
    // The Look before has removed the skin and nothing was loaded since. A dialog that still
    // looked the same would mean that the comparisons above prove nothing.
    EXPECT_FALSE(Look() == look);
}

TEST_F(Sources, ADamagedOneLeavesThePlainLook) {
    const std::string whole = files::Read(Zip(nullptr)),
                      document = files::Read(std::string(c_skinFolder) + "/KZRSkins.xml");
    std::string flipped = whole;
    // Turns the first digit after the parenthesis, so 238 becomes 138.
    flipped[flipped.find("RGB(238") + 4] = '1';  // still a good document, but not its checksum's
    files::Write("flipped.zip", flipped);
    // The list of an archive's files stands at its end and is lost with the second half.
    files::Write("cut.zip", whole.substr(0, whole.size() / 2));
    files::Write("cut/a.xml", document.substr(0, document.size() / 2));
    // The load is the argument, so it has been tried before the dialog opens. It must answer false
    // and leave the system's own frame. The teardown also takes back the failed load.
    const auto expectPlain = [&](int answer, const char* source) {
        EXPECT_FALSE(answer) << source;
        Open();
        EXPECT_TRUE(IsFramePainted(m_dialog)) << source;
        Skinned::TearDown();
    };
    for (const char* archive : {"flipped.zip", "cut.zip", "none.zip"})
        expectPlain(Facette_LoadSkinResourceFromZIP(archive, nullptr), archive);
    for (const char* folder : {"cut", "none", ""})
        expectPlain(Facette_LoadSkinResourceFromFolder(folder), folder);
}

TEST_F(Sources, AMissingPictureIsEmptyAndTheRestStands) {
    std::filesystem::copy(c_skinFolder, m_installation.Folder() + "/skin", std::filesystem::copy_options::recursive);
    std::string document = files::Read("skin/KZRSkins.xml");
    // A missing tag would give npos, and adding 7 to it wraps round to 6, a wrong place rather
    // than an error.
    ASSERT_NE(document.find("<image>"), document.npos);
    document.insert(document.find("<image>") + 7, R"(<item id="gone" value="gone.png"/>)");
    files::Write("skin/KZRSkins.xml", document);
    ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("skin"));
    // Only the picture itself is missing: the load succeeds, and the dialog below is still
    // skinned.
    EXPECT_FALSE(Facette_UI_GetBitmapHandle("gone"));
    Open();
    EXPECT_FALSE(IsFramePainted(m_dialog));
    Skinned::TearDown();
}

// The document names the picture in GBK and with a backslash, while the archive holds it with a
// slash, in GBK or in UTF-8. Both have to meet, for the picture's id and for its path. The bytes
// are those of a GIF under the name of a bitmap, so the kind has to be told from the content.
TEST_F(Sources, ArchivesHaveTheirNamesInGbkOrInUtf8) {
    const std::string document = R"(<?xml version="1.0" encoding="GB2312"?>
        <theme><image><item id="cat" value="猫图\猫.bmp"/></image></theme>)";
    const std::string picture = files::Read(std::string(c_skinFolder) + "/Login/updater/updater.gif");
    // The two spellings are 11 and 14 bytes long, which gives the two archives different names.
    for (const std::string& name : {std::string("猫图/猫.bmp"), text::GbkToUtf8("猫图/猫.bmp")}) {
        const std::string path = m_installation.Folder() + "/" + std::to_string(name.size()) + ".zip";
        zip_t* archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
        // The archive does not copy the bytes, so they have to live until it is closed. The raw
        // flag keeps the name as it is given.
        const auto add = [&](const std::string& entry, const std::string& bytes) {
            zip_file_add(archive, entry.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0),
                         ZIP_FL_ENC_RAW);
        };
        add("a.xml", document);
        add(name, picture);
        zip_close(archive);
        ASSERT_TRUE(Facette_LoadSkinResourceFromZIP(path.c_str(), nullptr));
        EXPECT_TRUE(Facette_UI_GetBitmapHandle("cat")) << name.size();
        EXPECT_TRUE(Facette_UI_GetBitmapHandle("猫图/猫.bmp")) << name.size();
        UnstallFacette();
    }
}

// A skin with the bitmap "own", and the same in a file of the program: red and blue, and red is see-through.
class Bitmaps : public Sources {
protected:
    void SetUp() override {
        const gdi::PixelsPtr pixels = gdi::MakePixels(2, 1);
        pixels->Row(0)[0] = gdi::PixelFromColor(c_red);
        pixels->Row(0)[1] = gdi::PixelFromColor(c_blue);
        std::string file;
        ASSERT_TRUE(CxImage::FromPixels(pixels, false).Encode(file, CXIMAGE_FORMAT_BMP));
        files::Write("skin/own.bmp", file);
        files::Write("program.bmp", file);
        files::Write("skin/a.xml", R"x(<theme><image><item id="own" value="own.bmp" clipcolor="RGB(255,0,0)"/></image>
                                       </theme>)x");
        ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("skin"));
        // Makes the program's file known to the skin, so that it can be drawn by its name below.
        Facette_Menu_SetItemImage("command", "program.bmp", FALSE);
    }
    // These tests open no dialog, so only the load is taken back.
    void TearDown() override { UnstallFacette(); }

    static COLORREF Drawn(const char* picture, int x) {
        const HDC dc = CreateCompatibleDC(nullptr);
        const HBITMAP canvas = CreateCompatibleBitmap(dc, 2, 1);
        SelectObject(dc, canvas);
        Facette_UI_StretchBlt(picture, dc, 0, 0, 2, 1);
        const COLORREF color = GetPixel(dc, x, 0);
        // The context goes first, because a bitmap cannot be deleted while it is selected into
        // one.
        DeleteDC(dc);
        DeleteObject(canvas);
        return color;
    }
};

TEST_F(Bitmaps, ThoseOfTheProgramKeepTheirColors) {
    Facette_SetHSB(0, 0, -100);
    // Only the skin's own picture follows the shift, from 255 to 128. The second pixel is read
    // because the first is see-through.
    EXPECT_EQ(Drawn("own", 1), RGB(0, 0, 128));
    EXPECT_EQ(Drawn("program.bmp", 1), c_blue);
}

TEST_F(Bitmaps, AHandleHasTheSeeThroughColorAndFollowsNewOnes) {
    const HBITMAP handle = Facette_UI_GetBitmapHandle("own");
    // Darkens and then returns. The exact blue in the last round shows that each shift starts from
    // the original colours and not from the shifted ones.
    for (const auto& [brightness, blue] : {std::pair(0, c_blue), {-100, RGB(0, 0, 128)}, {0, c_blue}}) {
        Facette_SetHSB(0, 0, brightness);
        EXPECT_EQ(Facette_UI_GetBitmapHandle("own"), handle);  // a program may be drawing with it
        CxImage seen;
        ASSERT_TRUE(seen.CreateFromHBITMAP(handle));
        // The see-through colour stays exact through each shift, so that a program can still tell
        // it apart.
        EXPECT_EQ(seen.GetPixelColor(0, 0), c_red) << brightness;
        EXPECT_EQ(seen.GetPixelColor(1, 0), blue) << brightness;
    }
}

TEST_F(Skinned, StretchedBitmapsAreSmoothButForThoseWithEdges) {
    struct Case {
        const char* look;
        bool isSmooth;
    };
    const Case cases[] = {{R"(picFile="bitmap" drawStyle="stretchBlt")", true},
                          {R"x(picFile="bitmap" drawStyle="bitStretchBlt" partOffset="(7,7)")x", true},
                          {R"x(picFile="bitmap" drawStyle="draw9grid" border9grid="(2,2,2,2)")x", false},
                          {R"(picFile="strip" drawStyle="stretchBlt")", false}};
    std::string items;
    for (const Case& one : cases)
        items +=
            "<image width=\"64\" height=\"8\" top=\"" + std::to_string(10 * (&one - cases)) + "\" " + one.look + "/>";
    AddLooks("<item class=\"static\" id=\"wide\">" + items + "</item>");
    const HWND label = Add("Static", 0, 100, {20, 20, 200, 140}, "wide");
    for (const Case& one : cases) {
        // Each picture is widened from 16 to 64, so red meets blue between columns 31 and 32.
        // Smoothed, that place shows a mixture; otherwise it is purely one of the two. The row is
        // the middle of each image: 20 + 4 = 24 for the third.
        const COLORREF middle = Pixel(label, 31, 10 * static_cast<int>(&one - cases) + 4);
        EXPECT_EQ(middle != c_red && middle != c_blue, one.isSmooth) << one.look;
    }
}

TEST_F(Skinned, AGifIsSeenWhileItPlays) {
    const std::string logo = std::string(c_skinFolder) + "/Login/updater/updater.gif";
    // Makes the file known by its path, which the look then uses as the picture's name.
    Facette_Menu_SetItemImage("logo", logo.c_str(), FALSE);
    AddLooks("<item class=\"static\" id=\"still\"><animate id=\"logo\" enablePlay=\"false\" picFile=\"" + logo +
             "\"/></item>");
    const HWND label = Add("Static", 0, 100, {20, 20, 200, 140}, "still");
    // This place lies on a part of the logo that is opaque in each frame, so the ground colour
    // means that nothing is drawn until it plays.
    EXPECT_EQ(Pixel(label, 17, 12), c_face);
    ASSERT_TRUE(Facette_DirectUI_SetSubItemPlayAnimate(label, "logo", TRUE));
    EXPECT_NE(Pixel(label, 17, 12), c_face);
}

}  // namespace

/*
 * Prints into a PDF file and looks at the bytes of the file, or at the pixels of the page while it
 * is open. The fixture opens the printer and starts the document. A test then draws its pages
 * between StartPage and EndPage, and Finished ends the document and returns the file. What counts
 * is which objects the PDF holds: fonts and text for plain drawing, a picture only where an
 * operation needs the pixels below it.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <QByteArray>
#include <algorithm>
#include <cstring>
#include <sstream>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Printing.h"
#include "platform/gdi/Smooth.h"
#include "platform/gdi/Surface.h"
#include "platform/system/Files.h"

namespace {

// Areas, lines and letters over each other, partly clipped, four times enlarged.
void DrawPlain(HDC dc) {
    // What is saved here brings back mapping, clipping and font at the end, so the next call
    // starts from the same state and the font is no longer selected when it is deleted.
    SaveDC(dc);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportExtEx(dc, 4, 4, nullptr);
    const HFONT font = CreateFont(-14, 0, 0, 0, FW_BOLD, TRUE, TRUE, 0, 0, 0, 0, 0, 0, "宋体");
    SetBkColor(dc, RGB(200, 220, 255));
    // The length counts bytes, two for a Chinese character: 2 * 2 + 1 + 7 = 12.
    TextOut(dc, 5, 5, "日线 1234.56", 12);
    Ellipse(dc, 40, 10, 90, 60);
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    ExcludeClipRect(dc, 30, 0, 35, 100);
    TextOut(dc, 5, 30, "浦发银行 Abc", 12);
    MoveToEx(dc, 0, 70, nullptr);
    LineTo(dc, 95, 3);
    SetPixelV(dc, 3, 80, RGB(255, 0, 0));
    RestoreDC(dc, -1);
    DeleteObject(font);
}

struct PrintedPages : testing::Test {
    PrintedPages() {
        const DOCINFO document{sizeof(DOCINFO), "日线", nullptr, nullptr, 0};
        EXPECT_GT(StartDoc(dc, &document), 0);
    }
    ~PrintedPages() override {
        // The context goes first, then the file it was opened on.
        DeleteDC(dc);
        files::Delete(file);
    }
    // Call it once, after the last EndPage: the document cannot take pages afterwards.
    std::string Finished() {
        EXPECT_GT(EndDoc(dc), 0);
        return files::Read(file);
    }

    // Must stay above dc, whose initializer reads it. The process number keeps test programs
    // running side by side out of each other's file.
    const std::string file = testing::TempDir() + "pages" + std::to_string(getpid()) + ".pdf";
    const HDC dc = gdi::OpenPrinter({"", file, false, true, 1});
};

TEST_F(PrintedPages, PlainDrawingNeedsNoPicture) {
    for (int page = 0; page < 20; ++page) {
        StartPage(dc);
        DrawPlain(dc);
        EndPage(dc);
    }
    const std::string pdf = Finished();
    EXPECT_EQ(pdf.find("/Subtype /Image"), pdf.npos);
    EXPECT_NE(pdf.find("/FontFile"), pdf.npos);
    // That is less than 10,000 bytes a page, with the fonts counted in.
    EXPECT_LT(pdf.size(), 200000u);
}

TEST_F(PrintedPages, CharactersAreFoundAsTheyWereWritten) {
    for (const int height : {-12, -20}) {  // crisp and smooth on the screen
        const HFONT font = CreateFont(height, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, "宋体");
        StartPage(dc);
        SaveDC(dc);
        SetMapMode(dc, MM_ANISOTROPIC);
        SetViewportExtEx(dc, 4, 4, nullptr);
        SelectObject(dc, font);
        TextOut(dc, 5, 5, "买入长", 6);
        RestoreDC(dc, -1);
        EndPage(dc);
        DeleteObject(font);
    }
    const std::string pdf = Finished();
    // The text was passed in two-byte characters; the file must hold the Unicode values, since a
    // reader searches by those.
    EXPECT_NE(pdf.find("<4E70> <5165> <957F>"), pdf.npos);  // the text behind the shapes
}

TEST_F(PrintedPages, LettersInAPictureAreFoundAsWell) {
    StartPage(dc);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportExtEx(dc, 4, 4, nullptr);
    TextOut(dc, 5, 5, "买入长", 6);
    // Inverting needs the pixels that are already there, which turns this part of the page into a
    // picture. The letters must still be found.
    PatBlt(dc, 0, 0, 100, 50, DSTINVERT);
    EndPage(dc);
    EXPECT_NE(Finished().find("<4E70> <5165> <957F>"), std::string::npos);
}

// Between the letters of a page with one text, in pixels.
std::vector<double> Steps(const std::string& pdf) {
    const size_t start = pdf.find("stream\n") + 7;
    const QByteArray packed(pdf.data() + start, static_cast<qsizetype>(pdf.find("endstream", start) - start));
    // qUncompress expects four bytes with the unpacked length before the data. It is unknown here
    // and given as zero; without these bytes the start of the data would be taken for it.
    std::istringstream page(qUncompress(QByteArray(4, 0) + packed).toStdString());
    std::vector<double> steps;
    for (std::string line; std::getline(page, line);) {
        // A move along the line only, with the distance as the first number, which is all that
        // stod reads.
        if (line.find(" 0 Td <") != line.npos)
            steps.push_back(std::stod(line));
    }
    // The first move leads to the first letter and is no gap, so eight digits give seven steps.
    return steps.empty() ? steps : std::vector(steps.begin() + 1, steps.end());
}

// A search would take the wider ones for spaces.
TEST_F(PrintedPages, TheGapsBetweenDigitsAreEqual) {
    StartPage(dc);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 10, 10, nullptr);
    // At 1.3 times the size a digit can have a broken width: one of 6 would get 7.8, and rounding
    // each place would give steps of 7 and 8.
    SetViewportExtEx(dc, 13, 13, nullptr);
    TextOut(dc, 5, 5, "00000000", 8);
    EndPage(dc);
    const std::vector<double> steps = Steps(Finished());
    // Stops the test here on a wrong count, as max and min may not be asked of an empty list.
    ASSERT_EQ(steps.size(), 7u);
    EXPECT_LT(std::ranges::max(steps) - std::ranges::min(steps), 0.1);
}

TEST_F(PrintedPages, LettersStandApartWithinTheMeasuredWidth) {
    constexpr int c_times = 4;
    constexpr char c_text[] = "-12.5%";
    SIZE measured{};
    // Measured before the scale is set, so the width is in unscaled units and is multiplied by
    // c_times below.
    GetTextExtentPoint32(dc, c_text, 6, &measured);
    StartPage(dc);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportExtEx(dc, c_times, c_times, nullptr);
    TextOut(dc, 0, 0, c_text, 6);
    const gdi::PixelsPtr page = gdi::ContextPixels(dc);
    int letters = 0, end = -1;
    for (int x = 0; x < page->Width(); ++x) {
        bool hasInk = false;
        for (int y = 0; y < 2 * measured.cy * c_times; ++y)
            hasInk |= (page->Row(y)[x] & 0xFF) < 0x80;
        // Here end is one past the last column with ink, so a letter starts where ink follows a
        // blank column. With ink in columns 0 to 2 and 4, end is 3 at column 4 and the count goes
        // to 2. It has to be counted before end moves on.
        letters += hasInk && end < x;
        end = hasInk ? x + 1 : end;
    }
    EXPECT_EQ(letters, 6);
    EXPECT_LE(end, measured.cx * c_times);
}

TEST_F(PrintedPages, APageDrawnEarlierFillsThePaper) {
    const HDC early = gdi::OpenPage({400, 300});
    DrawPlain(early);
    EXPECT_TRUE(gdi::PrintPage(dc, early));
    EXPECT_TRUE(gdi::PrintPage(dc, early));
    // Gone before the document is finished, so the printed pages may not depend on it any longer.
    DeleteDC(early);
    const std::string pdf = Finished();
    EXPECT_NE(pdf.find("/Count 2"), pdf.npos);
    EXPECT_NE(pdf.find("/FontFile"), pdf.npos);
    EXPECT_EQ(pdf.find("/Subtype /Image"), pdf.npos);
}

TEST_F(PrintedPages, OnlyWhatWorksOnPixelsBecomesAPicture) {
    StartPage(dc);
    DrawPlain(dc);
    PatBlt(dc, 10, 10, 100, 45, DSTINVERT);
    PatBlt(dc, 110, 10, 23, 45, DSTINVERT);
    EndPage(dc);
    const std::string pdf = Finished();
    // The two areas touch at x = 110 and share their rows, so they make one picture of 100 + 23 by
    // 45.
    EXPECT_NE(pdf.find("/Width 123\n/Height 45\n"), pdf.npos);
    // The first and the last find are the same place: there is exactly one picture.
    EXPECT_EQ(pdf.find("/Subtype /Image"), pdf.rfind("/Subtype /Image"));
}

TEST_F(PrintedPages, ThePictureHoldsAllInItsOrderAndNothingOfThePageBefore) {
    constexpr int c_side = 400;
    const auto draw = [](HDC on) {
        DrawPlain(on);
        PatBlt(on, 10, 10, 200, 150, DSTINVERT);
        TextOut(on, 20, 100, "over", 4);
        // Source and target are the same context, so this copies what the steps above have left,
        // three times enlarged.
        StretchBlt(on, 200, 300, 150, 90, on, 10, 90, 50, 30, SRCCOPY);
        Rectangle(on, 100, 120, 260, 320);
        gdi::Smooth(on).Line(0, 0, 390, 350, 0x80FF0000, 5);
        Rectangle(on, 150, 130, 170, 200);
    };
    StartPage(dc);
    // Leaves the first page black. Anything carried over to the second would differ from the white
    // sheet it is compared with.
    PatBlt(dc, 0, 0, c_side, c_side, BLACKNESS);
    Rectangle(dc, 300, 300, 390, 390);
    EndPage(dc);
    StartPage(dc);
    draw(dc);

    const gdi::PixelsPtr wanted = gdi::MakePixels(c_side, c_side);
    wanted->Fill(0xFFFFFFFF);
    const HDC screen = gdi::OpenContext({wanted, {0, 0}, wanted->Bounds(), nullptr, nullptr});
    draw(screen);
    gdi::CloseContext(screen);
    const gdi::PixelsPtr printed = gdi::ContextPixels(dc);
    for (int y = 0; y < c_side; ++y)
        ASSERT_EQ(std::memcmp(printed->Row(y), wanted->Row(y), c_side * sizeof(uint32_t)), 0) << y;
}

TEST_F(PrintedPages, AnAbortedDocumentLeavesTheOldFile) {
    // Written after StartDoc, so the old text survives only if nothing is stored before EndDoc.
    files::Write(file, "old");
    StartPage(dc);
    EndPage(dc);
    AbortDoc(dc);
    EXPECT_EQ(files::Read(file), "old");
}

TEST_F(PrintedPages, AFileThatCannotBeStoredIsAFailure) {
    StartPage(dc);
    EndPage(dc);
    // A folder now stands where the file should go; rmdir takes it away again.
    files::MakeFolders(file);  // nobody can write there, not even root
    EXPECT_LE(EndDoc(dc), 0);
    rmdir(file.c_str());
}

}  // namespace

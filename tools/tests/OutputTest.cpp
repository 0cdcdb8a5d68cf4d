/*
 * Checks what leaves the program as text, spreadsheet, picture or print. The writer of tables is
 * tested directly on lines of cells, while export and capture run through the service with a file
 * chosen in the dialog and are read back from the disk. Pictures are judged by single pixels of
 * strong colours painted beforehand.
 */
#include "platform/system/Paths.h"
#include "tools/output/PrintedPage.h"
#include "tools/output/TableWriter.h"
#include "tools/tests/Fixture.h"

using testing::HasSubstr;

namespace {

CStringArray Texts(std::initializer_list<const char*> texts) {
    CStringArray array;
    for (const char* text : texts)
        array.Add(text);
    return array;
}

}  // namespace

// In CSV a cell that a spreadsheet would calculate gets an apostrophe in front, whereas -1.25% and
// -- stay bare because they are no formulas. Quotes are doubled inside a quoted cell. Plain text
// turns the tab within a cell into a blank, since a tab there would start a new column.
TEST(TableWriter, CellsStayWhatTheyAre) {
    const table::Lines lines = {{"000001", "=1+1", "甲,\"乙\"", "-1.25%", "--", "-SUM(A1)", "+1+cmd|x!A0", "a\t<b>"}};
    EXPECT_EQ(table::AsText(lines), u8"\uFEFF000001\t=1+1\t甲,\"乙\"\t-1.25%\t--\t-SUM(A1)\t+1+cmd|x!A0\ta <b>\r\n");
    EXPECT_EQ(table::AsCsv(lines),
              u8"\uFEFF000001,'=1+1,\"甲,\"\"乙\"\"\",-1.25%,--,'-SUM(A1),'+1+cmd|x!A0,a\t<b>\r\n");
    // The spreadsheet marks 000001 and =1+1 with the text format "@", which keeps the zeros and
    // stops the calculation; the percentage stays an ordinary cell.
    for (const char* cell : {"@\">000001</td>", "@\">=1+1</td>", "<td>-1.25%</td>", "&lt;b&gt;", "charset=GBK"})
        EXPECT_THAT(table::AsSpreadsheet(lines), HasSubstr(cell));
}

TEST_F(Tools, ExportForgetsTheLastTableAndAppendsAnExtension) {
    const CStringArray header = Texts({"名称", "甲"}), titles = Texts({"a", "b"}), row = Texts({" 1 ", "2", "3"});
    // These header rows belong to the table before. The titles set next begin a new one, and
    // neither 名称 nor 甲 may turn up in the file.
    service.GetDataOutputMng()->SetHeaderRows(&header);
    IDataToFileMng* file = service.GetDataOutputMng();
    file->SetTitles(&titles);
    file->AddRow(&row);
    file->AddTitledRow("合计", &row);
    const std::string path = paths::InstallationFolder() + "QX.dat";
    EXPECT_EQ(With([&] { ChooseFile(path), AnswerBox(c_boxYes); }, [&] { return file->Export(7, "QX"); }), 1);
    // The plain row is trimmed and cut to the two titled columns, so " 1 ", 2, 3 becomes 1 and 2.
    // The titled row keeps all three values behind its title. QX.dat has another extension than
    // the chosen format and becomes QX.dat.txt.
    EXPECT_EQ(files::Read(path + ".txt"), u8"\uFEFFa\tb\r\n1\t2\r\n合计\t1\t2\t3\r\n");
}

TEST_F(Tools, ExportedPictureShowsThePageAndNotTheDialog) {
    // Paints still under way are let through first, or they could cover the colour filled in next.
    hand::Settle();
    CClientDC(&frame).FillSolidRect(0, 0, 900, 700, RGB(1, 2, 200));
    const CRect area(300, 250, 600, 450);
    IDataToFileMng* file = service.GetDataOutputMng();
    file->SetOwnerWnd(&frame.m_hWnd);
    file->SetRect(&area);
    const std::string path = paths::InstallationFolder() + "QX.BMP";
    With([&] { ChooseFile(path), AnswerBox(c_boxYes); }, [&] { return file->Export(7, "QX"); });
    const CxImage picture(path.c_str(), CXIMAGE_FORMAT_BMP);
    ASSERT_EQ(CSize(picture.GetWidth(), picture.GetHeight()), area.Size());
    // The area is 300 by 200, so this is its centre, where an open dialog would show if the
    // picture were taken from the screen too late.
    EXPECT_EQ(picture.GetPixelColor(150, 100), RGB(1, 2, 200));
}

TEST_F(Tools, PrintedViewFillsTheWidthOfAWhitePage) {
    struct View final : IPrintFrameNotify {
        CSize GetPrintSize() override { return {1280, 576}; }
        CString GetPrintTitle() override { return ""; }
        void OnPrintDraw(CDC* dc) override {
            // Another colour for the screen shows whether the view is told that it is being
            // printed.
            dc->FillSolidRect(0, 0, 1280, 576, dc->IsPrinting() ? RGB(200, 0, 0) : 0);
            // Starts 10 units before the right edge of the print size and runs far beyond it. The
            // inner strip must reach the paper and the rest must be cut off.
            dc->FillSolidRect(1270, 0, 500, 576, RGB(0, 0, 200));
        }
    } view;
    const CxImage page = CPrintedPage(view).Picture();
    const int middle = page.GetHeight() / 2;
    // Red near the left and blue near the right edge prove that the view spans the width; white
    // further out proves the margin and the cut.
    EXPECT_EQ(page.GetPixelColor(90, middle), RGB(200, 0, 0));
    EXPECT_EQ(page.GetPixelColor(page.GetWidth() - 85, middle), RGB(0, 0, 200));
    EXPECT_EQ(page.GetPixelColor(page.GetWidth() - 40, middle), RGB(255, 255, 255));
    EXPECT_EQ(page.GetPixelColor(90, 250), RGB(255, 255, 255));
}

TEST_F(Tools, CaptureSavesTheRectangleAsItWasSized) {
    service.RunMenuCommand("Utilane.CaptureScreen", "");
    const HWND capture = Window("截屏");
    // Dragging up and to the left gives the rectangle from (300, 300) to (500, 400), that is 200
    // by 100.
    hand::Drag(capture, {500, 400}, {300, 300});
    // Takes hold of the right edge and pulls it by 50. The 10 downwards must not count, which
    // makes the picture 250 by 100.
    hand::Drag(capture, {499, 350}, {549, 360});
    const std::string path = paths::InstallationFolder() + "part.bmp";
    // Prepared before the double click, because that click is what opens the file dialog.
    hand::Meanwhile([&] { ChooseFile(path), AnswerBox(); });
    hand::DoubleClick(capture, {400, 350});
    const CxImage picture(path.c_str(), CXIMAGE_FORMAT_BMP);
    EXPECT_EQ(CSize(picture.GetWidth(), picture.GetHeight()), CSize(250, 100));
    EXPECT_FALSE(IsWindow(capture));
}

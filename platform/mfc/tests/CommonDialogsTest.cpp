/*
 * Tests of the common dialogs, the colour button and the print progress, driven through real
 * windows. A test hands a script of the user's acts to hand::Meanwhile and then enters DoModal or
 * the click that opens a popup; the script finds the dialog by its title, works its controls and
 * closes it, which lets the blocked call return for the checks. The script must therefore be
 * handed over first and must end by closing what it opened. Files written by relative name land in
 * the test's TemporaryInstallation.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <climits>
#include <filesystem>
#include <thread>

#include "platform/mfc/Buttons.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/mfc/FileDialog.h"
#include "platform/mfc/FontDialog.h"
#include "platform/mfc/PrintDialog.h"
#include "platform/mfc/PrintProgress.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Language.h"
#include "platform/user/controls/tests/ControlHost.h"

namespace {

// FindWindow runs anew at every poll, so the handle returned is the one last looked at. A timeout
// after 20 seconds only records a failure, and the caller goes on with a handle that may be null
// or hidden.
HWND Opened(const char* title) {
    HWND dialog = nullptr;
    EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowVisible(dialog = FindWindow("#32770", title)); }, 20000));
    // The title goes into the picture's name as a number from 0 to 999. Two titles with the same
    // number would overwrite each other's picture.
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(
            dialog, std::string(folder) + "/dialog" + std::to_string(std::hash<std::string>()(title) % 1000) + ".png");
    return dialog;
}

// Returns after the click without waiting for its outcome, so a question that follows has to be
// met with Answer.
void Name(HWND dialog, const std::string& name) {
    SetDlgItemText(dialog, CFileDialog::c_nameId, name.c_str());
    hand::Click(GetDlgItem(dialog, IDOK));
}

// The button is looked up beside the text, in the window that is the text's parent. The ASSERT
// leaves this function alone: after a failure the calling script still runs on.
void Answer(const std::string& question, int button) {
    const HWND text = hand::WaitForText(question, 20000);
    ASSERT_TRUE(text) << question;
    hand::Click(GetDlgItem(GetParent(text), button));
}

// Pairs of a label and its patterns, closed by a double bar. nFilterIndex counts the pairs from 1,
// so 2 means *.csv;*.txt.
constexpr const char* c_filter = "Tables|*.xls|Text|*.csv;*.txt||";

TEST(FileDialog, GivesANameTheExtensionOfItsType) {
    const TemporaryInstallation folder;
    // With type 2, "a" becomes a.csv: the first pattern of the type wins over the usual xls.
    // "a.TXT" stays as typed although type 1 is chosen, since a pattern of another type knows it
    // in whatever case. ".SH" is in no pattern and counts as part of the name, so .xls follows it.
    // Without a usual extension nothing is added.
    const struct {
        const char *usual, *typed;
        DWORD type;
        const char* name;
    } cases[] = {{"xls", "自选", 1, "自选.xls"},
                 {"xls", "a", 2, "a.csv"},
                 {"xls", "a.TXT", 1, "a.TXT"},
                 {"xls", "600000.SH", 1, "600000.SH.xls"},
                 {nullptr, "a", 1, "a"}};
    for (const auto& one : cases) {
        CFileDialog dialog(FALSE, one.usual, nullptr, 0, c_filter);
        dialog.m_ofn.lpstrInitialDir = folder.Folder().c_str();
        dialog.m_ofn.nFilterIndex = one.type;
        hand::Meanwhile([&] { Name(Opened("另存为"), one.typed); });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        hand::Settle();
        EXPECT_EQ(dialog.GetPathName().GetString(), folder.Folder() + "/" + one.name);
    }
}

TEST(FileDialog, AsksBeforeAFileIsReplaced) {
    const TemporaryInstallation folder;
    files::Write("old.xls", "x");
    CFileDialog dialog(FALSE, "xls", nullptr, OFN_OVERWRITEPROMPT, c_filter);
    hand::Meanwhile([&] {
        const HWND window = Opened("另存为");
        // Typed without its extension: the question names old.xls, so the extension has to be
        // added before the dialog looks for the file.
        Name(window, folder.Folder() + "/old");
        Answer("old.xls 已存在。\n要替换它吗?", IDNO);
        // A No leaves the file dialog open, and without this click DoModal would not return.
        hand::Click(GetDlgItem(window, IDCANCEL));
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    hand::Settle();
}

TEST(FileDialog, WalksIntoFoldersAndOpensOnlyWhatExists) {
    const TemporaryInstallation folder;
    for (const char* name : {"报表/一.xls", "报表/other.bin", "top.xls"})
        files::Write(name, "x");
    CFileDialog dialog(TRUE, nullptr, nullptr, 0, c_filter);
    dialog.m_ofn.lpstrInitialDir = folder.Folder().c_str();
    hand::Meanwhile([&] {
        const HWND window = Opened("打开"), list = GetDlgItem(window, CFileDialog::c_listId);
        Name(window, "none.xls");
        // A missing file is reported and the dialog stays open for the steps below.
        Answer("none.xls\n找不到文件。", IDOK);
        hand::DoubleClick(list, {60, 32});
        // The one item left is 一.xls, as other.bin does not match *.xls. Clicking before the list
        // has changed would hit a row of the outer folder.
        EXPECT_TRUE(hand::WaitUntil([&] { return Tell(list, LVM_GETITEMCOUNT) == 1; }, 20000));
        hand::Click(list, {90, 32});
        hand::Click(GetDlgItem(window, IDOK));
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(dialog.GetPathName().GetString(), folder.Folder() + "/报表/一.xls");
}

TEST(FileDialog, ShowsTheComputersOwnTime) {
    const TemporaryInstallation folder;
    ASSERT_TRUE(files::Write("top.xls", "x"));
    // The expected text comes from the system's date command, which prints the file's time in the
    // local zone. The wait below makes sure time.txt is complete before it is read.
    const HANDLE shell = process::Start("/bin/sh", {"-c", "date -r top.xls '+%F %H:%M' >time.txt"}, folder.Folder());
    ASSERT_EQ(WaitForSingleObject(shell, 20000), WAIT_OBJECT_0);
    CloseHandle(shell);
    CFileDialog dialog(TRUE, nullptr, nullptr, 0, c_filter);
    dialog.m_ofn.lpstrInitialDir = folder.Folder().c_str();
    hand::Meanwhile([&] {
        // The form 2024-01-31 09:30 takes 16 characters and the closing null.
        char time[20] = "";
        LVITEM item{};
        item.iSubItem = 2;
        item.pszText = time;
        item.cchTextMax = sizeof time;
        SendMessage(GetDlgItem(Opened("打开"), CFileDialog::c_listId), LVM_GETITEMTEXT, 0,
                    reinterpret_cast<LPARAM>(&item));
        // date ends its output with a line break, which the list's text lacks.
        EXPECT_EQ(std::string(time) + "\n", files::Read("time.txt"));
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    hand::Settle();
}

TEST(FileDialog, StaysBeforeAFolderWhoseNameItCannotWrite) {
    const TemporaryInstallation folder;
    std::filesystem::create_directory(folder.Folder() + u8"/𠮷");
    files::Write("top.xls", "x");
    CFileDialog dialog(TRUE, nullptr, nullptr, 0, c_filter);
    dialog.m_ofn.lpstrInitialDir = folder.Folder().c_str();
    hand::Meanwhile([&] {
        const HWND window = Opened("打开");
        hand::DoubleClick(GetDlgItem(window, CFileDialog::c_listId), {60, 32});
        // The character has no place in the program's text encoding, so the message shows a
        // question mark for it. The dialog must still stand in the outer folder afterwards, or
        // top.xls would not be found there.
        Answer(folder.Folder() + "/?\n无法打开此文件夹。", IDOK);
        Name(window, "top.xls");
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(dialog.GetPathName().GetString(), folder.Folder() + "/top.xls");
}

TEST(FileDialog, SpeaksTraditionalCharactersButLeavesNamesOfFiles) {
    const TemporaryInstallation folder;
    // The setting outlasts the dialog and is taken back at the end. The checks between are
    // EXPECTs, which do not leave the test before that.
    text::SetTraditionalLanguage(true);
    CFileDialog dialog(TRUE, nullptr, nullptr, 0, "图片文件|*.bmp||");
    dialog.m_ofn.lpstrInitialDir = folder.Folder().c_str();
    hand::Meanwhile([&] {
        const HWND window = Opened("打開");
        EXPECT_TRUE(hand::FindText("圖片文件"));
        char heading[20] = "";
        LVCOLUMN column{};
        column.mask = LVCF_TEXT;
        column.pszText = heading;
        column.cchTextMax = sizeof heading;
        SendMessage(GetDlgItem(window, CFileDialog::c_listId), LVM_GETCOLUMN, 0, reinterpret_cast<LPARAM>(&column));
        EXPECT_STREQ(heading, "名稱");
        SetDlgItemText(window, CFileDialog::c_nameId, "证券");
        hand::Key(VK_RETURN);
        // 证券 would read 證券 if the message were converted as a whole; the sentence after it is
        // written alike in both scripts.
        const HWND fault = hand::WaitForText("证券\n找不到文件。", 20000);
        EXPECT_TRUE(hand::FindText("確定"));
        hand::Key(VK_RETURN);
        // Until the message is gone, Escape could reach it instead of the file dialog.
        hand::WaitUntil([&] { return !IsWindow(fault); }, 20000);
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    hand::Settle();
    text::SetTraditionalLanguage(false);
}

TEST(ColorButton, TellsItsParentOnlyOfAChosenColor) {
    ControlHost host;
    CWnd parent;
    parent.SubclassWindow(host);
    CMFCColorButton button;
    button.SubclassWindow(host.Add("Button", "", {10, 10, 90, 34}));
    button.EnableOtherButton("其他");
    button.SetColor(RGB(1, 2, 3));
    hand::Meanwhile([] { hand::Key(VK_ESCAPE); });
    hand::Click(button);
    // Escape closed the palette without a choice, so the parent hears nothing.
    EXPECT_THAT(host.Commands({BN_CLICKED}), testing::IsEmpty());

    hand::Meanwhile([&] {
        hand::ClickScreen({190, 272});  // below the palette
        const HWND dialog = Opened("颜色");
        // 999 is cut to 255, while red 1 and blue 3 stay as SetColor gave them.
        SetDlgItemText(dialog, CColorDialog::c_greenId, "999");
        hand::Click(GetDlgItem(dialog, IDOK));
    });
    hand::Click(button);
    EXPECT_EQ(button.GetColor(), RGB(1, 255, 3));
    EXPECT_EQ(host.Commands({BN_CLICKED}).size(), 1u);
}

TEST(FontDialog, ChangesOnlyWhatTheUserChose) {
    LOGFONT font{-17, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, 0, "楷体"};
    hand::Meanwhile([] {
        const HWND dialog = Opened("字体");
        // This click in the list of styles picks bold; height and face are left alone and must
        // come back unchanged.
        hand::Click(GetDlgItem(dialog, CFontDialog::c_styleId), {10, 22});
        hand::Click(GetDlgItem(dialog, IDOK));
    });
    EXPECT_EQ(CFontDialog(&font).DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(font.lfWeight, FW_BOLD);
    EXPECT_EQ(font.lfHeight, -17);
    EXPECT_STREQ(font.lfFaceName, "楷体");
}

TEST(PrintDialog, LeadsToAPdfFile) {
    const TemporaryInstallation folder;
    CPrintDialog dialog;
    dialog.m_choice.landscape = true;
    hand::Meanwhile([&] {
        const HWND window = Opened("打印"), printers = GetDlgItem(window, CPrintDialog::c_printerId);
        // The last entry is the one that prints to a file, which is why a dialog for saving
        // follows OK.
        Tell(printers, CB_SETCURSEL, Tell(printers, CB_GETCOUNT) - 1);
        hand::Click(GetDlgItem(window, IDOK));
        Name(Opened("另存为"), folder.Folder() + "/图");
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    CDC dc;
    ASSERT_TRUE(dc.Attach(dialog.GetPrinterDC()));
    EXPECT_GT(dc.GetDeviceCaps(HORZRES), dc.GetDeviceCaps(VERTRES));
    // The calls must succeed in this order, and && stops at the first that fails. The file is read
    // after EndDoc has finished it.
    EXPECT_TRUE(dc.StartDoc("") > 0 && dc.StartPage() > 0 && dc.EndPage() > 0 && dc.EndDoc() > 0);
    EXPECT_TRUE(files::Read("图.pdf").starts_with("%PDF"));
}

TEST(PrintProgress, ALongJobEndsWithItsLastPageAFailureOrACancel) {
    // Stands for a last page that is not reached in practice and for a page that does not fail.
    constexpr UINT c_none = UINT_MAX - 1;
    const struct {
        UINT last, failing;
        bool isDone;
    } jobs[] = {{5, c_none, true}, {5, 3, false}, {c_none, c_none, false}};
    for (const auto& job : jobs) {
        std::jthread user;  // not Meanwhile, which waits until the loop rests: one that prints does not
        if (job.last == c_none)
            user = std::jthread([] { hand::Click(GetDlgItem(Opened("打印"), IDCANCEL)); });
        UINT printed = 0;
        const auto print = [&](UINT page) {
            EXPECT_EQ(page, ++printed);
            // Page 1 alone keeps a job running for more than a second; later pages take about a
            // millisecond.
            usleep(page == 1 ? 1100000 : 1000);
            return page != job.failing;
        };
        EXPECT_EQ(PrintWithProgress(nullptr, 1, job.last, print), job.isDone);
        hand::Settle();
        // The failing page was handed out too: min(5, 3) gives 3 calls. How far the cancelled job
        // gets depends on timing, so its count is not checked.
        EXPECT_TRUE(job.last == c_none || printed == min(job.last, job.failing));
    }
}

}  // namespace

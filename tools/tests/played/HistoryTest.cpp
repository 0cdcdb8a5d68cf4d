/*
 * Plays the dialog that downloads price history and checks the files it stores in bin/lmrdata. The
 * fixture opens the dialog for each test, and its destructor closes it and clears the stored data
 * through the menu, which is thereby tested too. A test chooses stocks, calls Start, and reads the
 * outcome from the first row with AwaitResult. Timeouts are played by moving SteadyClock on and
 * sending the dialog its timer message, not by waiting.
 */
#include <algorithm>

#include "marketdata/IQuoteLine.h"
#include "outside/sharedon/TimeLimits.h"
#include "tools/history/QXDownloadData.h"
#include "tools/stocks/SelectStockDlg.h"
#include "tools/tests/played/Fixture.h"

namespace {

using Dlg = CQXDownloadData;
using testing::HasSubstr;

class History : public Transfers {
protected:
    History() {
        RunMenu("DownLoadData");
        dialog = Window("下载数据");
        hand::Click(GetDlgItem(dialog, Dlg::c_automaticId));
    }
    ~History() override {
        // Cancelling a running download asks first, and an unanswered box would hold up the
        // SendMessage below.
        if (Tools().IsDownloading())  // after a failure
            hand::Meanwhile(ConfirmBox);
        SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
        // Whether the folder exists is noted before the command runs: with it comes a question and
        // then a report, without it the report alone.
        RunMenuWith("ClearHisData", [asks = files::IsFolder("bin/lmrdata")] {
            if (asks)
                AnswerBox(c_boxYes);
            ConfirmBox();
        });
        // The folder itself must be gone at once; lmrdata.old may take a little longer.
        EXPECT_FALSE(files::Exists("bin/lmrdata"));
        EXPECT_TRUE(Await([] { return !files::Exists("bin/lmrdata.old"); }));
    }

    void Choose(const char* code) {
        CheckDlgButton(dialog, Dlg::c_allId, BST_UNCHECKED);
        // CheckDlgButton does not notify the dialog, so the command is sent by hand.
        SendMessage(dialog, WM_COMMAND, Dlg::c_allId, 0);
        // Arranged before the add command, which opens the chooser that these steps work in.
        hand::Meanwhile([=] {
            const HWND chooser = Window("选择代码");
            SetDlgItemText(chooser, CSelectStockDlg::c_inputId, code);
            hand::Click(GetDlgItem(chooser, CSelectStockDlg::c_addId));
            Press(chooser, IDOK);
        });
        SendMessage(dialog, WM_COMMAND, Dlg::c_addId, 0);
        hand::Settle();
    }
    void Start() {
        // A failed ASSERT leaves this method but not the test that called it.
        ASSERT_TRUE(Await([] { return IQuoteLine::instance()->get().state == IQuoteLine::Ready; }));
        // A refusal box would keep the start command from returning. Timers still fire in the
        // box's message loop, so this one reports the failure and closes the box instead of
        // letting the test hang.
        const UINT_PTR watch = SetTimer(nullptr, 0, 100, [](HWND, UINT, UINT_PTR, DWORD) {
            if (const HWND refusal = FindWindow(nullptr, "提示")) {
                ADD_FAILURE() << "nothing is downloaded";
                SendMessage(refusal, WM_CLOSE, 0, 0);
            }
        });
        SendMessage(dialog, WM_COMMAND, Dlg::c_startId, 0);
        KillTimer(nullptr, watch);
    }
    // Reads the second column of the first row once no download is running.
    std::string AwaitResult() {
        EXPECT_TRUE(Await([] { return !Tools().IsDownloading(); }));
        char text[256] = {};
        LVITEM cell = {};
        cell.iSubItem = 1;
        cell.pszText = text;
        cell.cchTextMax = sizeof text;
        SendDlgItemMessage(dialog, Dlg::c_listId, LVM_GETITEMTEXT, 0, LPARAM(&cell));
        return text;
    }
    std::string Note() {
        char text[256] = {};
        GetDlgItemText(dialog, Dlg::c_noteId, text, sizeof text);
        return text;
    }
    // Goes in steps of 8 seconds with a timer message after each, rounding up: 32 makes four
    // steps, 20 would make three.
    void PassTime(int seconds) {
        constexpr int c_step = 8;  // a longer one would be a sleep
        for (int passed = 0; passed < seconds; passed += c_step) {
            SteadyClock::Advance(c_step * 1000);
            SendMessage(dialog, WM_TIMER, 2, 0);
        }
    }
    int Progress() { return static_cast<int>(SendDlgItemMessage(dialog, Dlg::c_progressId, PBM_GETPOS, 0, 0)); }

    HWND dialog;
};

TEST_F(History, TheLastDaysAreStoredAndALaterRunLeavesNoGap) {
    const std::string file = "bin/lmrdata/600000.SH.day.txt";
    Choose("600000");
    hand::Click(GetDlgItem(dialog, Dlg::c_recentId));
    SetDlgItemText(dialog, Dlg::c_daysId, "7");
    Start();
    EXPECT_THAT(AwaitResult(), HasSubstr("日线已更新"));
    const std::string week = files::Read(file);
    EXPECT_THAT(week, testing::StartsWith("20240613"));
    // The 13th to the 19th are seven days with a weekend in them, which leaves five lines.
    EXPECT_EQ(std::ranges::count(week, '\n'), 5);
    // One file for each kind: daily, 5 minutes and 1 minute.
    EXPECT_EQ(files::Find("bin/lmrdata/*").size(), 3u);

    // Keeps the first day alone, then asks for one day: the run must also fetch the days missing
    // between.
    files::Write(file, week.substr(0, week.find('\n') + 1));
    SetDlgItemText(dialog, Dlg::c_daysId, "1");
    Start();
    AwaitResult();
    // The 19th is left out of the comparison because that day is still going on and its figures
    // may differ between the runs.
    const size_t closedDays = week.find("\n20240619");
    EXPECT_EQ(files::Read(file).substr(0, closedDays), week.substr(0, closedDays));
}

TEST_F(History, AStockIsTakenOutOfTheList) {
    Choose("600000");
    ASSERT_EQ(RowCount(dialog, Dlg::c_listId), 1);
    LVITEM selected{.state = LVIS_SELECTED, .stateMask = LVIS_SELECTED};
    SendDlgItemMessage(dialog, Dlg::c_listId, LVM_SETITEMSTATE, 0, LPARAM(&selected));
    hand::Click(GetDlgItem(dialog, Dlg::c_removeId));
    EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 0);
}

TEST_F(History, OnlyStocksAreTakenAndTheOthersAreCounted) {
    Choose("510300");
    EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 0);
    EXPECT_EQ(Note(), "1只证券未添加，只有股票有可下载的数据");
    Choose("600000");
    EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 1);
    // A stock that is accepted clears the earlier note.
    EXPECT_EQ(Note(), "");
}

TEST_F(History, NoAnswerIsToldAsSuchForEveryKind) {
    Choose("600000");
    Command("quote late 5000");
    Command("quote2 late 5000");
    Start();
    // One leap of an hour counts as sleep, not as waiting, so the download must still be running;
    // the 32 seconds in small steps below do use up the time limit.
    SteadyClock::Advance(3600000);  // the computer slept: they are on their way again
    SendMessage(dialog, WM_TIMER, 2, 0);
    hand::Settle();
    EXPECT_TRUE(Tools().IsDownloading());
    PassTime(32);
    EXPECT_EQ(AwaitResult(), "日线数据接收超时 5分钟数据接收超时 1分钟数据接收超时");
    EXPECT_THAT(Note(), testing::StartsWith("3项下载失败"));
    // A kind that got no answer must not leave an empty file.
    EXPECT_TRUE(files::Find("bin/lmrdata/*").empty());
}

TEST_F(History, WhatWasAskedForBeforeAnOutageComesAfterIt) {
    Choose("600000");
    Command("quote late 5000");
    Command("quote2 late 5000");
    Start();
    for (const char* command : {"quote close", "quote2 close", "quote drop", "quote2 drop"})
        Command(command);
    ASSERT_TRUE(Await([] { return IQuoteLine::instance()->get().state != IQuoteLine::Ready; }));
    // Longer than the 32 seconds that bring a timeout in the test above: time without a connection
    // must not count.
    PassTime(48);
    for (const char* command : {"quote well", "quote2 well", "quote open", "quote2 open"})
        Command(command);
    EXPECT_THAT(AwaitResult(), AllOf(HasSubstr("日线已更新"), HasSubstr("1分钟已更新")));
    EXPECT_EQ(Note(), "");
}

TEST_F(History, ARefusalIsNotToldAsNothingToUpdate) {
    Choose("600000");
    Command("quote refuse-requests 1");
    Command("quote2 refuse-requests 1");
    Start();
    // The word for "update" must be missing altogether, since it would tell the user that the data
    // is current.
    EXPECT_THAT(AwaitResult(), AllOf(HasSubstr("日线数据下载失败"), Not(HasSubstr("更新"))));
}

TEST_F(History, AStoppedRunOfAllStocksKeepsWholeFilesAndGoesOnLater) {
    CheckDlgButton(dialog, Dlg::c_allId, BST_CHECKED);
    SendMessage(dialog, WM_COMMAND, Dlg::c_allId, 0);
    ASSERT_GT(RowCount(dialog, Dlg::c_listId), 1000);
    // Cancelling during a run asks first; the answer ends the run, and the dialog stays for the
    // next one.
    const auto stop = [&] {
        hand::Meanwhile(ConfirmBox);
        SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
        hand::Settle();
    };
    Start();
    ASSERT_TRUE(Tools().IsDownloading());
    ASSERT_TRUE(Await([&] { return files::Exists("bin/lmrdata/600000.SH.1.txt") && Progress() >= 30; }));
    RunMenuWith("ClearHisData", ConfirmBox);  // refused
    stop();
    EXPECT_FALSE(Tools().IsDownloading());
    EXPECT_TRUE(files::Exists("bin/lmrdata/600000.SH.1.txt"));
    // Each file must end with a complete line of the 19th, so none was left half written.
    for (const files::Entry& file : files::Find("bin/lmrdata/*"))
        EXPECT_THAT(files::Read(file.path), testing::ContainsRegex("\n20240619[0-9\t.]*\n$")) << file.name;

    const int done = Progress();
    Start();
    EXPECT_LE(Progress(), done);
    // Each stock has three files, so a run goes on at the start of a stock: after 31 steps, 30
    // would pass and 31 would not.
    EXPECT_EQ(Progress() % 3, 0);
    stop();
}

}  // namespace

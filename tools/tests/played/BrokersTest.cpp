/*
 * Plays the broker dialog and its menu commands against local servers: fetching installers,
 * installing and starting programs, deleting and searching entries. Each test gets a temporary
 * home folder, to which XDG_DATA_HOME points, and an empty program list. The tests read their
 * download addresses from the catalogue file and judge by what is left behind: rows in the dialog,
 * files in the home folder, and the logs that started programs write. Faults are switched on with
 * Command before the step they are meant for.
 */
#include <sys/stat.h>

#include <atomic>
#include <cstdlib>
#include <set>

#include "config/FindSettings.h"
#include "config/Miscellany.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/wirelux/DownloadFailure.h"
#include "outside/wirelux/Wirelux.h"
#include "tools/brokers/IndependentTradeDlg.h"
#include "tools/tests/played/Fixture.h"

namespace {

using Dlg = CIndependentTradeDlg;

constexpr char c_catalogue[] = "system/lmrsetting/TradeDownList.xml";

// Lives outside the fixture so that the progress callback can write it without a capture while
// Download polls it.
std::atomic<int> g_outcome;  // -1: none yet

class Brokers : public Transfers {
protected:
    Brokers() {
        // mkdtemp writes the final name into this array, so it must be writable, and it holds the
        // real path afterwards.
        char folder[] = "/tmp/velmora-home-XXXXXX";
        home = mkdtemp(folder);
        setenv("XDG_DATA_HOME", folder, 1);
        Settings().SetIndependentTradeList(TradeType_Stock, {}, {}, {});
    }
    ~Brokers() override {
        std::filesystem::remove_all(home);
        // The script in own/trade appends to its log, so a log left here would spoil the exact
        // comparison of a later run.
        files::Delete("own/trade.log");
        files::Write(c_catalogue, catalogue);
    }

    static IQxMiscellany& Settings() { return *FindSettings(&IQXInterfaceMng::GetMiscellany); }
    static std::string DefaultPath() {
        CString name, path;
        int cell = 0;
        Settings().GetDefaultIndependentTrade(TradeType_Stock, &name, &path, &cell);
        return path.Str();
    }
    // Finds "/brokers/" and the program in the catalogue, goes back to the quote before it and
    // takes the text up to the next quote. The program has to be listed there.
    std::string AddressOf(const std::string& program) const {
        const size_t begin = catalogue.rfind('"', catalogue.find("/brokers/" + program)) + 1;
        return catalogue.substr(begin, catalogue.find('"', begin) - begin);
    }
    // Returns the failure code that the callback reports, or -1 when none comes before the
    // patience ends.
    static int Download(const std::vector<std::string>& texts) {
        IHttpManager& http = *FindService<IHttpManager>("Wirelux.HttpManager");
        CStringArray addresses;
        for (const std::string& text : texts)
            addresses.Add(text);
        // Reset before the request goes out, or the outcome of the previous download would end the
        // wait at once.
        g_outcome = -1;
        const int task = http.CreateTask();
        http.Download(task, addresses, "fetched/setup", [](int percent, double, int failed) {
            // Progress in between is ignored; success counts only at 100 percent.
            if (failed || percent == 100)
                g_outcome = failed;
        });
        Await([] { return g_outcome >= 0; });
        http.ReleaseTask(task);
        return g_outcome;
    }
    // Clicks a point just inside the upper left corner of the tiles and posts the button press, so
    // it returns before the download has ended. The dialog stays open and the caller has to close
    // it.
    static HWND DownloadFirstBroker() {
        const HWND dialog = Window("委托设置");
        RECT tiles;
        GetWindowRect(GetDlgItem(dialog, Dlg::c_tilesId), &tiles);
        hand::ClickScreen({tiles.left + 70, tiles.top + 15});
        Press(dialog, Dlg::c_downloadId);
        return dialog;
    }
    static bool IsAnInstallerLeft() { return !files::Find("system/lmrsetting/temp*").empty(); }
    // The program runs by itself, so its log is awaited. The whole log must equal the text: a
    // second line from another start fails it.
    static bool WasStarted(const std::string& program, const std::string& how) {
        return Await([&] { return files::Read(program + ".log") == how; });
    }

    // Initialised before the constructor's body and written back by the destructor, so a test may
    // change or delete the file.
    const std::string catalogue = files::Read(c_catalogue);
    std::string home;
};

TEST_F(Brokers, OnlyAWholeFileWithTheRightSumArrives) {
    // The address is parted at the '#', which stays with the sum. So plain + "x" + sum asks for
    // another file under the same sum.
    const std::string good = AddressOf("moni"), plain = good.substr(0, good.find('#'));
    const std::string sum = good.substr(plain.size());
    // The fourth case needs the second address after the first fails. An empty list must still
    // report an outcome. Before an '@' in an address stand user name and password, so the host in
    // that case is the name behind it, not the local machine.
    const struct {
        const char* fault;
        std::vector<std::string> addresses;
        DownloadFailure outcome;
    } cases[] = {
        {"well", {AddressOf("ceshi")}, DownloadFailure_None},
        {"well", {AddressOf("yanshi")}, DownloadFailure_None},
        {"well", {AddressOf("shiyan")}, DownloadFailure_None},
        {"well", {plain + "x" + sum, good}, DownloadFailure_None},
        {"well", {}, DownloadFailure_Network},
        {"well", {plain}, DownloadFailure_Untrusted},
        {"well", {plain + "#sha256="}, DownloadFailure_Untrusted},
        {"well", {"http://127.0.0.1:1@example.invalid/setup" + sum}, DownloadFailure_Untrusted},
        {"web damage 99", {good}, DownloadFailure_Untrusted},
        {"web cut 99", {good}, DownloadFailure_Network},
    };
    for (const auto& [fault, addresses, outcome] : cases) {
        Command(fault);
        EXPECT_EQ(Download(addresses), outcome) << fault << testing::PrintToString(addresses);
        // The bool counts as 1 or 0: one file after a success, and no partial file after a
        // failure.
        EXPECT_EQ(files::Find("fetched/*").size(), outcome == DownloadFailure_None);
        files::Delete("fetched/setup");
        Command("well");
    }

    Command("web silent 1");
    // Lowered so that the silent server is given up soon; exchange returns the usual value, which
    // is put back below because the limits are shared.
    const int usual = TimeLimits::Get().httpSilence.exchange(100);
    EXPECT_EQ(Download({good}), DownloadFailure_Network);
    TimeLimits::Get().httpSilence = usual;
}

TEST_F(Brokers, AProgramIsInstalledBecomesTheDefaultAndStartsWithoutAParameter) {
    // With an empty list there is no default to start, so the command opens the dialog instead.
    RunMenuWith("OpenDefaultTrade", [] {
        const HWND dialog = DownloadFirstBroker();
        // The row appears once the program is installed; closing the dialog earlier would cut that
        // short.
        Await([=] { return RowCount(dialog, Dlg::c_listId) == 1; });
        PostMessage(dialog, WM_CLOSE, 0, 0);
    });
    ASSERT_EQ(DefaultPath(), home + "/velmora-played-brokers/ceshi");
    EXPECT_FALSE(IsAnInstallerLeft());
    RunMenu("OpenDefaultTrade");
    EXPECT_TRUE(WasStarted(DefaultPath(), "started \n"));

    // Without a catalogue the dialog must still open, and closing it must not lose the default.
    files::Delete(c_catalogue);
    RunMenuWith("TradeSetting", [] { PostMessage(Window("委托设置"), WM_CLOSE, 0, 0); });
    EXPECT_NE(DefaultPath(), "");
}

TEST_F(Brokers, WhatCannotBeInstalledOrIsGoneIsTold) {
    setenv("XDG_DATA_HOME", "/dev/null", 1);  // the installer finds no room there
    RunMenuWith("TradeSetting", [] {
        const HWND dialog = DownloadFirstBroker();
        // The box is awaited first, so the rows are counted after the installation has failed.
        ConfirmBox();
        EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 0);
        PostMessage(dialog, WM_CLOSE, 0, 0);
    });
    RunMenuWith("OpenTrade", ConfirmBox, "1@@@模拟证券@@@" + home + "/gone@@@");
}

TEST_F(Brokers, OnlyTheHighlightedProgramIsDeleted) {
    // Both entries share one path, so nothing but the highlighted row can tell which is meant.
    const std::string program = home + "/trade";
    files::Write(program, "");
    CStringArray names, paths;
    CUIntArray cells;
    for (const char* name : {"模拟证券", "测试证券"}) {
        names.Add(name);
        paths.Add(program);
        cells.Add(0);
    }
    Settings().SetIndependentTradeList(TradeType_Stock, names, paths, cells);
    RunMenuWith("TradeSetting", [] {
        const HWND dialog = Window("委托设置"), list = GetDlgItem(dialog, Dlg::c_listId);
        // LVM_GETITEMRECT reads from the left member which part of the row is wanted, then
        // overwrites it.
        RECT row{LVIR_BOUNDS, 0, 0, 0}, client;
        SendMessage(list, LVM_GETITEMRECT, 0, LPARAM(&row));
        GetClientRect(list, &client);
        hand::Click(list, {row.left + 10, row.top + 5});
        // A click on the empty area takes the highlight away, so the delete that follows must
        // leave both rows.
        hand::Click(list, {row.left + 10, client.bottom - 10});  // below the last one
        hand::Click(GetDlgItem(dialog, Dlg::c_deleteId));
        EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 2);
        hand::Click(list, {row.left + 10, row.top + 5});
        hand::Click(GetDlgItem(dialog, Dlg::c_deleteId));
        hand::Click(GetDlgItem(dialog, Dlg::c_deleteId));  // of the other nobody spoke
        EXPECT_EQ(RowCount(dialog, Dlg::c_listId), 1);
        PostMessage(dialog, WM_CLOSE, 0, 0);
    });
}

TEST_F(Brokers, OneFoundByTypingIsChosenByEnter) {
    RunMenuWith("TradeSetting", [] {
        const HWND dialog = Window("委托设置");
        SetDlgItemText(dialog, Dlg::c_searchId, "证券");
        // Two different names in the set show that the second Enter moved on; the buffer is
        // emptied each time, so a missing name would show up as "".
        std::set<std::string> chosen;
        for (int i = 0; i < 2; ++i) {
            hand::Key(VK_RETURN);
            char name[64] = "";
            GetDlgItemText(dialog, Dlg::c_brokerId, name, sizeof name);
            chosen.insert(name);
        }
        EXPECT_EQ(chosen.size(), 2u) << "the second time the next one";
        EXPECT_FALSE(chosen.contains(""));
        PostMessage(dialog, WM_CLOSE, 0, 0);
    });
}

TEST_F(Brokers, ATamperedInstallerNeverRuns) {
    Command("web damage 99");
    RunMenuWith("TradeSetting", [] {
        const HWND dialog = DownloadFirstBroker();
        ConfirmBox();
        PostMessage(dialog, WM_CLOSE, 0, 0);
    });
    // The installer puts its folder into the home folder, so an empty one shows that it did not
    // run.
    EXPECT_TRUE(std::filesystem::is_empty(home));
    EXPECT_FALSE(IsAnInstallerLeft());
}

TEST_F(Brokers, AProgramOfTheInstallationGetsItsCellOrIsRepaired) {
    const std::string program = Servers().Folder() + "/own/trade";
    // Appends its parameters to a log beside itself, the file that WasStarted reads.
    files::Write(program, "#!/bin/sh\necho \"$*\" >>\"$0.log\"\n");
    chmod(program.c_str(), S_IRWXU);
    std::string longer = catalogue;
    files::Write(c_catalogue,
                 longer.insert(longer.find("</List>"), R"(<Item value="own"><FilePath value="own\trade"/></Item>)"));
    // The name is not in the catalogue, so a box comes. Had the program started all the same, its
    // log would hold a cellid=6 line and the next check would fail.
    RunMenuWith("OpenTrade", ConfirmBox, "1@@@unknown@@@" + program + "@@@cellid=6");
    // The catalogue says "own": names are compared without regard to case.
    RunMenu("OpenTrade", "1@@@OWN@@@" + program + "@@@cellid=7");
    EXPECT_TRUE(WasStarted(program, "cellid=7\n"));

    // This name belongs to another program than the path does, so that program is fetched into the
    // home folder and started there with the cell.
    RunMenu("OpenTrade", "1@@@模拟证券@@@" + program + "@@@cellid=8");
    EXPECT_TRUE(WasStarted(home + "/velmora-played-brokers/moni", "started cellid=8\n"));
    EXPECT_FALSE(IsAnInstallerLeft());

    // Its path only looks like one of the installation.
    const std::string outside = home + "/trade";
    files::Copy(program, outside);
    const std::string& inside = Servers().Folder();
    // Begins with the installation's folder but climbs out of it: from /a/b to /tmp/h/trade it is
    // /a/b/../../tmp/h/trade.
    const std::string lookalike = inside + "/" + std::filesystem::relative(outside, inside).string();
    RunMenu("OpenTrade", "1@@@own@@@" + lookalike + "@@@cellid=9");
    // The bare line break shows that the program ran but was not given the cell.
    EXPECT_TRUE(WasStarted(outside, "\n"));
}

}  // namespace

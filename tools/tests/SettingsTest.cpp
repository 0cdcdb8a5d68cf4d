/*
 * Works through the settings dialogs as a user would and checks what is kept, what is told to the
 * other windows and what a later opening shows again. Most tests wrap one opening of a dialog in a
 * lambda that takes the steps to do inside it, and then open the dialog several times, since only
 * a new opening proves that a value was stored. Some values are also read from the settings
 * objects or from the disk.
 */
#include "config/Color.h"
#include "config/QuoteSys.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/system/Ini.h"
#include "tools/settings/ShortWizardFilterDlg.h"
#include "tools/settings/SystemSetColors.h"
#include "tools/settings/SystemSetGeneral.h"
#include "tools/settings/SystemSetTemplates.h"
#include "tools/tests/Fixture.h"

TEST_F(Tools, PagesHearOfAChangeBeforeItIsSaved) {
    // Notes, at the moment a message is sent rather than posted, which settings hold changes that
    // are not saved yet. A message that came after saving would add nothing.
    struct Listener final : StandInMainWnd {
        int SendLinkageMsg(int, CLinkageParam*, int, int post) override {
            notes += !post && FindSettings(&IQXInterfaceMng::GetColor)->IsModified() ? "colours; " : "";
            notes += !post && FindSettings(&IQXInterfaceMng::GetQuoteSys)->IsModified() ? "program; " : "";
            return 0;
        }
    } pages;
    IModulePluginMgr::getInstance()->SetMainWnd(&pages);
    // Changes something on two pages, the exit box on the first and a colour's red on the second,
    // before it closes the sheet with the given button.
    const auto change = [&](int button) {
        return With(
            [=] {
                const HWND sheet = Window("系统设置");
                Press(sheet, CSystemSetGeneral::c_exitId);
                SendMessage(sheet, PSM_SETCURSEL, 1, 0);
                Press(sheet, CSystemSetColors::c_changeId);
                const HWND chooser = GetForegroundWindow();
                SetDlgItemText(chooser, CColorDialog::c_redId, "77");
                Press(chooser, IDOK);
                Press(sheet, button);
            },
            [&] { return service.ShowSystemSet(99, 0); });
    };
    IQxColor& colors = *FindSettings(&IQXInterfaceMng::GetColor);
    struct Beside : CWnd {  // it hears of nothing, but paints with the colours
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            paints += message == WM_PAINT;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int paints = 0;
    } bar;
    bar.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 60, 20), nullptr, 0);
    // The first paint of the new window has to be over before counting starts, or it would pass
    // for a repaint caused by the settings.
    hand::Settle();
    bar.paints = 0;
    // A cancelled sheet returns 0, tells nobody and repaints nothing, although both pages were
    // changed.
    EXPECT_EQ(change(IDCANCEL), 0);
    EXPECT_EQ(pages.notes, "");
    EXPECT_EQ(bar.paints, 0);
    EXPECT_EQ(change(IDOK), 1);
    // Had one message found both settings unsaved, the listener would have written the colours
    // first. This order therefore stands for two messages, each with one of the settings pending.
    EXPECT_EQ(pages.notes, "program; colours; ");
    EXPECT_GT(bar.paints, 0);
    bar.DestroyWindow();
    // Drops the values in memory, so that the 77 can only come from what was saved.
    colors.Reload();
    EXPECT_EQ(GetRValue(colors.GetColorItem(3, "")->color), 77);
    colors.Save();
}

TEST_F(Tools, AColourSchemeOfTheUsersIsInUseUntilItIsDeleted) {
    using Page = CSystemSetColors;
    // Each call is one full visit: open the sheet, turn to the second page, do the steps and
    // accept.
    const auto use = [&](std::function<void(HWND)> steps) {
        With(
            [&] {
                const HWND sheet = Window("系统设置");
                SendMessage(sheet, PSM_SETCURSEL, 1, 0);
                steps(sheet);
                Press(sheet, IDOK);
            },
            [&] { return service.ShowSystemSet(99, 0); });
    };
    const auto scheme = [](HWND sheet) {
        char name[64] = "";
        GetWindowText(hand::FindChild(sheet, Page::c_schemeId), name, sizeof name);
        return std::string(name);
    };
    // The first item's red in the chooser of its colour; another one is taken from there.
    const auto red = [](HWND sheet, UINT chosen = 0) {
        Press(sheet, Page::c_changeId);
        const HWND chooser = GetForegroundWindow();
        const UINT shown = GetDlgItemInt(chooser, CColorDialog::c_redId, nullptr, FALSE);
        if (chosen)
            SetDlgItemInt(chooser, CColorDialog::c_redId, chosen, FALSE);
        // Looking only ends with Cancel, so reading the red leaves the scheme unchanged.
        Press(chooser, chosen ? IDOK : IDCANCEL);
        return shown;
    };
    std::string before;
    UINT redBefore = 0;
    use([&](HWND sheet) {
        before = scheme(sheet);
        redBefore = red(sheet, 99);
        Press(sheet, Page::c_saveAsId);
        const HWND name = Window("配色方案另存为...");
        SetDlgItemText(name, 101, "我的");
        Press(name, IDOK);
        // A modal dialog disables its owner while it is open. The OK that follows the steps would
        // be lost on a sheet that is not enabled yet.
        hand::WaitUntil([&] { return !IsWindow(name) && IsWindowEnabled(sheet); }, c_patience);
    });
    // The second visit proves that the scheme was stored and is in use under its new name with the
    // red of 99. Then it is deleted, which asks first.
    use([&](HWND sheet) {
        EXPECT_EQ(scheme(sheet), "我的");
        EXPECT_EQ(red(sheet), 99u);
        Press(sheet, Page::c_deleteId);
        AnswerBox(c_boxYes);
        hand::WaitUntil([&] { return IsWindowEnabled(sheet); }, c_patience);
    });
    // After the deletion both the name and the red of the first visit must be back, so the 99 went
    // with the user's scheme and did not leak into the one before.
    use([&](HWND sheet) {
        EXPECT_EQ(scheme(sheet), before);
        EXPECT_EQ(red(sheet), redBefore);
    });
}

TEST_F(Tools, TheSettingsShowWhatWasChosenAlsoWhenThatIsTheFirstEntryAgain) {
    using Page = CSystemSetGeneral;
    constexpr int c_lists[] = {Page::c_startPageId, Page::c_textSizeId, Page::c_chartsId, Page::c_periodUnitId};
    constexpr int c_boxes[] = {Page::c_leadId, Page::c_exitId, Page::c_crashId};
    const auto use = [&](std::function<void(HWND)> steps, int button) {
        With(
            [&] {
                const HWND sheet = Window("系统设置");
                // The steps get the page and not the sheet, because GetDlgItem and its relatives
                // look only among direct children.
                steps(::GetParent(hand::FindChild(sheet, Page::c_startPageId)));
                Press(sheet, button);
            },
            [&] { return service.ShowSystemSet(99, 0); });
    };
    // Entry 1 comes first, to move away from the start of the lists, and then entry 0. Storing
    // only what differs from the first entry would pass the first round and fail the second.
    for (const int entry : {1, 0}) {
        // Gives 3 in the first round and 2 in the second, so the period changes each time as well.
        const UINT period = 2 + entry;
        use(
            [&](HWND page) {
                for (const int list : c_lists) {
                    SendDlgItemMessage(page, list, CB_SETCURSEL, entry, 0);
                    // CB_SETCURSEL does not send the notice that a user's choice would, so it is
                    // sent by hand; the page might not learn of the change otherwise.
                    SendMessage(page, WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), LPARAM(GetDlgItem(page, list)));
                }
                SetDlgItemInt(page, Page::c_periodId, period, FALSE);
                for (const int box : c_boxes) {
                    // A press toggles the box, so only one that differs from the wanted state is
                    // pressed.
                    if (IsDlgButtonChecked(page, box) != UINT(entry))
                        Press(page, box);
                }
            },
            IDOK);
        EXPECT_EQ(ini::GetInt("system/lmrsetting/FontSetting.ini", "Setting", "font"), entry) << "at the next start";
        // Opens the sheet once more just to read it, and cancels so that reading cannot store
        // anything.
        use(
            [&](HWND page) {
                for (const int list : c_lists)
                    EXPECT_EQ(SendDlgItemMessage(page, list, CB_GETCURSEL, 0, 0), entry) << list;
                for (const int box : c_boxes)
                    EXPECT_EQ(IsDlgButtonChecked(page, box), UINT(entry)) << box;
                EXPECT_EQ(GetDlgItemInt(page, Page::c_periodId, nullptr, FALSE), period);
            },
            IDCANCEL);
    }
}

TEST_F(Tools, EventsThatWereSwitchedOffStayOffUntilTheyAreChosenAgain) {
    using Dlg = CShortWizardFilterDlg;
    const auto use = [&](std::function<void(HWND)> steps) {
        return With(
            [&] {
                const HWND dialog = Window("短线精灵设置");
                steps(dialog);
                Press(dialog, IDOK);
            },
            [&] { return service.ShowShortWizardFilter(nullptr, &frame); });
    };
    // Collects the rows whose box is not ticked, as state image 2 stands for a tick.
    const auto offIn = [](HWND dialog) {
        const HWND list = GetDlgItem(dialog, Dlg::c_listId);
        std::vector<int> off;
        for (int row = 0; row < SendMessage(list, LVM_GETITEMCOUNT, 0, 0); ++row) {
            if (SendMessage(list, LVM_GETITEMSTATE, row, LVIS_STATEIMAGEMASK) != INDEXTOSTATEIMAGEMASK(2))
                off.push_back(row);
        }
        return off;
    };
    // Three visits, each accepted: the first switches rows 0 and 2 off, the second finds just
    // these off and chooses all, and the third finds none off.
    use([&](HWND dialog) {
        for (const int row : {0, 2})
            Tick(GetDlgItem(dialog, Dlg::c_listId), row, false);
    });
    use([&](HWND dialog) {
        EXPECT_EQ(offIn(dialog), (std::vector{0, 2}));
        Press(dialog, Dlg::c_allId);
    });
    use([&](HWND dialog) { EXPECT_EQ(offIn(dialog), std::vector<int>()); });
}

TEST_F(Tools, TemplatesAreRefusedOrKeptWhole) {
    IQxKLineTab& settings = *FindSettings(&IQXInterfaceMng::GetKLineTab);
    // The user's own templates follow the built-in ones, so this count is also the row of the
    // first own template in the lists below.
    const size_t builtIn = templates::Read(settings, 2).size();
    const auto save = [&](const char* name, std::vector<CString> indicators, double share) {
        return With(
            [=] {
                const HWND dialog = Window("保存模板");
                SetDlgItemText(dialog, 101, name);
                Press(dialog, IDOK);
                // If the dialog is still there after OK, the name was refused: the box is answered
                // and the dialog given up, which makes the call return 0.
                if (IsWindowVisible(dialog))
                    AnswerBox(), Press(dialog, IDCANCEL);
            },
            [&] { return service.ShowTechUnionSaveAs(2, indicators, share); });
    };
    EXPECT_EQ(save("One", {}, 0), 1);
    EXPECT_EQ(program.TakeNotes(), "post 1005; ");
    // Names that differ only in case count as the same one.
    EXPECT_EQ(save("oNE", {}, 0), 0);
    EXPECT_EQ(save("二", {"MACD,1", "KDJ,1"}, 0.45), 1);
    // 128 letters are too long for the indicators of a template. The refusal comes at once, with a
    // box instead of the dialog for the name, so the steps have just the box to answer.
    EXPECT_EQ(With([] { AnswerBox(); }, [&] { return service.ShowTechUnionSaveAs(2, {CString('A', 128)}, 0); }), 0);

    // The own templates start as One, 二. Moving the first one down gives 二One, and moving the
    // second one, again One, up restores One二.
    const std::pair<int, const char*> moves[] = {{CSystemSetTemplates::c_downId, "二One"},
                                                 {CSystemSetTemplates::c_upId, "One二"}};
    for (const auto& [button, order] : moves) {
        With(
            [&] {
                const HWND sheet = Window("系统设置");
                Select(hand::FindChild(sheet, CSystemSetTemplates::c_listId),
                       static_cast<int>(builtIn) + (button == CSystemSetTemplates::c_upId));
                Press(sheet, button);
                Press(sheet, IDOK);
            },
            [&] { return service.ShowSystemSet(8, 0); });
        const templates::List own = templates::Read(settings, 2);
        EXPECT_EQ(std::string(own[builtIn].m_szName) + own[builtIn + 1].m_szName, order);
    }

    With(
        [&] {
            const HWND sheet = Window("系统设置");
            // Nothing is selected yet, so there is nothing to delete.
            EXPECT_FALSE(IsWindowEnabled(hand::FindChild(sheet, CSystemSetTemplates::c_deleteId)));
            Select(hand::FindChild(sheet, CSystemSetTemplates::c_listId), static_cast<int>(builtIn));
            Press(sheet, CSystemSetTemplates::c_deleteId);
            Press(sheet, IDOK);
        },
        [&] { return service.ShowSystemSet(8, 0); });
    const templates::List kept = templates::Read(settings, 2);
    ASSERT_EQ(kept.size(), builtIn + 1);
    // One is gone and 二 has moved up with its two indicators, which are kept as one text joined by
    // a colon.
    EXPECT_EQ(std::string(kept.back().m_szName) + kept.back().m_szDefaultIndex, "二MACD,1:KDJ,1");
    // The share has to come back as exactly the same number, and the settings must have been
    // saved, not merely changed.
    EXPECT_TRUE(kept.back().m_dRaito == 0.45 && !settings.IsModified());

    // Makes 二 the template in use before it is renamed. The stored choice is a name, so it has to
    // be changed along with the template or it would point to nothing.
    settings.SetTempleteMenuDisplay(2, "二");
    With(
        [&] {
            const HWND sheet = Window("系统设置");
            Select(hand::FindChild(sheet, CSystemSetTemplates::c_listId), static_cast<int>(builtIn));
            Press(sheet, CSystemSetTemplates::c_renameId);
            const HWND dialog = Window("重命名");
            SetDlgItemText(dialog, 101, "三");
            Press(dialog, IDOK);
            // The sheet takes the OK only after the dialog for the name has closed and enabled it
            // again.
            hand::WaitUntil([&] { return !IsWindow(dialog) && IsWindowEnabled(sheet); }, c_patience);
            Press(sheet, IDOK);
        },
        [&] { return service.ShowSystemSet(8, 0); });
    CString inUse;
    EXPECT_EQ(*settings.GetTempleteMenuDisplay(&inUse, 2), "三") << "the chart goes on with it";
}

TEST_F(Tools, TheClipboardIsWatchedAfterARestartAsItWasBefore) {
    // The command toggles the watching: the first round switches it on and the second off. Both
    // states must survive closing and opening, while closing itself always ends the watching.
    for (const bool watched : {true, false}) {
        service.RunMenuCommand("Utilane.ClipboardMonitor", "");
        service.Close();
        EXPECT_FALSE(service.IsClipboardMonitorOn());
        service.Open();
        service.WatchWarnings();
        EXPECT_EQ(service.IsClipboardMonitorOn(), watched);
    }
}

/*
 * Drives the tools' dialogs the way a user would, against a service opened in the test
 * installation. The constructor builds the market, the frame and the main window before it opens
 * the service, and the destructor closes the service before it takes them away. A test passes its
 * clicks to With together with the call that opens the dialog, and the small helpers find windows,
 * press buttons and mark rows.
 */
#pragma once

#include <gmock/gmock.h>

#include "app/tests/StandInMainWnd.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "reports/tests/Installation.h"
#include "reports/tests/StandIns.h"
#include "tools/core/Services.h"
#include "tools/core/UtilaneObj.h"

// The service beside a main window, the real settings and a market of eight stocks.
class Tools : public testing::Test {
protected:
    static constexpr int c_patience = 30000;
    static constexpr int c_boxOk = 1009, c_boxYes = 1010;

    Tools() {
        UseTestInstallation();
        market.Reset(8);
        frame.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 900, 700), nullptr, 0);
        program.window = frame;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
        service.Open();
    }
    ~Tools() override {
        hand::Settle();
        service.Close();
        frame.DestroyWindow();
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }

    // The steps are done in the dialogs that the call opens.
    template <class Call>
    static int With(std::function<void()> steps, Call call) {
        // Handed over first, since a modal call returns only after these steps have closed its
        // dialog.
        hand::Meanwhile(std::move(steps));
        const int result = call();
        hand::Settle();
        return result;
    }
    static HWND Window(const char* caption) {
        HWND found = nullptr;
        // Each try looks the window up anew, as it may not exist yet or may still be hidden.
        hand::WaitUntil([&] { return IsWindowVisible(found = FindWindow(nullptr, caption)); }, c_patience);
        return found;
    }
    static void Press(HWND dialog, int id) { hand::Click(hand::FindChild(dialog, id)); }
    static void AnswerBox(int button = c_boxOk) { Press(Window("提示"), button); }
    static void Tick(HWND list, int row, bool on) {
        LVITEM cell = {};
        // In a list with check boxes, state image 2 is the ticked box and 1 the empty one.
        cell.state = INDEXTOSTATEIMAGEMASK(on ? 2 : 1);
        cell.stateMask = LVIS_STATEIMAGEMASK;
        SendMessage(list, LVM_SETITEMSTATE, row, LPARAM(&cell));
    }
    static void Select(HWND list, int row) {
        LVITEM cell = {};
        // Only this row's state is touched, so in a list with multiple selection several calls add
        // up.
        cell.state = cell.stateMask = LVIS_SELECTED;
        SendMessage(list, LVM_SETITEMSTATE, row, LPARAM(&cell));
    }
    // The topmost one, whether or not a desktop that is slow to follow has made it the front window.
    static HWND FileBox() {
        HWND window = GetTopWindow(nullptr);
        // Goes down the Z order and knows a file dialog by its name field, not by its caption.
        while (window && !(IsWindowVisible(window) && GetDlgItem(window, CFileDialog::c_nameId)))
            window = GetWindow(window, GW_HWNDNEXT);
        return window;
    }
    static void ChooseFile(const std::string& path) {
        HWND dialog = nullptr;
        hand::WaitUntil([&] { return dialog = FileBox(); }, c_patience);
        SetDlgItemText(dialog, CFileDialog::c_nameId, path.c_str());
        Press(dialog, IDOK);
    }
    IUtilane::CodeArray Stocks(std::initializer_list<int> numbers) {
        IUtilane::CodeArray codes;
        // A number outside the market makes at() throw.
        for (const int number : numbers)
            codes.Add(*market.properties.at(market.Stock(number)));
        return codes;
    }

    // Market and service are single objects that outlive a test, hence the Reset and the Open and
    // Close around each one.
    StandInMarket& market = StandInMarket::Get();
    CUtilaneObj& service = CUtilaneObj::Get();
    StandInMainWnd program;
    CWnd frame;
};

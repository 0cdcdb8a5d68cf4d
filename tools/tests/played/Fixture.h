/*
 * Common ground for the tests that work the plug-in through its menu commands and dialogs. A
 * command may not return while its dialog is open, so RunMenuWith sets the steps going first, then
 * sends the command and lets things settle. The steps find windows by caption and wait for them
 * with Await.
 */
#pragma once

#include <gmock/gmock.h>

#include "outside/hostora/FindService.h"
#include "platform/mfc/CommonControls.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "tools/Utilane.h"
#include "trade/testing/PlayedTradingTest.h"

// The loaded plug-in, used by hand.
class Transfers : public PlayedTradingTest {
protected:
    static constexpr int c_patience = 60000;

    static IUtilane& Tools() { return *FindService<IUtilane>("Utilane.MainInterface"); }
    static void RunMenu(const char* command, const CString& parameter = "") {
        // Called for its effect alone: the service is fetched before the menu message is sent to
        // it.
        Tools();
        IModulePluginMgr::getInstance()->DispatchMenuMessage("Utilane", command, parameter);
    }
    // The steps are done in the dialogs that the command opens.
    static void RunMenuWith(const char* command, std::function<void()> steps, const CString& parameter = "") {
        hand::Meanwhile(std::move(steps));
        RunMenu(command, parameter);
        hand::Settle();
    }
    static bool Await(const std::function<bool()>& done) { return hand::WaitUntil(done, c_patience); }
    static HWND Window(const char* caption) {
        HWND found = nullptr;
        EXPECT_TRUE(Await([&] { return IsWindowVisible(found = FindWindow(nullptr, caption)); }));
        return found;
    }
    // Without waiting for what comes of it.
    static void Press(HWND dialog, int id) { PostMessage(GetDlgItem(dialog, id), BM_CLICK, 0, 0); }
    static constexpr int c_boxOk = 1009, c_boxYes = 1010;
    static void AnswerBox(int button) {
        HWND box = nullptr;
        Await([&] { return (box = FindWindow(nullptr, "提示")) && hand::FindChild(box, button); });  // no other dialog
        Press(box, button);
        // Waits until the box is gone, or the next call could find the same one again.
        Await([=] { return !IsWindow(box); });
    }
    static void ConfirmBox() { AnswerBox(c_boxOk); }
    static int RowCount(HWND dialog, int id) {
        return static_cast<int>(SendDlgItemMessage(dialog, id, LVM_GETITEMCOUNT, 0, 0));
    }
};

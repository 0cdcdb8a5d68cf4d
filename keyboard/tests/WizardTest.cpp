/*
 * Drives the whole wizard with keys and mouse and compares what its page and the program's main
 * window hear. Use runs the message loop on the test's thread while the steps act from another.
 * Page offers its keys to the wizard and notes the answers as numbers: 4117 a security marked,
 * 4096 one chosen, 4115 the same with Ctrl, 4114 a command, 4098 a formula, 4116 input given up or
 * emptied, 1 hidden. The code table is filled once and shared, so a test that changes its settings
 * has to set them back.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <mutex>

#include "BuildFolders.h"
#include "app/tests/StandInMainWnd.h"
#include "formula/Calcora.h"
#include "keyboard/Keyboard.h"
#include "keyboard/SearchThread.h"
#include "keyboard/tests/CodeTable.h"
#include "outside/hostora/FindService.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/mfc/Mfc.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

extern "C" void* GetServiceObject(const char* name, void*);
extern "C" int OnFrameNotify(int code);

using testing::AnyOf;
using testing::EndsWith;

namespace {

// Have to equal the ids in WizardDlg.cpp, where they are out of reach in an unnamed namespace.
constexpr int c_inputId = 101, c_closeId = 3000;

// A page of the client: offers its keys to the wizard, notes what it answers and which characters reach the page.
class Page : public CWnd {
public:
    std::mutex lock;  // the steps of a test read the notes on a thread of their own
    std::string notes;
    CEdit edit;
    CDateTimeCtrl date;
    HWND focusBack = nullptr;
    uint16_t searched = 0;
    int shortcuts = 3;

    std::string TakeNotes() {
        const std::lock_guard guard(lock);
        return std::exchange(notes, {});
    }
    bool NotedLast(const std::string& text) {
        const std::lock_guard guard(lock);
        return notes.ends_with(text);
    }
    BOOL PreTranslateMessage(MSG* message) override {
        auto* wizard = static_cast<IKeyboard*>(GetServiceObject("KeyBoard", nullptr));
        KeyboardAttachInfo attach;
        attach.owner = m_hWnd;
        attach.focusBack = focusBack;
        attach.searchFlags = searched;
        attach.shortcutMode = shortcuts;
        // Attaches anew before each key, so a focusBack or mode changed by a test counts from the
        // next key on. TRUE means the wizard took the key, and the loop then neither translates
        // nor dispatches it.
        return (message->message == WM_KEYDOWN || message->message == WM_CHAR) && wizard->Attach(&attach) &&
               wizard->PreTranslateKey(message, 1);
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_CHAR) {
            const std::lock_guard guard(lock);
            // Shows up in the notes if a key that the wizard should have taken reaches the page as
            // well.
            notes += "char; ";
        }
        if (message != WM_KEYBOARD_NOTIFY)
            return CWnd::WindowProc(message, wParam, lParam);
        const std::lock_guard guard(lock);
        notes += std::to_string(wParam);
        // For these three lParam points to a security; it is read at once, during the call that
        // brings it.
        if (wParam == KN_STOCK || wParam == KN_STOCK_WITH_CTRL || wParam == KN_STOCK_SELECTED)
            notes += " " + reinterpret_cast<const common::CodeProperty*>(lParam)->code.code;
        if (wParam == KN_COMMAND)
            notes += " " + std::to_string(lParam);
        if (wParam == KN_INDICATOR)
            notes += " " + reinterpret_cast<const IndicatorEntry*>(lParam)->name.Str();
        notes += "; ";
        return 0;
    }
};

class Wizard : public testing::Test {
protected:
    static void SetUpTestSuite() {
        static TemporaryInstallation& installation = *new TemporaryInstallation;
        std::atexit([] { installation.~TemporaryInstallation(); });
        setenv("VELMORA_BIN", VELMORA_INSTALLATION "/bin", 1);
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        // The skins are linked, but system is copied, so what is written there stays out of the
        // source folder.
        std::filesystem::create_symlink(VELMORA_SOURCE_DIR "/install/skin", installation.Folder() + "/skin");
        std::filesystem::copy(VELMORA_SOURCE_DIR "/install/system", installation.Folder() + "/system",
                              std::filesystem::copy_options::recursive);
        StandInCodes& codes = StandInCodes::Get();
        // The order counts, as equal matches come in table order: 6000 marks 600000 before 600036.
        // Some names overlap: 重庆 is the whole name of an index and the start of a stock's, 银行 the
        // whole name of one block and the end of another's.
        codes.Add(codes.stocks, common::TYPE_STOCK, common::MARKET_SH, "600000", "浦发银行");
        codes.Add(codes.stocks, common::TYPE_STOCK, common::MARKET_SH, "600036", "招商银行");
        codes.Add(codes.stocks, common::TYPE_STOCK, common::MARKET_SZ, "000001", "平安银行");
        codes.Add(codes.indices, common::TYPE_INDEX, common::MARKET_SH, "000001", "上证指数");
        codes.Add(codes.blocks, common::TYPE_BLOCK, common::MARKET_BK, "881150", "国有银行");
        codes.Add(codes.blocks, common::TYPE_BLOCK, common::MARKET_BK, "881155", "银行");
        codes.Add(codes.stocks, common::TYPE_STOCK, common::MARKET_SH, "601132", "重庆啤酒");
        codes.Add(codes.indices, common::TYPE_INDEX, common::MARKET_SZ, "399371", "重庆");
        codes.Add(codes.indices, common::TYPE_INDEX, common::MARKET_SZ, "399481", "企债（３年）");
    }
    Wizard() {
        page.CreateEx(0, AfxRegisterWndClass(0), "page", WS_POPUP | WS_VISIBLE, CRect(100, 100, 900, 600), nullptr, 0);
        page.edit.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 20), &page, 1);
        page.date.Create(WS_CHILD | WS_VISIBLE, CRect(0, 30, 100, 50), &page, 2);
        program.window = page;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
        service = static_cast<IKeyboard*>(GetServiceObject("KeyBoard", nullptr));
        service->Create();
        page.SetFocus();
        hand::Settle();
    }
    ~Wizard() override {
        page.DestroyWindow();
        OnFrameNotify(1);
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }

    // The program's own message loop, which offers every key to the page first; the steps come from outside.
    void Use(const std::function<void()>& steps) {
        std::atomic<bool> done = false;
        // The steps run beside the loop. The empty message after done wakes GetMessage, which
        // would otherwise go on waiting with nothing to read.
        hand::Meanwhile([&] {
            steps();
            done = true;
            ::PostMessage(page, WM_NULL, 0, 0);
        });
        for (MSG message; !done && ::GetMessage(&message, nullptr, 0, 0);) {
            if (!AfxPreTranslateMessage(&message)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
        }
        hand::Settle();
    }

    HWND Input() { return hand::FindChild(WizardWindow(), c_inputId); }
    static HWND WizardWindow() {
        // Finds the wizard by its close button among the visible top windows, so a null answer
        // means that it is hidden.
        for (HWND top = ::GetWindow(GetDesktopWindow(), GW_CHILD); top; top = ::GetWindow(top, GW_HWNDNEXT)) {
            if (IsWindowVisible(top) && hand::FindChild(top, c_closeId))
                return top;
        }
        return nullptr;
    }
    std::string Text() {
        char text[64] = "";
        if (Input())
            ::GetWindowText(Input(), text, sizeof text);
        return text;
    }
    // Types and waits until the list marks this security as its first row.
    bool Finds(const std::string& text, const std::string& code) {
        // Old notes go first, or a mark from an earlier text could pass for this one.
        page.TakeNotes();
        hand::Type(text);
        return MarksFirst(code);
    }
    bool MarksFirst(const std::string& code) {
        return hand::WaitUntil([&] { return page.NotedLast("4117 " + code + "; "); });
    }
    // What the page hears, and the program.
    std::string AfterKey(int key, int modifiers = 0) {
        page.TakeNotes();
        hand::Key(key, modifiers);
        // The page's notes stand before the program's, whatever order they came in, and the
        // expected texts are joined the same way.
        return page.TakeNotes() + program.TakeNotes();
    }
    std::string Opens(const std::string& code, const std::string& kind = "") {
        return "send 10003 diagram_msg_id=1005 " + kind + "code=" + code +
               " active_quote=1 source_module=搜索; panel quote_diagram 1; ";
    }
    void Save(const char* name) {
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(WizardWindow(), std::string(folder) + "/" + name);
    }

    StandInMainWnd program;
    Page page;
    IKeyboard* service = nullptr;
};

TEST_F(Wizard, TypedKeysFindAndEnterOpens) {
    Use([this] {
        EXPECT_TRUE(Finds("600000", "600000"));
        EXPECT_EQ(Text(), "600000") << "each key once, none for the page";
        // The list of the last letter may mark the same row once more before the key is heard.
        EXPECT_THAT(AfterKey(VK_RETURN), EndsWith("1; 4096 600000; " + Opens("600000.SH.stock")));
        EXPECT_FALSE(WizardWindow());
        // The code, its end, wide digits, the initials, and the beginning and the end of the name.
        for (const char* text : {"600036", "0036", "６０００３６", "zsyh", "招商", "商银行"}) {
            EXPECT_TRUE(Finds(text, "600036")) << text;
            EXPECT_THAT(AfterKey(VK_RETURN, MK_CONTROL), EndsWith("1; 4115 600036; " + Opens("600036.SH.stock")))
                << text;
        }
        // The name has a wide bracket and a wide digit; both spellings find it. Enter needs no
        // wait before it, since OnListKey finishes the pending search first.
        for (const char* text : {"企债（３", "企债(3"}) {
            hand::Type(text);
            EXPECT_THAT(AfterKey(VK_RETURN), EndsWith(Opens("399481.SZ.index"))) << text;
        }
    });
    EXPECT_EQ(::GetFocus(), page.m_hWnd);
}

TEST_F(Wizard, WhatWasTypedWholeComesBeforeWhatOnlyContainsIt) {
    Use([this] {
        // A stock whose name starts with 重庆 stands in the table too, yet the index of exactly that
        // name comes first.
        for (const char* text : {"重庆", "cq"}) {
            EXPECT_TRUE(Finds(text, "399371")) << text;
            AfterKey(VK_ESCAPE);
        }
        hand::Type("银行");  // blocks stand above securities
        // No 4117 or 4096 here: the block is opened through the program, and the page hears just
        // that the wizard has hidden.
        EXPECT_EQ(AfterKey(VK_RETURN), "1; " + Opens("881155.BK.block", "tech_type=1 "));
    });
}

TEST_F(Wizard, FindsWhatWasTypedBeforeTheNamesHadCome) {
    StandInCodes::Get().haveCome = false;
    Use([this] {
        hand::Type("600036");
        AfterKey(VK_RETURN);  // after the search
        StandInCodes::Get().haveCome = true;
        // The ticker, started by the empty result, looks every 500 milliseconds and repeats the
        // search once the table is there.
        EXPECT_TRUE(MarksFirst("600036"));
    });
}

TEST_F(Wizard, FindsEveryReadingOfTheFirstCharacter) {
    CSecuritySearcher searcher;
    // The first character of 重庆啤酒 can be read with C or Z.
    for (const char* initials : {"CQPJ", "ZQPJ"})
        EXPECT_EQ(searcher.Search(initials).size(), 1u) << initials;
}

TEST_F(Wizard, FindsAFormulaThatTheUserHasJustWritten) {
    constexpr int c_name = 1007, c_source = 1024, c_newFormula = 4;
    // Started before the editor opens, it waits up to 20 seconds for it, then fills in name and
    // source and posts OK.
    hand::Meanwhile([] {
        const HWND editor = ::GetAncestor(hand::WaitForText("公式测试", 20000), GA_ROOT);
        ::SetDlgItemText(editor, c_name, "我的均线");
        ::SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM("MA(C,5);"));
        ::PostMessage(editor, WM_COMMAND, IDOK, 0);
    });
    auto* formulas = FindService<ICalcoraMng>("Calcora.CalcoraMng");
    ASSERT_TRUE(formulas);
    formulas->OpenIndexDialog("MACD", INDEX_TECHNICAL, c_newFormula, &page);
    hand::Settle();
    for (const char* text : {"我的", "WDJX"})
        EXPECT_EQ(CIndicatorSearcher().Search(text).size(), 1u) << text;
}

TEST_F(Wizard, KeysThatWaitedForABusyClientKeepTheirOrder) {
    for (const char key : std::string("600036")) {
        // The keys are queued before the loop runs. For digits the virtual key code equals the
        // character, so the characters serve as keys.
        keybd_event(key, 0, 0, 0);
        keybd_event(key, 0, KEYEVENTF_KEYUP, 0);
    }
    Use([this] {
        EXPECT_TRUE(MarksFirst("600036"));
        EXPECT_EQ(Text(), "600036");
    });
}

TEST_F(Wizard, TheKeyOfTheContextMenuTypesNothing) {
    Use([this] {
        hand::Key(VK_APPS);
        EXPECT_FALSE(WizardWindow());
    });
}

TEST_F(Wizard, OpensAfterAKeyOfTheDesktop) {
    Use([this] {
        hand::KeyDown(VK_LWIN);  // the desktop takes the other key and the release
        EXPECT_TRUE(Finds("600000", "600000"));
        hand::KeyUp(VK_LWIN);
    });
}

TEST_F(Wizard, CommandsAndBlocksOpenTheirs) {
    Use([this] {
        const auto typed = [this](const char* text) {
            hand::Type(text);
            return AfterKey(VK_RETURN);
        };
        EXPECT_EQ(typed("500"), "1; 4114 302; ");
        EXPECT_EQ(typed("881155"), "1; " + Opens("881155.BK.block", "tech_type=1 "));
    });
}

TEST_F(Wizard, TellsAChartWhichFormulaWasChosen) {
    // With these search flags the page itself is told of the formula; the program gets nothing.
    page.searched = 15;
    Use([this] {
        hand::Type("MACD");
        EXPECT_EQ(AfterKey(VK_RETURN), "1; 4098 MACD; ");
    });
}

TEST_F(Wizard, ADigitIsAPeriodOnAChart) {
    page.shortcuts = 1;
    Use([this] {
        for (const auto& [key, command] : {std::pair("1", 200), {"8", 207}, {"9", 208}}) {
            hand::Type(key);
            EXPECT_EQ(AfterKey(VK_RETURN), "1; 4114 " + std::to_string(command) + "; ") << key;
        }
    });
}

TEST_F(Wizard, AnswersForWhatTheInputSays) {
    StandInCodes::Get().delay = 30;  // the user is faster than the search
    Use([this] {
        EXPECT_TRUE(Finds("6000", "600000"));
        // The text goes to 60003 and back to 6000; the list has to end on what the last text
        // finds.
        hand::Type("3");
        hand::Key(VK_BACK);
        EXPECT_TRUE(MarksFirst("600000"));
        hand::Type("36");
        // Enter comes before the search has ended, so the mark of 600036 appears in the same
        // notes, ahead of the choice.
        EXPECT_EQ(AfterKey(VK_RETURN), "4117 600036; 1; 4096 600036; " + Opens("600036.SH.stock"));
        hand::Type("600");
        hand::Key(VK_DOWN);
        EXPECT_EQ(AfterKey(VK_RETURN), "1; 4096 600036; " + Opens("600036.SH.stock"));
    });
    // The table outlives this test, so the delay is taken back.
    StandInCodes::Get().delay = 0;
}

TEST_F(Wizard, ArrowsAndMouseChooseRows) {
    // The list begins at y 37, as OnSize sets it; the point at y 76 falls into its second row.
    constexpr CPoint second(60, 37 + 6 + 23 + 10);
    Use([this, second] {
        EXPECT_TRUE(Finds("6000", "600000"));
        Save("wizard.png");
        // Moving tells nobody, but the list of the last letter may mark its first row before the key is heard.
        EXPECT_THAT(AfterKey(VK_DOWN), AnyOf("", "4117 600000; "));
        EXPECT_EQ(AfterKey(VK_RETURN), "1; 4096 600036; " + Opens("600036.SH.stock"));

        EXPECT_TRUE(Finds("6000", "600000"));
        AfterKey(VK_UP);  // waits for the list of the last letter, which would mark the first row again
        hand::Click(WizardWindow(), second);
        EXPECT_EQ(page.TakeNotes(), "4117 600036; ");
        hand::DoubleClick(WizardWindow(), second);
        EXPECT_EQ(page.TakeNotes(), "4117 600036; 1; 4096 600036; ");
        program.TakeNotes();
    });
}

TEST_F(Wizard, ClosesAndGivesTheFocusBack) {
    Use([this] {
        hand::Type("6");
        // Emptying the line tells 4116 and hands back the focus; the loss of activation then hides
        // the wizard, which tells 1.
        EXPECT_EQ(AfterKey(VK_BACK), "4116; 1; ") << "nothing left to search";
        EXPECT_FALSE(WizardWindow());
        EXPECT_TRUE(Finds("600", "600000"));
        EXPECT_EQ(AfterKey(VK_ESCAPE), "4116; 1; ");
        EXPECT_FALSE(WizardWindow());
        EXPECT_TRUE(Finds("600", "600000"));
        hand::Click(hand::FindChild(WizardWindow(), c_closeId));
        EXPECT_FALSE(WizardWindow());
        service->SetPosRect(0, 0, 200, 200);
        EXPECT_TRUE(Finds("600", "600000"));
        // Inside the 200 by 200 square in the page's coordinates and clear of the wizard, which
        // sits at the page's lower right corner.
        hand::Click(page, CPoint(150, 150));
        EXPECT_TRUE(WizardWindow()) << "a click into the rectangle that keeps it open";
    });
}

TEST_F(Wizard, GivesTheFocusToWhatItsPageNames) {
    page.focusBack = page.edit;
    for (const int key : {VK_ESCAPE, VK_RETURN}) {
        // A finished round leaves the focus in the edit field, where typed digits do not open the
        // wizard.
        page.SetFocus();
        Use([&] {
            EXPECT_TRUE(Finds("600000", "600000"));
            AfterKey(key);
        });
        EXPECT_EQ(::GetFocus(), page.edit.m_hWnd) << key;
    }
}

TEST_F(Wizard, KeysOfAFieldStayInIt) {
    for (CWnd* field : {static_cast<CWnd*>(&page.edit), static_cast<CWnd*>(&page.date)}) {
        field->SetFocus();
        Use([] {
            hand::Type("10");
            EXPECT_FALSE(WizardWindow());
        });
    }
    page.SetFocus();
    Use([] {
        hand::Key('6', MK_CONTROL);
        hand::Type("-");
        EXPECT_FALSE(WizardWindow());
    });
}

TEST_F(Wizard, FavouritesComeFirstAlsoNextTime) {
    const auto first = [](CSecuritySearcher& searcher) { return searcher.Search("6000").front(); };
    for (int round = 0; round < 2; ++round) {
        CSecuritySearcher searcher;
        // The second searcher is a new object, so the counts it starts with must have been kept
        // outside the first.
        EXPECT_EQ(first(searcher)->displayCode, round ? "600036" : "600000");
        KeyboardCandidate chosen;
        chosen.code = {common::TYPE_STOCK, common::MARKET_SH, "600036"};
        for (int i = 0; i < 11; ++i)
            searcher.StoreCount(chosen);
        EXPECT_EQ(first(searcher)->displayCode, "600036");
    }
}

}  // namespace

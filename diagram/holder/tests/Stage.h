#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "BuildFolders.h"
#include "app/QXParam.h"
#include "app/tests/StandInMainWnd.h"
#include "diagram/holder/DlgPanelox.h"
#include "diagram/holder/tests/trial/Trial.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

extern "C" IBizWindow* GetEntityInstance(const char* name, HWND parent);
extern "C" void* GetServiceObject(const char* name, void*);

// An installation of its own whose modules are the built ones and the test module. One for the process, because the
// modules keep what they have read.
class TestProgram {
public:
    static TestProgram& Get() {
        // A reference to a heap object, so nothing destroys the program at exit and Get() still
        // works inside the exit handler below.
        static TestProgram& program = *new TestProgram;
        return program;
    }
    StandInMainWnd main;

private:
    TestProgram() {
        const std::filesystem::path root = m_installation.Folder();
        std::filesystem::copy(std::string(VELMORA_SOURCE_DIR) + "/install", root,
                              std::filesystem::copy_options::recursive);
        const auto bin = root / "bin";
        std::filesystem::create_directories(bin);
        for (const auto& module : std::filesystem::directory_iterator(std::string(VELMORA_INSTALLATION) + "/bin")) {
            if (module.is_regular_file())  // the folders are the client's own, as that of its log
                std::filesystem::create_symlink(module.path(), bin / module.path().filename());
        }
        const std::string trial = std::string(VELMORA_INSTALLATION) + "/../tests/modules/Trial.so";
        std::filesystem::create_symlink(trial, bin / "Trial.so");
        setenv("VELMORA_BIN", bin.c_str(), 1);
        IModulePluginMgr::getInstance()->SetMainWnd(&main);
        // Destroys only the temporary folder. The program around it is never deleted, so this
        // destructor runs just once.
        std::atexit([] { Get().m_installation.~TemporaryInstallation(); });
    }
    TemporaryInstallation m_installation;
};

// A window of the holder in a frame, as a layout of the main program holds it.
class Stage : public testing::Test {
protected:
    Stage() : program(TestProgram::Get()) {
        frame.CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "frame", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(0, 0, 600, 400), nullptr, 0);
        program.main.window = frame;
        // The module's notes outlive a test; emptied here, they hold only calls of the test that
        // starts now.
        trial::TakeNotes();
        program.main.TakeNotes();
    }
    ~Stage() override {
        Close();
        frame.DestroyWindow();
        EXPECT_EQ(trial::Living(), 0);
    }

    // The pages below default/Public. Read by the first view after all others are gone.
    void Pages(const std::string& pages, const std::string& rest = "") {
        const std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><root><default><Public>" + pages +
                                 "</Public></default>" + rest + "</root>";
        // The same text goes to the plain name and six suffixed ones, so a test sees its pages
        // whichever edition is read.
        for (const char* edition : {"", "_AMBREL", "_TESMIR", "_SORVANE", "_VALTRI", "_QUARRO", "_DRAVON"})
            files::Write(std::string("public/layout/diagram/DiagramLayout") + edition + ".xml", text);
    }

    CDiagramViewBase& Open(const char* viewClass, const char* layout) {
        params.SetString("ViewClassName", viewClass);
        params.SetString("LayoutName", layout);
        // The cast is unchecked: the name asked for must be one for which the module makes a
        // CDlgPanelox.
        window = static_cast<CDlgPanelox*>(GetEntityInstance("WndPanelox", frame));
        window->MoveWindow(0, 0, 600, 400);
        window->Init(&program.main, &program.main, &params);
        hand::Settle();
        return *window->GetView();
    }
    void Close() {
        if (window)
            window->DestroyWindow();
        // Nulled so that a test may call Close itself; the call in the destructor then does
        // nothing.
        window = nullptr;
    }

    TestProgram& program;
    CWnd frame;
    CQXParam params;
    CDlgPanelox* window = nullptr;
};

// Diagram("Red") gives the caption Red and the location Trial.Red. The test module makes diagrams
// only for names in its colour table. The text in more is inserted as it is, as further
// attributes.
inline std::string Diagram(const std::string& name, const std::string& more = "") {
    return "<Diagram caption=\"" + name + "\" location=\"Trial." + name + "\" " + more + "/>";
}

inline std::string OnePage(const char* name, const char* diagram) {
    return std::string("<") + name + "><DiagramLayout><Node>" + Diagram(diagram) + "</Node></DiagramLayout></" + name +
           ">";
}

inline common::CodeProperty Stock(const std::string& code) {
    common::CodeProperty stock;
    stock.code = {common::TYPE_STOCK, common::MARKET_SH, code};
    return stock;
}

#include "outside/hostora/ModulePluginMgr.h"

#include <gtest/gtest.h>
#include <tinyxml.h>

#include <cstdlib>
#include <future>

#include "BuildFolders.h"
#include "outside/hostora/tests/modules/Notes.h"

namespace {

std::string Text(void* service) {
    return service ? static_cast<const char*>(service) : "none";
}

template <class Call>
auto OnAnotherThread(Call call) {
    return std::async(std::launch::async, call).get();
}

}  // namespace

// The manager is one for the process, so this is one life of a program from start to end.
TEST(IModulePluginMgr, LeadsModulesThroughTheirLife) {
    setenv("VELMORA_BIN", VELMORA_INSTALLATION "/../tests/modules", 1);
    IModulePluginMgr* manager = IModulePluginMgr::getInstance();
    TiXmlDocument sysconfig;
    sysconfig.Parse("<SysConfig><Modules><Module name='First'/><Module name='Refusing'/></Modules></SysConfig>");

    // Each step once, also for modules that need each other; both answer while they start.
    manager->SetSysConfigDoc(&sysconfig);
    EXPECT_EQ(TakeNotes(),
              "First.InitInstance First.InitEntity Second.InitInstance Second.InitEntity Second.I-am-First "
              "First.I-am-Second ");
    EXPECT_EQ(manager->LoadModule("Refusing.dll"), nullptr);
    EXPECT_NE(manager->LoadModule("bin\\FIRST.dll"), nullptr);
    EXPECT_EQ(manager->LoadModule("first")->module, manager->GetModuleHandle("First.dll"));

    EXPECT_EQ(OnAnotherThread([&] { return Text(manager->GetServiceObject("First.Name", nullptr)); }), "I-am-First");
    EXPECT_EQ(OnAnotherThread([&] { return manager->GetServiceObject("Borrower.Answer", nullptr); }), nullptr);
    EXPECT_EQ(*static_cast<int*>(manager->GetServiceObject("Borrower.Answer", nullptr)), 42);
    for (const char* name : {"Missing.Object", "Missing.Object", "First", "First.x", static_cast<const char*>(nullptr)})
        EXPECT_EQ(manager->GetServiceObject(name, nullptr), nullptr);
    EXPECT_EQ(TakeNotes(), "");

    // Borrower has no windows of its own, so First is asked once.
    EXPECT_EQ(manager->CreateEntity("Nobody", nullptr), nullptr);
    EXPECT_EQ(TakeNotes(), "Second.Nobody First.Nobody ");
    EXPECT_NE(manager->CreateEntity("Second", nullptr), nullptr);
    EXPECT_EQ(TakeNotes(), "Second.Second ");

    manager->DispatchMenuMessage("First", "Open", "a@@@b");
    manager->DispatchMenuMessage("openQuoteBrowser", "http://x", "");
    EXPECT_EQ(TakeNotes(), "First.First.Open(a@@@b) ");

    MSG message{};
    EXPECT_FALSE(manager->PreTranslateMessage(&message));
    message.message = 2034;
    EXPECT_TRUE(manager->PreTranslateMessage(&message));
    EXPECT_EQ(TakeNotes(), "Second.message First.message Second.message ");

    int frame = 0;
    EXPECT_EQ(manager->GetServiceObject("IMainWnd", nullptr), nullptr);
    manager->SetMainWnd(reinterpret_cast<IMainWnd*>(&frame));
    EXPECT_EQ(manager->GetServiceObject("IMainWnd", nullptr), &frame);
    manager->NotifyFrame(1);
    EXPECT_EQ(manager->GetServiceObject("IMainWnd", nullptr), nullptr);
    EXPECT_EQ(TakeNotes(), "Second.1 First.1 ");

    // In reverse order; who is still there answers, who has ended is not started again.
    manager->UnloadAllModules();
    EXPECT_EQ(TakeNotes(),
              "First.UninitEntity First.I-am-First First.I-am-Second First.ExitInstance "
              "Second.UninitEntity Second.none Second.I-am-Second Second.ExitInstance ");
    EXPECT_EQ(manager->GetServiceObject("First.Name", nullptr), nullptr);
    EXPECT_EQ(manager->LoadModule("Tiny.dll"), nullptr);
    EXPECT_EQ(TakeNotes(), "");
}

/*
 * Stores the arguments, without the program's name, in the application object before AfxWinMain
 * starts it.
 */
#include "platform/display/Application.h"
#include "platform/system/Paths.h"
#include "update/updater/UpdaterApp.h"

static CUpdaterApp theApp;

int main(int argc, char** argv) {
    for (int i = 1; i < argc; ++i)
        theApp.m_arguments.push_back(paths::FromNative(argv[i]));
    return display::RunApplication(argc, argv, AfxWinMain);
}

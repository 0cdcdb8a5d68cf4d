#include "outside/hostora/tests/modules/Notes.h"
#include "platform/mfc/App.h"

static struct App : CWinApp {
    BOOL InitInstance() override { return FALSE; }
} app;

extern "C" __attribute__((visibility("default"))) int InitEntity() {
    Notes() += "must not start ";
    return 1;
}

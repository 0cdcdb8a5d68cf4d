#include "bars/menu/Services.h"

#include "app/MainWnd.h"
#include "outside/hostora/FindService.h"

IMainWnd* services::MainWnd() {
    return FindService<IMainWnd>("IMainWnd");
}

IQXInterfaceMng* services::Settings() {
    return FindService<IQXInterfaceMng>("Settara.QuoteConfig");
}

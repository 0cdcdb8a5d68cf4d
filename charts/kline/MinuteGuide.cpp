/*
 * Asks the login account whether a guide is needed and has the main window show one picture.
 */
#include "charts/kline/MinuteGuide.h"

#include <utility>

#include "app/MainWnd.h"
#include "helpers/text/Paths.h"
#include "outside/identra/LoginAccount.h"

void ShowMinuteGuideOnce() {
    static bool shown = false;
    auto* main = MainWnd();
    // The order matters: a call before the main window exists does not use up the one chance, and
    // the account is asked only once.
    if (main && !std::exchange(shown, true) && ILoginAccount::instance()->IsGuideNeeded())
        main->ShowGuideImages({GetModulePath() + "skin\\GuideImage\\fenshi.png"});
}

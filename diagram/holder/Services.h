#pragma once

#include <memory>

#include "app/MainWnd.h"
#include "config/FindSettings.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper theLog("Panelox");

inline IMainWnd* MainWnd() {
    return FindService<IMainWnd>("IMainWnd");
}

// Null when the code tables do not know the security.
inline std::shared_ptr<common::CodeProperty> FindCode(const common::CodeID& code) {
    std::shared_ptr<common::CodeProperty> found;
    if (!code.code.empty() && !ICodePropertyMng::instance()->getCodeProperty(code, found).ok)
        found = nullptr;
    return found;
}

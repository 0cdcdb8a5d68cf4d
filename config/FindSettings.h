#pragma once

#include "config/QuoteConfig.h"
#include "outside/hostora/FindService.h"

// One of the settings objects, as in FindSettings(&IQXInterfaceMng::GetColor); null while the settings are missing.
template <class Settings>
Settings* FindSettings(Settings* (IQXInterfaceMng::*get)()) {
    auto* all = FindService<IQXInterfaceMng>("Settara.QuoteConfig");
    return all ? (all->*get)() : nullptr;
}

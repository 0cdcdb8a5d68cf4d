/*
 * Looks the settings interface up by its registered name on each call.
 */
#include "bars/menu/Services.h"

#include "outside/hostora/FindService.h"

IQXInterfaceMng* services::Settings() {
    return FindService<IQXInterfaceMng>("Settara.QuoteConfig");
}

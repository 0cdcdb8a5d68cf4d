/*
 * Hands the getter to FindSettings on each call and keeps no pointer.
 */
#include "marketdata/connection/Settings.h"

#include "config/FindSettings.h"

IQxQuoteSys* quoteSettings() {
    return FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

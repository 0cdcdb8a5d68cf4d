/*
 * Chooses the session class by the site's type number, which readServerList takes from the Type
 * attribute; the same info is handed to the session's constructor.
 */
#include "marketdata/connection/SessionFactory.h"

#include "marketdata/connection/QuoteServer.h"
#include "marketdata/information/MarketAnalysisServer.h"
#include "marketdata/information/MessageServer.h"
#include "marketdata/services/ExtendServer.h"
#include "marketdata/services/SystemBlockServer.h"

std::shared_ptr<IServer> createSession(const common::QuoteServerInfo& info) {
    switch (info.type) {
        case 0:
            return std::make_shared<QuoteServer>(info);
        case 1:
            return std::make_shared<SystemBlockServer>(info);
        case 2:
            return std::make_shared<ExtendServer>(info);
        case 3:
            return std::make_shared<CMessageServer>(info);
        case 4:
            return std::make_shared<CMarketAnalysisServer>(info);
        // An unknown number from the configuration ends here, so callers must test for null.
        default:
            return nullptr;
    }
}

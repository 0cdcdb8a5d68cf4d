#include "marketdata/connection/SessionFactory.h"

#include "marketdata/connection/QuoteServer.h"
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
        default:
            return nullptr;
    }
}

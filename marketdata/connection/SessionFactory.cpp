#include "marketdata/connection/SessionFactory.h"

#include "marketdata/connection/QuoteServer.h"

std::shared_ptr<IServer> createSession(const common::QuoteServerInfo& info) {
    switch (info.type) {
    case 0: return std::make_shared<QuoteServer>(info);
    default: return nullptr;
    }
}

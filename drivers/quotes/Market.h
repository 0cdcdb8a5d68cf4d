#pragma once

#include <memory>
#include <string>

#include "drivers/quotes/Peers.h"
#include "marketdata/CodeProperty.h"
#include "platform/testing/TemporaryInstallation.h"

// The market data library with its servers, in a copy of the installation.
class Market {
public:
    // `server` is HOST:PORT of a quote server, or empty: those of the installation. With `play` it starts its own.
    Market(const std::string& server, bool play);
    ~Market();

    common::CodeProperty find(const std::string& text) const;  // throws for an unknown security

private:
    TemporaryInstallation m_installation;
    std::unique_ptr<Peers> m_peers;
};

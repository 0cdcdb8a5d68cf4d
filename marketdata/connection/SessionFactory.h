#pragma once

#include <functional>
#include <memory>

#include "common/Server.h"

// Makes the session for a site by its kind; null for a kind that is not supported.
using SessionFactory = std::function<std::shared_ptr<IServer>(const common::QuoteServerInfo&)>;

std::shared_ptr<IServer> createSession(const common::QuoteServerInfo& info);

#pragma once

#include <string>

#include "peers/Peers.h"

namespace peers {

// Puts the servers' ports into the addresses that a copy of an installation holds. False: a file cannot be written.
bool WriteAddresses(const std::string& installation, const Ports& ports);

}  // namespace peers

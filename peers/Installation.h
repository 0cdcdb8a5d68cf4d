#pragma once

#include <string>

#include "peers/Peers.h"

namespace peers {

// Puts the servers' ports into the addresses that a copy of an installation holds, a fresh one or one of an earlier
// run, and gives it the sites and the certificate of the encrypted lines. False: it is none, or cannot be written.
bool WriteAddresses(const std::string& installation, const Ports& ports);

}  // namespace peers

#pragma once

#include <openssl/types.h>

#include <string>

namespace peers {

// The key of the encrypted lines and its certificate, for 127.0.0.1 and localhost. Made once in a process, when first
// asked for; the key never leaves the memory.
class Certificate {
public:
    static const Certificate& OfThisRun();  // throws when it cannot be made
    const std::string& Pem() const { return m_pem; }
    SSL_CTX* Context() const { return m_context; }

private:
    Certificate();

    SSL_CTX* m_context;
    std::string m_pem;
};

}  // namespace peers

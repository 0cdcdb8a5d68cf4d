#pragma once

#include <cstring>
#include <string>

namespace text {

inline void Wipe(std::string& secret) {  // also from the memory that it leaves
    explicit_bzero(secret.data(), secret.size());
    secret.clear();
}

}  // namespace text

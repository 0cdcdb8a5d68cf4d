#pragma once

#include <cstdint>
#include <string>

namespace common {

// The outcome of an operation; `message` is GBK.
struct Result {
    bool ok = true;
    std::string message = "成功";
    int32_t code = 0;
};

}  // namespace common

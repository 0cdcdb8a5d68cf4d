/*
 * Holds a ProtoMessage in a unique_ptr that gives it back to the library's own
 * DestroyProtoMessage.
 */
#pragma once

#include <memory>

#include "outside/kzrjycommd/ProtoMessage.h"

constexpr int c_functionHeader = 0, c_errorHeader = 4;

using Message = std::unique_ptr<ProtoMessage, decltype(&DestroyProtoMessage)>;

inline Message NewMessage() {
    return {CreateProtoMessage(), DestroyProtoMessage};
}

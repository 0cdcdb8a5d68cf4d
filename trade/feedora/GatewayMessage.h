/*
 * Owns one ProtoMessage for as long as the object lives and wraps the calls on it in numbers and
 * strings. To send, set headers and texts and then call Compose; to read, call Parse first, then
 * Get and Unit.
 */
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "outside/kzrjycommd/ProtoMessage.h"

// The little that the engine builds and reads of gateway messages.
class CGatewayMessage {
public:
    enum Header { Function = 0, Error = 4, Serial = 6 };

    bool Parse(std::string_view bytes) { return ParseProtoMessage(m_message.get(), bytes.data(), bytes.size()) == 0; }
    void Set(Header header, int32_t value) { SetProtoHeader(m_message.get(), header, value); }
    void AddText(const char* name, const std::string& text) {
        AddProtoUnit(m_message.get(), c_protoTextUnit, name, text.data(), int(text.size()));
    }

    int32_t Get(Header header) const {
        // Stays 0 if the call does not write a value.
        int32_t value = 0;
        GetProtoHeader(m_message.get(), header, &value);
        return value;
    }
    std::string Unit(const char* name) const {
        return Fetch([&](char* buffer, int* length) { return GetProtoUnit(m_message.get(), name, buffer, length); });
    }
    std::string Compose() const {
        return Fetch([&](char* buffer, int* length) { return ComposeProtoMessage(m_message.get(), buffer, length); });
    }

private:
    // Calls twice: with no buffer to learn the length, then to fill a string of that length.
    // Failure of either call gives an empty string, so callers cannot tell it from an empty unit.
    template <class Get>
    static std::string Fetch(Get get) {
        int length = 0;
        if (get(nullptr, &length) < 0)
            return {};
        std::string bytes(length, '\0');
        return get(bytes.data(), &length) > 0 ? bytes : std::string();
    }

    std::unique_ptr<ProtoMessage, void (*)(ProtoMessage*)> m_message{CreateProtoMessage(), DestroyProtoMessage};
};

#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "outside/kzrjycommd/ProtoMessage.h"

// A gateway message, for the modules that link KZRJyCommd.
class CGatewayMessage {
public:
    enum Header { Function = 0, Error = 4, Serial = 6 };

    bool Parse(std::string_view bytes) {
        return hjcpm_parse_proto_mesg(m_message.get(), bytes.data(), bytes.size()) == 0;
    }
    void Set(Header header, int32_t value) { hjcpm_set_header_value(m_message.get(), header, value); }
    bool AddUnit(int type, const char* name, std::string_view bytes) {
        return hjcpm_push_back_proto_unit(m_message.get(), type, name, bytes.data(), int(bytes.size())) == 0;
    }
    bool AddText(const char* name, std::string_view text) { return AddUnit(c_protoTextUnit, name, text); }

    int32_t Get(Header header) const {
        int32_t value = 0;
        hjcpm_get_header_value(m_message.get(), header, &value);
        return value;
    }
    bool HasUnit(const char* name) const {
        int length = 0;
        return hjcpm_get_proto_unit(m_message.get(), name, nullptr, &length) >= 0;
    }
    std::string Unit(const char* name) const {
        return Fetch(
            [&](char* buffer, int* length) { return hjcpm_get_proto_unit(m_message.get(), name, buffer, length); });
    }
    std::string Compose() const {
        return Fetch([&](char* buffer, int* length) { return hjcpm_compose(m_message.get(), buffer, length); });
    }

private:
    template <class Get>
    static std::string Fetch(Get get) {
        int length = 0;
        if (get(nullptr, &length) < 0)
            return {};
        std::string bytes(length, '\0');
        return get(bytes.data(), &length) > 0 ? bytes : std::string();
    }

    std::unique_ptr<ProtoMessage, void (*)(ProtoMessage*)> m_message{hjcpm_create_pm(), hjcpm_destroy_pm};
};

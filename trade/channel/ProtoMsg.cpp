#include "trade/channel/ProtoMsg.h"

#include <type_traits>

#include "outside/kzrjycommd/ProtoMessage.h"
#include "platform/system/Module.h"
#include "trade/channel/Services.h"

namespace {

// The packet builder is not linked: its functions are looked up by name.
class CPackEntry {
public:
    template <class Function, class Result, class... Arguments>
    static Result Call(const char* name, Result missing, Arguments... arguments) {
        const HMODULE module = Services().packetBuilder;
        Function* function = module ? GetProcAddress<Function>(module, name) : nullptr;
        if (!function)
            return missing;
        if constexpr (std::is_void_v<decltype(function(arguments...))>)
            return function(arguments...), missing;
        else
            return function(arguments...);
    }
};

#define PACK_CALL(name, ...) CPackEntry::Call<decltype(name)>(#name, __VA_ARGS__)

// `fetch` is asked for the length first, then for the bytes.
template <class Fetch>
std::string FetchBytes(Fetch fetch) {
    int length = 0;
    if (fetch(nullptr, &length) < 0 || length <= 0)
        return {};
    std::string bytes(length, '\0');
    return fetch(bytes.data(), &length) > 0 ? bytes : std::string();
}

}  // namespace

CProtoMsg::CProtoMsg() {
    Reset();
}

CProtoMsg::~CProtoMsg() {
    if (m_message)
        PACK_CALL(hjcpm_destroy_pm, 0, m_message);
}

void CProtoMsg::Reset() {
    if (m_message)
        PACK_CALL(hjcpm_destroy_pm, 0, m_message);
    m_message = PACK_CALL(hjcpm_create_pm, static_cast<ProtoMessage*>(nullptr));
    m_spoiled = false;
}

bool CProtoMsg::Note(bool done) {
    m_spoiled |= !done;
    return done;
}

bool CProtoMsg::SetHeaderValue(int index, int32_t value) {
    return Note(m_message && PACK_CALL(hjcpm_set_header_value, -1, m_message, index, value) == 0);
}

bool CProtoMsg::PushUnit(int type, const char* name, std::string_view bytes) {
    return Note(m_message &&
                PACK_CALL(hjcpm_push_back_proto_unit, -1, m_message, type, name, bytes.data(), int(bytes.size())) == 0);
}

bool CProtoMsg::PushText(const char* name, std::string_view text) {
    return PushUnit(c_protoTextUnit, name, text);
}

std::string CProtoMsg::Compose() {
    if (!m_message || m_spoiled)
        return {};
    return FetchBytes(
        [this](char* buffer, int* length) { return PACK_CALL(hjcpm_compose, -1, m_message, buffer, length); });
}

bool CProtoMsg::Parse(std::string_view bytes) {
    return m_message && PACK_CALL(hjcpm_parse_proto_mesg, -1, m_message, bytes.data(), int(bytes.size())) == 0;
}

int32_t CProtoMsg::GetHeaderValue(int index) {
    int32_t value = 0;
    if (m_message)
        PACK_CALL(hjcpm_get_header_value, -1, m_message, index, &value);
    return value;
}

std::string CProtoMsg::GetUnit(const char* name) {
    if (!m_message)
        return {};
    return FetchBytes([&](char* buffer, int* length) {
        return PACK_CALL(hjcpm_get_proto_unit, -1, m_message, name, buffer, length);
    });
}

CString CProtoMsg::GetLastErrorText() {
    return PACK_CALL(hjc_get_last_error, "");
}

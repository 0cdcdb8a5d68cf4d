#include "outside/kzrjycommd/ProtoMessage.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Wipe.h"

struct ProtoMessage {
    struct Unit {
        uint8_t type = 0;
        std::string name;
        std::string bytes;
    };
    std::array<int32_t, c_protoHeaderCount> headers = {};
    std::vector<Unit> units;
};

namespace {

constexpr size_t c_mostBytes = 16 << 20;  // what a line carries in one frame
constexpr char c_badArgument[] = "报文参数错误！";
constexpr char c_unreadable[] = "报文格式错误！";
constexpr char c_tooLong[] = "报文过长！";
constexpr char c_noUnit[] = "报文中没有该数据！";

thread_local const char* t_error = "";

int Fail(const char* text) {
    t_error = text;
    return -1;
}

bool IsHeader(int index) {
    return index >= 0 && index < c_protoHeaderCount;
}

template <class Value>
void Put(std::string& bytes, const Value& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class Length>
void PutCounted(std::string& bytes, const std::string& text) {
    Put(bytes, Length(text.size()));
    bytes += text;
}

template <class Value>
bool Take(std::string_view& bytes, Value& value) {
    if (bytes.size() < sizeof value)
        return false;
    std::memcpy(&value, bytes.data(), sizeof value);
    bytes.remove_prefix(sizeof value);
    return true;
}

template <class Length>
bool TakeCounted(std::string_view& bytes, std::string& text) {
    Length length;
    if (!Take(bytes, length) || bytes.size() < length)
        return false;
    text = bytes.substr(0, length);
    bytes.remove_prefix(length);
    return true;
}

bool Read(std::string_view bytes, ProtoMessage& message) {
    const size_t size = bytes.size();
    uint32_t length;
    uint16_t count;
    if (!Take(bytes, length) || length != size || !Take(bytes, message.headers) || !Take(bytes, count))
        return false;
    while (message.units.size() < count) {
        ProtoMessage::Unit& unit = message.units.emplace_back();
        if (!Take(bytes, unit.type) || !TakeCounted<uint8_t>(bytes, unit.name) ||
            !TakeCounted<uint32_t>(bytes, unit.bytes))
            return false;
    }
    return bytes.empty();
}

std::string Write(const ProtoMessage& message) {
    std::string bytes(sizeof(uint32_t), '\0');
    Put(bytes, message.headers);
    Put(bytes, uint16_t(message.units.size()));
    for (const ProtoMessage::Unit& unit : message.units) {
        Put(bytes, unit.type);
        PutCounted<uint8_t>(bytes, unit.name);
        PutCounted<uint32_t>(bytes, unit.bytes);
    }
    const uint32_t length = bytes.size();
    std::memcpy(bytes.data(), &length, sizeof length);
    return bytes;
}

int HandOut(const std::string& bytes, char* buffer, int* length) {
    const int size = int(bytes.size());
    if (buffer && *length < size)
        return Fail(c_badArgument);
    *length = size;
    if (!buffer)
        return size;
    std::memcpy(buffer, bytes.data(), size);
    return std::max(size, 1);
}

// Requests carry passwords.
void Clear(ProtoMessage& message) {
    for (ProtoMessage::Unit& unit : message.units)
        text::Wipe(unit.bytes);
    message = {};
}

}  // namespace

ProtoMessage* hjcpm_create_pm() {
    return new ProtoMessage;
}

void hjcpm_destroy_pm(ProtoMessage* message) {
    if (message)
        Clear(*message);
    delete message;
}

int hjcpm_set_header_value(ProtoMessage* message, int index, int32_t value) {
    if (!message || !IsHeader(index))
        return Fail(c_badArgument);
    message->headers[index] = value;
    return 0;
}

int hjcpm_get_header_value(ProtoMessage* message, int index, int32_t* value) {
    if (!message || !IsHeader(index) || !value)
        return Fail(c_badArgument);
    *value = message->headers[index];
    return 0;
}

int hjcpm_push_back_proto_unit(ProtoMessage* message, int type, const char* name, const char* bytes, int length) {
    if (!message || !name || length < 0 || (length && !bytes) || (type != c_protoTextUnit && type != c_protoBinaryUnit))
        return Fail(c_badArgument);
    if (std::strlen(name) > UINT8_MAX || size_t(length) > c_mostBytes || message->units.size() == UINT16_MAX)
        return Fail(c_tooLong);
    message->units.push_back({uint8_t(type), name, length ? std::string(bytes, length) : std::string()});
    return 0;
}

int hjcpm_parse_proto_mesg(ProtoMessage* message, const char* bytes, int length) {
    if (!message)
        return Fail(c_badArgument);
    Clear(*message);
    if (bytes && length > 0 && Read({bytes, size_t(length)}, *message))
        return 0;
    Clear(*message);
    return Fail(c_unreadable);
}

int hjcpm_get_proto_unit(ProtoMessage* message, const char* name, char* buffer, int* length) {
    if (!message || !name || !length)
        return Fail(c_badArgument);
    const auto unit = std::ranges::find(message->units, name, &ProtoMessage::Unit::name);
    return unit == message->units.end() ? Fail(c_noUnit) : HandOut(unit->bytes, buffer, length);
}

int hjcpm_compose(ProtoMessage* message, char* buffer, int* length) {
    if (!message || !length)
        return Fail(c_badArgument);
    std::string bytes = Write(*message);
    const int result = bytes.size() > c_mostBytes ? Fail(c_tooLong) : HandOut(bytes, buffer, length);
    text::Wipe(bytes);
    return result;
}

const char* hjc_get_last_error() {
    return t_error;
}

/*
 * Converts between bytes and the two forms in which data travel: messages with a header and named
 * units, and tables of rows as text parted by byte 1. Both readers return nothing unless the input
 * fits its stated sizes exactly. A table may travel inside a unit of a message or in the body of a
 * packet.
 */
#include "peers/gateway/Message.h"

#include <cstdlib>

namespace peers {

constexpr char c_separator = '\x01';
// 4 for the length, 7 times 4 for the header values, 2 for the number of units.
constexpr size_t c_messageHead = 34;
constexpr int c_text = 1, c_binary = 3;

std::string Little(uint64_t value, size_t size) {
    std::string bytes;
    for (size_t i = 0; i < size; ++i)
        bytes += static_cast<char>(value >> 8 * i);
    return bytes;
}

// Gives 0, not a part of the number, when its last byte would lie beyond the end. The cast to
// unsigned char keeps bytes from 0x80 up from filling the higher bits.
uint32_t LittleAt(std::string_view bytes, size_t offset, size_t size) {
    uint32_t value = 0;
    for (size_t i = 0; i < size && offset + size <= bytes.size(); ++i)
        value |= uint32_t(static_cast<unsigned char>(bytes[offset + i])) << 8 * i;
    return value;
}

std::optional<GatewayMessage> GatewayMessage::Read(std::string_view bytes) {
    if (bytes.size() < c_messageHead || LittleAt(bytes, 0, 4) != bytes.size())
        return std::nullopt;
    GatewayMessage message;
    for (size_t i = 0; i < message.header.size(); ++i)
        message.header[i] = static_cast<int32_t>(LittleAt(bytes, 4 + 4 * i, 4));
    size_t at = c_messageHead;
    for (uint32_t left = LittleAt(bytes, c_messageHead - 2, 2); left > 0; --left) {
        const size_t nameSize = LittleAt(bytes, at + 1, 1), size = LittleAt(bytes, at + 2 + nameSize, 4);
        const size_t begin = at + 6 + nameSize;
        // This also catches a unit cut off in its head: sizes beyond the end read as 0, and begin,
        // at least 6 bytes after the unit's start, is then past the end.
        if (begin + size > bytes.size())
            return std::nullopt;
        message.units.push_back({std::string(bytes.substr(at + 2, nameSize)), std::string(bytes.substr(begin, size)),
                                 bytes[at] == c_binary});
        at = begin + size;
    }
    return at == bytes.size() ? std::optional(message) : std::nullopt;
}

std::string GatewayMessage::Bytes() const {
    std::string bytes;
    for (const int32_t value : header)
        bytes += Little(static_cast<uint32_t>(value), 4);
    bytes += Little(units.size(), 2);
    for (const Unit& unit : units) {
        bytes += Little(unit.isBinary ? c_binary : c_text, 1) + Little(unit.name.size(), 1) + unit.name +
                 Little(unit.bytes.size(), 4) + unit.bytes;
    }
    // The length counts its own 4 bytes: without units 30 + 4 = 34.
    return Little(bytes.size() + 4, 4) + bytes;
}

const std::string& GatewayMessage::operator[](std::string_view name) const {
    static const std::string none;
    for (const Unit& unit : units) {
        if (unit.name == name)
            return unit.bytes;
    }
    return none;
}

std::string PackRows(const broker::Rows& rows) {
    const std::vector<broker::Field> columns = rows.empty() ? std::vector<broker::Field>() : rows[0].Fields();
    std::string bytes = std::to_string(columns.size()) + c_separator + std::to_string(rows.size()) + c_separator;
    for (const broker::Field& column : columns)
        bytes.append(column.name) += c_separator;
    for (const broker::Row& row : rows) {
        const std::vector<broker::Field>& fields = row.Fields();
        for (size_t i = 0; i < columns.size(); ++i) {
            // Rows laid out like the first one skip the search by name; fields that the first row
            // lacks are left out.
            const bool isInPlace = i < fields.size() && fields[i].name == columns[i].name;
            bytes.append(isInPlace ? fields[i].value : row[columns[i].name]) += c_separator;
        }
    }
    return bytes;
}

std::optional<broker::Rows> UnpackRows(std::string_view bytes) {
    const std::vector<std::string> parts = broker::Split(bytes, c_separator);
    if (parts.size() < 2 || !bytes.ends_with(c_separator))
        return std::nullopt;
    const size_t columns = std::strtoul(parts[0].c_str(), nullptr, 10);
    const size_t count = std::strtoul(parts[1].c_str(), nullptr, 10);
    // The first two tests keep the product small enough not to overflow. Two columns and three
    // rows make 2 + 2 * 4 = 10 parts.
    if (columns > parts.size() || count > parts.size() || parts.size() != 2 + columns * (count + 1))
        return std::nullopt;
    broker::Rows rows(count);
    // With two columns, i = 3 is row 1, with its name in parts[3] and its value in parts[7].
    for (size_t i = 0; i < count * columns; ++i)
        rows[i / columns].Set({parts[2 + i % columns], parts[2 + columns + i]});
    return rows;
}

}  // namespace peers

#pragma once

#include <array>
#include <optional>

#include "peers/broker/Rows.h"

namespace peers {

std::string Little(uint64_t value, size_t size);
uint32_t LittleAt(std::string_view bytes, size_t offset, size_t size);  // 0 beyond the end

// On the wire, little-endian: u32 whole length; the header values, i32 each; u16 number of units; for each unit u8
// type, u8 length of the name, name, u32 length, bytes.
struct GatewayMessage {
    enum Header { Function, Site, Node, Connection, Failed, Station, Serial };
    struct Unit {
        std::string name, bytes;
        bool isBinary = false;
    };

    static std::optional<GatewayMessage> Read(std::string_view bytes);
    std::string Bytes() const;
    const std::string& operator[](std::string_view name) const;  // a unit's bytes; empty when absent

    std::array<int32_t, 7> header{};
    std::vector<Unit> units;
};

// The numbers of columns and rows, the names of the columns, the values row by row; byte 1 follows each. The columns
// are those of the first row.
std::string PackRows(const broker::Rows& rows);
std::optional<broker::Rows> UnpackRows(std::string_view bytes);

}  // namespace peers

#include "peers/web/Picture.h"

#include <zlib.h>

#include <algorithm>

#include "peers/market/Dice.h"
#include "peers/net/Bytes.h"

namespace peers {

constexpr int c_cells = 33, c_margin = 2, c_cellSize = 5, c_size = (c_cells + 2 * c_margin) * c_cellSize;

static bool IsCorner(int x, int y, bool& dark) {
    const int left = x < 8 ? x : x >= c_cells - 8 ? c_cells - 1 - x : -1;
    const int top = y < 8 ? y : y >= c_cells - 8 ? c_cells - 1 - y : -1;
    if (left < 0 || top < 0 || (x >= 8 && y >= 8))
        return false;
    const int ring = std::max(std::abs(left - 3), std::abs(top - 3));
    dark = ring != 2 && ring < 4;
    return true;
}

static std::string Chunk(const char* name, const std::string& data) {
    const std::string body = name + data;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(body.data()), static_cast<uInt>(body.size()));
    return BytesOut().U32(data.size()).Take() + body + BytesOut().U32(sum).Take();
}

std::string CodePicture(const std::string& text) {
    const uint64_t seed = SeedOf(text);
    std::string rows;
    for (int y = 0; y < c_size; ++y) {
        rows += '\0';
        for (int x = 0; x < c_size; ++x) {
            const int column = x / c_cellSize - c_margin, row = y / c_cellSize - c_margin;
            bool dark = Mix(seed ^ static_cast<uint64_t>(row * c_cells + column)) % 2 == 0;
            if (column < 0 || row < 0 || column >= c_cells || row >= c_cells)
                dark = false;
            else
                IsCorner(column, row, dark);
            rows += dark ? '\0' : '\xFF';
        }
    }
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()), rows.size());
    packed.resize(size);
    const std::string head = BytesOut().U32(c_size).U32(c_size).U8(8).U8(0).U8(0).U8(0).U8(0).Take();
    return "\x89PNG\r\n\x1a\n" + Chunk("IHDR", head) + Chunk("IDAT", packed) + Chunk("IEND", "");
}

}  // namespace peers

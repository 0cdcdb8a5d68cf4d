/*
 * Decodes a packed body of five sections into the vectors of a PropertyTable. One WireReader runs
 * through the whole body, and readSection takes a record count and then that many records of a
 * fixed size, picking out the few fields that its Layout names. The sections carry no tag, so only
 * their order tells them apart.
 */
#include "marketdata/connection/PropertyTable.h"

#include <algorithm>

#include "marketdata/connection/WireReader.h"

namespace {

// Where the used fields stand in the records of one section; marketAt is 0 where there is none.
struct Layout {
    size_t size;
    size_t codeSize;
    size_t nameSize;
    size_t preCloseAt;
    size_t marketAt;
};
constexpr Layout c_index{412, 16, 64, 80, 0};
// The code takes bytes 0 to 8, the name 9 to 24 and the previous close starts at 25; only this
// layout fills marketNumber.
constexpr Layout c_stock{1279, 9, 16, 25, 1262};
constexpr Layout c_fund{575, 9, 64, 73, 0};
constexpr Layout c_bond{726, 20, 40, 660, 0};
constexpr Layout c_block{464, 40, 200, 440, 0};

bool readSection(WireReader& reader, const Layout& layout, std::vector<CodePropertyRecord>& section) {
    const size_t count = reader.u32();
    // The count comes from the body, so the reservation is capped by the whole records that can
    // still follow.
    section.reserve(std::min(count, reader.left() / layout.size));
    for (size_t i = 0; i < count && reader.left() >= layout.size; ++i) {
        const WireReader record = reader.part(layout.size);
        const auto at = [&record](size_t offset) {
            WireReader field = record;
            field.skip(offset);
            return field;
        };
        CodePropertyRecord& property = section.emplace_back();
        property.code = at(0).text(layout.codeSize);
        property.name = at(layout.codeSize).text(layout.nameSize);
        property.preClose = at(layout.preCloseAt).f32();
        if (layout.marketAt)
            property.marketNumber = at(layout.marketAt).u32();
    }
    return reader.ok() && section.size() == count;
}

}  // namespace

bool decodePropertyTable(std::string_view body, PropertyTable& table) {
    WireReader reader(body.data(), body.size());
    // The first section that is cut short ends the chain, as the next one's start is then unknown.
    return readSection(reader, c_index, table.indices) && readSection(reader, c_stock, table.stocks) &&
           readSection(reader, c_fund, table.funds) && readSection(reader, c_bond, table.bonds) &&
           readSection(reader, c_block, table.blocks);
}

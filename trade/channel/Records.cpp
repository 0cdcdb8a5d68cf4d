#include "trade/channel/Records.h"

#include "trade/channel/Bytes.h"
#include "trade/channel/Services.h"

namespace {

struct HeaderLayout {
    size_t size;
    size_t lengthAt;
};
constexpr HeaderLayout c_requestHeader{19, 11};
constexpr HeaderLayout c_pushHeader{26, 18};
constexpr char c_separator = '\x01';

std::string MakeRecord(HeaderLayout layout, const TradeFields& fields) {
    std::string names, values;
    for (const auto& [name, value] : fields) {
        if (name.find(c_separator) != name.npos || value.Str().find(c_separator) != name.npos)
            return {};
        names += name + c_separator;
        values += value.Str() + c_separator;
    }
    const std::string body = std::to_string(fields.size()) + c_separator + '1' + c_separator + names + values;
    std::string header(layout.size, '\0');
    header[0] = 1;
    PutAt(header, layout.lengthAt, int32_t(body.size()));
    return header + body;
}

}  // namespace

std::string MakeRequestRecord(int branch, int function, const TradeFields& fields) {
    std::string record = MakeRecord(c_requestHeader, fields);
    if (!record.empty()) {
        PutAt(record, 2, uint16_t(branch));
        PutAt(record, 4, uint16_t(function));
    }
    return record;
}

std::string MakeSubscriptionRecord(const TradeFields& fields) {
    constexpr int32_t c_subscribe = 200;
    std::string record = MakeRecord(c_pushHeader, fields);
    if (!record.empty())
        PutAt(record, 2, c_subscribe);
    return record;
}

void PackerRelease::operator()(IRowReader* reader) const {
    Services().packer->ReleaseUnpacker(reader);
}

RowReader ReadRows(std::string_view bytes) {
    IPackService* packer = Services().packer;
    return RowReader(packer ? packer->Unpack(bytes.data(), int(bytes.size())) : nullptr);
}

std::optional<AnswerRecord> ReadAnswerRecord(std::string_view bytes, bool isPush) {
    const HeaderLayout layout = isPush ? c_pushHeader : c_requestHeader;
    if (bytes.size() < layout.size || ReadAt<uint32_t>(bytes, layout.lengthAt) != bytes.size() - layout.size)
        return {};
    AnswerRecord record;
    if (isPush) {
        record.packetType = ReadAt<int8_t>(bytes, 1);
        record.pushFunction = ReadAt<int32_t>(bytes, 2);
    }
    if (bytes.size() == layout.size)
        return record;
    record.rows = ReadRows(bytes.substr(layout.size));
    if (!record.rows)
        return {};
    return record;
}

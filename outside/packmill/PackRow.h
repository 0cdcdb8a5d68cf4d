#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "outside/packmill/Packmill.h"

// Short ways for the modules that link Packmill.

// Empty when the row is refused.
inline std::string PackRow(std::initializer_list<std::pair<const char*, const char*>> fields) {
    IRowPacker* packer = getPackServiceInstance(0)->NewPacker(0);
    packer->Begin();
    for (const auto& [name, value] : fields) {
        packer->AddField(name, 'S', 255, 4);
        packer->AddText(value);
    }
    packer->End();
    std::string row(packer->Buffer(), packer->Length());
    getPackServiceInstance(0)->ReleasePacker(packer);
    return row;
}

struct RowReaderRelease {
    void operator()(IRowReader* reader) const { getPackServiceInstance(0)->ReleaseUnpacker(reader); }
};

inline std::unique_ptr<IRowReader, RowReaderRelease> UnpackRows(std::string_view bytes) {
    return {getPackServiceInstance(0)->Unpack(bytes.data(), int(bytes.size())), {}};
}

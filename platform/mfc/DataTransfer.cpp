/*
 * Copies data between global memory blocks and byte strings kept by format. A source collects
 * blocks with CacheGlobalData and hands fresh copies to the clipboard in SetClipboard; a data
 * object reads from the clipboard or from its own map, whichever it was set up for.
 */
#include "platform/mfc/DataTransfer.h"

#include <cstring>

static HGLOBAL BlockOf(std::string_view bytes) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (block)
        std::memcpy(GlobalLock(block), bytes.data(), bytes.size());
    return block;
}

static std::string_view BytesOf(HGLOBAL block) {
    return {static_cast<const char*>(GlobalLock(block)), GlobalSize(block)};
}

BOOL COleDataObject::AttachClipboard() {
    m_isClipboard = true;
    return TRUE;
}

BOOL COleDataObject::IsDataAvailable(CLIPFORMAT format) const {
    return m_isClipboard ? IsClipboardFormatAvailable(format) : m_data.contains(format);
}

HGLOBAL COleDataObject::GetGlobalData(CLIPFORMAT format) const {
    if (!m_isClipboard)
        return m_data.contains(format) ? BlockOf(m_data.at(format)) : nullptr;
    // A CF_BITMAP handle is a GDI object and no memory block, so it cannot be copied as bytes.
    const HGLOBAL block = format == CF_BITMAP ? nullptr : GetClipboardData(format);
    return block ? BlockOf(BytesOf(block)) : nullptr;
}

void COleDataSource::CacheGlobalData(CLIPFORMAT format, HGLOBAL data) {
    if (!data)
        return;
    // The bytes must be copied before the block is freed, as the view points into it.
    std::string& bytes = m_data[format] = BytesOf(data);
    GlobalFree(data);
    // Readers of CF_TEXT look for a closing zero: "abc" in three bytes is stored as four.
    if (format == CF_TEXT && !bytes.ends_with('\0'))
        bytes += '\0';
}

void COleDataSource::SetClipboard() {
    if (OpenClipboard(nullptr)) {
        EmptyClipboard();
        for (const auto& [format, bytes] : m_data)
            SetClipboardData(format, BlockOf(bytes));
        CloseClipboard();
    }
    delete this;
}

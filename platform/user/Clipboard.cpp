/*
 * Implements the clipboard calls and the memory blocks that travel through them. Texts and
 * pictures go out to the display and are asked from it anew on reading; a process-wide map holds
 * the handles, so that what GetClipboardData returns belongs to the clipboard. Other formats live
 * in that map alone. One mutex guards the map, the owner, the open flag and the listeners; it is
 * not recursive, so helpers ending in Locked expect it held, and calls to the display run without
 * it. OthersCopied is the sink through which the display reports a copy made elsewhere.
 */
#include "platform/user/Clipboard.h"

#include <cstdlib>
#include <cstring>
#include <map>
#include <mutex>
#include <set>
#include <string>

#include "platform/display/Copying.h"
#include "platform/display/Display.h"
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/text/Convert.h"
#include "platform/text/Format.h"
#include "platform/user/Classes.h"
#include "platform/user/ForeignText.h"
#include "platform/user/Message.h"

namespace {

// In front of each block; 16 bytes keep the data aligned.
struct alignas(16) BlockHead {
    // As asked for, without this head.
    SIZE_T size;
};
// Steps back over the 16 bytes of the head, so it takes a pointer from GlobalAlloc and no null;
// GlobalFree and GlobalSize test for that first.
BlockHead* HeadOf(HGLOBAL memory) {
    return static_cast<BlockHead*>(memory) - 1;
}

std::mutex g_lock;
HWND g_owner = nullptr;
bool g_open = false;
// Set by OthersCopied, cleared by EmptyClipboard. Meanwhile registered formats read as missing,
// though their handles stay in the map.
bool g_isOutdated = false;
// What was put in or read out; freed when the clipboard is emptied.
std::map<UINT, HANDLE>& g_data = *new std::map<UINT, HANDLE>;
std::string g_copied;  // the text as it stands in g_data
std::set<HWND>& g_listeners = *new std::set<HWND>;

// A bitmap is a GDI object; the data of any other format must be a block from GlobalAlloc.
void FreeLocked(UINT format, HANDLE data) {
    if (format == CF_BITMAP)
        DeleteObject(data);
    else
        GlobalFree(data);
}

// Takes over the handle. Putting in the same one again must not free it, or the map would keep a
// dead handle.
void StoreLocked(UINT format, HANDLE data) {
    if (const auto old = g_data.find(format); old != g_data.end() && old->second != data)
        FreeLocked(format, old->second);
    g_data[format] = data;
}

HANDLE BlockOf(const std::string& text) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1);
    memcpy(GlobalLock(block), text.c_str(), text.size() + 1);
    return block;
}

gdi::PixelsPtr PictureOf(HBITMAP bitmap) {
    BITMAP size{};
    GetObject(bitmap, sizeof(size), &size);
    const HDC source = CreateCompatibleDC(nullptr);
    const HGDIOBJ before = SelectObject(source, bitmap);
    // At least 1 by 1, also when GetObject has left the size at zero.
    const gdi::PixelsPtr copy = gdi::MakePixels(max(1, size.bmWidth), max(1, size.bmHeight));
    if (const gdi::PixelsPtr pixels = gdi::ContextPixels(source))
        gdi::CopyPixels(*copy, 0, 0, *pixels, pixels->Bounds());
    // The caller's bitmap leaves the context before that is deleted.
    SelectObject(source, before);
    DeleteDC(source);
    return copy;
}

HBITMAP BitmapOf(const gdi::PixelsPtr& picture) {
    BITMAPINFO info{};
    // The negative height puts the top row first, as in Pixels. Rows of 32-bit pixels need no
    // padding: at a width of 100, row 2 starts at pixel 200.
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), picture->Width(), -picture->Height(), 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    for (int y = 0; bitmap && y < picture->Height(); ++y)
        memcpy(static_cast<uint32_t*>(bits) + static_cast<size_t>(y) * picture->Width(), picture->Row(y),
               static_cast<size_t>(picture->Width()) * 4);
    return bitmap;
}

// Formats of our own went with the old content.
void OthersCopied() {
    std::unique_lock lock(g_lock);
    g_isOutdated = true;
    // Posting works on a copy, so that the lock is free while PostMessage runs.
    const std::set<HWND> listeners = g_listeners;
    lock.unlock();
    for (const HWND window : listeners)
        PostMessage(window, WM_CLIPBOARDUPDATE, 0, 0);
}

}  // namespace

// The flags make no difference: each block is zeroed and stays where it is, and its handle is the
// address of the data. That is why SetClipboardData can read a handle as text without locking it.
HGLOBAL GlobalAlloc(UINT, SIZE_T size) {
    auto* head = static_cast<BlockHead*>(calloc(1, sizeof(BlockHead) + size));
    if (!head)
        return nullptr;
    head->size = size;
    return head + 1;
}

HGLOBAL GlobalFree(HGLOBAL memory) {
    if (memory)
        free(HeadOf(memory));
    return nullptr;
}

LPVOID GlobalLock(HGLOBAL memory) {
    return memory;
}
BOOL GlobalUnlock(HGLOBAL) {
    return FALSE;
}
SIZE_T GlobalSize(HGLOBAL memory) {
    return memory ? HeadOf(memory)->size : 0;
}

// Fails while the clipboard is open, even for the same window. The owner stays known after
// closing.
BOOL OpenClipboard(HWND owner) {
    std::lock_guard guard(g_lock);
    if (g_open)
        return FALSE;
    g_open = true;
    g_owner = owner;
    return TRUE;
}

BOOL CloseClipboard() {
    std::lock_guard guard(g_lock);
    const BOOL was = g_open;
    g_open = false;
    return was;
}

BOOL EmptyClipboard() {
    {
        std::lock_guard guard(g_lock);
        for (const auto& [format, data] : g_data)
            FreeLocked(format, data);
        g_data.clear();
        g_copied.clear();
        g_isOutdated = false;
    }
    // Needed here too, so that a foreign copy outdates our formats when no window listens.
    display::SetClipboardSink(OthersCopied);
    display::EmptyClipboard();
    return TRUE;
}

// The clipboard owns the data from here on. A text must end with a zero byte, since its length is
// found by that.
HANDLE SetClipboardData(UINT format, HANDLE data) {
    if (!data)
        return nullptr;
    {
        std::lock_guard guard(g_lock);
        StoreLocked(format, data);
        if (format == CF_TEXT)
            g_copied = static_cast<const char*>(data);
    }
    if (format == CF_TEXT)
        display::CopyText(text::GbkToUtf8(static_cast<const char*>(data)));
    if (format == CF_BITMAP)
        display::CopyPicture(PictureOf(static_cast<HBITMAP>(data)));
    return data;
}

HANDLE GetClipboardData(UINT format) {
    if (format == CF_TEXT) {
        std::string utf8;
        if (!display::PasteText(utf8))
            return nullptr;
        const std::string text = text::Utf8ToGbk(utf8);
        std::lock_guard guard(g_lock);
        // While the text is unchanged the old block stays, so a pointer from an earlier read
        // remains good.
        if (!g_data.contains(CF_TEXT) || g_copied != text) {
            StoreLocked(CF_TEXT, BlockOf(text));
            g_copied = text;
        }
        return g_data[CF_TEXT];
    }
    if (format == CF_BITMAP) {
        const gdi::PixelsPtr picture = display::PastePicture();
        std::lock_guard guard(g_lock);
        if (picture)
            StoreLocked(CF_BITMAP, BitmapOf(picture));
        return picture ? g_data[CF_BITMAP] : nullptr;
    }
    std::lock_guard guard(g_lock);
    const auto found = g_data.find(format);
    return found == g_data.end() || g_isOutdated ? nullptr : found->second;
}

// Gives the first character that GBK cannot hold, or an empty string. Such a character converts to
// "?", so a real question mark is passed over first.
std::string ForeignInClipboard() {
    std::string utf8;
    display::PasteText(utf8);
    const std::u16string text = text::Utf8ToUtf16(utf8);
    for (size_t at = 0; at < text.size(); ++at) {
        const bool isPair = (text[at] & 0xFC00) == 0xD800 && at + 1 < text.size();
        if (text[at] == u'?' || text::Utf16ToGbk(text.substr(at, 1 + isPair)) != "?")
            continue;
        // Joins a surrogate pair: D83D DE00 gives 0x10000 + 0xF400 + 0x200, hence "U+1F600".
        const int code = isPair ? 0x10000 + ((text[at] & 0x3FF) << 10) + (text[at + 1] & 0x3FF) : text[at];
        return text::FormatText("U+%04X", {code});
    }
    return {};
}

BOOL IsClipboardFormatAvailable(UINT format) {
    if (format == CF_TEXT)
        return display::ClipboardHasText();
    if (format == CF_BITMAP)
        return display::ClipboardHasPicture();
    std::lock_guard guard(g_lock);
    return g_data.contains(format) && !g_isOutdated;
}

UINT RegisterClipboardFormat(LPCSTR name) {
    return user::AtomOf(name);
}

HWND GetClipboardOwner() {
    std::lock_guard guard(g_lock);
    return g_owner;
}

BOOL AddClipboardFormatListener(HWND window) {
    display::SetClipboardSink(OthersCopied);
    std::lock_guard guard(g_lock);
    // Windows that died without removing themselves are dropped here. The answer is FALSE for a
    // dead window and for one already listed.
    std::erase_if(g_listeners, [](HWND listener) { return !IsWindow(listener); });
    return IsWindow(window) && g_listeners.insert(window).second;
}

BOOL RemoveClipboardFormatListener(HWND window) {
    std::lock_guard guard(g_lock);
    return g_listeners.erase(window) != 0;
}

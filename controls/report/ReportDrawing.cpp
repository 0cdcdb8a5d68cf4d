/*
 * Keeps GDI pens, brushes and fonts for reuse, and holds small helpers for text formats and
 * colours. A request looks for an equal key in its list and creates the object only when there is
 * none; the cache owns the handles and deletes them in Trim or at its own end. Callers must
 * therefore not delete them.
 */
#include "controls/ReportDrawing.h"

#include <cstddef>
#include <cstring>

#include "controls/ReportTypes.h"

namespace {

constexpr size_t c_keepCount = 10;

template <class Key>
bool IsSame(const Key& a, const Key& b) {
    return a == b;
}

// The name is compared only up to its terminator, since the bytes behind it may differ between
// fonts that are otherwise equal.
bool IsSame(const LOGFONT& a, const LOGFONT& b) {
    return std::memcmp(&a, &b, offsetof(LOGFONT, lfFaceName)) == 0 &&
           std::strncmp(a.lfFaceName, b.lfFaceName, sizeof a.lfFaceName) == 0;
}

template <class Key, class Handle, class Create>
Handle FindOrCreate(std::deque<std::pair<Key, Handle>>& list, const Key& key, Create create) {
    for (const auto& [known, handle] : list) {
        if (IsSame(known, key))
            return handle;
    }
    // New entries go to the front and a hit moves nothing, so the back holds what was created
    // first, which KeepNewest relies on.
    return list.emplace_front(key, create()).second;
}

template <class Blend>
COLORREF EachChannel(COLORREF a, COLORREF b, Blend blend) {
    return RGB(blend(GetRValue(a), GetRValue(b)), blend(GetGValue(a), GetGValue(b)), blend(GetBValue(a), GetBValue(b)));
}

}  // namespace

CGdiObjCache& CGdiObjCache::Instance() {
    static CGdiObjCache s_cache;
    return s_cache;
}

CGdiObjCache::~CGdiObjCache() {
    KeepNewest(0);
}

HPEN CGdiObjCache::GetPen(COLORREF color, int style, int width) {
    return FindOrCreate(m_pens, std::tuple(color, style, width), [&] { return CreatePen(style, width, color); });
}

HBRUSH CGdiObjCache::GetBrush(COLORREF color) {
    return FindOrCreate(m_brushes, color, [&] { return CreateSolidBrush(color); });
}

HFONT CGdiObjCache::GetFont(const LOGFONT& font) {
    return FindOrCreate(m_fonts, font, [&] { return CreateFontIndirect(&font); });
}

// Handles obtained earlier may be deleted here, so they must be asked for again afterwards and not
// be selected in a context meanwhile.
void CGdiObjCache::Trim() {
    KeepNewest(c_keepCount);
}

void CGdiObjCache::KeepNewest(size_t count) {
    const auto cut = [count](auto& list) {
        for (; list.size() > count; list.pop_back())
            DeleteObject(list.back().second);
    };
    cut(m_pens), cut(m_brushes), cut(m_fonts);
}

int BuildDrawTextFormat(int format, int align, int textMode) {
    constexpr int c_oneLine = DT_SINGLELINE | DT_WORD_ELLIPSIS;
    format |= DT_WORDBREAK | DT_EXTERNALLEADING | DT_NOPREFIX;
    // DT_LEFT is zero, so clearing the other two flags is what aligns left. An alignment outside
    // the enum keeps the flags passed in.
    if (align >= ALIGN_LEFT && align <= ALIGN_RIGHT)
        format &= ~(DT_CENTER | DT_RIGHT);
    if (align == ALIGN_CENTER)
        format |= DT_CENTER;
    if (align == ALIGN_RIGHT)
        format |= DT_RIGHT;
    if (textMode == TEXT_MODE_SINGLE_LINE)
        format |= c_oneLine;
    if (textMode == TEXT_MODE_WRAPPED)
        format &= ~c_oneLine;
    return format;
}

// Black gives back and white gives front. With channels 200 in front and 100 in back, a grey of 51
// gives 100 + 100 * 51 / 255 = 120.
COLORREF TintColor(COLORREF source, COLORREF front, COLORREF back) {
    const int grey = (GetRValue(source) + GetGValue(source) + GetBValue(source)) / 3;
    return EachChannel(front, back, [grey](int to, int from) { return from + (to - from) * grey / 255; });
}

// Weights 1 and 3 turn the channels 100 and 200 into 700 / 4 = 175. Two zero weights would divide
// by zero, hence the early return.
COLORREF MixColors(COLORREF first, int firstWeight, COLORREF second, int secondWeight) {
    const int total = firstWeight + secondWeight;
    if (total == 0)
        return first;
    return EachChannel(first, second, [&](int a, int b) { return (a * firstWeight + b * secondWeight) / total; });
}

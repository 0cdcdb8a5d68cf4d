#pragma once

#include <deque>
#include <tuple>
#include <utility>
#include <vector>

#include "controls/Widgetra.h"
#include "platform/gdi/Gdi.h"

// Pens, brushes and fonts for all reports. Nobody deletes them, and nobody keeps one past the next Trim.
class WIDGETRA_API CGdiObjCache {
public:
    static CGdiObjCache& Instance();
    CGdiObjCache() = default;
    CGdiObjCache(const CGdiObjCache&) = delete;
    virtual ~CGdiObjCache();

    HPEN GetPen(COLORREF color, int style, int width);
    HBRUSH GetBrush(COLORREF color);
    HFONT GetFont(const LOGFONT& font);
    void Trim();  // the newest few of each kind stay

private:
    void KeepNewest(size_t count);

    std::deque<std::pair<std::tuple<COLORREF, int, int>, HPEN>> m_pens;
    std::deque<std::pair<COLORREF, HBRUSH>> m_brushes;
    std::deque<std::pair<LOGFONT, HFONT>> m_fonts;
};

// Lays an eAlignStyle and an eTextMode over the format of the outer level.
WIDGETRA_API int BuildDrawTextFormat(int format, int align, int textMode);
// White becomes `front`, black `back`.
WIDGETRA_API COLORREF TintColor(COLORREF source, COLORREF front, COLORREF back);
WIDGETRA_API COLORREF MixColors(COLORREF first, int firstWeight, COLORREF second, int secondWeight);

// Colours replaced for the time of one drawing. They must not move meanwhile.
class ColorSwap {
public:
    void Replace(COLORREF& color, COLORREF value) { m_saved.emplace_back(&color, std::exchange(color, value)); }
    void Restore() {
        for (; !m_saved.empty(); m_saved.pop_back())
            *m_saved.back().first = m_saved.back().second;
    }

private:
    std::vector<std::pair<COLORREF*, COLORREF>> m_saved;
};

/*
 * Small helpers shared by the grid's sources: storing a property while testing for change, working
 * with rectangles, and drawing text and lines.
 */
#pragma once

#include "controls/VirtualGridCtrl.h"
#include "controls/small/Common.h"

namespace vgrid {

inline constexpr char c_className[] = "CVirtualGridCtrl";
inline constexpr UINT c_editorLeft = WM_USER;  // posted to the grid

// False when it has that value already.
template <class T>
bool Store(T& property, const T& value) {
    return std::exchange(property, value) != value;
}

inline CSize ImageSize(const CImageList* images) {
    IMAGEINFO info{};
    return images && images->GetImageInfo(0, &info) ? CRect(info.rcImage).Size() : CSize(0, 0);
}

inline bool Meet(const CRect& a, const CRect& b) {
    // Rectangles that merely touch do not meet: 0 to 10 and 10 to 20 share no pixel.
    return CRect().IntersectRect(&a, &b);
}

inline CRect Union(const CRect& a, const CRect& b) {
    CRect both;
    both.UnionRect(&a, &b);
    return both;
}

inline int DrawWithMargins(CDC* dc, CString text, CRect& rect, UINT format, int alignment, int left, int right) {
    DRAWTEXTPARAMS margins{sizeof margins, 0, left, right, 0};
    format |= DT_NOPREFIX | (alignment == AlignRight ? DT_RIGHT : alignment == AlignCentre ? DT_CENTER : DT_LEFT);
    // The text is passed by value because DrawTextEx wants a writable buffer. The rectangle may
    // come back changed, for example with DT_CALCRECT.
    return dc->DrawTextEx(text.GetBuffer(), text.GetLength(), &rect, format, &margins);
}

// Two points a line.
inline void DrawLines(CDC* dc, CPen& pen, const std::vector<POINT>& points) {
    const std::vector<DWORD> counts(points.size() / 2, 2);
    CPen* const before = dc->SelectObject(&pen);
    PolyPolyline(*dc, points.data(), counts.data(), static_cast<DWORD>(counts.size()));
    // A pen must not be deleted while it is still selected into a device context.
    dc->SelectObject(before);
}

}  // namespace vgrid

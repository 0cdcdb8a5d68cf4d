#pragma once

#include <string>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Picture.h"
#include "platform/user/User.h"

// Small things that all skins need.
namespace skin {

class Picture;

constexpr COLORREF c_white = RGB(255, 255, 255);
constexpr UINT c_oneLine = DT_SINGLELINE | DT_VCENTER;
constexpr UINT c_cellText = c_oneLine | DT_END_ELLIPSIS | DT_NOPREFIX;

// What is changed on the context meanwhile is taken back at the end.
class SavedDC {
public:
    explicit SavedDC(HDC dc) : m_dc(dc), m_saved(SaveDC(dc)) {}
    SavedDC(HDC dc, const RECT& clip) : SavedDC(dc) {
        IntersectClipRect(dc, clip.left, clip.top, clip.right, clip.bottom);
    }
    ~SavedDC() { RestoreDC(m_dc, m_saved); }
    SavedDC(const SavedDC&) = delete;

private:
    const HDC m_dc;
    const int m_saved;
};

// A context on the frame of a window: from the window's corner, without the client area.
class FrameDC {
public:
    explicit FrameDC(HWND window);
    ~FrameDC() { ReleaseDC(m_window, m_dc); }
    FrameDC(const FrameDC&) = delete;
    operator HDC() const { return m_dc; }

private:
    const HWND m_window;
    const HDC m_dc;
};

inline int WidthOf(const RECT& rect) {
    return rect.right - rect.left;
}
inline int HeightOf(const RECT& rect) {
    return rect.bottom - rect.top;
}
inline RECT Inset(const RECT& rect, int x, int y) {
    return {rect.left + x, rect.top + y, rect.right - x, rect.bottom - y};
}
inline RECT Inside(const RECT& rect, const RECT& edges) {
    return {rect.left + edges.left, rect.top + edges.top, rect.right - edges.right, rect.bottom - edges.bottom};
}
inline RECT Widest(const RECT& edges, const RECT& others) {
    return {max(edges.left, others.left), max(edges.top, others.top), max(edges.right, others.right),
            max(edges.bottom, others.bottom)};
}
inline bool Contains(const RECT& rect, POINT point) {
    return PtInRect(&rect, point);
}
inline POINT PointOf(LPARAM lParam) {
    return {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
}
template <class T>
LPARAM Address(T* record) {
    return reinterpret_cast<LPARAM>(record);
}

void Fill(HDC dc, const RECT& rect, COLORREF color);
void Outline(HDC dc, const RECT& rect, COLORREF color, int round = 0);
void Exclude(HDC dc, const RECT& rect);
// The edges of a picture around a rectangle: its corners as they are, and between them its pattern again and again.
void DrawEdges(HDC dc, const Picture& picture, const RECT& to, const RECT& corners);
// A window's shape: without the places of its borders, or only of their corners, where these edges are see-through.
HRGN ShapeOf(const Picture& picture, const RECT& whole, const RECT& corners, const RECT& borders, bool cornersOnly);
void Write(HDC dc, const std::string& text, RECT rect, UINT format, COLORREF color);
SIZE TextSize(HDC dc, const std::string& text);
// At `left`, in the middle of the row. Answers its width; 0 when there is none.
int DrawListImage(HDC dc, HIMAGELIST images, int index, int left, const RECT& row);

std::string ClassOf(HWND window);
std::string TextOf(HWND window);
HICON SmallIconOf(HWND window);
DWORD StyleOf(HWND window);
DWORD ExStyleOf(HWND window);
RECT RectIn(HWND window, HWND clientOf);  // null: on the screen
RECT WholeRect(HWND window);              // from its own corner
void FrameChanged(HWND window);
// The window becomes this picture, in its size and with its alpha.
void ShowLayered(HWND window, const CxImage& picture);

}  // namespace skin

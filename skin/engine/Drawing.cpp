#include "skin/engine/Drawing.h"

#include <algorithm>

#include "skin/theme/Image.h"

namespace skin {
namespace {

struct Piece {
    int to, toEnd, from, fromEnd;
};

// Where the middle begins. The ends may overlap in a small picture; it is then the middle of what they share.
int MiddleOf(int length, int head, int tail) {
    return min(head, (head + length - tail) / 2);
}

// Both ends, and what lies between them as often as there is room. A single pixel is stretched: that looks the same.
std::vector<Piece> Pieces(int start, int end, int length, int head, int tail) {
    head = std::clamp(head, 0, length);
    tail = std::clamp(tail, 0, length);
    std::vector<Piece> pieces{{start, start + head, 0, head}, {end - tail, end, length - tail, length}};
    const int last = end - tail, from = min(MiddleOf(length, head, tail), length - 1),
              tile = max(length - head - tail, 1);
    for (int at = start + head; at < last; at = pieces.back().toEnd) {
        const int room = tile > 1 ? min(tile, last - at) : last - at;
        pieces.push_back({at, at + room, from, from + min(tile, room)});
    }
    return pieces;
}

// Where an edge takes its pixels from: the ends as they are, and what lies between them again and again.
int SourceOf(int at, int room, int length, int head, int tail) {
    return at < head           ? at
           : at >= room - tail ? length - room + at
                               : MiddleOf(length, head, tail) + (at - head) % max(length - head - tail, 1);
}

}  // namespace

FrameDC::FrameDC(HWND window) : m_window(window), m_dc(GetWindowDC(window)) {
    const RECT whole = RectIn(window, window);
    RECT client{};
    GetClientRect(window, &client);
    OffsetRect(&client, -whole.left, -whole.top);
    Exclude(m_dc, client);
    SetBkMode(m_dc, TRANSPARENT);
}

void Fill(HDC dc, const RECT& rect, COLORREF color) {
    const COLORREF before = SetBkColor(dc, color);
    ExtTextOut(dc, 0, 0, ETO_OPAQUE, &rect, nullptr, 0, nullptr);
    SetBkColor(dc, before);
}

void Outline(HDC dc, const RECT& rect, COLORREF color, int round) {
    const SavedDC saved(dc);
    SelectObject(dc, GetStockObject(DC_PEN));
    SelectObject(dc, GetStockObject(NULL_BRUSH));
    SetDCPenColor(dc, color);
    if (round > 0)
        RoundRect(dc, rect.left, rect.top, rect.right, rect.bottom, round, round);
    else
        Rectangle(dc, rect.left, rect.top, rect.right, rect.bottom);
}

void Exclude(HDC dc, const RECT& rect) {
    ExcludeClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
}

void DrawEdges(HDC dc, const Picture& picture, const RECT& to, const RECT& corners) {
    if (!picture)
        return;
    const auto across = Pieces(to.left, to.right, picture.Width(), corners.left, corners.right);
    const auto down = Pieces(to.top, to.bottom, picture.Height(), corners.top, corners.bottom);
    for (size_t y = 0; y < down.size(); ++y) {
        for (size_t x = 0; x < (y < 2 ? across.size() : 2); ++x)
            picture.DrawPart(dc, {across[x].to, down[y].to, across[x].toEnd, down[y].toEnd},
                             {across[x].from, down[y].from, across[x].fromEnd, down[y].fromEnd});
    }
}

HRGN ShapeOf(const Picture& picture, const RECT& whole, const RECT& corners, const RECT& borders, bool cornersOnly) {
    const HRGN shape = CreateRectRgnIndirect(&whole), hole = CreateRectRgn(0, 0, 0, 0), row = CreateRectRgn(0, 0, 0, 0);
    for (int y = 0; y < whole.bottom; ++y) {
        const bool isAtEnd = y < borders.top || y >= whole.bottom - borders.bottom;
        const int fromY = SourceOf(y, whole.bottom, picture.Height(), corners.top, corners.bottom);
        for (int x = 0; x < whole.right; ++x) {
            const bool isAtSide = x < borders.left || x >= whole.right - borders.right;
            if (cornersOnly ? !isAtEnd || !isAtSide : !isAtEnd && !isAtSide)
                continue;
            const POINT from{SourceOf(x, whole.right, picture.Width(), corners.left, corners.right), fromY};
            if (!Contains(picture.Bounds(), from) || picture.Image().AlphaGet(from.x, from.y))
                continue;
            SetRectRgn(hole, x, y, x + 1, y + 1);
            CombineRgn(row, row, hole, RGN_OR);
        }
        CombineRgn(shape, shape, row, RGN_DIFF);
        SetRectRgn(row, 0, 0, 0, 0);
    }
    DeleteObject(hole);
    DeleteObject(row);
    return shape;
}

void Write(HDC dc, const std::string& text, RECT rect, UINT format, COLORREF color) {
    SetTextColor(dc, color);
    SetBkMode(dc, TRANSPARENT);
    DrawText(dc, text.data(), static_cast<int>(text.size()), &rect, format);
}

SIZE TextSize(HDC dc, const std::string& text) {
    RECT rect{};
    DrawText(dc, text.data(), static_cast<int>(text.size()), &rect, DT_SINGLELINE | DT_CALCRECT);
    return {rect.right, rect.bottom};
}

int DrawListImage(HDC dc, HIMAGELIST images, int index, int left, const RECT& row) {
    int width = 0, height = 0;
    if (!images || index < 0 || !ImageList_GetIconSize(images, &width, &height))
        return 0;
    ImageList_Draw(images, index, dc, left, row.top + (HeightOf(row) - height) / 2, ILD_TRANSPARENT);
    return width;
}

std::string ClassOf(HWND window) {
    char name[64] = "";
    GetClassName(window, name, sizeof(name));
    return name;
}

std::string TextOf(HWND window) {
    std::string text(static_cast<size_t>(GetWindowTextLength(window)) + 1, 0);
    text.resize(static_cast<size_t>(GetWindowText(window, text.data(), static_cast<int>(text.size()))));
    return text;
}

HICON SmallIconOf(HWND window) {
    const auto asked = [&](WPARAM size) { return static_cast<ULONG_PTR>(SendMessage(window, WM_GETICON, size, 0)); };
    for (const ULONG_PTR icon : {asked(ICON_SMALL), GetClassLongPtr(window, GCL_HICON), asked(ICON_BIG)}) {
        if (icon)
            return reinterpret_cast<HICON>(icon);
    }
    return nullptr;
}

DWORD StyleOf(HWND window) {
    return static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
}

DWORD ExStyleOf(HWND window) {
    return static_cast<DWORD>(GetWindowLong(window, GWL_EXSTYLE));
}

RECT RectIn(HWND window, HWND clientOf) {
    RECT rect{};
    GetWindowRect(window, &rect);
    POINT origin{0, 0};
    if (clientOf)
        ClientToScreen(clientOf, &origin);
    OffsetRect(&rect, -origin.x, -origin.y);
    return rect;
}

RECT WholeRect(HWND window) {
    const RECT rect = RectIn(window, nullptr);
    return {0, 0, WidthOf(rect), HeightOf(rect)};
}

void FrameChanged(HWND window) {
    SetWindowPos(window, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void ShowLayered(HWND window, const CxImage& picture) {
    const HBITMAP bitmap = picture.MakeBitmap();
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, bitmap);
    SIZE size{picture.GetWidth(), picture.GetHeight()};
    BLENDFUNCTION blend{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    UpdateLayeredWindow(window, nullptr, nullptr, &size, dc, nullptr, 0, &blend, ULW_ALPHA);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

}  // namespace skin

#include "skin/theme/Image.h"

#include <algorithm>
#include <array>

#include "platform/gdi/Gdi.h"

namespace skin {
namespace {

// Where a stretch is cut into head, middle and tail. Ends that do not fit share what there is.
std::array<int, 4> Cuts(int from, int to, int head, int tail) {
    head = std::clamp(head, 0, 0x7FFF);
    tail = std::clamp(tail, 0, 0x7FFF);
    if (const int room = std::max(to - from, 0); head + tail > room) {
        head = head * room / (head + tail);
        tail = room - head;
    }
    return {from, from + head, to - tail, to};
}

}  // namespace

void Picture::DrawCentered(HDC dc, const RECT& in) const {
    Draw(dc, in.left + (in.right - in.left - Width()) / 2, in.top + (in.bottom - in.top - Height()) / 2);
}

void Picture::DrawPadded(HDC dc, const RECT& in) const {
    if (!*this)
        return;
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, in.left, in.top, in.right, in.bottom);
    DrawPart(dc, in, {0, 0, 1, 1});
    DrawCentered(dc, in);
    RestoreDC(dc, saved);
}

void Picture::CopyPart(HDC dc, int x, int y, const RECT& from) const {
    const RECT bounds = Bounds();
    RECT part;
    if (IntersectRect(&part, &from, &bounds))
        DrawPart(dc, {x, y, x + part.right - part.left, y + part.bottom - part.top}, part);
}

void Picture::Draw9GridPart(HDC dc, const RECT& to, const RECT& edges, const RECT& from) const {
    const RECT bounds = Bounds();
    RECT part;
    if (!IntersectRect(&part, &from, &bounds))
        return;
    const auto toX = Cuts(to.left, to.right, edges.left, edges.right);
    const auto toY = Cuts(to.top, to.bottom, edges.top, edges.bottom);
    const auto fromX = Cuts(part.left, part.right, edges.left, edges.right);
    const auto fromY = Cuts(part.top, part.bottom, edges.top, edges.bottom);
    for (size_t y = 0; y < 3; ++y) {
        for (size_t x = 0; x < 3; ++x)
            m_image.DrawPart(dc, {toX[x], toY[y], toX[x + 1], toY[y + 1]},
                             {fromX[x], fromY[y], fromX[x + 1], fromY[y + 1]}, false);
    }
}

void Picture::DrawThreePart(HDC dc, const RECT& to, int head, int tail, bool vertical) const {
    if (!*this)
        return;
    const int whole = vertical ? Height() : Width();
    const auto cuts = Cuts(0, whole - 1, head, tail);
    head = cuts[1];
    tail = cuts[3] - cuts[2];
    RECT band = to;
    if (vertical)
        band.right = min(band.right, band.left + Width());
    else
        band.bottom = min(band.bottom, band.top + Height());
    if (!m_isBitmap)
        return Draw9Grid(dc, band, vertical ? RECT{0, head, 0, tail} : RECT{head, 0, tail, 0});
    const auto at = vertical ? Cuts(band.top, band.bottom, head, tail) : Cuts(band.left, band.right, head, tail);
    const auto draw = [&](int part, int from, int end) {
        if (vertical)
            DrawPart(dc, {band.left, at[part], band.right, at[part + 1]}, {0, from, band.right - band.left, end});
        else
            DrawPart(dc, {at[part], band.top, at[part + 1], band.bottom}, {from, 0, end, band.bottom - band.top});
    };
    draw(0, 0, at[1] - at[0]);
    draw(1, head, vertical ? whole - tail : min(head + 2, whole - tail));
    draw(2, whole - (at[3] - at[2]), whole);
}

CSkinDrawImage::~CSkinDrawImage() {
    if (m_bitmap)
        DeleteObject(m_bitmap);
}

void CSkinDrawImage::SetBitmapRules(COLORREF key, bool recolors) {
    m_key = key;
    m_recolors = recolors;
}

Picture CSkinDrawImage::Load() {
    const std::optional<Hsb> shift = m_recolors && m_bytes.starts_with("BM") ? CurrentHsb() : std::nullopt;
    const std::lock_guard guard(m_lock);
    if (!m_isDecoded || shift != m_shift) {
        m_shift = shift;
        Decode();
    }
    return Picture(m_image, m_bytes.starts_with("BM"));
}

// Always from the file's colours: shifts do not add up.
void CSkinDrawImage::Decode() {
    m_isDecoded = true;
    m_image = CxImage(reinterpret_cast<const BYTE*>(m_bytes.data()), static_cast<DWORD>(m_bytes.size()), 0);
    if (!m_image.IsValid() || !m_bytes.starts_with("BM"))
        return;
    const gdi::PixelsPtr pixels = m_image.Pixels();
    for (int y = 0; y < pixels->Height(); ++y) {
        for (uint32_t *pixel = pixels->Row(y), *end = pixel + pixels->Width(); pixel != end; ++pixel) {
            const COLORREF color = gdi::ColorFromPixel(*pixel);
            *pixel = color == m_key ? 0 : gdi::PixelFromColor(m_shift ? m_shift->Apply(color) : color);
        }
    }
    m_image = CxImage::FromPixels(pixels, true);
}

// The see-through colour is a colour here: programs leave it out themselves. They may also be drawing with the handle
// when it takes new colours.
HBITMAP CSkinDrawImage::Bitmap() {
    Load();
    const std::lock_guard guard(m_lock);
    if (m_bitmap && m_bitmapShift == m_shift)
        return m_bitmap;
    if (!m_bitmap)
        m_bitmap = m_image.MakeBitmap();
    m_bitmapShift = m_shift;
    if (!m_bitmap || !m_bytes.starts_with("BM"))
        return m_bitmap;
    const gdi::PixelsPtr pixels = m_image.Pixels();
    std::vector<uint32_t> bits;
    for (int y = 0; y < pixels->Height(); ++y) {
        for (int x = 0; x < pixels->Width(); ++x)
            bits.push_back(pixels->Row(y)[x] ? pixels->Row(y)[x] : gdi::PixelFromColor(m_key));
    }
    SetBitmapBits(m_bitmap, static_cast<DWORD>(bits.size() * sizeof(bits[0])), bits.data());
    return m_bitmap;
}

}  // namespace skin

#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "platform/gdi/Picture.h"
#include "skin/theme/Color.h"

namespace skin {

// A picture as it is drawn: pixels with alpha, whatever its file was. An empty one draws nothing.
class Picture {
public:
    Picture() = default;
    explicit Picture(CxImage image, bool isBitmap = false) : m_image(std::move(image)), m_isBitmap(isBitmap) {}

    explicit operator bool() const { return m_image.IsValid(); }
    Picture Or(const Picture& other) const { return *this ? *this : other; }
    int Width() const { return m_image.GetWidth(); }
    int Height() const { return m_image.GetHeight(); }
    RECT Bounds() const { return {0, 0, Width(), Height()}; }
    const CxImage& Image() const { return m_image; }

    void Draw(HDC dc, int x, int y) const { m_image.Draw(dc, x, y); }
    void DrawCentered(HDC dc, const RECT& in) const;
    // The corner pixel fills the rectangle and the picture stands in its middle: drawings are never scaled.
    void DrawPadded(HDC dc, const RECT& in) const;
    void DrawStretch(HDC dc, const RECT& to) const { m_image.Draw(dc, to); }
    // Only bitmaps are smoothed when they are stretched, and not between edges.
    void DrawPart(HDC dc, const RECT& to, const RECT& from) const { m_image.DrawPart(dc, to, from, m_isBitmap); }
    void CopyPart(HDC dc, int x, int y, const RECT& from) const;
    // The strips along the edges keep their thickness.
    void Draw9Grid(HDC dc, const RECT& to, const RECT& edges) const { Draw9GridPart(dc, to, edges, Bounds()); }
    void Draw9GridPart(HDC dc, const RECT& to, const RECT& edges, const RECT& from) const;
    // No thicker than the picture, of which at least a line is stretched between the ends; of a bitmap that lies down,
    // the two columns behind its head.
    void DrawThreePart(HDC dc, const RECT& to, int head, int tail, bool vertical = false) const;

private:
    CxImage m_image;
    bool m_isBitmap = false;  // and nothing newer, by its file
};

// A picture of the skin's store: the bytes of its file, decoded when first asked for. Any thread may ask.
class CSkinDrawImage {
public:
    explicit CSkinDrawImage(std::string bytes) : m_bytes(std::move(bytes)) {}
    ~CSkinDrawImage();
    CSkinDrawImage(const CSkinDrawImage&) = delete;

    // Only bitmaps have a see-through colour, and only those of the theme are recoloured. Said before the first Load.
    void SetBitmapRules(COLORREF key, bool recolors);
    Picture Load();
    HBITMAP Bitmap();  // stays this picture's, and the same one in all colours

private:
    void Decode();

    std::mutex m_lock;
    const std::string m_bytes;
    COLORREF m_key = c_keyColor;
    bool m_recolors = false;
    bool m_isDecoded = false;
    std::optional<Hsb> m_shift;  // that m_image has
    CxImage m_image;
    HBITMAP m_bitmap = nullptr;
    std::optional<Hsb> m_bitmapShift;
};

}  // namespace skin

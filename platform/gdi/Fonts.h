#pragma once

#include <atomic>
#include <string_view>

#include "platform/gdi/Objects.h"

namespace gdi {

// The picture of one character: a mask of 8 bits, placed from the left end of the base line.
struct Glyph {
    int16_t advance;
    int16_t left;
    int16_t top;  // from the base line, upwards negative
    int16_t width;
    int16_t height;
    bool solid;  // the mask holds only 0 and 255
    uint8_t mask[1];
};

struct FaceKey {
    std::string family;  // of the machine's font
    int size;            // pixels of a letter square
    bool smooth, bold, italic;
    int stretch;  // per cent of the font's own width
    auto operator<=>(const FaceKey&) const = default;
};

// All glyphs of a font in a size; made once, kept to the end, read by every thread without a lock.
class FontFace {
public:
    explicit FontFace(FaceKey key);

    const FaceKey key;
    int ascent = 0, descent = 0, average = 0, widest = 0;

    const Glyph* Find(unsigned character);  // GBK: one byte, or lead byte * 256 + second byte

private:
    const Glyph* Make(unsigned character);
    std::atomic<const Glyph*> m_single[256] = {};
    std::atomic<std::atomic<const Glyph*>*> m_pages[256] = {};
};

class FontObject : public Object {
public:
    explicit FontObject(const LOGFONT& font);

    const LOGFONT font;
    FontFace& Face() const;
    // Letter size, and the family that stands for the face on this machine.
    FaceKey Key() const;

private:
    mutable std::atomic<FontFace*> m_face{nullptr};
};

// Calls with each character: its number for FontFace::Find and its bytes.
template <class Function>
void EachCharacter(std::string_view text, Function function) {
    for (size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i]);
        const auto second = i + 1 < text.size() ? static_cast<unsigned char>(text[i + 1]) : 0;
        const bool isDouble = first >= 0x81 && first <= 0xFE && second >= 0x40 && second != 0x7F && second != 0xFF;
        function(isDouble ? first << 8 | second : first, isDouble ? 2 : 1);
        i += isDouble ? 2 : 1;
    }
}

// For paper and enlarged pictures: smooth letters so many times as large.
FontFace& OutlineFace(const FontFace& face, double across, double down);

int TextWidth(FontFace& face, std::string_view text, int extra = 0);

}  // namespace gdi

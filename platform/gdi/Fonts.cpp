/*
 * Turns a LOGFONT and GBK bytes into 8-bit glyph masks that Qt draws once and the program then
 * keeps. FontObject::Face reduces the LOGFONT through Key to a FaceKey, and FaceOf gives equal
 * keys the same FontFace. FontFace::Find looks a character up in its tables and has Make draw it
 * when the place is still empty. Faces and stored glyphs are never freed, which is why plain
 * pointers to them can be read without a lock. FaceOf holds its own lock while a new face draws
 * its first characters, so the Qt lock is taken inside it and must never be held when calling
 * FaceOf.
 */
#include "platform/gdi/Fonts.h"

#include <QFont>
#include <QFontMetricsF>
#include <QImage>
#include <QPainter>
#include <QString>
#include <cmath>
#include <cstring>
#include <map>
#include <mutex>

#include "platform/gdi/QtFonts.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace gdi {

// Bold, italic and stretch go to Qt for smooth faces only. A crisp face gets its bold in NewGlyph,
// and would be thickened twice if Qt were asked as well.
QFont FontOf(const FaceKey& key) {
    QFont font(QString::fromUtf8(key.family.c_str()));
    font.setPixelSize(key.size);
    font.setHintingPreference(QFont::PreferFullHinting);
    font.setStyleStrategy(key.smooth ? QFont::PreferAntialias : QFont::NoAntialias);
    if (key.smooth) {
        font.setBold(key.bold);
        font.setItalic(key.italic);
        font.setStretch(key.stretch);
    }
    return font;
}

// Puts the lead byte first, as GBK has it: 0xB9FA becomes the bytes B9 FA, 0x41 the single byte
// 41.
QString CharacterOf(unsigned character) {
    std::string bytes;
    if (character > 0xFF)
        bytes += static_cast<char>(character >> 8);
    bytes += static_cast<char>(character);
    const std::u16string wide = text::GbkToUtf16(bytes);
    return QString(reinterpret_cast<const QChar*>(wide.data()), static_cast<qsizetype>(wide.size()));
}

namespace {

constexpr const char* c_sharp = "WenQuanYi Zen Hei Sharp";
constexpr const char* c_smooth = "Noto Sans CJK SC";
constexpr const char* c_fixed = "Noto Sans Mono CJK SC";
// The outlines that the crisp bitmaps were made of. Each character has a shape of its own here; elsewhere 入 shares one
// with a radical, and is searched for in vain on a printed page.
constexpr const char* c_outlines = "WenQuanYi Zen Hei";
constexpr const char* c_fixedOutlines = "WenQuanYi Zen Hei Mono";

// One table for all faces: up to which size the crisp bitmaps are used, and what stands in above.
struct FaceEntry {
    const char* face;
    int sharpUpTo;
    // Also stands in for sizes under c_sharpFrom, for italics and for stretched letters, whatever
    // sharpUpTo says. A sharpUpTo of 0 rules the bitmaps out, as sizes start at 1.
    const char* above;
};
constexpr FaceEntry c_faces[] = {
    {"微软雅黑", 13, c_smooth},
    {"Microsoft YaHei", 13, c_smooth},
    {"Microsoft YaHei UI", 13, c_smooth},
    {"Arial", 13, c_smooth},
    {"Tahoma", 13, c_smooth},
    {"Verdana", 13, c_smooth},
    {"Segoe UI", 13, c_smooth},
    {"Microsoft Sans Serif", 13, c_smooth},
    {"黑体", 13, c_smooth},
    {"SimHei", 13, c_smooth},
    {"Courier New", 0, c_fixed},
    {"Consolas", 0, c_fixed},
    {"Fixedsys", 0, c_fixed},
};
// 宋体, System, MS Shell Dlg and whatever else is asked for.
constexpr FaceEntry c_usual{"", 16, c_smooth};

// The bitmaps exist from 12 to 16 pixels; what is a little smaller takes the smallest.
constexpr int c_sharpLeast = 12;
// Sizes 9 to 11 are drawn with the 12 pixel bitmaps; 8 and less go to the smooth font.
constexpr int c_sharpFrom = 9;
constexpr int c_boldChineseFrom = 15;

const FaceEntry& EntryOf(std::string_view face) {
    for (const FaceEntry& entry : c_faces) {
        if (text::EqualNoCase(entry.face, face))
            return entry;
    }
    return c_usual;
}

// What a smooth font needs above and below its base line, in letter heights.
constexpr double c_above = 0.98;
// Together with c_above this makes 1.25, by which Key divides a positive height. 20 pixel letters
// get an ascent of 20 and a descent of 5.
constexpr double c_below = 0.27;

// Qt draws one character at a time for us; several threads at once gain nothing.
std::mutex& QtFontLock() {
    // Never destroyed, so a thread that still draws while statics are torn down finds a live lock.
    static std::mutex* const lock = new std::mutex;
    return *lock;
}

// The mask runs on past the end of the struct, so the memory is sized by hand. `box` lies within
// the picture and `base` is where the character was drawn; left and top are stored relative to it.
const Glyph* NewGlyph(int advance, const RECT& box, POINT base, const QImage& picture, bool embolden) {
    // Emboldening needs one more column. The inverted box that UsedPart gives for a blank picture
    // counts as empty and yields no mask.
    const int width = IsRectEmpty(&box) ? 0 : box.right - box.left + embolden;
    const int height = IsRectEmpty(&box) ? 0 : box.bottom - box.top;
    void* const memory = ::operator new(sizeof(Glyph) + static_cast<size_t>(width) * height);
    auto* const glyph = new (memory) Glyph{};
    glyph->advance = static_cast<int16_t>(advance);
    glyph->left = static_cast<int16_t>(box.left - base.x);
    glyph->top = static_cast<int16_t>(box.top - base.y);
    glyph->width = static_cast<int16_t>(width);
    glyph->height = static_cast<int16_t>(height);
    glyph->solid = true;
    // The memory comes raw, and the loop below reads mask[x] before it has written every column.
    std::memset(glyph->mask, 0, static_cast<size_t>(width) * height);
    for (int y = 0; y < height; ++y) {
        const QRgb* const row = reinterpret_cast<const QRgb*>(picture.constScanLine(box.top + y)) + box.left;
        uint8_t* const mask = glyph->mask + static_cast<size_t>(y) * width;
        for (int x = 0; x < box.right - box.left; ++x) {
            const auto value = static_cast<uint8_t>(255 - qGreen(row[x]));
            // When emboldening, the pixel to the left has already written here. Values 255, 0 thus
            // become 255, 255, 0; a plain assignment would wipe out the doubled stroke.
            mask[x] = max(mask[x], value);
            if (embolden)
                mask[x + 1] = value;
            glyph->solid &= value == 0 || value == 255;
        }
    }
    return glyph;
}

// Starts with an inverted box that the first inked pixel replaces: one at (3, 5) gives {3, 5, 4,
// 6}. A white picture leaves it inverted.
RECT UsedPart(const QImage& picture) {
    RECT box{picture.width(), picture.height(), 0, 0};
    for (int y = 0; y < picture.height(); ++y) {
        const QRgb* const row = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        for (int x = 0; x < picture.width(); ++x) {
            if (qGreen(row[x]) != 255)
                box = {min<LONG>(box.left, x), min<LONG>(box.top, y), max<LONG>(box.right, x + 1),
                       max<LONG>(box.bottom, y + 1)};
        }
    }
    return box;
}

// The lock stays held while the face is built, so two threads asking for the same key cannot make
// it twice.
FontFace& FaceOf(const FaceKey& key) {
    static std::mutex* const lock = new std::mutex;
    static auto* const faces = new std::map<FaceKey, FontFace*>;
    std::lock_guard guard(*lock);
    FontFace*& face = (*faces)[key];
    if (!face)
        face = new FontFace(key);
    return *face;
}

}  // namespace

FontFace::FontFace(FaceKey wanted) : key(std::move(wanted)) {
    if (key.smooth) {
        ascent = static_cast<int>(std::lround(key.size * c_above));
        descent = static_cast<int>(std::lround(key.size * c_below));
    } else {
        // The font's own figures leave out the top row of its Chinese bitmaps.
        ascent = key.size - 2;
        // Size 12 gives 10 + 2 rows, size 16 gives 14 + 3.
        descent = key.size == c_sharpLeast ? 2 : 3;
    }
    // Find already works here, as the members' initialisers have cleared both tables before the
    // body runs.
    average = Find('0')->advance;
    widest = Find(0xB9FA)->advance;
}

// Single bytes have a table of their own; double ones go through a page for each lead byte, made
// on first use. The acquire loads pair with the release store below, so a pointer seen here leads
// to a finished glyph.
const Glyph* FontFace::Find(unsigned character) {
    std::atomic<const Glyph*>* place = &m_single[character & 0xFF];
    if (character > 0xFF) {
        std::atomic<std::atomic<const Glyph*>*>& page = m_pages[character >> 8 & 0xFF];
        std::atomic<const Glyph*>* glyphs = page.load(std::memory_order_acquire);
        if (!glyphs) {
            auto* const fresh = new std::atomic<const Glyph*>[256]();
            // If another thread was quicker, the exchange puts that thread's page into `glyphs`
            // and ours is dropped.
            if (page.compare_exchange_strong(glyphs, fresh))
                glyphs = fresh;
            else
                delete[] fresh;
        }
        place = glyphs + (character & 0xFF);
    }
    const Glyph* glyph = place->load(std::memory_order_acquire);
    if (glyph)
        return glyph;
    std::lock_guard guard(QtFontLock());
    // Looked up again, since another thread may have drawn it while this one waited for the lock.
    glyph = place->load(std::memory_order_acquire);
    if (!glyph) {
        glyph = Make(character);
        place->store(glyph, std::memory_order_release);
    }
    return glyph;
}

// Runs under the Qt lock that Find holds.
const Glyph* FontFace::Make(unsigned character) {
    const bool embolden = key.bold && !key.smooth;
    // Leaves one letter size free to the left of the base point and two above, for strokes that
    // overhang. Size 12 draws at (12, 24) in a picture of 48 by 38.
    const POINT base{key.size, 2 * key.size};
    const QFont font = FontOf(key);
    // Control characters have no picture; a tab is as wide as a space, the others take no room.
    if (character < 0x20) {
        const int advance =
            character == '\t' ? static_cast<int>(std::lround(QFontMetricsF(font).horizontalAdvance(' '))) : 0;
        return NewGlyph(advance, {0, 0, 0, 0}, {0, 0}, QImage(), false);
    }
    const QString shown = CharacterOf(character);
    QImage picture(4 * key.size, 3 * key.size + 2, QImage::Format_RGB32);
    picture.fill(Qt::white);  // Qt makes light letters on a dark ground thicker than they are
    QPainter painter(&picture);
    painter.setFont(font);
    painter.setPen(Qt::black);
    painter.drawText(base.x, base.y, shown);
    painter.end();
    // All digits are as wide as "0", or the decimals of a column would jump.
    const bool isDigit = character >= '0' && character <= '9';
    const int advance = static_cast<int>(std::lround(QFontMetricsF(font).horizontalAdvance(isDigit ? "0" : shown)));
    // Doubled, the strokes of a small Chinese character run into each other. It keeps the room of a bold one.
    const bool blots = character > 0xFF && key.size < c_boldChineseFrom;
    return NewGlyph(advance + embolden, UsedPart(picture), base, picture, embolden && !blots);
}

FontObject::FontObject(const LOGFONT& wanted) : Object(Kind::Font), font(wanted) {}

FaceKey FontObject::Key() const {
    constexpr std::string_view c_boldFace = " Bold";
    std::string_view face = font.lfFaceName;
    const bool bold = font.lfWeight >= FW_SEMIBOLD || face.ends_with(c_boldFace);
    if (face.ends_with(c_boldFace))
        face.remove_suffix(c_boldFace.size());
    const FaceEntry& entry = EntryOf(face);
    const int height = font.lfHeight == 0 ? -12 : font.lfHeight;
    const int size = std::clamp(std::abs(height), 1, 1000);
    // Half the size, rounded up, counts as the normal width: 7 for size 13.
    const bool stretched = font.lfWidth && std::abs(font.lfWidth) != (size + 1) / 2;
    if (size <= entry.sharpUpTo && size >= c_sharpFrom && !font.lfItalic && !stretched)
        return {c_sharp, max(size, c_sharpLeast), false, bold, false, 100};
    // A negative height is the letter size itself, a positive one includes the room above and
    // below: -20 gives 20, 20 gives 16.
    const int letters = height < 0 ? size : max(1, static_cast<int>(std::lround(size / (c_above + c_below))));
    // A width of half the letter size is 100 per cent, so 15 at 20 pixels gives 150.
    const int stretch = stretched ? std::clamp(std::abs(font.lfWidth) * 200 / letters, 25, 400) : 100;
    return {entry.above, letters, true, bold, font.lfItalic != 0, stretch};
}

FontFace& FontObject::Face() const {
    FontFace* face = m_face.load(std::memory_order_acquire);
    if (!face) {
        // Threads that meet here get the same face from FaceOf, so storing it twice changes
        // nothing.
        face = &FaceOf(Key());
        m_face.store(face, std::memory_order_release);
    }
    return *face;
}

FontFace& OutlineFace(const FontFace& face, double across, double down) {
    FaceKey key = face.key;
    key.family = key.family == c_fixed ? c_fixedOutlines : c_outlines;
    key.smooth = true;
    key.size = static_cast<int>(std::clamp(key.size * down, 1.0, 1000.0));
    // The size already carries `down`, so only the ratio is left for the width: 2 across and 3
    // down turn 100 into 67.
    key.stretch = static_cast<int>(std::clamp(key.stretch * across / down + 0.5, 25.0, 400.0));
    return FaceOf(key);
}

int TextWidth(FontFace& face, std::string_view text, int extra) {
    int width = 0;
    EachCharacter(text, [&](unsigned character, int) { width += face.Find(character)->advance + extra; });
    return width;
}

}  // namespace gdi

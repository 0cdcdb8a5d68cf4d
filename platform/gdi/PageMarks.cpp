/*
 * Notes what is drawn on a page as a list of marks, and brings them into the page's picture only
 * when pixels are needed. The Add methods work out a box for the shape, and Add keeps what the
 * clip leaves of it. UpdatePicture draws the marks from m_drawn onwards, so each goes into the
 * picture once and in order. AddPicturePart does this first and then records the changed
 * rectangle.
 */
#include "platform/gdi/PageMarks.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/gdi/Raster.h"
#include "platform/gdi/Text.h"

namespace gdi {
namespace {

void Paint(Pixels& picture, const Region& area, uint32_t color) {
    for (const RECT& rect : area.Rects()) {
        for (int y = rect.top; y < rect.bottom; ++y)
            std::fill(picture.Row(y) + rect.left, picture.Row(y) + rect.right, color);
    }
}

void Draw(Pixels& picture, const PageMarks::Mark& mark) {
    if (const auto* line = std::get_if<PageMarks::Line>(&mark.shape)) {
        const int count = static_cast<int>(line->points.size());
        const Region shape = WideLine(line->points.data(), count, line->closed, line->width, &mark.clip.Bounds());
        Paint(picture, shape & mark.clip, mark.color);
    } else if (const auto* text = std::get_if<PageMarks::Letters>(&mark.shape)) {
        for (const RECT& part : mark.clip.Rects()) {
            for (const auto [character, x] : text->letters)
                PutGlyph(picture, *text->face->Find(character), x, text->baseLine, part, mark.color);
        }
    } else {
        Paint(picture, mark.clip, mark.color);
    }
}

// Edges count as inside, so rectangles that only touch also meet: one ending at 10 meets one
// starting at 10.
bool Meet(const RECT& a, const RECT& b) {
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}

}  // namespace

// The pixels stay as they are; the next UpdatePicture whitens them because m_hasPaper is false.
void PageMarks::Clear() {
    m_marks.clear();
    m_pictureParts.clear();
    m_hasPaper = false;
    m_drawn = 0;
}

void PageMarks::Add(decltype(Mark::shape) shape, const RECT& box, uint32_t color, const Region& clip) {
    const bool isCut = !clip.Covers(box);
    Region seen = isCut ? clip & Region(box) : Region(box);
    if (!seen.IsEmpty())
        m_marks.push_back({std::move(shape), color, std::move(seen), isCut});
}

void PageMarks::AddArea(Region area, uint32_t color) {
    if (!area.IsEmpty())
        m_marks.push_back({Area{}, color, std::move(area), false});
}

void PageMarks::AddLine(Line line, uint32_t color, const Region& clip) {
    // Width 3 gives a reach of 2, so a point at 10 claims 8 to 12. UnionRect ignores empty
    // rectangles, so the zero box does not pull in the page's corner.
    const int reach = line.width / 2 + 1;
    RECT box{0, 0, 0, 0};
    for (const POINT& at : line.points) {
        const RECT dot{at.x - reach, at.y - reach, at.x + reach, at.y + reach};
        UnionRect(&box, &box, &dot);
    }
    Add(std::move(line), box, color, clip);
}

void PageMarks::AddLetters(Letters text, uint32_t color, const Region& clip) {
    RECT box{0, 0, 0, 0};
    for (const auto [character, x] : text.letters) {
        const Glyph& glyph = *text.face->Find(character);
        const int left = x + glyph.left, top = text.baseLine + glyph.top;
        const RECT ink{left, top, left + glyph.width, top + glyph.height};
        UnionRect(&box, &box, &ink);
    }
    // Outlines are not fitted to pixels as the glyphs are.
    if (!IsRectEmpty(&box))
        InflateRect(&box, 2, 2);
    Add(std::move(text), box, color, clip);
}

void PageMarks::AddPicturePart(RECT part) {
    UpdatePicture();
    const RECT page = m_picture->Bounds();
    if (!IntersectRect(&part, &part, &page))
        return;
    // Parts that meet become one, or a viewer would show a seam between them.
    const auto absorb = [&](const RECT& other) { return Meet(part, other) && UnionRect(&part, &part, &other); };
    // A part that grows can reach others it missed before, so passes go on until one absorbs
    // nothing. With 0 to 10 new and 15 to 20, 10 to 15 noted, the first pass gives 0 to 15 and the
    // second 0 to 20.
    while (std::erase_if(m_pictureParts, absorb) > 0) {
    }
    m_pictureParts.push_back(part);
}

void PageMarks::UpdatePicture() {
    // Only the first call for a page whitens it; a later one would wipe out marks already drawn.
    // One memset needs the rows to lie together in memory.
    if (!std::exchange(m_hasPaper, true))
        std::memset(m_picture->Row(0), 0xFF, sizeof(uint32_t) * m_picture->Width() * m_picture->Height());
    for (; m_drawn < m_marks.size(); ++m_drawn)
        Draw(*m_picture, m_marks[m_drawn]);
}

}  // namespace gdi

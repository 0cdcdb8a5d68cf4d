/*
 * Writes a page's marks through a QPainter, as outlines where it can and as pieces of the page's
 * picture elsewhere. Write fits the page to the paper, has WritePictures put down the pieces, then
 * passes the marks in order to WriteMark. Marks that the picture already holds are kept off the
 * pieces, and later marks go over them. Fonts and glyph numbers are looked up once and kept in
 * m_outlines for the following pages.
 */
#include "platform/gdi/PageWriter.h"

#include <QGlyphRun>
#include <QPainterPath>
#include <algorithm>

#include "platform/gdi/Canvas.h"
#include "platform/gdi/QtFonts.h"

namespace gdi {
namespace {

constexpr double c_slant = 0.21;  // of italic letters, as on the screen

QRect RectOf(const RECT& rect) {
    return {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top};
}

QPainterPath PathOf(const Region& region) {
    QPainterPath path;
    path.setFillRule(Qt::WindingFill);
    for (const RECT& rect : region.Rects())
        path.addRect(RectOf(rect));
    return path;
}

// A search takes the gaps between whole pixels for spaces.
void PlaceByOutlines(QList<QPointF>& places, const QRawFont& font, const QList<quint32>& glyphs, double room) {
    const QList<QPointF> widths = font.advancesForGlyphIndexes(glyphs, QRawFont::UseDesignMetrics);
    double own = 0;
    for (const QPointF& width : widths)
        own += width.x();
    for (qsizetype i = 1; own > 0 && i < places.size(); ++i)
        places[i].setX(places[i - 1].x() + widths[i - 1].x() * room / own);
}

}  // namespace

// Pictures come first: a viewer rounds their edges outwards, over the lines beside them.
void PageWriter::Write(PageMarks& page, SIZE paper) {
    const double width = page.Picture()->Width(), height = page.Picture()->Height();
    // The smaller scale keeps the whole page on the paper, and the rest is split into equal
    // margins. A page of 1000 by 2000 on paper of 3000 by 4000 gets scale 2 and a left margin of
    // 500.
    const double scale = std::min(paper.cx / width, paper.cy / height);
    m_painter.resetTransform();
    m_painter.translate((paper.cx - width * scale) / 2, (paper.cy - height * scale) / 2);
    m_painter.scale(scale, scale);
    WritePictures(page);
    // Taken after WritePictures, which can add parts and bring more marks into the picture.
    const Region pictures = Region::FromRects(page.PictureParts().data(), page.PictureParts().size());
    const Region nothing;
    for (size_t i = 0; i < page.Marks().size(); ++i)
        WriteMark(page.Marks()[i], i < page.MarksInPicture() ? pictures : nothing);
}

void PageWriter::WritePictures(PageMarks& page) {
    // Text that cannot be written as outlines has to come from the picture. AddPicturePart draws
    // marks but adds none, so this loop over them stays valid.
    for (const PageMarks::Mark& mark : page.Marks()) {
        if (const auto* text = std::get_if<PageMarks::Letters>(&mark.shape); text && !HasOutlines(*text))
            page.AddPicturePart(mark.clip.Bounds());
    }
    // As a photograph a picture with text would be blurred.
    m_painter.setRenderHint(QPainter::LosslessImageRendering);
    for (const RECT& part : page.PictureParts()) {
        m_painter.drawImage(QPoint(part.left, part.top),
                            ImageOf(*page.Picture()).copy(RectOf(part)).convertToFormat(QImage::Format_RGB32));
    }
}

void PageWriter::WriteMark(const PageMarks::Mark& mark, const Region& spared) {
    const bool meetsSpared = spared.Touches(mark.clip.Bounds());
    // A mark partly in the pictures is written only where they leave it free, or its edges would
    // be painted twice.
    const Region clip = meetsSpared ? mark.clip - spared : mark.clip;
    const QColor color = QColor::fromRgb(mark.color);
    if (clip.IsEmpty()) {  // it is in the picture, where a search would not find it
        if (const auto* text = std::get_if<PageMarks::Letters>(&mark.shape); text && HasOutlines(*text))
            WriteLetters(*text, Qt::transparent);
        return;
    }
    if (std::holds_alternative<PageMarks::Area>(mark.shape))
        return m_painter.fillPath(PathOf(clip), color);
    // Set before WriteLetters changes the transform, since the path is in pixels of the page. An
    // area needs no clip, being its own shape.
    if (mark.isCut || meetsSpared)
        m_painter.setClipPath(PathOf(clip));
    if (const auto* line = std::get_if<PageMarks::Line>(&mark.shape))
        WriteLine(*line, color);
    else
        WriteLetters(std::get<PageMarks::Letters>(mark.shape), color);
    m_painter.setClipping(false);
}

// The shape is that of WideLine.
void PageWriter::WriteLine(const PageMarks::Line& line, QColor color) {
    // An odd width is centred on the middle of a pixel: width 1 at 10 covers 10 to 11, while width
    // 2 covers 9 to 11.
    const double offset = line.width % 2 ? 0.5 : 0;
    QPolygonF points;
    for (const POINT& at : line.points)
        points.append({at.x + offset, at.y + offset});
    if (line.closed)
        points.append(points.first());
    m_painter.setPen(
        QPen(color, line.width, Qt::SolidLine, line.width <= 3 ? Qt::SquareCap : Qt::RoundCap, Qt::RoundJoin));
    m_painter.drawPolyline(points);
}

PageWriter::Outlines& PageWriter::OutlinesOf(const FontFace& face) {
    const auto [place, isNew] = m_outlines.try_emplace(&face);
    if (isNew) {
        // Slant and stretch are left out of the font because WriteLetters applies them by its
        // transform; otherwise they would count twice.
        FaceKey upright = face.key;
        upright.italic = false;
        upright.stretch = 100;
        place->second.font = QRawFont::fromFont(FontOf(upright));
    }
    return place->second;
}

// A missing glyph is remembered as 0 too, so the font is asked once for each character.
quint32 PageWriter::Outlines::GlyphOf(unsigned character) {
    const auto [glyph, isNew] = glyphs.try_emplace(character);
    if (isNew)
        glyph->second = font.glyphIndexesForString(CharacterOf(character)).value(0);
    return glyph->second;
}

bool PageWriter::HasOutlines(const PageMarks::Letters& text) {
    if (!text.face->key.smooth)
        return false;
    Outlines& outlines = OutlinesOf(*text.face);
    // Control characters need no glyph, as WriteLetters skips them.
    return std::ranges::all_of(text.letters, [&](const PageMarks::Letter& letter) {
        return letter.character < ' ' || outlines.GlyphOf(letter.character);
    });
}

void PageWriter::WriteLetters(const PageMarks::Letters& text, QColor color) {
    const FaceKey& key = text.face->key;
    Outlines& outlines = OutlinesOf(*text.face);
    const double stretch = key.stretch / 100.0;
    QList<quint32> glyphs;
    QList<QPointF> places;
    for (const auto [character, x] : text.letters) {
        if (character < ' ')
            continue;
        glyphs.append(outlines.GlyphOf(character));
        // Divided here because the transform multiplies again: at a stretch of 50, x 100 becomes
        // 200 and lands on 100.
        places.append({x / stretch, 0});
    }
    if (text.room)
        PlaceByOutlines(places, outlines.font, glyphs, text.room / stretch);
    QGlyphRun run;
    run.setRawFont(outlines.font);
    run.setGlyphIndexes(glyphs);
    run.setPositions(places);
    m_painter.setPen(color);
    if (key.stretch == 100 && !key.italic)
        return m_painter.drawGlyphRun(QPointF(0, text.baseLine), run);
    const QTransform page = m_painter.transform();
    // Heights above the base line are negative, so the minus leans them to the right: 10 up moves
    // 2.1 at full width. It is combined with the page's transform, which has to come back for the
    // next mark.
    m_painter.setTransform(QTransform(stretch, 0, key.italic ? -c_slant * stretch : 0, 1, 0, text.baseLine), true);
    m_painter.drawGlyphRun(QPointF(0, 0), run);
    m_painter.setTransform(page);
}

}  // namespace gdi

/*
 * Declares the writer that carries its painter and its found fonts from page to page. Write begins
 * no painting itself, so the caller has to begin it on Painter() first.
 */
#pragma once

#include <QPainter>
#include <QRawFont>
#include <map>
#include <unordered_map>

#include "platform/gdi/PageMarks.h"

namespace gdi {

// Puts the marks of pages into a printer's document.
class PageWriter {
public:
    QPainter& Painter() { return m_painter; }
    void Write(PageMarks& page, SIZE paper);

private:
    struct Outlines {
        QRawFont font;
        std::unordered_map<unsigned, quint32> glyphs;  // by character

        quint32 GlyphOf(unsigned character);  // 0: the font has none
    };

    void WritePictures(PageMarks& page);
    void WriteMark(const PageMarks::Mark& mark, const Region& spared);
    void WriteLine(const PageMarks::Line& line, QColor color);
    void WriteLetters(const PageMarks::Letters& text, QColor color);
    bool HasOutlines(const PageMarks::Letters& text);
    Outlines& OutlinesOf(const FontFace& face);

    // Found by address, so a face must stay alive and in place as long as the writer is used.
    std::map<const FontFace*, Outlines> m_outlines;
    QPainter m_painter;
};

}  // namespace gdi

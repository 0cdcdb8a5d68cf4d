#pragma once

#include <variant>
#include <vector>

#include "platform/gdi/Fonts.h"

namespace gdi {

// What was drawn on a printer's page, in its order and in pixels of the page.
//
// Plain areas, lines and letters are only noted. Whatever works on pixels first has the notes drawn into the page's
// picture, and names the part that it changes. On paper these parts stand for all that was drawn into them; only the
// marks that the picture does not hold yet are put over them.
class PageMarks {
public:
    struct Area {};  // all of the clip
    struct Line {
        std::vector<POINT> points;
        bool closed;
        int width;
    };
    struct Letter {
        unsigned character;
        int x;
    };
    struct Letters {
        FontFace* face;
        int baseLine;
        std::vector<Letter> letters;
        int room;  // which they share by their outlines' widths; 0: the program placed each
    };
    struct Mark {
        std::variant<Area, Line, Letters> shape;
        uint32_t color;
        Region clip;  // no larger than the shape's box
        bool isCut;   // the shape reaches over the clip
    };

    explicit PageMarks(SIZE size) : m_picture(MakePixels(size.cx, size.cy)) {}

    void Clear();
    void AddArea(Region area, uint32_t color);
    void AddLine(Line line, uint32_t color, const Region& clip);
    void AddLetters(Letters letters, uint32_t color, const Region& clip);
    void AddPicturePart(RECT part);
    void UpdatePicture();

    const std::vector<Mark>& Marks() const { return m_marks; }
    size_t MarksInPicture() const { return m_drawn; }
    const std::vector<RECT>& PictureParts() const { return m_pictureParts; }
    const PixelsPtr& Picture() const { return m_picture; }

private:
    void Add(decltype(Mark::shape) shape, const RECT& box, uint32_t color, const Region& clip);

    const PixelsPtr m_picture;
    std::vector<Mark> m_marks;
    std::vector<RECT> m_pictureParts;  // none touches another
    bool m_hasPaper = false;           // the picture was made white for this page
    size_t m_drawn = 0;                // marks that are in the picture
};

}  // namespace gdi

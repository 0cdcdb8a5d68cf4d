/*
 * Lays out text in a rectangle and paints it line by line, or only measures it, and does the like
 * for single lines with tab stops. DrawText and DrawTextEx both end in DrawLines, which takes out
 * the "&" signs, splits the text into lines, places them and hands each to PutText. The lines are
 * views into one string that must outlive them, and their place in it tells where the underlined
 * letter falls. There, Layout gives the widths, so wrapping, shortening and alignment agree. The
 * tabbed calls share PutTabbed. GrayString changes colour, mode and origin and puts them back.
 */
#include <cstring>
#include <string>

#include "platform/gdi/Text.h"
#include "platform/text/Gbk.h"

// Texts in a rectangle: lines, wrapping, ellipsis and the letter after "&".
using namespace gdi;

namespace {

struct Prepared {
    bool changed = false;
    std::string text;     // without the "&", when there was one
    int underlined = -1;  // place of the letter after the last single "&"
};

// A single "&" is dropped and marks the character after it, while "&&" leaves one "&": "a&bc"
// becomes "abc" with underlined 1, "a&&b" becomes "a&b" with no mark. When nothing has to be taken
// out, `changed` stays false and the text empty, so the caller must go on with its own text.
Prepared WithoutPrefix(std::string_view text, UINT format) {
    Prepared result;
    if (format & DT_NOPREFIX || text.find('&') == std::string_view::npos)
        return result;
    result.changed = true;
    size_t at = 0;
    bool pending = false;
    EachCharacter(text, [&](unsigned character, int bytes) {
        const std::string_view piece = text.substr(at, bytes);
        at += bytes;
        if (character == '&' && !pending) {
            pending = true;
            return;
        }
        // The size before the piece is appended is the byte index of the marked character. A later
        // mark overwrites an earlier one.
        if (pending && character != '&')
            result.underlined = static_cast<int>(result.text.size());
        pending = false;
        result.text += piece;
    });
    if (format & DT_HIDEPREFIX)
        result.underlined = -1;
    return result;
}

// Measures for one DrawLines call and holds references, so it must not outlive the context or the
// face. Tab widths depend on x, so a text with tabs is measured right only from the start of its
// line.
struct Layout {
    const Context& context;
    FontFace& face;
    UINT format;
    int tabWidth;

    int Step(unsigned character, int x) const {
        // A tab reaches to the next multiple of tabWidth: with a width of 48, x = 50 gives 46 and
        // x = 48 gives a whole 48. DrawLines keeps tabWidth at 1 or more, else the remainder would
        // divide by zero.
        if (character == '\t' && format & DT_EXPANDTABS)
            return tabWidth - x % tabWidth;
        return face.Find(character)->advance + context.state.textExtra;
    }
    int Width(std::string_view text) const {
        int width = 0;
        EachCharacter(text, [&](unsigned character, int) { width += Step(character, width); });
        return width;
    }
    // As many whole characters as fit into the width.
    std::string_view Fitting(std::string_view text, int width) const {
        int x = 0;
        size_t at = 0;
        size_t end = 0;
        bool full = false;
        EachCharacter(text, [&](unsigned character, int bytes) {
            x += Step(character, x);
            at += bytes;
            // Once too wide, it stays too wide: a negative textExtra could bring x back under the
            // width, and `end` would then jump over characters that did not fit.
            full |= x > width;
            if (!full)
                end = at;
        });
        return text.substr(0, end);
    }
};

struct Line {
    std::string_view text;
    size_t next;  // where the following one begins
};

// Up to the line's own end: "\r\n", "\n" or a lone "\r".
Line HardLine(std::string_view text, size_t start) {
    // For "a\r\nb" the line is "a" and the next one begins at 3. The break itself belongs to
    // neither line.
    const size_t end = text.find_first_of("\r\n", start);
    if (end == std::string_view::npos)
        return {text.substr(start), text.size()};
    const bool both = text[end] == '\r' && end + 1 < text.size() && text[end + 1] == '\n';
    return {text.substr(start, end - start), end + (both ? 2 : 1)};
}

// The longest part that fits and ends after a blank or beside a Chinese character. A word that is too long is cut
// when the format says so, else it stands out.
size_t WrapAt(const Layout& layout, std::string_view line, int width) {
    // With room for four characters, "ab cd" has fitting 4. The last break within it lies before
    // "c", so the result is 3 and "cd" goes to the next line. For a line that is not empty the
    // result is above zero, which the loop in LinesOf needs to come to an end.
    const size_t fitting = layout.Fitting(line, width).size();
    if (fitting == line.size())
        return fitting;
    size_t at = 0;
    size_t good = 0;
    size_t firstGood = 0;
    bool wasWide = false;
    bool wasBlank = false;
    EachCharacter(line, [&](unsigned character, int bytes) {
        const bool isBlank = character == ' ' || character == '\t';
        const bool isWide = bytes == 2;
        // A break is taken only before a character that is not blank, so a run of blanks stays
        // with the line before it. Place 0 does not count, since it would give an empty line.
        if (at && (wasBlank || wasWide || isWide) && !isBlank) {
            if (!firstGood)
                firstGood = at;
            if (at <= fitting)
                good = at;
        }
        wasWide = isWide;
        wasBlank = isBlank;
        at += bytes;
    });
    // Blanks at the end of a line may stand over.
    if (fitting < line.size() && line[fitting] == ' ') {
        // The blanks are swallowed here, so the next line begins with a word: "ab cd" with room
        // for two characters breaks at 3, not at 2.
        const size_t next = line.find_first_not_of(' ', fitting);
        return next == std::string_view::npos ? line.size() : next;
    }
    if (good)
        return good;
    // At least one whole character is taken even when none fits, else the same rest would come
    // back forever.
    if (layout.format & (DT_EDITCONTROL | DT_WORD_ELLIPSIS))
        return max<size_t>(fitting, text::CharBytes(line.data(), line.data() + line.size()));
    return firstGood ? firstGood : line.size();
}

std::vector<std::string_view> LinesOf(const Layout& layout, std::string_view text, int width) {
    // The views point into `text`, and DrawLines reckons with their addresses, so no line may be a
    // copy. With DT_SINGLELINE the whole text is one line, breaks included, even when it is empty.
    // Otherwise a break at the very end adds no empty line after it.
    std::vector<std::string_view> lines;
    if (layout.format & DT_SINGLELINE)
        return {text};
    for (size_t start = 0; start < text.size();) {
        const Line hard = HardLine(text, start);
        start = hard.next;
        if (!(layout.format & DT_WORDBREAK)) {
            lines.push_back(hard.text);
            continue;
        }
        std::string_view rest = hard.text;
        // The body runs once even for an empty rest, so that a blank line between two breaks keeps
        // its height.
        do {
            const size_t end = WrapAt(layout, rest, width);
            lines.push_back(rest.substr(0, end));
            rest.remove_prefix(end);
        } while (!rest.empty());
    }
    return lines;
}

std::string_view WithoutEndBlanks(std::string_view line) {
    const size_t end = line.find_last_not_of(' ');
    return end == std::string_view::npos ? std::string_view() : line.substr(0, end + 1);
}

// "begin...", or "c:\a...\file" when the last part of a path must stay.
std::string Shortened(const Layout& layout, std::string_view line, int width) {
    constexpr std::string_view c_dots = "...";
    // Negative when not even the dots fit. The text around them then gets a width of 0, but the
    // dots are still written.
    const int left = width - layout.Width(c_dots);
    if (!(layout.format & DT_PATH_ELLIPSIS))
        return std::string(layout.Fitting(line, max(left, 0))) + std::string(c_dots);
    // The tail begins with the slash itself and gets its room first; the head takes what is left.
    // With 88 pixels beside the dots and a tail of 50, the head may have 38. Without a slash the
    // dots come at the end.
    const size_t slash = text::FindLast(line, "\\/");
    std::string_view tail = slash == std::string_view::npos ? std::string_view() : line.substr(slash);
    if (layout.Width(tail) > left)
        tail = layout.Fitting(tail, max(left, 0));
    const std::string_view head =
        layout.Fitting(line.substr(0, line.size() - tail.size()), max(left - layout.Width(tail), 0));
    return std::string(head) + std::string(c_dots) + std::string(tail);
}

void PutLine(Context& context, const Layout& layout, std::string_view line, int x, int y, int underlined,
             const RECT* clip) {
    if (!(layout.format & DT_EXPANDTABS) || line.find('\t') == std::string_view::npos) {
        PutText(context, {line, x, y, nullptr, underlined, clip, true});
        return;
    }
    // Indexed by byte, not by character: the width stands at the first byte of a character and the
    // second byte of a Chinese one keeps 0.
    std::vector<int> widths(line.size());
    int at = 0;
    int total = 0;
    EachCharacter(line, [&](unsigned character, int bytes) {
        widths[at] = layout.Step(character, total);
        total += widths[at];
        at += bytes;
    });
    PutText(context, {line, x, y, widths.data(), underlined, clip, true});
}

int DrawLines(HDC dc, std::string_view text, RECT& rect, UINT format, const DRAWTEXTPARAMS* settings) {
    Context* const context = FindContext(dc);
    if (!context)
        return 0;
    FontFace& face = context->state.font->Face();
    // The settings win over the format. With DT_TABSTOP the number of characters stands in bits 8
    // to 15 of the format.
    const int tabs = settings ? settings->iTabLength : format & DT_TABSTOP ? static_cast<int>(format >> 8 & 0xFF) : 8;
    const Layout layout{*context, face, format, max(1, tabs * face.average)};
    const Prepared prepared = WithoutPrefix(text, format);
    const std::string_view shown = prepared.changed ? prepared.text : text;
    RECT area = rect;
    if (settings) {
        area.left += settings->iLeftMargin;
        area.right -= settings->iRightMargin;
    }
    const int width = area.right - area.left;
    const int height = LineHeight(*context);
    const std::vector<std::string_view> lines = LinesOf(layout, shown, width);
    const int step = height + (format & DT_EXTERNALLEADING ? height / 6 : 0);
    // Leading lies only between lines: three lines of 18 with a step of 21 make 18 + 2 * 21 = 60.
    const int total = lines.empty() ? 0 : height + step * (static_cast<int>(lines.size()) - 1);

    int top = area.top;
    if (format & DT_SINGLELINE && format & DT_VCENTER)
        top = area.top + (area.bottom - area.top - total) / 2;
    else if (format & DT_SINGLELINE && format & DT_BOTTOM)
        top = area.bottom - total;

    // Must come before the Drawing, as measuring changes no pixels. The left and top of the
    // rectangle stay; the right takes in both margins, because area.left already holds the left
    // one.
    if (format & DT_CALCRECT) {
        int widest = 0;
        for (const std::string_view line : lines)
            widest = max(widest, layout.Width(format & DT_WORDBREAK ? WithoutEndBlanks(line) : line));
        rect.right = area.left + widest + (settings ? settings->iRightMargin : 0);
        rect.bottom = rect.top + total;
        return total;
    }

    const Drawing drawing(context);
    // With nothing to draw on, the caller still gets the height, counted from the top of the area
    // to the end of the last line.
    if (!drawing)
        return top + total - area.top;
    RECT clip = context->At(area);
    const bool clipped = !(format & DT_NOCLIP);
    for (size_t i = 0; i < lines.size(); ++i) {
        const int y = top + step * static_cast<int>(i);
        // An edit control shows no line cut off at the bottom, except the first, which is painted
        // even in an area that is too low.
        if (format & DT_EDITCONTROL && y + height > area.bottom && i)
            break;
        if (clipped && y >= area.bottom)
            break;
        std::string_view line = format & DT_WORDBREAK ? WithoutEndBlanks(lines[i]) : lines[i];
        int lineWidth = layout.Width(line);
        std::string shortened;
        // True when another line follows that would not fit whole. With DT_END_ELLIPSIS this line
        // then ends in dots, although it may be narrow enough itself.
        const bool isLast = i + 1 < lines.size() && y + step + height > area.bottom;
        if (format & (DT_END_ELLIPSIS | DT_WORD_ELLIPSIS | DT_PATH_ELLIPSIS) &&
            (lineWidth > width || (isLast && format & DT_END_ELLIPSIS))) {
            shortened = Shortened(layout, line, width);
            line = shortened;
            lineWidth = layout.Width(line);
        }
        int x = area.left;
        if (format & DT_CENTER)
            x += (width - lineWidth) / 2;
        else if (format & DT_RIGHT)
            x = area.right - lineWidth;
        // Taken from lines[i], because `line` may by now point into `shortened` or be an empty
        // view. The mark counts from the start of the whole text: 7 in a line that begins at 5 is
        // letter 2 of that line. Marks before or behind the line become -1.
        const int offset = static_cast<int>(lines[i].data() - shown.data());
        const int underlined = prepared.underlined - offset;
        PutLine(*context, layout, line, context->X(x), context->Y(y),
                prepared.underlined >= offset && underlined < static_cast<int>(line.size()) ? underlined : -1,
                clipped ? &clip : nullptr);
    }
    return top + total - area.top;
}

}  // namespace

int DrawText(HDC dc, LPCSTR text, int length, RECT* rect, UINT format) {
    if (!text || !rect)
        return 0;
    return DrawLines(dc, length < 0 ? std::string_view(text) : std::string_view(text, length), *rect, format, nullptr);
}

int DrawTextEx(HDC dc, LPSTR text, int length, RECT* rect, UINT format, DRAWTEXTPARAMS* settings) {
    if (!text || !rect)
        return 0;
    const std::string_view shown = length < 0 ? std::string_view(text) : std::string_view(text, length);
    if (settings)
        settings->uiLengthDrawn = static_cast<UINT>(shown.size());
    return DrawLines(dc, shown, *rect, format, settings);
}

namespace {

// The next stop after x; the last distance goes on.
int NextTab(int x, int tabCount, const int* tabs, int average) {
    // Several stops are searched in the order given, so they must rise. A single one is no stop
    // but a distance, used below.
    for (int i = 0; i < tabCount && tabCount > 1; ++i) {
        if (tabs[i] > x)
            return tabs[i];
    }
    // Also reached when x is past the last of several stops; from there on a stop comes every
    // eight average widths.
    const int distance = max(1, tabCount == 1 ? tabs[0] : 8 * average);
    // With a distance of 48, x = 50 gives 96, and so does x = 48: a tab moves on even from a stop.
    return (x / distance + 1) * distance;
}

LONG PutTabbed(HDC dc, int x, int y, std::string_view text, int tabCount, const int* tabs, int tabOrigin, bool draw) {
    const Context* const context = FindContext(dc);
    if (!context)
        return 0;
    const int start = x;
    const int average = context->state.font->Face().average;
    while (true) {
        const size_t tab = text.find('\t');
        const std::string_view piece = text.substr(0, tab);
        if (draw && !piece.empty())
            TextOut(dc, x, y, piece.data(), static_cast<int>(piece.size()));
        x += LineWidth(*context, piece);
        if (tab == std::string_view::npos)
            break;
        // Stops count from tabOrigin, not from x, so that texts starting at different places can
        // share their columns.
        x = tabOrigin + NextTab(x - tabOrigin, tabCount, tabs, average);
        text.remove_prefix(tab + 1);
    }
    // Width in the low word and height in the high word, 16 bits each.
    return MAKELONG(x - start, LineHeight(*context));
}

}  // namespace

LONG TabbedTextOut(HDC dc, int x, int y, LPCSTR text, int length, int tabCount, const int* tabs, int tabOrigin) {
    if (!text)
        return 0;
    const std::string_view all = length < 0 ? std::string_view(text) : std::string_view(text, length);
    return PutTabbed(dc, x, y, all, tabCount, tabs, tabOrigin, true);
}

DWORD GetTabbedTextExtent(HDC dc, LPCSTR text, int length, int tabCount, const int* tabs) {
    if (!text)
        return 0;
    const std::string_view all = length < 0 ? std::string_view(text) : std::string_view(text, length);
    return PutTabbed(dc, 0, 0, all, tabCount, tabs, 0, false);
}

BOOL GrayString(HDC dc, HBRUSH, GRAYSTRINGPROC output, LPARAM data, int length, int x, int y, int, int) {
    const COLORREF old = SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    const int mode = SetBkMode(dc, TRANSPARENT);
    BOOL done = TRUE;
    if (output) {
        POINT origin;
        // The callback draws at 0, 0 and lands at x, y. The old origin must be put back whatever
        // it returns.
        OffsetViewportOrgEx(dc, x, y, &origin);
        done = output(dc, data, length);
        SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
    } else {
        const auto* const text = reinterpret_cast<const char*>(data);
        done = TextOut(dc, x, y, text, length ? length : -1);
    }
    SetBkMode(dc, mode);
    SetTextColor(dc, old);
    return done;
}

/*
 * Implements a text entry window, of one line or several, by answering the edit and window
 * messages itself. Handle offers a message to HandleText, HandleView and HandleInput in turn, and
 * what none of them takes goes to Control. Text, caret and selection live in m_text as byte
 * places. Typing, pasting and deleting meet in Insert, which replaces the selection, lays the
 * lines out anew and tells the parent. LayOut has to follow whatever changes the text, its area or
 * the password mark, since measuring, scrolling and painting rely on its lines and on
 * m_lineHeight.
 */
#include "platform/user/controls/Edit.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"
#include "platform/user/Looks.h"
#include "platform/user/Typing.h"
#include "platform/user/controls/Arrows.h"
#include "platform/user/controls/ScrolledControl.h"

namespace controls {
namespace {

constexpr UINT_PTR c_scrollTimer = 1;
// No id may be 0, because TrackPopupMenu returns 0 when the menu is closed without a choice.
constexpr UINT c_menuUndo = 1, c_menuCut = 2, c_menuCopy = 3, c_menuPaste = 4, c_menuDelete = 5, c_menuAll = 6;
constexpr MenuEntry c_menu[] = {{"撤消(&U)", c_menuUndo},
                                MenuSeparator,
                                {"剪切(&T)", c_menuCut},
                                {"复制(&C)", c_menuCopy},
                                {"粘贴(&P)", c_menuPaste},
                                {"删除(&D)", c_menuDelete},
                                MenuSeparator,
                                {"全选(&A)", c_menuAll},
                                {}};

// Other programs end a line with "\n" alone.
std::string WithWholeBreaks(std::string_view text) {
    std::string whole;
    for (size_t i = 0; i < text.size(); ++i) {
        // Looks back in the source, not in the result, so whole breaks stay as they are:
        // "a\nb\r\nc" becomes "a\r\nb\r\nc". A lone "\r" is kept too.
        if (text[i] == '\n' && (i == 0 || text[i - 1] != '\r'))
            whole += '\r';
        whole += text[i];
    }
    return whole;
}

}  // namespace

LRESULT Edit::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // Handlers report through this flag and not through the result, because 0 is a proper answer
    // to many messages.
    bool handled = true;
    if (const LRESULT result = HandleText(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleView(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleInput(message, wParam, lParam, handled); handled)
        return result;
    return Control::Handle(message, wParam, lParam);
}

LRESULT Edit::HandleText(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_CREATE: {
            const auto* const create = reinterpret_cast<const CREATESTRUCT*>(lParam);
            if (Style() & ES_PASSWORD)
                m_password = '*';
            if (Style() & ES_NUMBER)
                SetProp(m_window, c_plainKeys, m_window);
            // The name may be a resource number in place of a pointer; reading it as a string
            // would then touch an invalid address. Such a window starts empty.
            m_text.SetAll(create->lpszName && !IS_INTRESOURCE(create->lpszName) ? create->lpszName : "");
            LayOut();
            return 0;
        }
        case WM_SETTEXT:
            m_text.SetAll(TextOf(lParam));
            m_modified = false;
            // The old scroll position may lie beyond the new text, and LayOut already uses it for
            // the bars and the caret.
            m_topLine = m_left = 0;
            LayOut();
            // A single line tells every change, a larger text only what the user does.
            m_silent = IsMulti();
            Changed();
            m_silent = false;
            return TRUE;
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(m_text.All().size());
        case WM_GETTEXT: {
            if (!wParam)
                return 0;
            auto* const to = reinterpret_cast<char*>(lParam);
            text::Copy(to, wParam, m_text.All());
            // Counts what arrived in the buffer, which is less than the whole text when wParam
            // leaves too little room.
            return static_cast<LRESULT>(std::strlen(to));
        }
        case EM_GETSEL: {
            const auto start = static_cast<DWORD>(m_text.SelectionStart()),
                       end = static_cast<DWORD>(m_text.SelectionEnd());
            if (wParam)
                *reinterpret_cast<DWORD*>(wParam) = start;
            if (lParam)
                *reinterpret_cast<DWORD*>(lParam) = end;
            // The result has 16 bits for each end, so a place above 65535 makes it -1. The two
            // pointers get the full values either way.
            return start > 0xFFFF || end > 0xFFFF ? -1 : MAKELRESULT(start, end);
        }
        case EM_SETSEL: {
            const auto start = static_cast<int>(wParam), end = static_cast<int>(lParam);
            const size_t size = m_text.All().size();
            // A negative start drops the selection at the caret, and a negative end means the end
            // of the text. So 0 and -1 select everything, as the menu and Ctrl+A do.
            if (start < 0)
                m_text.Select(m_text.Caret(), m_text.Caret());
            else
                m_text.Select(static_cast<size_t>(start), end < 0 ? size : static_cast<size_t>(end));
            Moved();
            return 0;
        }
        case EM_REPLACESEL:
            // Counts as a change by the program: neither the length limit nor MayChange holds it
            // back. Without wParam it can't be undone.
            Insert(TextOf(lParam), false);
            if (!wParam)
                m_text.ForgetUndo();
            return 0;
        case EM_GETMODIFY:
            return m_modified;
        case EM_SETMODIFY:
            m_modified = wParam;
            return 0;
        case EM_LIMITTEXT:
            // Zero asks for the greatest limit. A limit below the present length cuts nothing; it
            // only leaves the user no room in Insert.
            m_limit = wParam ? wParam : IsMulti() ? 0xFFFFFFFF : 0x7FFFFFFE;
            return 0;
        case EM_GETLIMITTEXT:
            return static_cast<LRESULT>(m_limit);
        case EM_CANUNDO:
            return m_text.CanUndo();
        case EM_EMPTYUNDOBUFFER:
            m_text.ForgetUndo();
            return 0;
        case EM_UNDO:
        case WM_UNDO:
            if (!m_text.CanUndo() || IsReadOnly())
                return FALSE;
            m_text.Undo();
            LayOut();
            Changed();
            return TRUE;
        case WM_COPY:
            Copy();
            return 0;
        case WM_CUT:
            Copy();
            [[fallthrough]];
        case WM_CLEAR:
            // Also reached from WM_CUT, so in a read-only field a cut only copies.
            if (!IsReadOnly() && m_text.HasSelection())
                Insert("", true);
            return 0;
        case WM_PASTE:
            Paste();
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT Edit::HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const std::vector<EditText::Line>& lines = m_text.Lines();
    // Finds a line by number, a negative one meaning the caret's line, and gives null past the
    // end. The pointer goes into the lines of m_text, so it must not be kept across a new layout.
    const auto lineBy = [&](int number) {
        const size_t line = number < 0 ? m_text.LineOf(m_text.Caret()) : static_cast<size_t>(number);
        return line < lines.size() ? &lines[line] : nullptr;
    };
    switch (message) {
        case WM_SIZE:
            LayOut();
            break;
        case EM_GETLINECOUNT:
            return static_cast<LRESULT>(lines.size());
        case EM_LINEINDEX: {
            const EditText::Line* const line = lineBy(static_cast<int>(wParam));
            return line ? static_cast<LRESULT>(line->start) : -1;
        }
        case EM_LINEFROMCHAR:
            return static_cast<LRESULT>(m_text.LineOf(static_cast<int>(wParam) < 0 ? m_text.SelectionStart() : wParam));
        case EM_LINELENGTH: {
            const EditText::Line& line = lines[m_text.LineOf(static_cast<int>(wParam) < 0 ? m_text.Caret() : wParam)];
            return static_cast<LRESULT>(line.end - line.start);
        }
        case EM_GETLINE: {
            const EditText::Line* const line = lineBy(max(0, static_cast<int>(wParam)));
            auto* const to = reinterpret_cast<char*>(lParam);
            WORD room;
            // Has to be read before the copy below overwrites it. It is copied out bytewise
            // because a char buffer need not be aligned for a WORD.
            std::memcpy(&room, to, sizeof(room));  // the caller says there how much fits
            const std::string_view shown = line ? text::Cut(m_text.Of(*line), room) : std::string_view();
            std::copy(shown.begin(), shown.end(), to);
            // A line that fills the room exactly gets no closing zero, so the caller has to go by
            // the returned length.
            if (shown.size() < room)
                to[shown.size()] = 0;
            return static_cast<LRESULT>(shown.size());
        }
        case EM_GETFIRSTVISIBLELINE:
            return IsMulti() ? m_topLine : m_left;
        case EM_LINESCROLL:
            // Sideways the caller counts in characters while m_left counts pixels; 6 pixels are
            // taken for each character, so 10 characters move the text by 60.
            ScrollTo(m_topLine + static_cast<int>(lParam), m_left + static_cast<int>(wParam) * 6);
            return TRUE;
        case EM_SCROLLCARET:
            ShowCaretPlace();
            return 0;
        case EM_POSFROMCHAR: {
            // A place behind the text is taken as its end, since LineOf and WidthTo need one that
            // exists.
            const POINT at = PlaceOf(min<size_t>(wParam, m_text.All().size()));
            return MAKELRESULT(at.x, at.y);
        }
        case EM_CHARFROMPOS: {
            const size_t place = PlaceAt(PointOf(lParam));
            return MAKELRESULT(place, m_text.LineOf(place));
        }
        case EM_GETRECT:
            *reinterpret_cast<RECT*>(lParam) = Area();
            return 0;
        case EM_SETRECT:
        case EM_SETRECTNP:
            // The empty rectangle is the sign for Area to go back to the margins.
            m_rect = lParam ? *reinterpret_cast<RECT*>(lParam) : RECT{0, 0, 0, 0};
            LayOut();
            return 0;
        case EM_SETMARGINS:
            if (wParam & EC_LEFTMARGIN)
                m_leftMargin = LOWORD(lParam) == EC_USEFONTINFO ? 2 : LOWORD(lParam);
            if (wParam & EC_RIGHTMARGIN)
                m_rightMargin = HIWORD(lParam) == EC_USEFONTINFO ? 2 : HIWORD(lParam);
            LayOut();
            return 0;
        case EM_GETMARGINS:
            return MAKELRESULT(m_leftMargin, m_rightMargin);
        case EM_SETREADONLY:
            // Ground chooses its colors by this style, hence the redraw.
            ChangeStyle(ES_READONLY, wParam ? ES_READONLY : 0);
            Redraw();
            return TRUE;
        case EM_SETPASSWORDCHAR:
            m_password = static_cast<char>(wParam);
            LayOut();
            return 0;
        case EM_GETPASSWORDCHAR:
            return m_password;
        case EM_SETCUEBANNER:
            m_cue = TextOf(lParam);
            m_cueWithFocus = wParam != 0;
            Redraw();
            return TRUE;
        case WM_VSCROLL:
            Scroll(SB_VERT, wParam);
            return 0;
        case WM_HSCROLL:
            Scroll(SB_HORZ, wParam);
            return 0;
        case WM_MOUSEWHEEL:
            // A single line leaves the message unhandled, so it goes on to Control.
            if (!IsMulti())
                break;
            ScrollTo(m_topLine - m_wheel.Turn(static_cast<short>(HIWORD(wParam)), 3), m_left);
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

// Tells where one types, as combo boxes and date fields do.
void Edit::MarkBorder() {
    RECT border;
    GetWindowRect(m_window, &border);
    // A window DC has its origin at the corner of the whole window, not of the client area, so the
    // border is moved to 0, 0.
    OffsetRect(&border, -border.left, -border.top);
    const HDC dc = Trampoline_GetWindowDC(m_window);
    FrameColor(dc, border, c_frameHot);
    ReleaseDC(m_window, dc);
}

LRESULT Edit::HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_GETDLGCODE: {
            const LRESULT always = DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
            const auto* const key = reinterpret_cast<const MSG*>(lParam);
            // Only Return is claimed this way. Claiming every message would also keep Tab and
            // Escape from the dialog. The key is null when the dialog asks in general and not
            // about one message.
            const bool wantsReturn =
                IsMulti() && Style() & ES_WANTRETURN && key && key->message == WM_KEYDOWN && key->wParam == VK_RETURN;
            return wantsReturn ? always | DLGC_WANTMESSAGE : always;
        }
        case WM_SETFOCUS:
            // The caret must exist before PutCaret can move it, and a new one stays hidden until
            // ShowCaret. It takes its height from the last LayOut.
            CreateCaret(m_window, nullptr, 1, m_lineHeight);
            PutCaret();
            ShowCaret(m_window);
            SendCommand(EN_SETFOCUS);
            RedrawWithBorder();
            return 0;
        case WM_KILLFOCUS:
            DestroyCaret();
            // Otherwise the first byte typed after coming back would be joined to a lead byte from
            // before.
            m_halfCharacter.clear();
            SendCommand(EN_KILLFOCUS);
            RedrawWithBorder();
            return 0;
        case WM_NCPAINT:
            // Control paints the border first; the mark would be painted over if it came earlier.
            Control::Handle(message, wParam, lParam);
            if (HasFocus() && Style() & WS_BORDER)
                MarkBorder();
            return 0;
        case WM_CHAR:
            TypeByte(static_cast<char>(wParam));
            return 0;
        case WM_KEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case WM_LBUTTONDOWN:
            if (!HasFocus())
                SetFocus(m_window);
            // With the capture, moves and the release arrive here even when the pointer has left
            // the window. The timer below serves a pointer that rests outside and so sends no
            // moves.
            SetCapture(m_window);
            m_selecting = true;
            m_text.MoveTo(PlaceAt(PointOf(lParam)), wParam & MK_SHIFT);
            m_wantedX = -1;
            SetTimer(m_window, c_scrollTimer, 50, nullptr);
            Moved();
            return 0;
        case WM_LBUTTONDBLCLK: {
            const size_t place = PlaceAt(PointOf(lParam));
            // Both ends start from the character hit. The way back begins one character further
            // on, so that a hit on a word's first character doesn't reach into the word before.
            const size_t end = m_text.NextWord(place);
            m_text.Select(m_text.PreviousWord(m_text.Next(place)), end);
            Moved();
            return 0;
        }
        case WM_MOUSEMOVE:
            if (m_selecting) {
                m_text.MoveTo(PlaceAt(PointOf(lParam)), true);
                Moved();
            }
            break;
        case WM_TIMER:
            if (wParam == c_scrollTimer && m_selecting) {
                // The pointer waits outside: the text goes on under it.
                POINT at;
                GetCursorPos(&at);
                ScreenToClient(m_window, &at);
                const RECT client = Client();
                // Inside the window WM_MOUSEMOVE does the work. Outside, each tick moves the caret
                // to the line PlaceAt finds there, and Moved scrolls it into view.
                if (!PtInRect(&client, at)) {
                    m_text.MoveTo(PlaceAt(at), true);
                    Moved();
                }
                return 0;
            }
            break;
        case WM_LBUTTONUP:
            // Releasing the capture sends WM_CAPTURECHANGED, and the selecting ends there. That
            // way it ends alike when another window takes the capture.
            if (GetCapture() == m_window)
                ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            m_selecting = false;
            KillTimer(m_window, c_scrollTimer);
            return 0;
        case WM_CONTEXTMENU:
            ShowMenu(lParam);
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

std::string Edit::Shown(std::string_view part) const {
    if (!IsPassword())
        return std::string(part);
    // The marks are counted in characters, not bytes, so a Chinese character of two bytes gives
    // one mark.
    const std::string mark = m_password == '*' ? "●" : std::string(1, m_password);
    std::string marks;
    for (size_t i = text::CharCount(part); i > 0; --i)
        marks += mark;
    return marks;
}

int Edit::WidthTo(HDC dc, const EditText::Line& line, size_t place) const {
    // Measures what is shown, so in a password field the marks count and not the letters. The
    // place must not lie before the line's start; one behind its end, as in the line break, counts
    // as the end.
    const std::string shown = Shown(m_text.Of(line).substr(0, min(place, line.end) - line.start));
    return shown.find('\t') == std::string::npos
               ? TextWidth(dc, shown)
               : LOWORD(GetTabbedTextExtent(dc, shown.data(), static_cast<int>(shown.size()), 0, nullptr));
}

RECT Edit::Area() const {
    const RECT client = Client();
    if (IsMulti())
        return IsRectEmpty(&m_rect) ? RECT{m_leftMargin, 1, client.right - m_rightMargin, client.bottom} : m_rect;
    // A single line stands in the middle: with 20 pixels of height and a line of 16 it runs from 2
    // to 18. In a window lower than the line it starts at 0.
    const int top = max(0, (client.bottom - m_lineHeight) / 2);
    return {m_leftMargin, top, client.right - m_rightMargin, top + m_lineHeight};
}

int Edit::VisibleLines() const {
    const RECT area = Area();
    // Counts whole lines only: 100 pixels with lines of 18 give 5. It is at least 1, so that
    // paging moves and ShowCaretPlace has a line to fill. LayOut must have set m_lineHeight
    // before.
    return max(1, (area.bottom - area.top) / m_lineHeight);
}

int Edit::LineX(HDC dc, const EditText::Line& line) const {
    const RECT area = Area();
    const int room = area.right - area.left;
    const int width = WidthTo(dc, line, line.end);
    // Alignment holds only while the line fits. With a room of 100 and a width of 40, a centered
    // line starts at 30 and a right one at 59. A wider line starts at the left and follows m_left,
    // or its beginning couldn't be scrolled to.
    if (Style() & (ES_CENTER | ES_RIGHT) && width < room)
        return area.left + (Style() & ES_CENTER ? (room - width) / 2 : room - width - 1);
    return area.left - m_left;
}

POINT Edit::PlaceOf(size_t place) const {
    const Measure dc(*this);
    const size_t number = m_text.LineOf(place);
    const EditText::Line& line = m_text.Lines()[number];
    const int y = Area().top + (static_cast<int>(number) - m_topLine) * m_lineHeight;
    return {LineX(dc, line) + WidthTo(dc, line, place), y};
}

size_t Edit::PlaceAt(POINT point) const {
    const Measure dc(*this);
    // Above the area the row is -1 outright, since division rounds toward zero and would give the
    // top line for a point slightly above. This is what makes a selection dragged upward scroll.
    const int row = m_topLine + (point.y < Area().top ? -1 : (point.y - Area().top) / m_lineHeight);
    const int last = static_cast<int>(m_text.Lines().size()) - 1;
    const EditText::Line& line = m_text.Lines()[static_cast<size_t>(std::clamp(IsMulti() ? row : 0, 0, last))];
    const int x = point.x - LineX(dc, line);
    size_t place = line.start;
    int before = 0;
    while (place < line.end) {
        const size_t next = m_text.Next(place);
        const int after = WidthTo(dc, line, next);
        // A point belongs to the nearer edge of a character: for one from 0 to 7 the border is 4,
        // so 3 gives the place before it and 4 the place behind. Right of the text the loop runs
        // out at the line's end.
        if (x < (before + after + 1) / 2)
            break;
        place = next;
        before = after;
    }
    return place;
}

// Sets m_lineHeight first, because Area and VisibleLines use it, then breaks the lines, and only
// then sets bars and caret, which need both.
void Edit::LayOut() {
    const Measure dc(*this);
    m_lineHeight = dc.LineHeight() + (IsMulti() ? 2 : 0);  // Chinese lines need a little air
    if (!IsMulti()) {
        m_text.DoNotWrap();
    } else {
        const RECT area = Area();
        const int width = max<int>(area.right - area.left - 1, 1);
        const bool wraps = Wraps();
        // The function answers how many bytes of the part go on one line. For a part that isn't
        // empty it must not answer 0, or the wrapping would never get on.
        m_text.Wrap([&](std::string_view part) -> size_t {
            int fit = 0;
            SIZE size;
            if (!wraps || part.empty())
                return part.size();
            GetTextExtentExPoint(dc, part.data(), static_cast<int>(part.size()), width, &fit, nullptr, &size);
            if (static_cast<size_t>(fit) >= part.size())
                return part.size();
            // Behind the last blank, or between Chinese characters.
            const size_t blank = part.substr(0, static_cast<size_t>(fit) + 1).find_last_of(' ');
            // The blank was sought one byte beyond what fits, so a blank right at the edge stays
            // on this line: of "ab cd" with 2 bytes fitting, "ab " is taken.
            const bool isWide = static_cast<unsigned char>(part[static_cast<size_t>(fit)]) >= 0x80;
            if (!isWide && blank != std::string_view::npos && blank > 0)
                return blank + 1;
            // A word longer than the line is broken where the room ends. If not even one character
            // fits, it is taken all the same.
            return fit > 0 ? static_cast<size_t>(fit) : text::CharBytes(part.data(), part.data() + part.size());
        });
    }
    UpdateBars();
    PutCaret();
    Redraw();
}

void Edit::UpdateBars() {
    if (!IsMulti())
        return;
    // Windows clears the style bit of a bar it hides for lack of need. m_bars remembers such a
    // bar, so that it can come back when the text grows.
    m_bars = (KeepsBars() ? 0 : m_bars) | (Style() & (WS_VSCROLL | WS_HSCROLL));
    const UINT parts = SIF_ALL | (KeepsBars() ? SIF_DISABLENOSCROLL : 0);
    if (m_bars & WS_VSCROLL) {
        // The greatest position Windows allows is the maximum less the page plus 1: 30 lines with
        // 10 visible give 29 - 10 + 1 = 20, the same as lastTop in ScrollTo.
        const SCROLLINFO info{sizeof(SCROLLINFO),
                              parts,
                              0,
                              static_cast<int>(m_text.Lines().size()) - 1,
                              static_cast<UINT>(VisibleLines()),
                              m_topLine,
                              0};
        // Showing or hiding the bar changes the client area, so WM_SIZE may come in during this
        // call and run LayOut again.
        SetScrollInfo(m_window, SB_VERT, &info, TRUE);
    }
    if (m_bars & WS_HSCROLL) {
        const Measure dc(*this);
        int widest = 0;
        for (const EditText::Line& line : m_text.Lines())
            widest = max(widest, WidthTo(dc, line, line.end));
        const RECT area = Area();
        const SCROLLINFO info{sizeof(SCROLLINFO),
                              parts,
                              0,
                              widest + 10,
                              static_cast<UINT>(max<LONG>(area.right - area.left, 1)),
                              m_left,
                              0};
        SetScrollInfo(m_window, SB_HORZ, &info, TRUE);
    }
}

void Edit::ScrollTo(int line, int x) {
    const int lastTop = max(0, static_cast<int>(m_text.Lines().size()) - VisibleLines());
    line = IsMulti() ? std::clamp(line, 0, lastTop) : 0;
    // Wrapped text has nothing to the side. Otherwise there is no upper limit here; callers see to
    // it themselves.
    x = Wraps() ? 0 : max(0, x);
    // Nothing is redrawn then, so a caller that has changed the caret or the selection must do
    // that itself, as Moved does.
    if (line == m_topLine && x == m_left)
        return;
    m_topLine = line;
    m_left = x;
    UpdateBars();
    PutCaret();
    Redraw();
}

void Edit::ShowCaretPlace() {
    const int line = static_cast<int>(m_text.LineOf(m_text.Caret()));
    int top = m_topLine;
    if (line < top)
        top = line;
    if (line >= top + VisibleLines())
        top = line - VisibleLines() + 1;
    const RECT area = Area();
    const int room = max<int>(area.right - area.left - 1, 1);
    int x;
    int whole;
    {
        // In a block of its own, so that this DC is given back before ScrollTo measures with
        // another.
        const Measure dc(*this);
        const EditText::Line& record = m_text.Lines()[static_cast<size_t>(line)];
        x = WidthTo(dc, record, m_text.Caret());
        whole = WidthTo(dc, record, record.end);
    }
    int left = m_left;
    // Goes a quarter of the room further than the caret, so that typing on doesn't scroll at each
    // character: with a room of 200 and x at 150, left becomes 100.
    if (x < left)
        left = max(0, x - room / 4);
    // To the right the extra quarter is added only if text follows: x at 260 in a room of 200
    // gives 110, or 60 at the end of the line.
    if (x > left + room)
        left = x - room + (x < whole ? room / 4 : 0);
    // After a deletion the line may fit again; without this its beginning would stay hidden.
    if (whole <= room)
        left = 0;
    ScrollTo(top, left);
}

void Edit::PutCaret() {
    // Without the focus the caret may belong to another window of the same thread.
    if (!HasFocus())
        return;
    const POINT at = PlaceOf(m_text.Caret());
    SetCaretPos(max<int>(at.x - 1, 0), at.y);  // in the gap before the character
}

void Edit::Moved() {
    // ScrollTo does nothing if the caret was in view already, so caret and selection are brought
    // up to date here in any case.
    ShowCaretPlace();
    PutCaret();
    Redraw();
}

void Edit::Insert(std::string_view text, bool byUser) {
    if (byUser && !MayChange())
        return;
    // The selection is about to go, so its bytes count as free: with a limit of 10, 9 bytes of
    // text and 3 selected, 4 may come in.
    const size_t rest = m_text.All().size() - (m_text.SelectionEnd() - m_text.SelectionStart());
    const size_t room = m_limit > rest ? m_limit - rest : 0;
    // Deleting passes an empty text and so never meets the limit. If nothing fits, the selection
    // stays as it was.
    if (byUser && text.size() > room) {
        SendCommand(EN_MAXTEXT);
        text = text::Cut(text, room);
        if (text.empty())
            return;
    }
    m_text.Replace(text);
    m_modified = true;
    m_wantedX = -1;
    // New lines must be there before the caret is looked up in them. The parent is told last, when
    // text, layout and scrolling agree, since it may ask for them at once.
    LayOut();
    ShowCaretPlace();
    Changed();
}

void Edit::Changed() {
    if (m_silent)
        return;
    // EN_UPDATE goes out before the redraw is asked for, EN_CHANGE after it.
    SendCommand(EN_UPDATE);
    Redraw();
    SendCommand(EN_CHANGE);
}

void Edit::TypeByte(char byte) {
    // The second byte comes first of all checks: in GBK it may have the value of an ASCII letter,
    // which must be neither filtered nor changed in case.
    if (!m_halfCharacter.empty()) {
        m_halfCharacter += byte;
        // A number field refuses here and not at the lead byte, so that it beeps once for a
        // character. Otherwise the stored bytes are emptied before Insert runs, since the parent's
        // answer to its notices may lead back here.
        if (Style() & ES_NUMBER)
            MessageBeep(0);
        else if (!IsReadOnly())
            Insert(std::exchange(m_halfCharacter, {}), true);
        m_halfCharacter.clear();
        return;
    }
    // Ctrl with a letter arrives as the letter's number in the alphabet: A is 1, Z is 26. This
    // stands before the read-only check, because selecting and copying stay allowed; the messages
    // that change the text check for themselves.
    switch (byte) {
        case 1:
            SendMessage(m_window, EM_SETSEL, 0, -1);
            return;
        case 3:
            SendMessage(m_window, WM_COPY, 0, 0);
            return;
        case 22:
            SendMessage(m_window, WM_PASTE, 0, 0);
            return;
        case 24:
            SendMessage(m_window, WM_CUT, 0, 0);
            return;
        case 26:
            SendMessage(m_window, EM_UNDO, 0, 0);
            return;
        default:
            break;
    }
    if (IsReadOnly())
        return;
    if (byte == VK_BACK) {
        // Without a selection the character before the caret is selected and then deleted like
        // one. At the start of the text nothing gets selected, so nothing happens.
        if (!m_text.HasSelection())
            m_text.MoveTo(m_text.Previous(m_text.Caret()), true);
        if (m_text.HasSelection())
            Insert("", true);
        return;
    }
    if (byte == '\r' || byte == '\n') {
        if (IsMulti())
            Insert("\r\n", true);
        return;
    }
    // The cast matters: where char is signed, bytes from 0x80 on are negative and would be thrown
    // away as control characters.
    if (static_cast<unsigned char>(byte) < ' ' && !(byte == '\t' && IsMulti()))
        return;
    // Only half a character: it waits for the next call, since Insert would put a broken one into
    // the text.
    if (text::IsLeadByte(byte)) {
        m_halfCharacter = byte;
        return;
    }
    const DWORD style = Style();
    if (style & ES_NUMBER && (byte < '0' || byte > '9')) {
        MessageBeep(0);
        return;
    }
    if (style & ES_UPPERCASE)
        byte = text::UpperAscii(byte);
    if (style & ES_LOWERCASE)
        byte = text::LowerAscii(byte);
    Insert(std::string_view(&byte, 1), true);
}

void Edit::PressKey(int key) {
    // Up and Down go to the window kept in this property, if there is one. IsWindow guards against
    // a handle left behind by a destroyed window.
    if (const auto arrows = static_cast<HWND>(GetProp(m_window, c_arrowsProperty));
        IsWindow(arrows) && (key == VK_UP || key == VK_DOWN)) {
        SendMessage(arrows, WM_KEYDOWN, static_cast<WPARAM>(key), 0);
        return;
    }
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    const bool control = GetKeyState(VK_CONTROL) < 0;
    const size_t caret = m_text.Caret();
    const EditText::Line line = m_text.Lines()[m_text.LineOf(caret)];
    // The remembered column lives only through a run of vertical moves.
    if (key != VK_UP && key != VK_DOWN && key != VK_PRIOR && key != VK_NEXT)
        m_wantedX = -1;
    switch (key) {
        case VK_LEFT:
            // A plain arrow key ends a selection at its edge and goes no further; with Shift or
            // Ctrl the caret moves on from where it is.
            if (m_text.HasSelection() && !shift && !control)
                m_text.MoveTo(m_text.SelectionStart(), false);
            else
                m_text.MoveTo(control ? m_text.PreviousWord(caret) : m_text.Previous(caret), shift);
            break;
        case VK_RIGHT:
            if (m_text.HasSelection() && !shift && !control)
                m_text.MoveTo(m_text.SelectionEnd(), false);
            else
                m_text.MoveTo(control ? m_text.NextWord(caret) : m_text.Next(caret), shift);
            break;
        case VK_HOME:
            m_text.MoveTo(control ? 0 : line.start, shift);
            break;
        case VK_END:
            m_text.MoveTo(control ? m_text.All().size() : line.end, shift);
            break;
        case VK_UP:
            MoveLines(-1, shift);
            break;
        case VK_DOWN:
            MoveLines(1, shift);
            break;
        case VK_PRIOR:
            MoveLines(-VisibleLines(), shift);
            break;
        case VK_NEXT:
            MoveLines(VisibleLines(), shift);
            break;
        case VK_DELETE:
            if (IsReadOnly())
                return;
            if (shift && m_text.HasSelection())
                Copy();
            // Like Backspace, but selecting forward. At the end of the text nothing is selected
            // and nothing deleted.
            if (!m_text.HasSelection())
                m_text.MoveTo(m_text.Next(caret), true);
            if (m_text.HasSelection())
                Insert("", true);
            // Insert has already scrolled and redrawn, so Moved isn't needed.
            return;
        case VK_INSERT:
            if (control)
                Copy();
            else if (shift)
                SendMessage(m_window, WM_PASTE, 0, 0);
            return;
        default:
            return;
    }
    Moved();
}

void Edit::MoveLines(int lines, bool extend) {
    if (!IsMulti()) {
        m_text.MoveTo(lines < 0 ? m_text.Previous(m_text.Caret()) : m_text.Next(m_text.Caret()), extend);
        return;
    }
    const POINT at = PlaceOf(m_text.Caret());
    // The column is taken once, at the first vertical move. Passing through a short line therefore
    // doesn't lose it: the caret returns to it in the next long one.
    if (m_wantedX < 0)
        m_wantedX = at.x;
    // Aims at the middle of the target row, away from rounding at its edges: from y 19 with lines
    // of 18, one down is 46, which is row 2 in an area that starts at 1.
    m_text.MoveTo(PlaceAt({m_wantedX, at.y + lines * m_lineHeight + m_lineHeight / 2}), extend);
}

void Edit::Copy() const {
    // The clipboard is opened last, so the other ways out have nothing to close. A password is
    // never put there.
    if (!m_text.HasSelection() || IsPassword() || !OpenClipboard(m_window))
        return;
    const std::string selected = m_text.Selected();
    EmptyClipboard();
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, selected.size() + 1);
    std::memcpy(GlobalLock(memory), selected.c_str(), selected.size() + 1);
    GlobalUnlock(memory);
    // From here on the memory belongs to the system and must not be freed.
    SetClipboardData(CF_TEXT, memory);
    CloseClipboard();
}

void Edit::Paste() {
    if (IsReadOnly() || !OpenClipboard(m_window))
        return;
    std::string text;
    if (const HGLOBAL memory = GetClipboardData(CF_TEXT)) {
        const char* const from = static_cast<const char*>(GlobalLock(memory));
        // The length is bounded by the block, in case another program left out the closing zero.
        text.assign(from, strnlen(from, GlobalSize(memory)));
        GlobalUnlock(memory);
    }
    // Closed before Insert, whose notices run the parent's code; that may want the clipboard
    // itself.
    CloseClipboard();
    // A single line takes only what stands before the first break: "ab\r\ncd" gives "ab", and a
    // text that begins with a break gives nothing.
    text = IsMulti() ? WithWholeBreaks(text) : text.substr(0, text.find_first_of("\r\n"));
    if (Style() & ES_NUMBER) {
        // Of "138 0013 8000" the digits are meant. 1.5 is no 15, and -5 no 5.
        text = text::PlainNumber(text);
        if (text.starts_with('-') || text.find('.') != std::string::npos)
            text.clear();
        std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
        if (text.empty())
            MessageBeep(0);
    }
    if (!IsMulti() && text.size() > m_limit)
        text = std::string(text::Trim(text));  // rather than the last digit of a number
    if (Style() & ES_UPPERCASE)
        text = text::Upper(text);
    if (Style() & ES_LOWERCASE)
        text = text::Lower(text);
    if (!text.empty())
        Insert(text, true);
}

void Edit::ShowMenu(LPARAM screen) {
    POINT at = PointOf(screen);
    // Both are -1 when the menu is asked for by keyboard. It then opens just below the caret,
    // converted to screen coordinates as the mouse position already is.
    if (at.x == -1 && at.y == -1) {
        at = PlaceOf(m_text.Caret());
        at.y += m_lineHeight;
        ClientToScreen(m_window, &at);
    }
    SetFocus(m_window);
    const HMENU menu = CreateMenuFromTable(c_menu, true);
    const auto enable = [menu](UINT id, bool on) { EnableMenuItem(menu, id, on ? MF_ENABLED : MF_GRAYED); };
    // The entries follow the conditions the messages check for themselves, so that no entry is
    // offered that would do nothing.
    const bool writable = !IsReadOnly();
    const bool selected = m_text.HasSelection();
    enable(c_menuUndo, writable && m_text.CanUndo());
    enable(c_menuCut, writable && selected && !IsPassword());
    enable(c_menuCopy, selected && !IsPassword());
    enable(c_menuPaste, writable && IsClipboardFormatAvailable(CF_TEXT));
    enable(c_menuDelete, writable && selected);
    enable(c_menuAll, !m_text.All().empty());
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, at.x, at.y, 0, m_window, nullptr);
    DestroyMenu(menu);
    // The choices are sent as messages to this same window, so they take the same way as keys and
    // requests from outside. The menu is already destroyed by then.
    switch (static_cast<UINT>(chosen)) {
        case c_menuUndo:
            SendMessage(m_window, EM_UNDO, 0, 0);
            break;
        case c_menuCut:
            SendMessage(m_window, WM_CUT, 0, 0);
            break;
        case c_menuCopy:
            SendMessage(m_window, WM_COPY, 0, 0);
            break;
        case c_menuPaste:
            SendMessage(m_window, WM_PASTE, 0, 0);
            break;
        case c_menuDelete:
            SendMessage(m_window, WM_CLEAR, 0, 0);
            break;
        case c_menuAll:
            SendMessage(m_window, EM_SETSEL, 0, -1);
            break;
        default:
            break;
    }
}

void Edit::Scroll(int bar, WPARAM wParam) {
    if (LOWORD(wParam) == SB_ENDSCROLL)
        return;
    if (bar == SB_VERT) {
        ScrollTo(PositionAfterScroll(m_window, bar, wParam, m_topLine, 1, VisibleLines()), m_left);
    } else {
        // ScrollTo limits the line but not the way to the right, so the end of the bar's range
        // does it here.
        int least = 0, most = 0;
        GetScrollRange(m_window, bar, &least, &most);
        ScrollTo(m_topLine, min(most, PositionAfterScroll(m_window, bar, wParam, m_left, 12, 100)));
    }
    SendCommand(bar == SB_VERT ? EN_VSCROLL : EN_HSCROLL);
}

HBRUSH Edit::Ground(HDC dc) {
    // A read-only or disabled field asks for the colors of static text, as the standard control
    // does.
    return AskColors(dc, IsEnabled() && !IsReadOnly() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
}

void Edit::Paint(HDC dc) {
    const RECT client = Client();
    FillRect(dc, &client, Ground(dc));
    SetBkMode(dc, TRANSPARENT);
    const RECT area = Area();
    // Keeps half-scrolled text out of the margins, with one pixel to spare on either side. The
    // ground is filled before, so it covers the margins too.
    IntersectClipRect(dc, area.left - 1, area.top, area.right + 1, area.bottom);
    if (m_text.All().empty() && !m_cue.empty() && (m_cueWithFocus || !HasFocus())) {
        DrawLabel(dc, m_cue, area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX, false);
        return;
    }
    const std::vector<EditText::Line>& lines = m_text.Lines();
    int y = area.top;
    // Goes on while a line begins inside the area, so a last line visible only in part is drawn as
    // well.
    for (size_t i = static_cast<size_t>(m_topLine); i < lines.size() && y < area.bottom; ++i, y += m_lineHeight)
        DrawLine(dc, lines[i], y);
}

void Edit::DrawLine(HDC dc, const EditText::Line& line, int y) {
    const int x = LineX(dc, line);
    const std::string shown = Shown(m_text.Of(line));
    // Keeps the color the DC came with, so that a disabled line doesn't leave its gray behind for
    // the next caller.
    const COLORREF color = GetTextColor(dc);
    if (!IsEnabled())
        SetTextColor(dc, GetFieldColors().disabledText);
    // The last argument makes tabs count from the start of the line, as WidthTo measures them;
    // otherwise the highlight would miss the text.
    TabbedTextOut(dc, x, y, shown.data(), static_cast<int>(shown.size()), 0, nullptr, x);
    SetTextColor(dc, color);
    // Cuts the selection down to this line: for a line from 10 to 20, a selection from 15 to 40
    // gives 15 to 20, and one from 0 to 5 gives 10 twice, so nothing to mark.
    const size_t from = std::clamp(m_text.SelectionStart(), line.start, line.end);
    const size_t to = std::clamp(m_text.SelectionEnd(), line.start, line.end);
    if (from == to || (!HasFocus() && !(Style() & ES_NOHIDESEL)))
        return;
    const RECT part{x + WidthTo(dc, line, from), y, x + WidthTo(dc, line, to), y + m_lineHeight};
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, part.left, part.top, part.right, part.bottom);
    FillColor(dc, part, GetSysColor(COLOR_HIGHLIGHT));
    SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    // Draws the whole line again, clipped to the selected part, so that each character stays
    // exactly where it was; drawing the part alone could shift tabs and letters. RestoreDC then
    // takes back clipping and color.
    TabbedTextOut(dc, x, y, shown.data(), static_cast<int>(shown.size()), 0, nullptr, x);
    RestoreDC(dc, saved);
}

}  // namespace controls

void user::RegisterEdit() {
    // Without CS_DBLCLKS the window would get no WM_LBUTTONDBLCLK, and a double click couldn't
    // select a word.
    controls::Register<controls::Edit>("Edit", CS_DBLCLKS, IDC_IBEAM);
}

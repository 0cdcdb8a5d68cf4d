/*
 * Embeds a Qt Scintilla editor in a window class that is driven by window messages. Forward packs
 * a message into a Call, has Editor::Answer carry it out on the display thread and copies any text
 * back into the caller's buffer. Notices travel the other way: the editor posts them to its host
 * window, and Procedure passes them to the parent as WM_NOTIFY. Callers use GBK text and count
 * positions in GBK bytes while the editor holds UTF-8, so Answer translates both. Register has to
 * run before such a window is created.
 */
#include <Qsci/qsciscintillabase.h>

#include <QKeyEvent>
#include <memory>

#include "platform/codeedit/CodeEdit.h"
#include "platform/codeedit/FormulaLexer.h"
#include "platform/display/Keys.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/user/Embed.h"

namespace codeedit {
namespace {

constexpr UINT c_noticeMessage = WM_APP + 1;  // from the display: code and value

// A message on its way to the display thread. It owns its texts, as the sender may give up waiting.
struct Call {
    UINT message = 0;
    // wParam and lParam as they came. Where lParam points to a text, Answer uses the copy in
    // `text` instead.
    long first = 0;
    long second = 0;
    std::string text;  // GBK, in and out
    long result = 0;
};

// Holds UTF-8, because the component draws GBK as Latin letters. Lives on the display thread.
class Editor : public QsciScintillaBase {
public:
    explicit Editor(HWND host) {
        setFrameShape(QFrame::NoFrame);
        setFocusPolicy(Qt::StrongFocus);  // the wheel turns it and leaves the keyboard where it is
        Send(SCI_SETCODEPAGE, SC_CP_UTF8);
        Send(SCI_SETEOLMODE, SC_EOL_CRLF);
        // Starts at one pixel and lets the tracking widen it to the longest line shown, so short
        // texts get no needless scroll range.
        Send(SCI_SETSCROLLWIDTH, 1);
        Send(SCI_SETSCROLLWIDTHTRACKING, 1);
        Send(SCI_AUTOCSETIGNORECASE, 1);
        Send(SCI_AUTOCSETORDER, SC_ORDER_PERFORMSORT);
        SendScintilla(SCI_STYLESETFONT, static_cast<uintptr_t>(StyleDefault), "Noto Sans Mono CJK SC");
        Send(SCI_STYLESETSIZE, StyleDefault, 10);
        // Copies the default style to all others, so font and size must be set before it.
        Send(SCI_STYLECLEARALL);
        // Posted rather than sent: the display thread must not wait for the window's side, which
        // may itself be waiting in Forward.
        const auto tell = [host](NoticeCode code, long value) { PostMessage(host, c_noticeMessage, code, value); };
        connect(this, &QsciScintillaBase::SCN_STYLENEEDED, this, [this](int end) { Restyle(end); });
        connect(this, &QsciScintillaBase::SCN_CHARADDED, this, [=](int c) { tell(CharAdded, c); });
        connect(this, &QsciScintillaBase::SCN_DWELLSTART, this,
                [=, this](int position) { tell(DwellStart, position < 0 ? -1 : Outer(position)); });
        connect(this, &QsciScintillaBase::SCN_DWELLEND, this, [=] { tell(DwellEnd, -1); });
    }

    long Answer(Call& call) {
        const std::string utf8 = text::GbkToUtf8(call.text);
        const auto withText = [&](long first) {
            return SendScintilla(call.message, static_cast<uintptr_t>(first), utf8.c_str());
        };
        switch (call.message) {
            case FindForeign:
                return FindForeignCharacter();
            case GetLength:
                return Outer(Send(GetLength));
            // Both fetch the whole text; Forward cuts out the range, since its positions count GBK
            // bytes.
            case GetText:
            case GetTextRange:
                call.text = text::Utf8ToGbk(Text());
                return 0;
            case GetCurrentPos:
                return Outer(Send(GetCurrentPos));
            case GetStyleAt:
                return Send(GetStyleAt, Inner(call.first));
            case SetSel:
                return Send(SetSel, Inner(call.first), Inner(call.second));
            case WordStartPosition:
            case WordEndPosition:
                return Outer(Send(call.message, Inner(call.first), call.second));
            // call.first is how many GBK bytes before the caret are already typed; the component
            // wants UTF-8 bytes. With "中" typed the caret is at 3, Outer gives 2, Inner(2 - 2) is
            // 0, and so 2 becomes 3.
            case AutoCShow: {
                const long caret = Send(GetCurrentPos);
                return withText(caret - Inner(Outer(caret) - call.first));
            }
            case CallTipShow:
                return withText(Inner(call.first));
            case SetText:
                withText(0);
                // Otherwise undo would lead back to the text before this one.
                return Send(SCI_EMPTYUNDOBUFFER);
            case ReplaceSel:
            case StyleSetFont:
            case TextWidth:
                return withText(call.first);
            case SetKeywords:
                m_lexer.SetKeywords(call.first, utf8);
                // Text that is already coloured may hold words from the new list, so everything is
                // coloured again.
                return Send(Colourise, 0, -1);
            case SetLexer:
                // With the container lexer the component colours nothing itself but asks through
                // SCN_STYLENEEDED, which ends in Restyle.
                return Send(SetLexer, call.first == c_formulaLexer ? SCLEX_CONTAINER : SCLEX_NULL);
            // Passed on untranslated, so a message with text or with positions that matter to
            // callers needs a case of its own above.
            default:
                return Send(call.message, call.first, call.second);
        }
    }

protected:
    bool focusNextPrevChild(bool) override { return false; }  // Tab is typed, or leads to the dialog's next control

    // What is ignored goes on to the dialog.
    void keyPressEvent(QKeyEvent* event) override {
        const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
        // Tab leaves with Ctrl or Shift, or when it could not be typed anyway. Escape first closes
        // an open list or tip and only then reaches the dialog.
        const bool leaves = isTab && (event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier) ||
                                      Send(SCI_GETREADONLY));
        const bool closes = event->key() == Qt::Key_Escape && !Send(AutoCActive) && !Send(CallTipActive);
        const bool asksTip = event->key() == Qt::Key_Space && (event->modifiers() & Qt::ControlModifier);
        if (leaves || closes || asksTip)
            return event->ignore();
        const bool isCommand = event->modifiers() & Qt::AltModifier && !(event->modifiers() & Qt::ControlModifier);
        if (!isCommand && !display::InputFromKey(*event).text.empty())
            return QsciScintillaBase::keyPressEvent(event);
        // The component types whatever text it is handed, also that of a command.
        QKeyEvent bare(event->type(), event->key(), event->modifiers(), {}, event->isAutoRepeat());
        QsciScintillaBase::keyPressEvent(&bare);
        // Carries the verdict back to the real event, so a command the component did not use still
        // reaches the dialog.
        event->setAccepted(bare.isAccepted());
    }

private:
    long Send(unsigned message, long first = 0, long second = 0) const {
        return SendScintilla(message, static_cast<unsigned long>(first), second);
    }

    // A view into the component's own buffer, good only until the text changes.
    std::string_view Text() const {
        return {static_cast<const char*>(SendScintillaPtrResult(SCI_GETCHARACTERPOINTER)),
                static_cast<size_t>(Send(GetLength))};
    }

    // Turns a UTF-8 position into a GBK one by converting all the text before it: in "中a" position
    // 3 becomes 2. It must stand between two characters.
    long Outer(long inner) const { return static_cast<long>(text::Utf8ToGbk(Text().substr(0, inner)).size()); }

    // Reads the length off a character's first byte: 0x41 gives 1, 0xE4 gives 3. In the middle of
    // a character the answer would be wrong.
    static size_t BytesOf(char first) {
        const auto lead = static_cast<unsigned char>(first);
        return lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    }

    // Finds the first character that GBK lacks, known by its turning into "?"; a question mark
    // really in the text is passed over. Gives its GBK position, or -1.
    long FindForeignCharacter() const {
        const std::string_view all = Text();
        for (size_t at = 0; at < all.size(); at += BytesOf(all[at])) {
            if (all[at] != '?' && text::Utf8ToGbk(all.substr(at, BytesOf(all[at]))) == "?")
                return Outer(static_cast<long>(at));
        }
        return -1;
    }

    // The reverse of Outer, walking character by character: in "中a" 2 becomes 3 and 3 becomes 4. A
    // position inside a character moves to its end, so 1 becomes 3 as well.
    long Inner(long outer) const {
        const std::string_view all = Text();
        size_t at = 0;
        while (outer > 0 && at < all.size()) {
            const size_t bytes = BytesOf(all[at]);
            outer -= bytes == 1 ? 1 : static_cast<long>(text::Utf8ToGbk(all.substr(at, bytes)).size());
            at += bytes;
        }
        return static_cast<long>(std::min(at, all.size()));
    }

    // From the start of a line: only a comment reaches over a line's end.
    void Restyle(long end) {
        const long start = Send(SCI_POSITIONFROMLINE, Send(SCI_LINEFROMPOSITION, Send(SCI_GETENDSTYLED)));
        if (end <= start)
            return;
        // The byte before the line belongs to the previous line's end; its style tells whether a
        // comment is still open there.
        const bool inComment = start > 0 && Send(GetStyleAt, start - 1) == StyleComment;
        const std::string styles = m_lexer.Styles(Text().substr(start, end - start), inComment);
        // SCI_SETSTYLINGEX takes one style for each byte, so the lexer has to give as many as the
        // UTF-8 text has bytes.
        Send(SCI_STARTSTYLING, start);
        SendScintilla(SCI_SETSTYLINGEX, static_cast<uintptr_t>(styles.size()), styles.c_str());
    }

    FormulaLexer m_lexer;
};

// A message with a text in lParam that is missing here would reach the component with an empty
// text.
bool CarriesText(UINT message) {
    return message == SetText || message == ReplaceSel || message == StyleSetFont || message == TextWidth ||
           message == AutoCShow || message == CallTipShow || message == SetKeywords;
}

LRESULT Forward(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Shared with the job, which may still run after AskEmbedded has given up and this function
    // has returned.
    const auto call = std::make_shared<Call>(Call{message, static_cast<long>(wParam), lParam, {}});
    if (CarriesText(message) && lParam)
        call->text = reinterpret_cast<const char*>(lParam);
    if (!AskEmbedded(window, [call](void* widget) {
            call->result = static_cast<Editor*>(static_cast<QWidget*>(widget))->Answer(*call);
        }))
        return 0;
    // The caller's memory is written here and not in Answer, which may run when the caller no
    // longer waits. wParam is the buffer's size.
    if (message == GetText && wParam > 0)
        text::Copy(reinterpret_cast<char*>(lParam), wParam, call->text);
    if (message == GetTextRange) {
        const auto& range = *reinterpret_cast<TextRange*>(lParam);
        // The 1 is for the terminating null: from 2 to 5 there are 3 bytes and 4 places.
        if (range.start >= 0 && range.start <= range.end && range.start <= static_cast<int>(call->text.size()))
            text::Copy(range.text, range.end - range.start + 1, call->text.substr(range.start));
    }
    return call->result;
}

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // -1 makes the creation of the window fail when the editor could not be embedded.
    if (message == WM_CREATE)
        return EmbedWidget(window, [window] { return static_cast<QWidget*>(new Editor(window)); }) ? 0 : -1;
    if (message == c_noticeMessage) {
        const int id = GetDlgCtrlID(window);
        Notice notice{{window, static_cast<UINT_PTR>(id), static_cast<UINT>(wParam)}, static_cast<int>(lParam)};
        return SendMessage(GetParent(window), WM_NOTIFY, id, reinterpret_cast<LPARAM>(&notice));
    }
    // The editor ignores Ctrl+Tab, so it arrives here and moves to the next control, or with Shift
    // to the previous one.
    if (message == WM_KEYDOWN && wParam == VK_TAB && GetKeyState(VK_CONTROL) < 0)
        return SendMessage(GetParent(window), WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, FALSE);
    // SetKeywords is the upper bound: a message numbered above it would end in DefWindowProc.
    if (message >= 2000 && message <= SetKeywords)
        return Forward(window, message, wParam, lParam);
    return DefWindowProc(window, message, wParam, lParam);
}

}  // namespace

// May be called any number of times: the static is initialised once, and with it the class is
// registered once.
void Register() {
    [[maybe_unused]] static const ATOM once = [] {
        WNDCLASS windowClass{};
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = c_className;
        return RegisterClass(&windowClass);
    }();
}

}  // namespace codeedit

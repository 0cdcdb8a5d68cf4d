/*
 * Checks EditText by itself and then edit windows, largely with Chinese characters of two bytes:
 * positions, limits and selections count bytes but must not split a character. The window tests
 * share the Edits fixture, whose Make returns a clicked edit with an empty log. The expected
 * numbers hold only if the literals are compiled in a two-byte encoding.
 */
#include "platform/user/controls/EditText.h"
#include "platform/user/controls/tests/ControlHost.h"

namespace {

// "運" is DF 5C: its second byte is a backslash. "a運\r\nb" has places 0, 1, 3, 5, 6.
constexpr char c_text[] = "a運\r\nb";

TEST(EditText, StepsByCharacter) {
    controls::EditText text;
    text.SetAll(c_text);
    std::vector<size_t> forward{0}, back{text.All().size()};
    while (forward.back() < text.All().size())
        forward.push_back(text.Next(forward.back()));
    while (back.back() > 0)
        back.push_back(text.Previous(back.back()));
    std::reverse(back.begin(), back.end());
    const std::vector<size_t> places{0, 1, 3, 5, 6};
    EXPECT_EQ(forward, places);
    EXPECT_EQ(back, places);
    // Offsets 2 and 4 fall into 運 and into the line break, which counts as one step, and go back
    // to where those begin.
    EXPECT_EQ(text.WholeCharacter(2), 1u);
    EXPECT_EQ(text.WholeCharacter(4), 3u);
}

class Edits : public testing::Test {
protected:
    HWND Make(const char* text, DWORD style = ES_AUTOHSCROLL) {
        const HWND edit = host.Add("Edit", text, {10, 10, 210, style & ES_MULTILINE ? 110 : 30}, style);
        // The click gives the focus and puts the caret behind a short text; the notices it causes
        // are then dropped so that the tests count from zero.
        hand::Click(edit, {190, 10});
        host.log.clear();
        return edit;
    }
    ControlHost host;
};

TEST_F(Edits, TakeChineseAndGiveItBackWhole) {
    const HWND edit = Make("a");
    hand::Type("運b");
    EXPECT_EQ(TextOf(edit), "a運b");
    EXPECT_EQ(host.Commands({EN_CHANGE}).size(), 2u) << "one notice a character, not one a byte";
    hand::Key(VK_LEFT);
    hand::Key(VK_BACK);
    EXPECT_EQ(TextOf(edit), "ab");
    Tell(edit, EM_UNDO);
    EXPECT_EQ(TextOf(edit), "a運b");
}

// limit counts bytes, and 0 sends no limit at all. "a運" has 3 bytes, so a limit of 3 lets it in
// whole, while a limit of 2 leaves "a", since half a character may not stay.
struct TypingCase {
    DWORD style;
    int limit;
    const char* typed;
    const char* text;
};

TEST_F(Edits, KeepToTheirStyle) {
    const TypingCase cases[] = {
        {ES_NUMBER, 0, "6a0.0", "600"},
        {ES_NUMBER, 0, "６运０。0", "600"},
        {ES_UPPERCASE, 0, "sh運x", "SH運X"},
        {ES_READONLY, 0, "x", ""},
        {0, 4, "abcdef", "abcd"},
        {0, 3, "a運運", "a運"},
        {0, 2, "a運", "a"},
    };
    for (const TypingCase& one : cases) {
        const HWND edit = Make("", ES_AUTOHSCROLL | one.style);
        if (one.limit)
            Tell(edit, EM_LIMITTEXT, static_cast<WPARAM>(one.limit));
        hand::Type(one.typed);
        EXPECT_EQ(TextOf(edit), one.text) << one.typed;
        DestroyWindow(edit);
    }
}

TEST_F(Edits, SelectReplaceAndCopy) {
    const HWND edit = Make("上证指数");
    Tell(edit, EM_SETSEL, 3, 6);  // falls into a character
    EXPECT_EQ(Tell(edit, EM_GETSEL), MAKELRESULT(2, 6));
    Tell(edit, WM_COPY);
    hand::Type("x");
    EXPECT_EQ(TextOf(edit), "上x数");
    Tell(edit, EM_SETSEL, 0, -1);
    Tell(edit, WM_PASTE);
    EXPECT_EQ(TextOf(edit), "证指");
    hand::DoubleClick(edit, {5, 8});
    EXPECT_EQ(Tell(edit, EM_GETSEL), MAKELRESULT(0, 4));
}

TEST_F(Edits, ForDigitsTakeAPastedNumberAsItIsMeantOrNotAtAll) {
    // Spaces and commas are dropped, full-width digits become plain ones and a line break ends the
    // number. A point, a minus or another character refuses the whole paste, so the 7 stays
    // although it was selected.
    const std::pair<const char*, const char*> cases[] = {
        {"138 0013 8000", "13800138000"}, {"１,000\r\n2", "1000"}, {"1.5", "7"}, {"-5", "7"}, {"一", "7"}};
    for (const auto& [copied, text] : cases) {
        const HWND source = Make(copied, ES_MULTILINE), edit = Make("7", ES_AUTOHSCROLL | ES_NUMBER);
        for (const UINT message : {WM_COPY, WM_PASTE}) {
            const HWND at = message == WM_COPY ? source : edit;
            Tell(at, EM_SETSEL, 0, -1);
            Tell(at, message);
        }
        EXPECT_EQ(TextOf(edit), text) << copied;
        DestroyWindow(source);
        DestroyWindow(edit);
    }
}

TEST_F(Edits, CountTheirLines) {
    const HWND edit = Make("一\r\n二二\r\n", ES_MULTILINE | ES_AUTOHSCROLL);
    EXPECT_EQ(Tell(edit, EM_GETLINECOUNT), 3);
    // In bytes the lines begin at 0, 4 and 10; the last one is empty but counts.
    EXPECT_EQ(Tell(edit, EM_LINEINDEX, 1), 4);
    EXPECT_EQ(Tell(edit, EM_LINELENGTH, 4), 4);
    EXPECT_EQ(Tell(edit, EM_LINEFROMCHAR, 6), 1);
    char line[8] = {3, 0};  // room for three bytes: one character
    EXPECT_EQ(Tell(edit, EM_GETLINE, 1, Address(line)), 2);
    EXPECT_STREQ(line, "二");
    // Eighteen characters of two bytes: the wrap shows in the line count and adds nothing to the
    // text.
    const HWND wrapped = Make("涨跌幅涨跌幅涨跌幅涨跌幅涨跌幅涨跌幅", ES_MULTILINE);
    EXPECT_EQ(Tell(wrapped, EM_GETLINECOUNT), 2);
    EXPECT_EQ(TextOf(wrapped).size(), 36u);
}

TEST_F(Edits, PastedLinesOfOtherProgramsAreLines) {
    const HWND edit = Make("一\n二\r\n三", ES_MULTILINE);
    Tell(edit, EM_SETSEL, 0, -1);
    Tell(edit, WM_COPY);
    Tell(edit, WM_PASTE);
    // The lone \n has gained its \r, while the pair that was complete is not doubled.
    EXPECT_EQ(TextOf(edit), "一\r\n二\r\n三");
}

TEST_F(Edits, ShowTheirCaretAgainAfterEachPaint) {
    hand::StepTimers(1);  // from now on nothing blinks
    const HWND edit = Make("");
    for (int letters = 0; letters < 2; ++letters) {
        hand::Type("一");
        RedrawWindow(host, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
        hand::Settle();
        POINT caret;
        GetCaretPos(&caret);
        EXPECT_EQ(hand::PixelAt(edit, {caret.x, caret.y + 1}), RGB(0, 0, 0));
    }
    hand::ReleaseTimers();
}

TEST_F(Edits, ShowNoPassword) {
    const HWND edit = Make("secret", ES_PASSWORD);
    Tell(edit, EM_SETSEL, 0, -1);
    const HWND plain = Make("old");
    Tell(plain, EM_SETSEL, 0, -1);
    // Puts "old" on the clipboard first: if the password edit copied after all, the paste would
    // show "secret" instead.
    Tell(plain, WM_COPY);
    Tell(edit, WM_COPY);
    Tell(plain, WM_PASTE);
    EXPECT_EQ(TextOf(plain), "old");
}

}  // namespace

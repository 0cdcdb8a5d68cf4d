/*
 * Checks how display::InputFromKey turns Qt's key events into the program's input: its text, its
 * virtual key and its mark of repetition. Each test walks a table of cases, builds the events by
 * hand and compares one field of the result. The first two look at single presses. The third sends
 * a release and then a press, because there the answer depends on the event before.
 */
#include "platform/display/Keys.h"

#include <gtest/gtest.h>

#include "platform/user/Numbers.h"

TEST(KeysOfTheDesktop, WithControlOnlyLettersAndTheKeysOfFieldsHaveACharacter) {
    struct Case {
        int key;
        // The text that the event carries. With Ctrl, X turns some keys into control characters,
        // as 3 into \x1B and the slash into \x1F, and these must not come through as typed.
        const char* sent;  // by X, without Ctrl
        const char* sentWithCtrl;
        const char* typed;
        const char* typedWithCtrl;
    };
    // Letters keep their control character, and Backspace, Tab, Return and Escape keep theirs with
    // or without Ctrl. Delete types nothing although X sends \x7F. The accented letter goes in as
    // UTF-8 and is expected in another encoding.
    static constexpr Case c_cases[] = {
        {Qt::Key_A, "a", "\1", "a", "\1"},
        {Qt::Key_1, "1", "1", "1", ""},
        {Qt::Key_3, "3", "\x1B", "3", ""},
        {Qt::Key_Minus, "-", "-", "-", ""},
        {Qt::Key_Equal, "=", "=", "=", ""},
        {Qt::Key_Plus, "+", "+", "+", ""},
        {Qt::Key_Period, ".", ".", ".", ""},
        {Qt::Key_Comma, ",", ",", ",", ""},
        {Qt::Key_Semicolon, ";", ";", ";", ""},
        {Qt::Key_Apostrophe, "'", "'", "'", ""},
        {Qt::Key_Slash, "/", "\x1F", "/", ""},
        {Qt::Key_Eacute, "\xC3\xA9", "\xC3\xA9", "\xA8\xA6", ""},
        {Qt::Key_Delete, "\x7F", "\x7F", "", ""},
        {Qt::Key_Backspace, "\b", "\b", "\b", "\b"},
        {Qt::Key_Tab, "\t", "\t", "\t", "\t"},
        {Qt::Key_Return, "\r", "\r", "\r", "\r"},
        {Qt::Key_Escape, "\x1B", "\x1B", "\x1B", "\x1B"},
    };
    const auto typed = [](int key, Qt::KeyboardModifiers held, const char* sent) {
        return display::InputFromKey(QKeyEvent(QEvent::KeyPress, key, held, QString::fromUtf8(sent))).text;
    };
    for (const Case& one : c_cases) {
        EXPECT_EQ(typed(one.key, Qt::NoModifier, one.sent), one.typed) << one.key;
        EXPECT_EQ(typed(one.key, Qt::AltModifier, one.sent), one.typed) << one.key;  // a menu's letter
        // Alt added to Ctrl changes nothing as long as the text is the one that Ctrl alone would
        // give.
        EXPECT_EQ(typed(one.key, Qt::ControlModifier, one.sentWithCtrl), one.typedWithCtrl) << one.key;
        EXPECT_EQ(typed(one.key, Qt::ControlModifier | Qt::AltModifier, one.sentWithCtrl), one.typedWithCtrl)
            << one.key;
    }
    EXPECT_EQ(typed(Qt::Key_0, Qt::ControlModifier | Qt::KeypadModifier, "0"), "");
    // AltGr arrives as Ctrl and Alt together. Here the text is a character other than the key's
    // own 2, so it is kept, where a plain digit would be dropped.
    EXPECT_EQ(typed(Qt::Key_2, Qt::ControlModifier | Qt::AltModifier, "@"), "@") << "AltGr";
}

TEST(KeysOfTheDesktop, AKeyOfTheRowOfDigitsIsItsDigitOnEveryKeyboard) {
    constexpr struct {
        const char* keyboard;
        // The native scan code. In these cases 10 is the key of 1, 15 that of 6 and 19 that of 0,
        // whatever is printed on them.
        quint32 place;
        int key;
        Qt::KeyboardModifiers held;
        // 0 where no virtual key is expected. Place 15 on a French keyboard shows both sides: with
        // Ctrl it is the digit 6, without it the minus that it types.
        int virtualKey;
    } c_cases[] = {{"French", 10, Qt::Key_Ampersand, Qt::ControlModifier, '1'},
                   {"French", 11, Qt::Key_Eacute, Qt::ControlModifier, '2'},
                   {"French", 11, Qt::Key_2, Qt::ControlModifier | Qt::ShiftModifier, '2'},
                   {"French", 15, Qt::Key_Minus, Qt::ControlModifier, '6'},
                   {"French", 15, Qt::Key_Minus, Qt::NoModifier, VK_OEM_MINUS},
                   {"French", 19, Qt::Key_Agrave, Qt::ControlModifier, '0'},
                   {"French", 61, Qt::Key_Exclam, Qt::ControlModifier, 0},
                   {"American", 16, Qt::Key_7, Qt::ControlModifier, '7'},
                   {"American", 16, Qt::Key_Ampersand, Qt::ShiftModifier, '7'},
                   {"American", 20, Qt::Key_Minus, Qt::NoModifier, VK_OEM_MINUS},
                   {"numeric pad", 87, Qt::Key_1, Qt::KeypadModifier, VK_NUMPAD1},
                   {"numeric pad", 63, Qt::Key_Asterisk, Qt::KeypadModifier, VK_MULTIPLY},
                   {"injected", 0, Qt::Key_Ampersand, Qt::ShiftModifier, '7'},
                   {"input method", 10, 0xFF11, Qt::NoModifier, 0}};  // a wide 1
    for (const auto& one : c_cases) {
        // The place is given as the scan code; the native key and modifiers stay 0, so the result
        // cannot lean on them.
        const QKeyEvent event(QEvent::KeyPress, one.key, one.held, one.place, 0, 0);
        EXPECT_EQ(display::InputFromKey(event).key, one.virtualKey) << one.keyboard << " " << one.place;
    }
}

TEST(KeysOfTheDesktop, APressAtTheTimeOfItsOwnReleaseIsARepetition) {
    const auto isRepeated = [](QEvent::Type type, int key, quint64 time) {
        // The event is built without Qt's own mark of repetition, so only key and time can tell.
        QKeyEvent event(type, key, Qt::NoModifier);
        event.setTimestamp(time);
        return display::InputFromKey(event).repeated;
    };
    // Same key and same time is a repetition; one millisecond later, or another key at the same
    // time, is a new press. Two zeros are equal but prove nothing.
    constexpr struct {
        quint64 released, pressed;
        int key;
        bool isRepeated;
    } c_cases[] = {{50, 50, Qt::Key_Delete, true},
                   {50, 51, Qt::Key_Delete, false},
                   {50, 50, Qt::Key_Down, false},
                   {0, 0, Qt::Key_Delete, false}};  // events that bear no time
    for (const auto& one : c_cases) {
        // The release comes first, as the press is judged against it, and is itself no repetition.
        EXPECT_FALSE(isRepeated(QEvent::KeyRelease, Qt::Key_Delete, one.released));
        EXPECT_EQ(isRepeated(QEvent::KeyPress, one.key, one.pressed), one.isRepeated);
    }
}

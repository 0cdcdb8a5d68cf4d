#include "platform/display/Keys.h"

#include <gtest/gtest.h>

TEST(KeysOfTheDesktop, WithControlOnlyLettersAndTheKeysOfFieldsHaveACharacter) {
    struct Case {
        int key;
        const char* sent;  // by X, without Ctrl
        const char* sentWithCtrl;
        const char* typed;
        const char* typedWithCtrl;
    };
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
        EXPECT_EQ(typed(one.key, Qt::ControlModifier, one.sentWithCtrl), one.typedWithCtrl) << one.key;
        EXPECT_EQ(typed(one.key, Qt::ControlModifier | Qt::AltModifier, one.sentWithCtrl), one.typedWithCtrl)
            << one.key;
    }
    EXPECT_EQ(typed(Qt::Key_0, Qt::ControlModifier | Qt::KeypadModifier, "0"), "");
    EXPECT_EQ(typed(Qt::Key_2, Qt::ControlModifier | Qt::AltModifier, "@"), "@") << "AltGr";
}

TEST(KeysOfTheDesktop, APressAtTheTimeOfItsOwnReleaseIsARepetition) {
    const auto isRepeated = [](QEvent::Type type, int key, quint64 time) {
        QKeyEvent event(type, key, Qt::NoModifier);
        event.setTimestamp(time);
        return display::InputFromKey(event).repeated;
    };
    constexpr struct {
        quint64 released, pressed;
        int key;
        bool isRepeated;
    } c_cases[] = {{50, 50, Qt::Key_Delete, true},
                   {50, 51, Qt::Key_Delete, false},
                   {50, 50, Qt::Key_Down, false},
                   {0, 0, Qt::Key_Delete, false}};  // events that bear no time
    for (const auto& one : c_cases) {
        EXPECT_FALSE(isRepeated(QEvent::KeyRelease, Qt::Key_Delete, one.released));
        EXPECT_EQ(isRepeated(QEvent::KeyPress, one.key, one.pressed), one.isRepeated);
    }
}

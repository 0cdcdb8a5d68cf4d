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

#include "platform/display/Keys.h"

#include <gtest/gtest.h>

TEST(KeysOfTheDesktop, ADigitWithControlIsNoCharacter) {
    struct Case {
        int key;
        Qt::KeyboardModifiers held;
        const char* sent;
        const char* text;
    };
    for (const auto& [key, held, sent, text] : {Case{Qt::Key_1, Qt::ControlModifier, "1", ""},
                                                {Qt::Key_0, Qt::ControlModifier | Qt::KeypadModifier, "0", ""},
                                                {Qt::Key_9, Qt::NoModifier, "9", "9"},
                                                {Qt::Key_C, Qt::ControlModifier, "\3", "\3"},
                                                {Qt::Key_2, Qt::ControlModifier | Qt::AltModifier, "@", "@"}}) {
        const QKeyEvent event(QEvent::KeyPress, key, held, sent);
        EXPECT_EQ(display::InputFromKey(event).text, text) << sent;
    }
}

#pragma once

#include <QKeyEvent>

#include "platform/display/Display.h"

namespace display {

// A key event as the program knows it: virtual key, scan code, what it types in GBK.
Input InputFromKey(const QKeyEvent& event);
// MK_ flags of buttons and modifiers.
int FlagsFrom(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers);
Qt::MouseButton ButtonFrom(int flag);
Qt::MouseButtons ButtonsFrom(int flags);
Qt::KeyboardModifiers ModifiersFrom(int flags, bool alt);
// For injected keys.
int QtKeyFrom(int virtualKey);
std::string GbkFrom(const QString& text);
QString TextFrom(const std::string& gbk);

}  // namespace display

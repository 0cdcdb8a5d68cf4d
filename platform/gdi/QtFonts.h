#pragma once

#include <QFont>
#include <QString>

#include "platform/gdi/Fonts.h"

namespace gdi {

QFont FontOf(const FaceKey& key);
QString CharacterOf(unsigned character);  // a number as for FontFace::Find

}  // namespace gdi

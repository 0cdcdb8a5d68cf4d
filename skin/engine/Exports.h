#pragma once

#include <string>
#include <type_traits>

#include "skin/engine/SkinBase.h"

// What the exported functions have in common.
namespace skin {

inline std::string Text(const char* argument) {
    return IS_INTRESOURCE(argument) ? "" : argument;
}

// Changes the window's skin, if it has one of that kind; `change` may answer whether it could.
template <class Skin = CSkinBase, class Change>
int ChangeSkin(HWND window, int redraw, Change change) {
    Skin* skin = CSkinBase::Of<Skin>(window);
    if (!skin)
        return 0;
    if constexpr (std::is_void_v<decltype(change(*skin))>)
        change(*skin);
    else if (!change(*skin))
        return 0;
    if (redraw)
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    return 1;
}

}  // namespace skin

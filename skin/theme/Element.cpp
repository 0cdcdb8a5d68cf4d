#include "skin/theme/Element.h"

#include <cstdlib>

#include "skin/theme/Resources.h"

namespace skin {

const std::string& Attributes::Text(std::string_view name) const {
    static const std::string s_none;
    const auto found = m_values.find(name);
    return found == m_values.end() ? s_none : found->second;
}

int Attributes::Number(std::string_view name, int absent) const {
    const std::string& value = Text(name);
    return value.empty() ? absent : std::atoi(value.c_str());
}

COLORREF Attributes::Color(std::string_view name, COLORREF absent) const {
    const std::string& value = Text(name);
    return value.empty() ? absent : ParseColor(value);
}

RECT Attributes::Rect(std::string_view name, int absent) const {
    const std::string& value = Text(name);
    return value.empty() ? RECT{absent, absent, absent, absent} : ParseRect(value);
}

POINT Attributes::Pair(std::string_view name, int absent) const {
    const std::string& value = Text(name);
    return value.empty() ? POINT{absent, absent} : ParsePair(value);
}

Layout Attributes::Place() const {
    const auto position = [&](const char* name) { return Text(name) == "center" ? Layout::c_center : Number(name); };
    return {position("left"), Number("right"), position("top"), Number("bottom"), Number("width"), Number("height")};
}

Picture Attributes::Image(std::string_view name) const {
    return Resources().GetImage(Text(name));
}

HFONT Attributes::Font() const {
    return Resources().GetFont(Text("font"));
}

HCURSOR Attributes::Cursor() const {
    return Resources().GetCursor(Text("cursor"));
}

}  // namespace skin

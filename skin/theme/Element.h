#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "skin/theme/Image.h"
#include "skin/theme/Values.h"

namespace skin {

// The attributes of a piece of the theme document. Whoever asks knows the form, and what holds when it is empty.
class Attributes {
public:
    void Set(std::string name, std::string value) { m_values[std::move(name)] = std::move(value); }
    void SetColor(std::string name, COLORREF color) { Set(std::move(name), ColorText(color)); }

    const std::string& Text(std::string_view name) const;
    bool Has(std::string_view name) const { return !Text(name).empty(); }
    bool IsTrue(std::string_view name) const { return Text(name) == "true"; }
    bool IsNotFalse(std::string_view name) const { return Text(name) != "false"; }
    int Number(std::string_view name, int absent = 0) const;
    COLORREF Color(std::string_view name, COLORREF absent = 0) const;
    // A colour of grounds and lines: those follow the shift of hue, saturation and brightness.
    COLORREF Shade(std::string_view name, COLORREF absent = 0) const { return AdjustColorHSB(Color(name, absent)); }
    RECT Rect(std::string_view name, int absent) const;
    POINT Pair(std::string_view name, int absent = 0) const;
    Layout Place() const;

    // What the attribute names in the loaded skin.
    Picture Image(std::string_view name) const;
    HFONT Font() const;
    HCURSOR Cursor() const;

private:
    std::map<std::string, std::string, std::less<>> m_values;
};

// A light drawn element: its description, with those of its children.
struct DirectUI_ItemDesc : Attributes {
    enum Kind { TEXT, IMAGE, LINE, RECTANGLE, ANIMATE, EVENT_ITEM, DRAW_ITEM };
    Kind kind = TEXT;
    std::vector<DirectUI_ItemDesc> children;
};

// The look of one kind of control under one name. Attributes of other children than "attribute" are kept as
// "btnclose.picNormal".
struct CSkinElement : Attributes {
    std::string kind;
    std::string id;
    Layout layout;
    std::vector<DirectUI_ItemDesc> items;
};

}  // namespace skin

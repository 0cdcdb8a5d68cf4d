// Fields, lists, and the bars of all kinds.
#include <cstdlib>

#include "skin/draw/Skin.h"

namespace {

// Four states, without the focus that push buttons have. Slider thumbs and header items loop over
// the first three only, so they get no disabled pictures.
constexpr const char* c_states[] = {"Normal", "Over", "Down", "Disable"};
constexpr const char* c_signs[] = {"second", "accent", "accent", "disabled"};  // arrows and icons, by state

// Without a ground of their own, buttons in fields show that of the field.
Argb Ground(const Skin& skin, int state, Argb resting = 0) {
    // States 0 and 3, normal and disabled, get the resting colour; its default 0 is fully
    // transparent in ARGB.
    return state == 1 ? skin["hovered"] : state == 2 ? skin["pressed"] : resting;
}

// One pixel on each side. The middle is left clear, so what lies under a frame shows.
Sheet Ring(int size, Argb color) {
    return Sheet(size, size)
        .Fill(0, 0, size, 1, color)
        .Fill(0, size - 1, size, 1, color)
        .Fill(0, 0, 1, size, color)
        .Fill(size - 1, 0, 1, size, color);
}

Sheet Separator(const Skin& skin) {
    return Sheet(1, 14, skin["line"]);
}

// Everything sits in cells of 16 x 16. The top row holds the up arrow in columns 0 to 3, the down
// arrow in 4 to 7 and the upright thumb in 8 to 11, one column per state; the second row holds
// left, right and the lying thumb likewise. The other cells show the bare track. side is a prefix
// for colour names, empty for the paper set, while track is a full name.
void ScrollSheet(Skin& skin, const std::string& id, const std::string& side, const std::string& track) {
    const Argb arrows[] = {skin[side + "second"], skin[side + "text"], skin[side + "text"], skin[side + "disabled"]};
    const Argb thumbs[] = {skin[side + "thumb"], skin[side + "thumb_hovered"], skin[side + "thumb_pressed"], 0};
    Sheet sheet(240, 48, skin[track]);
    for (int state = 0; state < 4; ++state) {
        const int x = 16 * state;
        // For state 2, x is 32: the up arrow stands at 40, 8 and the down arrow four cells
        // further, at 104, 8.
        sheet.Arrow(Way::Up, x + 8, 8, arrows[state]).Arrow(Way::Down, x + 72, 8, arrows[state]);
        sheet.Arrow(Way::Left, x + 8, 24, arrows[state]).Arrow(Way::Right, x + 72, 24, arrows[state]);
        // A thumb is 8 pixels across in a cell of 16, which leaves 4 of track on either side.
        sheet.Round(x + 132, 0, 8, 16, 4, thumbs[state]).Round(x + 128, 20, 16, 8, 4, thumbs[state]);
    }
    skin.Picture(id, sheet);
}

// 5 x 4: the usual arrow would touch the edges of half a field.
Sheet SpinArrow(Way way, Argb ground, Argb color) {
    Sheet up(16, 10, ground);
    // The tip is at x 7, y 3, and each step outwards goes one down, to y 5 at x 5 and x 9. Columns
    // are two pixels high, so the arrow covers rows 3 to 6.
    for (int x = -2; x <= 2; ++x)
        up.Fill(7 + x, 3 + std::abs(x), 1, 2, color);
    // Only the arrow up is drawn. Down and right start from its mirror image; left and right are
    // then turned, which makes 16 x 10 into 10 x 16.
    const Sheet upright = way == Way::Up || way == Way::Left ? up : up.UpsideDown();
    return way == Way::Up || way == Way::Down ? upright : upright.Turned();
}

void AddSpinButton(Skin& skin) {
    Attributes look;
    for (const auto& [name, way] :
         {std::pair("Left", Way::Left), {"Right", Way::Right}, {"Top", Way::Up}, {"Bottom", Way::Down}}) {
        for (int state = 0; state < 4; ++state) {
            // The disabled state is spelled Disble for three sides and Disable for the right one,
            // as in bmpTopDisble and bmpRightDisable. The pictures are named with the same key.
            const std::string key = name + std::string(state == 3 && way != Way::Right ? "Disble" : c_states[state]);
            const Sheet sheet = SpinArrow(way, Ground(skin, state, skin["head"]), skin[c_signs[state]]);
            look.emplace_back("bmp" + key, skin.Picture("spin." + key, sheet));
        }
    }
    skin.Element("spinbutton", "spinbutton", look);
}

void AddSlider(Skin& skin) {
    Attributes look{{"drawSize", "true"}, {"channelOffset", "2"}};
    // Registers a part twice, as drawn for lying sliders and turned for upright ones:
    // channelHorizNormal and channelVertNormal, for instance.
    const auto bothWays = [&](const std::string& part, const std::string& state, const Sheet& sheet) {
        look.emplace_back(part + "Horiz" + state, skin.Picture("slider." + part + state, sheet));
        look.emplace_back(part + "Vert" + state, skin.Picture("slider." + part + state + ".upright", sheet.Turned()));
    };
    bothWays("channel", "Normal", Sheet(16, 4).Round(0, 0, 16, 4, 2, skin["line"]));
    bothWays("channel", "Active", Sheet(16, 4).Round(0, 0, 16, 4, 2, skin["accent"]));
    for (int state = 0; state < 3; ++state) {
        Sheet thumb(12, 18);
        thumb.Box(3, skin["accent"], Ground(skin, state, skin["ground"]));
        // Two grip lines of 6 pixels, centred in height: 6 + 6 + 6 = 18.
        bothWays("thumb", c_states[state],
                 thumb.Fill(5, 6, 1, 6, skin["focus_inner"]).Fill(7, 6, 1, 6, skin["focus_inner"]));
    }
    skin.Element("slider", "slider", look);
}

void AddProgress(Skin& skin) {
    Attributes look{{"drawStyle", "draw9grid"},
                    {"borderOffset", "(3,3,3,3)"},
                    {"activeOffset", "1"},
                    {"showText", "true"},
                    {"textColor", "#text"}};
    for (const auto& [state, color] : {std::pair("Normal", "soft_line"), {"Active", "progress"}}) {
        // Unlike the slider's, this picture serves both directions unturned.
        const std::string picture =
            skin.Picture(std::string("progress.") + state, Sheet(9, 14).Round(0, 0, 9, 14, 2, skin[color]));
        look.emplace_back(std::string("channelHoriz") + state, picture);
        look.emplace_back(std::string("channelVert") + state, picture);
    }
    skin.Element("progress", "progress", look);
}

void AddTabs(Skin& skin) {
    Attributes look{{"borderColor", "#line"},
                    {"pageColor", "#odd_row"},
                    {"itemTextNormalColor", "#second"},
                    {"itemTextCheckedColor", "#text"},
                    {"pushbuttonSkinLabel", "button"}};
    // The empty row on top makes a resting tab one pixel lower than the chosen one; the short line
    // at x 15 parts it from its neighbour.
    const Sheet resting = Sheet(16, 24).Fill(0, 1, 16, 23, skin["head"]).Fill(15, 6, 1, 12, skin["line"]);
    // The line colour is laid down whole and then covered from x 1 to 14, which leaves a border
    // left and right. No line closes the lower edge: the page is odd_row too, so the chosen tab
    // runs into it.
    const Sheet chosen =
        Sheet(16, 24, skin["line"]).Fill(1, 0, 14, 24, skin["odd_row"]).Fill(0, 0, 16, 2, skin["accent"]);
    for (const auto& [state, sheet] : {std::pair("Normal", resting), {"Checked", chosen}}) {
        // The sheets are drawn for tabs on top. The other sides are derived so that the accent
        // strip stays away from the page.
        for (const auto& [side, turned] : {std::pair("Top", sheet),
                                           {"Bottom", sheet.UpsideDown()},
                                           {"Left", sheet.Turned()},
                                           {"Right", sheet.UpsideDown().Turned()}}) {
            const std::string key = std::string(side) + state;
            look.emplace_back("itemBackground" + key + "Image", skin.Picture("tab." + key, turned));
        }
    }
    skin.Element("tabctrl", "tabctrl", look);
}

// For bars of the market side.
void AddDarkCombo(Skin& skin) {
    Attributes look{
        {"bmpFrameNormal", skin.Picture("combo.dark.frame", Ring(12, skin["market.button_edge"]))},
        {"bmpFrameOver", skin.Picture("combo.dark.frame.Over", Ring(12, skin["market.button_edge_hovered"]))},
        {"bmpScrollbar", "scroll.market"},
        {"borderColor", "#market.button_edge"},
        {"textColor", "#market.text"},
        {"backgroundColor", "#market.button"},
        {"itemHeight", "22"}};
    constexpr const char* signs[] = {"market.second", "market.white", "market.white", "market.disabled"};
    // There is no ground by state as in AddFields; only the colour of the arrow changes.
    for (int state = 0; state < 4; ++state)
        look.emplace_back(std::string("bmpButton") + c_states[state],
                          skin.Picture(std::string("combo.dark.") + c_states[state],
                                       Sheet(17, 17).Arrow(Way::Down, 8, 8, skin[signs[state]])));
    skin.Element("combobox", "combobox.dark", look);
}

}  // namespace

void AddFields(Skin& skin) {
    // Shared as a base: edits take it as it is, while combo boxes and date fields add their
    // buttons to a copy.
    const Attributes field{{"bmpFrameNormal", skin.Picture("field.Normal", Ring(12, skin["line"]))},
                           {"bmpFrameOver", skin.Picture("field.Over", Ring(12, skin["accent"]))},
                           {"bmpScrollbar", "scroll.paper"},
                           {"borderColor", "#line"},
                           {"textColor", "#text"},
                           {"backgroundNormalColor", "#ground"},
                           {"backgroundDisableColor", "#face"}};
    for (const char* kind : {"edit", "richedit", "hotkey", "ipaddress"})
        skin.Element(kind, kind, field);
    skin.Element("edit", "searchedit", field);

    Attributes combo = field + Attributes{{"itemHeight", "22"}, {"fieldHeight", "23"}}, date = field;
    for (int state = 0; state < 4; ++state) {
        const std::string name = c_states[state];
        const Argb ground = Ground(skin, state), sign = skin[c_signs[state]];
        combo.emplace_back("bmpButton" + name,
                           skin.Picture("combo." + name, Sheet(17, 17, ground).Arrow(Way::Down, 8, 8, sign)));
        // An icon of 16 placed at 1, 1 leaves a margin of one pixel in 18 x 18.
        date.emplace_back(
            "bmpButton" + name,
            skin.Picture("date." + name, Sheet(18, 18, ground).Draw(skin.IconOf("calendar"), 1, 1, sign)));
    }
    skin.Element("combobox", "combobox", combo);
    AddDarkCombo(skin);
    skin.Element("datetime", "datetime", date);
    AddSpinButton(skin);
    AddSlider(skin);
    AddProgress(skin);
}

void AddLists(Skin& skin) {
    // Leaves out the ground of hovered and checked rows, because the tree sets pictures for them
    // where the other lists set colours.
    const Attributes list{{"drawItem", "true"},
                          {"itemHeight", "22"},
                          {"bmpScrollbar", "scroll.paper"},
                          {"borderColor", "#line"},
                          {"backgroundColor", "#ground"},
                          {"itemTextNormalColor", "#text"},
                          {"itemTextOverColor", "#text"},
                          {"itemTextCheckedColor", "#text"}};
    const Attributes rows =
        list + Attributes{{"itemBackgroundOverColor", "#hovered"}, {"itemBackgroundCheckedColor", "#selected"}};
    skin.Element("listbox", "listbox", rows);
    for (const char* id : {"listview", "listview.FormulaFunType"})
        skin.Element(
            "listview", id,
            rows + Attributes{
                       {"itemBackgroundColor1", "#odd_row"}, {"gridColor", "#soft_line"}, {"headSkinLabel", "header"}});
    skin.Element(
        "tree", "tree",
        list + Attributes{
                   {"itemBackgroundOverImage", skin.Picture("row.Over", Sheet(16, 22, skin["hovered"]))},
                   {"itemBackgroundCheckedImage", skin.Picture("row.Checked", Sheet(16, 22, skin["selected"]))},
                   {"expandImage", skin.Picture("tree.shut", Sheet(12, 12).Arrow(Way::Right, 7, 6, skin["second"]))},
                   {"collapseImage", skin.Picture("tree.open", Sheet(12, 12).Arrow(Way::Down, 5, 6, skin["second"]))}});

    // The separator is registered here, and AddBars refers to it by name for tool bars and status
    // bars.
    Attributes header{{"itemHeight", "24"},
                      {"border9grid", "(2,2,2,2)"},
                      {"imageSeparator", skin.Picture("separator", Separator(skin))}};
    for (int state = 0; state < 3; ++state) {
        const std::string name = c_states[state];
        // The height equals itemHeight, and the line takes the last row, 23.
        const Sheet sheet = Sheet(16, 24, Ground(skin, state, skin["head"])).Fill(0, 23, 16, 1, skin["line"]);
        header.emplace_back("itemBackground" + name + "Image", skin.Picture("header." + name, sheet));
        header.emplace_back("itemText" + name + "Color", state ? "#accent" : "#text");
    }
    skin.Element("header", "header", header);
    AddTabs(skin);
}

void AddBars(Skin& skin) {
    // Fields and lists refer to these two by name, so an id can't be changed here alone.
    ScrollSheet(skin, "scroll.paper", "", "track");
    ScrollSheet(skin, "scroll.market", "market.", "market.face");
    Sheet grip(10, 10);
    for (int y = 0; y < 3; ++y) {
        // A triangle towards the lower right: one dot in the first row, at x 8, then two, then
        // three. Dots are 2 wide and start every 4 pixels, so the last one ends at 10.
        for (int x = 2 - y; x < 3; ++x)
            grip.Fill(4 * x, 4 * y, 2, 2, skin["disabled"]);
    }
    skin.Picture("grip", grip);
    skin.Element("scrollbar", "scrollbar", {{"bmpScrollbar", "scroll.paper"}, {"imageSizebox", "grip"}});
    skin.Element("comwnd", "comwnd",
                 {{"bmpScrollbar", "scroll.market"}, {"borderColor", "#market.line"}, {"backgroundColor", "#face"}});

    // Drawn for lying bars, with the line on top; upright bars get the turned copy.
    const Sheet ground = Sheet(8, 26, skin["head"]).Fill(0, 0, 8, 1, skin["line"]);
    const std::string lying = skin.Picture("bar", ground), upright = skin.Picture("bar.upright", ground.Turned());
    const Attributes bar{{"backgroundColor", "#head"}, {"textColor", "#text"}};
    skin.Element(
        "toolbar", "toolbar",
        bar + Attributes{
                  {"bmpButtonOver", skin.Picture("tool.Over", Sheet(15, 15).Box(2, skin["accent"], skin["hovered"]))},
                  {"bmpButtonDown", skin.Picture("tool.Down", Sheet(15, 15).Box(2, skin["accent"], skin["pressed"]))},
                  {"imageSeparatorHoriz", "separator"},
                  {"imageSeparatorVert", skin.Picture("separator.lying", Separator(skin).Turned())}});
    // Rebars and control bars take the same two pictures, but the attribute names begin with image
    // for the one and with bmp for the other.
    skin.Element("rebar", "rebar", bar + Attributes{{"imageBackgroundHoriz", lying}, {"imageBackgroundVert", upright}});
    skin.Element("controlbar", "controlbar",
                 bar + Attributes{{"bmpBackgroundHoriz", lying}, {"bmpBackgroundVert", upright}});
    skin.Element(
        "statusbar", "statusbar",
        bar + Attributes{{"bmpBackground", lying}, {"imageSeparator", "separator"}, {"imageSizelogo", "grip"}});
}

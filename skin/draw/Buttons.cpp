// Push buttons, icon buttons, boxes and texts.
#include <array>

#include "skin/draw/Skin.h"

namespace {

// These end the names of attributes and pictures. The enum below and each Coats table follow the
// same order.
constexpr const char* c_states[] = {"Normal", "Over", "Down", "Disable", "Focus"};
enum { NORMAL, OVER, DOWN, DISABLED, FOCUSED };

// Names of colours, not the colours themselves. edge, fill and innerLine are looked up in the skin
// to draw with, while text goes into the attributes as a reference with "#" in front. Without an
// innerLine there is only the one border.
struct Coat {
    const char *edge, *fill, *text;
    const char* innerLine = nullptr;
};
using Coats = std::array<Coat, 5>;  // by state

constexpr Coats c_plain{{{"line", "ground", "text"},
                         {"accent", "hovered", "text"},
                         {"accent_pressed", "pressed", "text"},
                         {"soft_line", "face", "disabled"},
                         {"accent", "ground", "text", "focus_inner"}}};
// Focused has the same edge, fill and text as normal here, so the inner line alone tells them
// apart.
constexpr Coats c_accent{{{"accent", "accent", "ground"},
                          {"accent_hovered", "accent_hovered", "ground"},
                          {"accent_pressed", "accent_pressed", "ground"},
                          {"soft_line", "soft_line", "disabled"},
                          {"accent", "accent", "ground", "focus_on_accent"}}};
// No inner lines: focus shows in the edge colour alone.
constexpr Coats c_dark{{{"market.button_edge", "market.button", "market.text"},
                        {"market.button_edge_hovered", "market.button_hovered", "market.white"},
                        {"market.pressed", "market.pressed", "market.white"},
                        {"market.line", "market.face", "market.disabled"},
                        {"market.focused", "market.button", "market.text"}}};

// Registers a picture per state under name.state and returns the attributes that refer to them. No
// element is made here, so one set of pictures serves all the ids the caller gives it to.
Attributes PushButton(Skin& skin, const std::string& name, const Coats& coats) {
    Attributes look{{"border9grid", "(4,4,4,4)"}, {"textOffset", "(0,0)"}};
    for (int state = NORMAL; state <= FOCUSED; ++state) {
        const Coat& coat = coats[state];
        const std::string stateName = c_states[state];
        // The grid keeps 4 pixels at each side, so of 15 x 23 the middle 7 x 15 is what stretches.
        Sheet sheet(15, 23);
        sheet.Box(3, skin[coat.edge], skin[coat.fill]);
        // One pixel inside the edge all round: 15 - 2 = 13 and 23 - 2 = 21.
        if (coat.innerLine)
            sheet.Framed(1, 1, 13, 21, 2, skin[coat.innerLine], skin[coat.fill]);
        look.emplace_back("pic" + stateName, skin.Picture(name + "." + stateName, sheet));
        look.emplace_back("text" + stateName + "Color", std::string("#") + coat.text);
    }
    return look;
}

// The size in the markup comes from the sheet, so it follows when a drawing changes its size.
std::string Centered(const std::string& picture, const Sheet& sheet, const char* state, const char* top = "center") {
    return Tag("image", {{"picFile", picture},
                         {"state", state},
                         {"left", "center"},
                         {"top", top},
                         {"width", std::to_string(sheet.Width())},
                         {"height", std::to_string(sheet.Height())}});
}

// lit is the icon's colour for both hovered and pressed; only the grounds differ between the two.
struct IconTints {
    const char *normal, *lit, *disabled, *hoveredGround, *pressedGround;
};
constexpr IconTints c_marketIcon{"market.icon", "market.white", "market.disabled", "market.hovered", "market.pressed"};
constexpr IconTints c_closeIcon{"market.third", "market.white", "market.disabled", "market.bad", "market.pressed"};
constexpr IconTints c_paperIcon{"text", "accent", "disabled", "hovered", "pressed"};

// An icon on nothing; a box appears under it when it is hovered. The text of such a button is not shown.
void IconButton(Skin& skin, const std::string& id, const std::string& icon, const IconTints& tints) {
    std::string images;
    // The first pair spells its type out so that the list has one; the others can then be bare
    // braces.
    for (const auto& [state, tint] :
         {std::pair("normal", tints.normal), {"over,down", tints.lit}, {"disable", tints.disabled}}) {
        // The tint is part of the name because one icon is drawn in several: "close" comes as
        // icon.close.text and as icon.close.market.third.
        const Sheet sheet = Sheet(16, 16).Draw(skin.IconOf(icon), 0, 0, skin[tint]);
        images += Centered(skin.Picture("icon." + icon + "." + tint, sheet), sheet, state);
    }
    const auto ground = [&](const std::string& tint) {
        return skin.Picture("ground." + tint, Sheet(15, 15).Round(0, 0, 15, 15, 2, skin[tint]));
    };
    skin.Element("button", id,
                 {{"picOver", ground(tints.hoveredGround)},
                  {"picDown", ground(tints.pressedGround)},
                  {"border9grid", "(4,4,4,4)"},
                  {"showText", "false"}},
                 images);
}

// Lies over the QR code, which shines through.
void QrCover(Skin& skin, const std::string& id, const std::string& icon, const char* color) {
    const Sheet sign = Sheet(32, 32).Draw(skin.IconOf(icon), 0, 0, skin[color], 2);
    // The mask caps the alpha at E6, 230 of 255 or about nine tenths, and leaves red, green and
    // blue as they are.
    skin.Element("button", id,
                 {{"picNormal", skin.Picture("qr.cover", Sheet(12, 12, skin["ground"] & 0xE6FFFFFF))},
                  {"textOffset", "(0,0)"},
                  {"textNormalColor", "#text"},
                  {"textOverColor", "#accent"},
                  {"textDownColor", "#accent"},
                  {"textFocusColor", "#text"},
                  {"textDisableColor", "#text"}},
                 Centered(skin.Picture("qr." + icon, sign), sign, "all", "26"));
}

// The size is part of the picture's name, so the two buttons of 54 share one name and drawing, and
// the one of 22 keeps its own.
void LogoButton(Skin& skin, const std::string& id, int size) {
    Sheet logo(size, size);
    DrawLogo(skin, logo, size * 0.08, 0, size);
    skin.Element("button", id, {{"showText", "false"}},
                 Centered(skin.Picture("logo" + std::to_string(size), logo), logo, "all"));
}

// One column at a time, each two pixels high: y runs 5, 6, 7 for x 3 to 5 and then 6, 5, 4, 3 up
// to x 9, so the tick turns at its lowest point, x 5.
void DrawTick(Sheet& sheet, Argb color) {
    for (int x = 3; x <= 9; ++x)
        sheet.Fill(x, x <= 5 ? x + 2 : 12 - x, 1, 2, color);
}

// Makes a picture for off and one for on in each state, all named after id: radiobutton and
// radio.custom are of one kind and would otherwise share names.
void Boxes(Skin& skin, const std::string& kind, const std::string& id, bool isDark) {
    // Not c_states, as the disabled state is spelled differently in these attributes. The order is
    // the same, so the enum serves here too.
    constexpr const char* c_boxStates[] = {"Normal", "Over", "Down", "Disible", "Focus"};
    constexpr const char* c_marks[] = {"accent", "accent_hovered", "accent_pressed", "line", "accent_pressed"};
    constexpr const char* c_edges[] = {"box_edge", "accent", "accent", "line", "accent"};
    constexpr const char* c_darkEdges[] = {"market.button_edge_hovered", "market.focused", "market.focused",
                                           "market.line", "market.focused"};
    const bool isRound = kind == "radiobutton";
    Attributes look;
    for (int state = NORMAL; state <= FOCUSED; ++state) {
        const Coat& coat = (isDark ? c_dark : c_plain)[state];
        // On the dark side one mark colour serves all states but the disabled, which falls back on
        // c_marks.
        const Argb mark = skin[isDark && state != DISABLED ? "market.accent_line" : c_marks[state]];
        const Argb edge = skin[(isDark ? c_darkEdges : c_edges)[state]],
                   fill = skin[isDark ? "market.ground" : coat.fill];
        // A radius of 6.5 is half of 13 and makes the box a circle.
        const Sheet off = Sheet(13, 13).Box(isRound ? 6.5 : 2, edge, fill);
        Sheet on(13, 13);
        if (isRound) {
            // The dot is centred: 3.5 + 6 + 3.5 = 13.
            on.Box(6.5, mark, fill).Round(3.5, 3.5, 6, 6, 3, mark);
        } else {
            on.Round(0, 0, 13, 13, 2, mark);
            if (state == FOCUSED)
                on.Box(2, skin["focus_inner"], mark);
            // The tick has to come last, since the box of the focused state would paint over it.
            DrawTick(on, skin["ground"]);
        }
        const std::string name = c_boxStates[state];
        look = look + Attributes{{"picUncheck" + name, skin.Picture(id + ".off." + name, off)},
                                 {"picChecked" + name, skin.Picture(id + ".on." + name, on)},
                                 {"text" + name + "Color", std::string("#") + coat.text}};
    }
    if (!isRound) {
        // The square is centred, 4 + 5 + 4 = 13. Radio buttons know no undecided state and get no
        // such picture.
        const Sheet undecided = Sheet(13, 13).Box(2, skin["box_edge"], skin["ground"]).Fill(4, 4, 5, 5, skin["accent"]);
        look.emplace_back("picIndeterminate", skin.Picture(id + ".undecided", undecided));
    }
    skin.Element(kind, id, look);
}

}  // namespace

// Each of the three push button looks is drawn once and then given to a list of ids. An id that
// needs more, such as the login button, adds attributes to a copy.
void AddButtons(Skin& skin) {
    const Attributes plain = PushButton(skin, "button", c_plain), accent = PushButton(skin, "accent", c_accent),
                     dark = PushButton(skin, "dark", c_dark);
    for (const char* id : {"button", "login.btn.register", "small.keyboard.btn", "big.keyboard.btn"})
        skin.Element("button", id, plain);
    // By control id: 确定 and 是 stand out in every dialog.
    for (const char* id : {"1", "6", "1009", "1010", "askuser.queren", "update.queren"})
        skin.Element("button", id, accent);
    skin.Element("button", "login.btn.login", accent + Attributes{{"font", "letters18"}, {"cursor", "hand"}});
    for (const char* id : {"ad.btn.confirm", "ad.btn.cancel", "ad.btn.exchangecode", "askuser.quxiao"})
        skin.Element("button", id, dark);

    for (const char* icon : {"back", "forward", "close"})
        IconButton(skin, std::string(icon) + ".btn.htmlbrowser", icon, c_paperIcon);
    IconButton(skin, "refresh.btn.toolbar", "refresh", c_paperIcon);
    // The names in the ids are not those of the icons: left and right borrow the arrows of back
    // and forward.
    for (const auto& [name, icon] : {std::pair("left", "back"),
                                     {"leftbig", "leftbig"},
                                     {"right", "forward"},
                                     {"rightbig", "rightbig"},
                                     {"play", "play"},
                                     {"stop", "stop"}})
        IconButton(skin, std::string(name) + ".btn.toolbar", icon, c_marketIcon);
    for (const char* id : {"ad.btn.close", "message.btn.close", "login.btn.close", "askuser.close"})
        IconButton(skin, id, "close", c_closeIcon);

    QrCover(skin, "login.btn.expirqr", "refresh", "accent");
    QrCover(skin, "login.btn.scanqr", "check", "market.good");
    LogoButton(skin, "askuser.logo", 22);
    LogoButton(skin, "askuser.pic", 54);
    LogoButton(skin, "update.pic", 54);

    Boxes(skin, "checkbutton", "checkbutton", false);
    Boxes(skin, "radiobutton", "radiobutton", false);
    Boxes(skin, "radiobutton", "radio.custom", true);
    skin.Element("groupbutton", "groupbutton",
                 {{"textColor", "#second"}, {"borderColor", "#line"}, {"borderRound", "4"}});
}

void AddTexts(Skin& skin) {
    struct Text {
        const char *id, *color;
        const char* font = "";  // the window's own
    };
    // Colours here carry their "#" already, unlike those in Coat, since they go into the
    // attributes as they are.
    constexpr Text c_texts[] = {
        {"static", "#text"},
        {"static2", "#second", "letters15"},
        {"static3", "#rise"},
        {"static5", "#accent"},
        {"static7", "#second"},
        {"static8", "#accent", "letters15"},
        {"static9", "#second"},
        {"static10", "#second"},
        {"redstatic", "#rise"},
        {"whitestatic", "#market.white"},
        {"bigfontstatic", "#text", "letters16"},
        {"redbigboldfontstatic", "#rise", "letters16.bold"},
        {"login.btn.bg", "#orange"},
        {"login.btn.timebg", "#disabled"},
    };
    for (const Text& text : c_texts)
        skin.Element("static", text.id,
                     {{"textColor", text.color}, {"textDisableColor", "#disabled"}, {"font", text.font}});
    // A plain bar: it has no attributes of its own and consists of the rectangle alone.
    skin.Element("static", "login.linebg", {},
                 Tag("rectangle", {{"fillColor", "#accent"}, {"borderColor", "#accent"}, {"round", "(2,2)"}}));
}

// Frames, menus, and the pictures that other modules load by their file names.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "skin/draw/Skin.h"

namespace {

// The size of the sheet behind each notice; UpdaterLine and the band of "notice.ask" are measured
// on it.
constexpr int c_noticeWidth = 536, c_noticeHeight = 309;

// Writes four pictures, one for each state, and answers the tag that names them: for "close" a
// btnclose with picNormal to picDisable. The caller puts it into a window's element; without that
// the pictures would have ids but no user here.
std::string CaptionButton(Skin& skin, const std::string& icon, const char* hovered, const char* offset) {
    // The three arrays run in step, one entry for each state. A ground of 0 is fully transparent
    // and draws nothing.
    const Argb grounds[] = {0, skin[hovered], skin["market.pressed"], 0};
    const char* signs[] = {"market.text", "market.white", "market.white", "market.third"};
    const char* states[] = {"Normal", "Over", "Down", "Disable"};
    Attributes look{{"offset", offset}};
    for (int state = 0; state < 4; ++state) {
        // The chain answers a reference to the temporary sheet, so it is copied into a Sheet of
        // its own before that is gone. At 6, 3 an icon of 16 x 16 stands in the middle.
        const Sheet sheet =
            Sheet(28, 22).Round(0, 0, 28, 22, 2, grounds[state]).Draw(skin.IconOf(icon), 6, 3, skin[signs[state]]);
        look.emplace_back(std::string("pic") + states[state],
                          skin.Picture("caption." + icon + "." + states[state], sheet));
    }
    return Tag("btn" + icon, look);
}

// One pixel of edge around a caption in rows 1 to 31 and a face in rows 32 to 58. AddWindows
// states the same measures as captionHeight 31 and borderOffset (1,32,1,1), so the two have to
// change together.
Sheet FrameSheet(const Skin& skin, const char* edge, const char* caption) {
    return Sheet(40, 60, skin[edge]).Fill(1, 1, 38, 31, skin[caption]).Fill(1, 32, 38, 27, skin["face"]);
}

// The ground of the updater's windows, in the flat colours that their texts stand on: lighter in a band at the top.
Sheet NoticeSheet(const Skin& skin, int bandHeight) {
    Sheet sheet(c_noticeWidth, c_noticeHeight, skin["market.line"]);
    sheet.Fill(1, 1, c_noticeWidth - 2, c_noticeHeight - 2, skin["market.ground"]);
    // A height of 112 covers rows 1 to 112, inside the edge; 0 leaves the plain ground.
    if (bandHeight > 0)
        sheet.Fill(1, 1, c_noticeWidth - 2, bandHeight, 0xFF222222);
    return sheet;
}

// `picture` is an id from Skin::Picture, and `items` are finished tags that follow the background.
// Their colour names are checked by Element as well.
void Notice(Skin& skin, const std::string& id, const std::string& picture, const std::string& items = {}) {
    skin.Element("window", id, {{"bmpScrollbar", "scroll.market"}},
                 Tag("background", {{"picFile", picture},
                                    {"drawStyle", "stretchBlt"},
                                    {"borderWidth", "(0,0,0,0)"},
                                    {"backgroundColor", "#market.ground"}}) +
                     items);
}

// Track and progress differ only in picture and width; the shared left and top make one lie
// exactly on the other.
std::string UpdaterLine(const std::string& picture, int width) {
    return Tag("image", {{"picFile", picture},
                         {"drawStyle", "bitStretchBlt"},
                         {"partOffset", "(3,3)"},
                         {"left", "160"},
                         {"top", "128"},
                         {"width", std::to_string(width)},
                         {"height", "6"}});
}

void DrawLogo(Sheet& sheet, double x, double y, double height, Argb left, Argb right) {
    // Both halves are drawn on a grid 39 wide and 46 high, then scaled by the height: 23 halves it
    // and gives a width of 19.5. Each outline repeats its first dot, because the filling counts
    // crossings of closed lines.
    const Icon first{{{{0, 0}, {10, 0}, {19.5, 28}, {15, 34}, {0, 0}}}, true};
    const Icon second{{{{30, 0}, {39, 0}, {20, 46}, {15.5, 36}, {30, 0}}}, true};
    sheet.Draw(first, x, y, left, height / 46).Draw(second, x, y, right, height / 46);
}

// x and y are the place within the first frame, which spans the whole picture.
struct Frame {
    int x, y;
    Sheet sheet;
};

// A GIF whose codes are all literal: the table is cleared before it would grow. See-through where the sheets are. The
// first frame gives the size; each next one lies over those before it.
std::string Gif(const std::vector<Frame>& frames) {
    // GIF stores numbers with the low byte first: 300 is 0x012C and becomes 2C 01. `frames` must
    // not be empty, as the first one is read for the size.
    const auto word = [](int value) { return std::string{static_cast<char>(value), static_cast<char>(value >> 8)}; };
    const auto sizeOf = [&](const Sheet& sheet) { return word(sheet.Width()) + word(sheet.Height()); };
    // With 128 colours a code has 8 bits, so each code is one whole byte and no bits need packing.
    // The two codes after the colours, 128 and 129, are clear and end.
    constexpr size_t c_colors = 128;
    constexpr char c_clear = '\x80', c_end = '\x81', c_hundredths = 10;
    // The flags announce no common palette, so each frame has to bring its own.
    std::string gif = "GIF89a" + sizeOf(frames.front().sheet) + std::string{'\x70', 0, 0};
    for (const auto& [x, y, sheet] : frames) {
        // Entry 0 is kept for see-through pixels; the control block below names it as the
        // transparent one.
        std::vector<Argb> palette{0};
        std::string codes;
        for (int i = 0; i < sheet.Width() * sheet.Height(); ++i) {
            const Argb pixel = sheet.Pixels()->Row(i / sheet.Width())[i % sheet.Width()];
            // Rounded so that the ground of the market side stays what it is.
            const Argb color = pixel >> 24 < 0x20 ? 0 : (pixel & 0xF8F8F8) | 0xFF020202;
            // A new colour gets the index one past the end, which is right once it has been
            // appended. When the palette is full, further colours take the last entry, 127.
            size_t index = std::ranges::find(palette, color) - palette.begin();
            if (index == palette.size() && index < c_colors)
                palette.push_back(color);
            // A decoder adds an entry from 130 on for almost each code, and at 256 codes would
            // widen to 9 bits. Clearing every 100 pixels stops it at about 228. The first clear
            // comes before the first pixel.
            if (i % 100 == 0)
                codes += c_clear;
            codes += static_cast<char>(std::min(index, c_colors - 1));
        }
        codes += c_end;
        // The table's size is fixed by the frame's header, so unused entries are filled up with
        // black.
        palette.resize(c_colors);
        // The 5 joins two flags: entry 0 is transparent, and the frame stays in place when the
        // next one comes. The delay is 10 hundredths of a second.
        gif += std::string{'\x21', '\xF9', 4, 5, c_hundredths, 0, 0, 0};
        // The last byte says that a palette of 2 to the power of 7 entries follows.
        gif += "," + word(x) + word(y) + sizeOf(sheet) + '\x86';
        for (const Argb color : palette)
            gif += {static_cast<char>(color >> 16), static_cast<char>(color >> 8), static_cast<char>(color)};
        // The smallest code size, 7 bits for 128 colours; codes start one bit wider.
        gif += 7;
        // Data goes in blocks of at most 255 bytes, each led by its length. The empty block after
        // the loop ends the frame.
        for (size_t at = 0; at < codes.size(); at += 255)
            gif += static_cast<char>(std::min<size_t>(255, codes.size() - at)) + codes.substr(at, 255);
        gif += '\0';
    }
    return gif + ';';
}

// Lets Fill do the blending on a single pixel, so the rounding is the same as elsewhere. `share`
// runs from 0 to 1: 0.7 becomes alpha 178, and 1 gives the colour unchanged. The pixel is read
// before the temporary sheet is gone.
Argb Mixed(Argb color, Argb ground, double share) {
    return *Sheet(1, 1, ground)
                .Fill(0, 0, 1, 1, (color & 0xFFFFFF) | static_cast<Argb>(share * 255) << 24)
                .Pixels()
                ->Row(0);
}

// What the updater draws over its window: the sign beside the caption, and a large one beside the progress, over which
// a light passes.
std::string UpdaterPicture(const Skin& skin) {
    // The larger sign's place and size in the window. The first frame reaches just to its lower
    // right corner, 120 x 134.
    constexpr int c_frames = 12, c_left = 74, c_top = 82, c_width = 46, c_height = 52;
    const Argb ground = skin["market.ground"];
    const auto drawLarge = [&](Sheet& sheet, int x, int y, int frame) {
        const auto lit = [&](const char* color, int late) {
            // Swings between 0.4 and 1 and comes round after 12 frames, so the last frame leads
            // back into the first. The right half is 3 frames late: in frame 0 the left one is at
            // 1 and the right one at 0.7.
            const double light = 0.7 + 0.3 * std::cos((frame - late) * 2 * std::numbers::pi / c_frames);
            return Mixed(skin[color], ground, light);
        };
        // The ground has to be opaque here. Later frames lie over earlier ones, and the old edges
        // would otherwise show around the new sign.
        sheet.Fill(x, y, c_width, c_height, ground);
        DrawLogo(sheet, x + 3, y + 2, c_height - 4, lit("market.logo_red", 0), lit("market.logo_orange", 3));
    };
    // Everything but the two signs stays see-through in the first frame.
    std::vector<Frame> frames{{0, 0, Sheet(c_left + c_width, c_top + c_height)}};
    DrawLogo(skin, frames[0].sheet, 14, 10, 23);
    drawLarge(frames[0].sheet, c_left, c_top, 0);
    // Later frames hold only the part that changes, 46 x 52, drawn at 0, 0 of their own sheet and
    // put in place by the frame's x and y.
    for (int frame = 1; frame < c_frames; ++frame) {
        frames.push_back({c_left, c_top, Sheet(c_width, c_height)});
        drawLarge(frames.back().sheet, 0, 0, frame);
    }
    return Gif(frames);
}

}  // namespace

// The form for other files, with the logo's colours from the table; the updater's light needs the
// one that takes colours.
void DrawLogo(const Skin& skin, Sheet& sheet, double x, double y, double height) {
    DrawLogo(sheet, x, y, height, skin["market.logo_red"], skin["market.logo_orange"]);
}

void AddWindows(Skin& skin) {
    // Built once and used by both windows below, so their pictures are written only once.
    const std::string frame =
        CaptionButton(skin, "close", "market.bad", "(6,5)") +
        CaptionButton(skin, "max", "market.button_edge", "(0,5)") +
        CaptionButton(skin, "restore", "market.button_edge", "(0,5)") +
        CaptionButton(skin, "min", "market.button_edge", "(0,5)") +
        Tag("background",
            {{"picFile", skin.Picture("window.active", FrameSheet(skin, "market.window_edge", "market.raised"))},
             {"picUnactiveFile",
              skin.Picture("window.inactive", FrameSheet(skin, "market.window_edge_inactive", "market.line"))},
             {"captionHeight", "31"},
             {"borderWidth", "(1,1,1,1)"},
             {"borderOffset", "(1,32,1,1)"},
             {"drawStyle", "nodraw"},
             {"backgroundColor", "#face"}});
    for (const char* id : {"window", "modelset"}) {
        skin.Element("window", id,
                     {{"font", "base"},
                      {"textColor", "#market.white"},
                      {"textUnactiveColor", "#market.third"},
                      {"bmpScrollbar", "scroll.paper"},
                      {"menuBarLabel", "menubar"}},
                     frame);
    }
    for (const char* id : {"loginMain", "loginMain2"})
        skin.Element("window", id, {}, Tag("background", {{"backgroundColor", "#ground"}}));
    skin.Element("window", "BlockMain", {{"bmpScrollbar", "scroll.market"}},
                 Tag("background", {{"backgroundColor", "#market.face"}}));

    // One ground serves twelve notices less the asking one: UpdateDlg and the ten steps of the
    // updater.
    const std::string notice = skin.Picture("notice", NoticeSheet(skin, 0));
    const std::string track = skin.Picture("updater.track", Sheet(12, 6).Round(0, 0, 12, 6, 3, skin["market.raised"]));
    const std::string done =
        skin.Picture("updater.done", Sheet(12, 6).Round(0, 0, 12, 6, 3, skin["market.accent_line"]));
    Notice(skin, "UpdateDlg", notice);
    Notice(skin, "AskUserNewDlg", skin.Picture("notice.ask", NoticeSheet(skin, 112)));
    // One window for each tenth: number 0 shows 30 pixels done, number 9 the full 300 of the
    // track.
    for (int tenth = 0; tenth < 10; ++tenth)
        Notice(skin, "updaterDlg" + std::to_string(tenth), notice,
               UpdaterLine(track, 300) + UpdaterLine(done, 30 * (tenth + 1)));
}

void AddMenus(Skin& skin) {
    skin.Element(
        "menu", "menu",
        {{"imageBackground",
          skin.Picture("menu", Sheet(16, 16).Box(0, skin["market.menu_edge"], skin["market.raised"]))},
         {"itemBackgroundOverImage", skin.Picture("menu.chosen", Sheet(16, 24, skin["market.accent"]))},
         {"imageSeparator", skin.Picture("menu.line", Sheet(16, 9).Fill(0, 4, 16, 1, skin["market.button_edge"]))},
         {"imagePupArrow", skin.Picture("menu.arrow", Sheet(16, 16).Arrow(Way::Right, 9, 8, skin["market.text"]))},
         {"itemTextNormalColor", "#market.text"},
         {"itemTextOverColor", "#market.white"},
         {"itemTextDisableColor", "#market.disabled"},
         {"itemKeyColor", "#market.third"},
         {"borderWidth", "(1,1,1,1)"},
         {"border9grid", "(25,1,1,1)"},
         {"font", "base"}});
    // The name serves as both the colour and the picture's id. The ids share the prefix "menubar."
    // with those of childButton, so a colour and an icon must not have the same name here.
    const auto box = [&](const std::string& color) {
        return skin.Picture("menubar." + color, Sheet(16, 22).Round(0, 0, 16, 22, 2, skin["market." + color]));
    };
    // Puts the three states side by side in one picture of 66 x 24, with a free row above and
    // below. The caption's buttons have a picture for each state instead.
    const auto childButton = [&](const std::string& icon) {
        constexpr int c_size = 22;
        const Argb grounds[] = {0, skin["market.hovered"], skin["market.pressed"]};
        Sheet states(3 * c_size, c_size + 2);
        // Each state starts 22 further right. An offset of 3 in the cell centres a 16 x 16 icon;
        // downwards it is 4 because of the free row.
        for (int state = 0; state < 3; ++state)
            states.Round(state * c_size, 1, c_size, c_size, 2, grounds[state])
                .Draw(skin.IconOf(icon), state * c_size + 3, 4, skin[state ? "market.white" : "market.second"]);
        return skin.Picture("menubar." + icon, states);
    };
    skin.Element("menubar", "menubar",
                 {{"backgroundColor", "#market.head"},
                  {"itemOverImage", box("hovered")},
                  {"itemDownImage", box("pressed")},
                  {"imageBtnMin", childButton("min")},
                  {"imageBtnRestore", childButton("restore")},
                  {"imageBtnClose", childButton("close")},
                  {"textNormalColor", "#market.second"},
                  {"textOverColor", "#market.white"},
                  {"textDownColor", "#market.white"},
                  {"textDisableColor", "#market.disabled"},
                  {"menubarHeight", "24"},
                  {"font", "base"}});
}

// The search picture also gets an id in the document through Picture, while the GIF is only a
// file.
void AddLoosePictures(Skin& skin) {
    skin.Picture("search_static", Sheet(16, 16).Draw(skin.IconOf("search"), 0, 0, skin["second"]));
    skin.WriteFile("Login/updater/updater.gif", UpdaterPicture(skin));
}

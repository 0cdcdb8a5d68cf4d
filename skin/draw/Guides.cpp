// What new users are shown once: a window of its own, and a page over the minute chart. Who shows them knows only the
// pictures, so their words are drawn here.
#include <algorithm>
#include <cmath>

#include "platform/mfc/Dc.h"
#include "skin/draw/Skin.h"

namespace {

// A pair to be written side by side: a key and its effect in Keys, a place and its contents in
// DrawWelcome.
struct Hint {
    const char *key, *text;
};

// One guide in the making. Shapes go through Canvas, words through Write, and Save comes last, as
// it encodes the pixels as they stand.
class Page {
public:
    Page(const Skin& skin, int width, int height) : m_skin(skin), m_sheet(width, height) {
        m_sheet.Box(0, skin["market.menu_edge"], skin["market.ground"]);
    }

    int Write(const char* text, int x, int y, int size, const std::string& color);  // answers its width
    void Panel(int x, int y, int width, int height, const char* title, const char* text, int size);
    int Keys(int x, int y, int size, std::initializer_list<Hint> hints);  // answers the bottom

    Sheet& Canvas() { return m_sheet; }
    // Goes through WriteFile, so an unchanged picture is left alone, and an encoding that yields
    // no bytes throws.
    void Save(const std::string& file) const {
        std::string bytes;
        CxImage::FromPixels(m_sheet.Pixels(), true).Encode(bytes, CXIMAGE_FORMAT_PNG);
        m_skin.WriteFile(file, bytes);
    }

private:
    // Only a reference: the skin has to outlive the page.
    const Skin& m_skin;
    Sheet m_sheet;
};

// White on black, the brightness of a pixel is what its letter covers of it.
int Page::Write(const char* text, int x, int y, int size, const std::string& color) {
    // A positive height is that of the whole character cell, so `size` includes the room above and
    // below the letters.
    CFont font;
    font.CreateFont(size, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, "微软雅黑");
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CFont* const oldFont = dc.SelectObject(&font);
    // Measured only after the font is selected, for the bitmap is made exactly as large as the
    // text.
    const CSize extent = dc.GetTextExtent(text);
    CBitmap bitmap;
    bitmap.CreateBitmap(extent.cx, extent.cy, 1, 32, nullptr);
    CBitmap* const oldBitmap = dc.SelectObject(&bitmap);
    dc.FillSolidRect(0, 0, extent.cx, extent.cy, RGB(0, 0, 0));
    dc.SetTextColor(RGB(255, 255, 255));
    dc.TextOut(0, 0, text);
    // The table's colours are opaque; their alpha is dropped to make room for the coverage of each
    // pixel.
    const Argb ink = m_skin[color] & 0xFFFFFF;
    // Green stands for the brightness: 0 gives alpha 0 and leaves the sheet as it is, 255 sets the
    // ink, 128 blends about half of it in.
    for (int row = 0; row < extent.cy; ++row) {
        for (int column = 0; column < extent.cx; ++column)
            m_sheet.Fill(x + column, y + row, 1, 1, Argb(GetGValue(dc.GetPixel(column, row))) << 24 | ink);
    }
    // Both go back before the destructors run, since GDI does not delete an object that is still
    // selected.
    dc.SelectObject(oldBitmap);
    dc.SelectObject(oldFont);
    return extent.cx;
}

// All offsets follow from `size`: with 24 the title stands 18 below the top, the text 60 below it
// and 20 high. The text is one line, neither wrapped nor cut at the panel's edge.
void Page::Panel(int x, int y, int width, int height, const char* title, const char* text, int size) {
    m_sheet.Fill(x, y, width, height, m_skin["market.line"]);
    m_sheet.Fill(x + 1, y + 1, width - 2, height - 2, m_skin["market.face"]);
    Write(title, x + size, y + size * 3 / 4, size, "market.white");
    Write(text, x + size, y + size * 5 / 2, size * 5 / 6, "market.second");
}

// With size 12 a row takes 27 pixels: a cap 84 wide and 21 high, then a gap of 6. Without hints
// the answer is `y` itself.
int Page::Keys(int x, int y, int size, std::initializer_list<Hint> hints) {
    const int row = size * 9 / 4, cap = size * 7;
    for (const Hint& hint : hints) {
        m_sheet.Framed(x, y, cap, row - size / 2, 3, m_skin["market.button_edge"], m_skin["market.button"]);
        Write(hint.key, x + size * 2 / 3, y + size / 4, size, "market.white");
        Write(hint.text, x + cap + size, y + size / 4, size, "market.text");
        y += row;
    }
    return y;
}

void DrawWelcome(const Skin& skin) {
    Page page(skin, 560, 312);
    // Starts at 1 and is 558 wide, so that the edge drawn by the constructor stays visible.
    page.Canvas().Fill(1, 1, 558, 55, skin["market.raised"]);
    DrawLogo(skin, page.Canvas(), 20, 16, 25);
    page.Write("欢迎使用", 56, 18, 20, "market.white");
    page.Write("几个按键，到哪里都快", 24, 72, 14, "market.second");
    // Six rows of 27 from 100 end at 262, just above the line at 270. One more row would run over
    // it.
    page.Keys(24, 100, 12,
              {{"代码 / 拼音", "直接键入，回车打开股票"},
               {"F5", "分时与K线互换"},
               {"F6", "自选股"},
               {"F10", "公司资料"},
               {"PgUp PgDn", "上一只、下一只"},
               {"Esc", "返回上一页"}});
    page.Write("各在何处", 316, 72, 14, "market.second");
    // The same start, the pitch of 27 and the 3 added to `y` are what Keys works out for size 12,
    // so both columns stand on common lines.
    int y = 100;
    for (const auto& [place, what] : std::initializer_list<Hint>{{"上方", "菜单与各页面的按钮"},
                                                                 {"左侧", "自选分组"},
                                                                 {"中间", "行情列表或图形"},
                                                                 {"右侧", "五档盘口与成交"},
                                                                 {"下方", "指数、消息与连接状态"}}) {
        page.Write(place, 316, y + 3, 12, "market.name");
        page.Write(what, 356, y + 3, 12, "market.text");
        y += 27;
    }
    page.Canvas().Fill(24, 270, 512, 1, skin["market.line"]);
    page.Write("点右上角关闭", 24, 283, 12, "market.third");
    // The path is relative to the skin's folder and leads out of it, to a folder beside it.
    page.Save("../Diagram/new_user_popup.png");
}

// Laid over the whole main window and scaled with it: large letters, and each part about where it stands.
void DrawMinuteGuide(const Skin& skin) {
    constexpr int c_left = 60, c_top = 130, c_width = 1180, c_height = 520;
    Page page(skin, 1920, 1080);
    DrawLogo(skin, page.Canvas(), 60, 36, 46);
    page.Write("看懂分时图", 130, 36, 36, "market.white");
    page.Panel(c_left, c_top, c_width, c_height, "走势", "白线是价格，黄线是当日均价；中间横线是昨收，上红下绿", 24);
    page.Canvas().Fill(c_left + 40, c_top + 330, 1100, 1, skin["market.button_edge"]);
    // Joins two neighbouring values by an upright stroke, so that steep parts have no gaps. The 2
    // added to the height keeps a level part visible. Values count downwards from the middle line:
    // a rise is negative.
    const auto join = [&](int x, double from, double to, const char* color) {
        const int top = static_cast<int>(std::min(from, to)), bottom = static_cast<int>(std::max(from, to));
        page.Canvas().Fill(c_left + 40 + x, c_top + 330 + top, 2, bottom - top + 2, skin[color]);
    };
    double price = 0, average = 0;
    for (int x = 0; x < 1100; ++x) {
        // Two waves and a slow climb. The value stays between -174 and 86, which is 286 to 546 on
        // the page: below the panel's text and above its lower edge at 650.
        const double next = -std::sin(x / 140.0) * 70 - std::sin(x / 32.0) * 16 - x * 0.08;
        // The running mean without a sum: at x = 0 it is the first value itself, later each value
        // moves it by its share of 1 / (x + 1).
        const double mean = average + (next - average) / (x + 1);
        // The average first, so that the price lies on top where they cross.
        join(x, average, mean, "market.name");
        join(x, price, next, "market.white");
        price = next;
        average = mean;
    }
    page.Panel(c_left, c_top + c_height + 20, c_width, 150, "成交量",
               "每分钟一根；鼠标点一下出现十字光标，左上小窗读数", 24);
    page.Panel(1280, c_top, 580, 320, "盘口", "五档买卖、最新价、涨跌停、量比与换手", 24);
    page.Panel(1280, c_top + 340, 580, 350, "成交", "逐笔成交；下方标签换成数值与财务", 24);
    // The panels of both columns end at 820, so the keys start 40 below, at 860. Two rows of 54
    // end at 968 and leave room for the closing words at 1016.
    const int y = c_top + c_height + 210;
    page.Keys(c_left, y, 24, {{"← →", "逐分钟移动光标"}, {"↑ ↓", "少看或多看几天"}});
    page.Keys(680, y, 24, {{"F5", "换到K线图"}, {"Tab", "只看上午或下午"}});
    page.Keys(1280, y, 24, {{"PgUp PgDn", "上一只、下一只"}, {"Esc", "返回"}});
    page.Write("点击任意处开始", 860, 1016, 24, "market.accent_line");
    page.Save("../GuideImage/fenshi.png");
}

}  // namespace

// Both pictures are written as plain files and get no id, so the document does not mention them.
void AddGuides(Skin& skin) {
    DrawWelcome(skin);
    DrawMinuteGuide(skin);
}

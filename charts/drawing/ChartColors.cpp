/*
 * Supplies the charts with colours, fonts and small pictures. The built-in rows fill one shared
 * table at its first use, and the user's settings are then laid over them; a reload repeats only
 * that second step. ChartColor and GetLineColor return references into this table, so what they
 * point to changes with a reload. Fonts and image lists are also made when first asked for and
 * stay owned here, so callers must not delete them.
 */
#include "charts/drawing/ChartColors.h"

#include <cstring>
#include <map>
#include <memory>

#include "config/FindSettings.h"
#include "helpers/text/Drawing.h"
#include "lang/Lexicana.h"
#include "platform/mfc/Dc.h"

int ChartOptionFlags = 0x254730F8;

namespace {

struct ColorRow {
    const char* name;
    // COLORREF order, blue first when written in hex: 0x220DE5 is red E5, green 0D and blue 22.
    COLORREF color;
    // CPenScope turns -1 into a solid pen and a width of 0 into 1.
    int penStyle;
    int penWidth;
    // Rows may share an item, as two of them do with 11; one change by the user then recolours
    // both.
    int setting;  // the item of the settings' colours that replaces it; 0: none
};

// In the order of ChartColorId.
constexpr ColorRow c_colors[] = {
    {"背景", 0x000000, -1, 0, 3},
    {"移动标记背景", 0x6A240A, -1, 0, 0},
    {"上涨", 0x220DE5, -1, 0, 10},
    {"下跌", 0x23DC4D, -1, 0, 12},
    {"平盘", 0xB2B2B2, -1, 0, 11},
    {"昨收", 0xBCBCBC, -1, 0, 11},
    {"右图横线", 0x000075, -1, 0, 0},
    {"右图竖线", 0x000075, -1, 0, 0},
    {"分时图.均线", 0x27D9ED, -1, 0, 103},
    {"分时图.价格线", 0xE6E6E6, -1, 0, 104},
    {"分时图.成交量跌线", 0x23DC4D, -1, 0, 105},
    {"分时图.成交量涨线", 0x220DE5, -1, 0, 106},
    {"成交量坐标文本", 0x27D9ED, -1, 0, 107},
    {"分时图.网格横线", 0x00009B, 0, 1, 108},
    {"分时图.网格竖线", 0x000080, -1, 0, 109},
    {"分时图.中间横线", 0x00009B, 0, 2, 110},
    {"分时图.中间竖线", 0x00009B, 0, 2, 111},
    {"分时图.小时线", 0x00009B, 0, 1, 112},
    {"分时图.半小时线", 0x00009B, 2, 1, 113},
    {"分时,日线图坐标轴", 0x00009B, 0, 1, 114},
    {"分时,日线坐标刻度线", 0x00009B, 0, 1, 0},
    {"图形标题", 0xC0C000, -1, 0, 0},
    {"图形背景", 0x00C000, -1, 0, 0},
    {"日线横坐标文本", 0x1E0AD7, -1, 0, 115},
    {"日线纵坐标文本", 0x1E0AD7, -1, 0, 116},
    {"日线顶部横线", 0x0000A8, -1, 0, 117},
    {"日线图.上涨线(阳线)", 0x5454FF, -1, 0, 118},
    {"日线图.下跌线(阴线)", 0xFFFF54, -1, 0, 119},
    {"日线图.阳线填充色", 0x000000, -1, 0, 120},
    {"日线图.阴线填充色", 0xFFFF54, -1, 0, 121},
    {"最大最小值加亮背景", 0xF50000, -1, 0, 122},
    {"最大最小值加亮前景(未使用)", 0x000080, -1, 0, 0},
    {"日线图.网格横线", 0x00004E, 2, 0, 123},
    {"日线图.网格竖线", 0x00009B, 2, 0, 0},
    {"日线图.顶部横线", 0x00009B, 2, 1, 0},
    {"图元内顶部标题文本", 0x00FFFF, -1, 0, 0},
    {"日线纵坐标文本", 0x00CCCC, -1, 0, 0},
    {"美国线", 0xFFFF00, -1, 0, 0},
    {"趋势线", 0xFFFF00, -1, 0, 0},
    {"零点横线", 0xFFFF00, -1, 0, 0},
    {"移动光标线", 0x626262, 0, 1, 124},
    {"量比指标坐标文本", 0x0000B0, -1, 0, 0},
    {"ADL指标坐标文本", 0x0000B0, -1, 0, 0},
    {"量比指标线", 0xE6E6E6, -1, 0, 0},
    {"ADL指标线", 0xE6E6E6, 0, 0, 0},
    {"多空指标坐标文本", 0x0000B0, -1, 0, 0},
    {"买卖力道坐标文本", 0x0000B0, -1, 0, 0},
    {"多空指标线", 0xE6E6E6, 0, 0, 0},
    {"买卖差值", 0xFF3EFF, -1, 0, 0},
    {"买卖力道之买量线", 0x54FFFF, -1, 0, 0},
    {"买卖力道之卖量线", 0xE6E6E6, -1, 0, 0},
    {"IOPV线", 0x0FFF0F, -1, 0, 0},
    {"报价加亮背景色", 0x313131, 2, 0, 125},
    {"抬头证券代码", 0xDDDDDD, -1, 0, 126},
    {"抬头证券名称", 0xDDDDDD, -1, 0, 127},
    {"浮动框边框(须重启)", 0x505050, 0, 1, 128},
    {"浮动框字段文本", 0xDDDDDD, -1, 0, 131},
    {"悬浮框可拖动文本下方横线", 0xFFFFFF, 0, 1, 170},
    {"悬浮框名称颜色", 0xDDDDDD, -1, 0, 169},
    {"底部时间显示背景", 0x784A00, 0, 1, 129},
    {"值tip边框色", 0x845844, 0, 1, 166},
    {"值tip文本色", 0xDEDEDE, 0, 1, 167},
    {"底部切换文本颜色", 0x00FFFF, 0, 1, 130},
    {"信息地雷边框颜色", 0x8F7852, 0, 1, 132},
    {"信息地雷背景", 0x60523B, 0, 1, 133},
    {"信息地雷高亮", 0x784A00, 0, 1, 134},
    {"分割线", 0xFFFFFF, 0, 1, 137},
    {"图元内文本", 0xE6E6E6, -1, 0, 136},
    {"除权标题背景", 0x5B492C, 0, 1, 135},
    {"成本分布收盘价之上", 0xFFFFFF, 0, 1, 154},
    {"成本分布收盘价之下", 0x00FFFF, 0, 1, 155},
    {"90%成本分布范围线", 0x00FFFF, 0, 2, 156},
    {"70%成本分布范围线", 0x00FF00, 0, 2, 157},
    {"火焰山", 0x0080FF, -1, 0, 158},
    {"指标标记", 0xFF0000, -1, 0, 159},
    {"右上角标记选中的框", 0x0000FF, 0, 1, 160},
    {"成本分布上下分隔线", 0x0000FF, 0, 1, 161},
    {"成本分布深色文本", 0x000000, -1, 0, 162},
    {"成本分布浅色文本", 0xE6E6E6, -1, 0, 163},
    {"高亮边框", 0xFFFFFF, 0, 1, 36},
    {"成本分布均线", 0x00FF00, 0, 1, 157},
    {"多日分时背景色", 0x800000, 0, 1, 138},
    {"多日分时时间标注", 0x00FFFF, 0, 1, 139},
    {"分隔线", 0x505050, 0, 1, 140},
    {"提示文本", 0xDDDDDD, -1, 0, 131},
    {"提示边框", 0x8F7852, 0, 1, 132},
    {"提示背景", 0x60523B, -1, 0, 133},
    {"提示选中高亮", 0xCD784B, -1, 0, 134},
    {"提示提示标题背景", 0x674026, -1, 0, 135},
    {"图元工具条背景", 0x2B211A, -1, 0, 149},
    {"图元工具条边框", 0x564239, 0, 1, 150},
    {"图元工具条文本", 0xDDDDDD, -1, 0, 151},
    {"图元工具条文本选中", 0xFFFFFF, -1, 0, 152},
    {"图元工具条选中背景", 0x604534, -1, 0, 153},
    {"分时特殊区间背景", 0x150701, -1, 0, 164},
    {"指标关闭按钮", 0x332AA4, -1, 0, 165},
    {"垂直分隔线", 0x00009B, -1, 0, 29},
    {"水平分隔线", 0x00009B, -1, 0, 28},
    {"分时价格渐变色", 0x9D4919, -1, 0, 168},
    {"现手", 0xF4E202, -1, 0, 16},
    {"量", 0xF4E202, -1, 0, 13},
    {"财务", 0xC0C0C0, -1, 0, 17},
    {"缺口提示", 0x4C4C4C, -1, 0, 172},
};

// GetLineColor counts these rows from 0, so their order matters: 0 to 7 are the overlays, which
// settings can replace, and 8 is the first indicator line. The indicator lines have no setting and
// keep the colours given here.
constexpr ColorRow c_lines[] = {
    {"叠加代码1", 0xFF00F0, 0, 1, 141},  {"叠加代码2", 0xFFA508, 0, 1, 142},  {"叠加代码3", 0xBAD000, 0, 1, 143},
    {"叠加代码4", 0x0253D9, 0, 1, 144},  {"叠加代码5", 0x6400FB, 0, 1, 145},  {"叠加代码6", 0xFF349D, 0, 1, 146},
    {"叠加代码7", 0x71A7F4, 0, 1, 147},  {"叠加代码8", 0x15B88C, 0, 1, 148},  {"缺省指标线1", 0xE6E6E6, 0, 1, 0},
    {"缺省指标线2", 0x00EAEA, 0, 1, 0},  {"缺省指标线3", 0xBA00D5, 0, 1, 0},  {"缺省指标线4", 0xDCE244, 0, 1, 0},
    {"缺省指标线5", 0xFF0000, 0, 1, 0},  {"缺省指标线6", 0x00FF00, 0, 1, 0},  {"缺省指标线7", 0x808080, 0, 1, 0},
    {"缺省指标线8", 0x008080, 0, 1, 0},  {"缺省指标线9", 0x000080, 0, 1, 0},  {"缺省指标线10", 0x808000, 0, 1, 0},
    {"缺省指标线11", 0x800000, 0, 1, 0}, {"缺省指标线12", 0x008000, 0, 1, 0}, {"缺省指标线13", 0xFF0000, 0, 1, 0},
    {"缺省指标线14", 0xC07B7B, 0, 1, 0}, {"缺省指标线15", 0x666666, 0, 1, 0}, {"缺省指标线16", 0x0000FF, 0, 1, 0},
    {"缺省指标线17", 0x5BADFF, 0, 1, 0}, {"缺省指标线18", 0x32CD32, 0, 1, 0}, {"缺省指标线19", 0x71B33C, 0, 1, 0},
    {"缺省指标线20", 0x00FFFF, 0, 1, 0}, {"缺省指标线21", 0x00FF00, 0, 1, 0}, {"缺省指标线22", 0x8B8368, 0, 1, 0},
    {"缺省指标线23", 0xFFFFFF, 0, 1, 0},
};

// The working copy of both row lists. Fill must run before Load, because Load skips rows without a
// setting and does nothing at all when there are no settings; those entries would otherwise stay
// unset. The ids of the lines continue where those of the colours end.
struct Table {
    ColorProperty colors[std::size(c_colors)];
    ColorProperty lines[std::size(c_lines)];

    Table() {
        Fill(c_colors, colors, 1);
        Fill(c_lines, lines, 1 + std::size(c_colors));
        Load();
    }

    template <size_t count>
    static void Fill(const ColorRow (&rows)[count], ColorProperty (&colors)[count], int firstId) {
        // Both arrays carry the same `count` in their types, so a table whose length differs from
        // its rows does not compile.
        for (size_t i = 0; i < count; ++i) {
            colors[i] = {static_cast<int16_t>(firstId + i), {}, rows[i].color, rows[i].penStyle, rows[i].penWidth};
            // The {} above has zeroed the name, so a shorter text is closed by zeros; a longer one
            // is cut to the field.
            std::memcpy(colors[i].name, rows[i].name, std::min(std::strlen(rows[i].name), sizeof colors[i].name));
        }
    }

    static IQxColor* Settings() { return FindSettings(&IQXInterfaceMng::GetColor); }

    template <size_t count>
    static void Take(IQxColor* settings, const ColorRow (&rows)[count], ColorProperty (&colors)[count]) {
        // Copies the whole item, so id, name, pen style and width come from the settings too, not
        // just the colour. The copy leaves the table independent of the item afterwards.
        for (size_t i = 0; i < count; ++i) {
            if (!rows[i].setting)
                continue;
            if (const ColorProperty* item = settings->GetColorItem(rows[i].setting, CString()))
                colors[i] = *item;
            else
                colors[i] = {-1, {}, RGB(0, 255, 255), PS_DASH, 1};
        }
    }

    // Also serves reloads: without settings the values from before remain.
    void Load() {
        IQxColor* settings = Settings();
        if (!settings)
            return;
        Take(settings, c_colors, colors);
        Take(settings, c_lines, lines);
        // These two follow another entry and must come after Take, or they would get its colour
        // from before the reload. Only the colour is copied; the pen's style and width stay their
        // own.
        colors[CHART_AXIS_TICK - 1].color = colors[CHART_AXIS - 1].color;
        colors[CHART_KLINE_TOP - 1].color = colors[CHART_AXIS_TOP - 1].color;
    }
};

// Built at the first call, not at program start. If the settings are not available by then, the
// built-in colours hold until a reload.
Table& Colors() {
    static Table table;
    return table;
}

struct FontRow {
    const char* face;
    int size;
    bool bold;
};

// In the order of ChartFontId.
constexpr FontRow c_fonts[] = {{"System", 12, true}, {"System", 12, true}, {"System", 12, false}, {"宋体", 12, false},
                               {"宋体", 12, false},  {"Arial", 14, false}, {"宋体", 12, true}};

// `mask` is the colour in the picture that becomes transparent: magenta for two of the lists,
// black for the series.
struct ImageRow {
    ChartImages list;
    COLORREF mask;
};
constexpr ImageRow c_images[] = {
    {IMAGES_TITLE, RGB(255, 0, 255)}, {IMAGES_SERIES, 0}, {IMAGES_ITEMS, RGB(255, 0, 255)}};

std::unique_ptr<CImageList> LoadImages(ChartImages id) {
    CBitmap bitmap;
    // Attach fails on a null handle, which covers a picture that could not be found. From here on
    // the bitmap object owns the handle and frees it on return; the image list keeps its own copy
    // of the pixels.
    if (!bitmap.Attach(LanguagePicture(id)))
        return nullptr;
    auto list = std::make_unique<CImageList>();
    if (!list->Create(16, 16, ILC_COLOR24 | ILC_MASK, 1, 1))
        return nullptr;
    for (const ImageRow& row : c_images) {
        if (row.list == id)
            list->Add(&bitmap, row.mask);
    }
    return list;
}

CImageList* Images(ChartImages id) {
    static std::map<ChartImages, std::unique_ptr<CImageList>> lists;
    std::unique_ptr<CImageList>& list = lists[id];
    // A failed load leaves the entry null, so the next call tries again; a successful one is kept
    // for good.
    if (!list)
        list = LoadImages(id);
    return list.get();
}

}  // namespace

// Ids begin at 1, and the row order must match them. The id is not checked here, so it must belong
// to an existing row.
const ColorProperty& ChartColor(ChartColorId id) {
    return Colors().colors[id - 1];
}

// An index outside the table, such as -1 or 31, gets the first line's colour.
const ColorProperty& GetLineColor(int index) {
    return Colors().lines[index >= 0 && index < int(std::size(c_lines)) ? index : 0];
}

void ReloadColorFontSettings() {
    Colors().Load();
}

// Cheap enough to ask repeatedly: the table is rewritten only when the settings report a change.
void ReloadColorFontIfModified() {
    IQxColor* settings = Table::Settings();
    if (settings && settings->IsModified())
        ReloadColorFontSettings();
}

// Font ids begin at 0, unlike colour ids. Each font is created once and shared by its callers.
CFont* ChartFont(ChartFontId id) {
    static std::unique_ptr<CFont> fonts[std::size(c_fonts)];
    if (!fonts[id])
        fonts[id].reset(CreateFontByFlags(c_fonts[id].face, c_fonts[id].size, c_fonts[id].bold ? 2 : 0));
    return fonts[id].get();
}

bool HasListImages(ChartImages list) {
    return Images(list) != nullptr;
}

// Returns where the next picture can start. The 16 is the image width from LoadImages, and it is
// added even if the list is missing, so what follows keeps its place.
int DrawListImage(CDC* dc, ChartImages list, int index, int x, int y) {
    if (CImageList* images = Images(list))
        images->Draw(dc, index, CPoint(x, y), ILD_TRANSPARENT);
    return x + 16;
}

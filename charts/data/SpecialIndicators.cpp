/*
 * Describes a fixed set of special indicators and turns their series into lines a chart can draw.
 * The lookups by name go through FindSpecial into one table, whose traits also steer the drawing.
 * For drawing, LineBuilder makes the declared lines, fills in their values, adds texts, icons,
 * sticks, bands and bar colours as further lines, and finally puts them in drawing order.
 */
#include "charts/data/SpecialIndicators.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <map>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

namespace {

// The id and the strategy are separate numbers: id 1 goes with strategy 13. Traits are flags
// joined by a bitwise or.
struct SpecialRow {
    int id;
    int strategy;
    const char* name;
    const char* helpPage;
    int traits;
};

// Names are the keys of FindSpecial and ids those of SpecialIndicatorName; both take the first
// match, so they must stay unique.
constexpr SpecialRow c_special[] = {
    {1, 13, "资金风向", "capital-wind", SPECIAL_NOT_FOR_BLOCKS},
    {2, 2, "量能阶梯", "volume-steps", 0},
    {4, 5, "波段灯塔", "swing-beacon", 0},
    {5, 10, "大单脚印", "large-orders", SPECIAL_NOT_FOR_BLOCKS},
    {6, 1, "趋势彩带", "trend-ribbon", 0},
    {7, 11, "筹码温度", "cost-heat", SPECIAL_NOT_FOR_BLOCKS},
    {8, 6, "强弱天平", "strength-scales", SPECIAL_NOT_FOR_BLOCKS},
    {9, 4, "涨跌动能", "momentum", 0},
    {10, 9, "拐点观察", "turning-points", SPECIAL_STOCKS_ONLY},
    {11, 7, "日线节拍", "daily-beat", SPECIAL_STOCKS_ONLY | SPECIAL_DAYS_ONLY},
    {12, 8, "回踩提示", "pullback", SPECIAL_STOCKS_ONLY | SPECIAL_DAYS_ONLY},
    {13, 12, "压力支撑", "levels", SPECIAL_STOCKS_ONLY | SPECIAL_INTRADAY | SPECIAL_LEVELS},
    {16, 3, "资金进阶", "capital-plus?upgrade=1", SPECIAL_NOT_FOR_BLOCKS},
    {17, 14, "长短势", "long-short", SPECIAL_STOCK_OR_BLOCK | SPECIAL_TREND_PAIR},
    {18, 15, "强弱进阶", "strength-plus?upgrade=0", SPECIAL_NOT_FOR_BLOCKS | SPECIAL_LINES_ONLY},
};

// The library of formulas has them in the user's characters.
const SpecialRow* FindSpecial(const CString& name) {
    // The table is in simplified characters, so a traditional name is converted before it is
    // compared. The match must be exact.
    const std::string written = text::IsTraditionalLanguage() ? text::ToSimplified(name.Str()) : name.Str();
    for (const SpecialRow& row : c_special) {
        if (written == row.name)
            return &row;
    }
    return nullptr;
}

bool IsLevelName(const CString& name) {
    return name == "阻力" || name == "支撑" || name == "中";
}

// "255,0,0" or with a fourth number, which is ignored; anything else is black.
COLORREF ParseSpecialColour(const std::string& text) {
    // "255,0,0" reaches the end of the text with count 3 and gives red; "255,0" ends with count 2
    // and gives black. A fifth number leaves the loop with text still to read, which is black as
    // well.
    int parts[4] = {}, count = 0;
    for (const char* at = text.c_str(); count < 4; ++at) {
        parts[count++] = std::atoi(at);
        // Stops on the comma or on the end of the text; the loop's own step then skips the comma.
        at += std::strcspn(at, ",");
        if (!*at)
            return count >= 3 ? RGB(parts[0], parts[1], parts[2]) : 0;
    }
    return 0;
}

constexpr DWORD c_itemFlags = TECHLINE_OUTPUT | TECHLINE_NO_TEXT | TECHLINE_ITEMS;

// Keeps references to the series and the colours, so both must outlive it. It is good for one
// Build, which moves the lines out.
class LineBuilder {
public:
    LineBuilder(int traits, const IndicatorSeries& series, const std::vector<COLORREF>& colors)
        : m_traits(traits), m_series(series), m_colors(colors) {
        const auto newest = std::find_if(series.bars.rbegin(), series.bars.rend(),
                                         [](const IndicatorBar& bar) { return !bar.values.empty(); });
        // Turns the reverse position into an index: if the last of 5 bars has no values, rend -
        // newest is 4 and the result is 3. With no values at all it is 0 - 1 = -1.
        m_newest = series.bars.rend() - newest - 1;
    }

    // The declared lines must exist before the values, as SetValues fills existing lines and makes
    // none. Signals go bar by bar in ascending order, which AddBarColor depends on.
    TechLines Build() {
        MakeLines();
        SetValues();
        if (!(m_traits & SPECIAL_LINES_ONLY)) {
            for (size_t bar = 0; bar < m_series.bars.size(); ++bar)
                AddSignals(bar);
        }
        // The last line is drawn on top: a bar's later signs, or its long sticks would cover the short ones.
        std::ranges::stable_sort(m_lines, {}, [this](const auto& line) { return m_latestPlaces[line.get()]; });
        // These two lines go to the end, so they are drawn over the others; both groups keep their
        // order. After the sorting m_names no longer matches m_lines, so Find must not be used
        // from here on.
        if (m_traits & SPECIAL_TREND_PAIR) {
            std::stable_partition(m_lines.begin(), m_lines.end(),
                                  [](const auto& line) { return line->name != "短" && line->name != "长"; });
        }
        return std::move(m_lines);
    }

private:
    COLORREF DefaultColor(size_t index) const { return index < m_colors.size() ? m_colors[index] : 0xFFFFFF; }

    // A name and its line have the same index in m_names and m_lines, so both lists must grow
    // together.
    CTechLineData* Find(const std::string& name) {
        const auto found = std::find(m_names.begin(), m_names.end(), name);
        return found == m_names.end() ? nullptr : m_lines[found - m_names.begin()].get();
    }

    // The flags count just when the line is made; an existing line keeps its own. Names are looked
    // up whole, so two long ones that look alike after the cut still get a line each. A new line
    // has a value for every bar from the start, so any bar can be filled at once.
    CTechLineData& FindOrMake(const std::string& name, DWORD flags, int placeAtBar = 0) {
        CTechLineData* line = Find(name);
        if (!line) {
            line = m_lines.emplace_back(std::make_unique<CTechLineData>()).get();
            m_names.push_back(name);
            line->name = std::string(text::Cut(name, 20));
            line->flags = flags;
            line->AllocValues(static_cast<int>(m_series.bars.size()));
        }
        // The highest place the line had at any bar decides where Build sorts it. A new entry
        // starts at 0.
        m_latestPlaces[line] = std::max(m_latestPlaces[line], placeAtBar);
        return *line;
    }

    // The colour is the pen's and so holds for the whole line, not for this bar alone; an empty
    // one leaves the pen as it is. A second item at the same bar replaces the first.
    DrawingItem& AddItem(CTechLineData& line, size_t bar, BYTE kind, double value, const std::string& color) {
        if (!color.empty())
            line.pen.color = ParseSpecialColour(color);
        line.values[bar].value = value;
        line.values[bar].item = std::make_unique<DrawingItem>();
        line.values[bar].item->kind = kind;
        return *line.values[bar].item;
    }

    void MakeLines() {
        size_t withoutColor = 0;
        for (const IndicatorLineInfo& info : m_series.lines) {
            CTechLineData& line = FindOrMake(info.name, TECHLINE_OUTPUT);
            line.flags |= (info.draw ? 0 : TECHLINE_HIDDEN) | (info.isShowTitle ? 0 : TECHLINE_NO_TEXT) |
                          (info.type == 3 ? TECHLINE_DOTS : 0);
            // Default colours are used up just by lines without their own: if the second of three
            // lines has one, the first and third get default colours 0 and 1. Past the end of the
            // list the default is white.
            line.pen.color = info.color.empty() ? DefaultColor(withoutColor++) : ParseSpecialColour(info.color);
            line.pen.penWidth = static_cast<int>(info.width);
        }
    }

    void SetValues() {
        for (size_t bar = 0; bar < m_series.bars.size(); ++bar) {
            for (const IndicatorValue& value : m_series.bars[bar].values) {
                CTechLineData* line = Find(value.name);
                // Values of undeclared lines and those that are not finite are skipped, so the bar
                // keeps what AllocValues put there.
                if (line && std::isfinite(value.value))
                    line->values[bar].value = value.value;
            }
        }
        // Levels are drawn flat: the newest value is written to every bar of the line. Without a
        // bar that has values there is nothing to spread.
        for (const auto& line : m_lines) {
            if (!(m_traits & SPECIAL_LEVELS) || !IsLevelName(line->name) || m_newest < 0)
                continue;
            const double newest = line->values[m_newest].value;
            for (QXDrawData& value : line->values)
                value.value = newest;
        }
    }

    void AddSignals(size_t bar) {
        const SignalRecord& signals = m_series.bars[bar].signals;
        // Gives names such as "Symbol_Icon0". Numbers start again for each kind at every bar, so
        // the first icons of the bars share one line and the second ones another.
        const auto numbered = [](const char* kind, int number) { return "Symbol_" + (kind + std::to_string(number)); };
        int number = 0;
        for (const SignalTextItem& text : signals.texts) {
            // Names of levels stand once, at the end of their lines.
            const bool isLevel = m_traits & SPECIAL_LEVELS && IsLevelName(text.text);
            if (isLevel && static_cast<ptrdiff_t>(bar) != m_newest)
                continue;
            // A level's text comes from the newest bar with values but is placed at the last bar:
            // with 100 bars and values up to index 98, it stands at 99.
            const size_t place = isLevel ? m_series.bars.size() - 1 : bar;
            CTechLineData& line = FindOrMake("Symbol_" + text.text, c_itemFlags, number++);
            AddItem(line, place, ITEM_TEXT, text.value, text.color).text = text.text;
        }
        number = 0;
        for (const SignalIconItem& icon : signals.icons) {
            CTechLineData& line = FindOrMake(numbered("Icon", number), c_itemFlags, number);
            // Icon types count from 1, byte1 from 0.
            AddItem(line, bar, ITEM_ICON, icon.pos, "").byte1 = static_cast<BYTE>(icon.type - 1);
            ++number;
        }
        number = 0;
        for (const SignalStickItem& stick : signals.sticks) {
            // The colour is part of the name because a line has one pen: first sticks in two
            // colours need two lines.
            CTechLineData& line = FindOrMake(numbered("Sticks", number) + stick.color, c_itemFlags, number);
            ++number;
            DrawingItem& item = AddItem(line, bar, ITEM_STICK, stick.pos, stick.color);
            item.byte1 = static_cast<BYTE>(stick.width);
            item.byte2 = stick.isHollow;
            // The stick runs from the value of the line at this bar, set by AddItem, to this one.
            item.value = stick.endPos;
        }
        // Of several backgrounds at one bar the last counts.
        if (!signals.backgrounds.empty())
            AddBand(bar, signals.backgrounds.back());
        AddBarColor(bar, signals);
    }

    void AddBand(size_t bar, const SignalBGItem& band) {
        CTechLineData& line = FindOrMake("Symbol_BG", TECHLINE_OUTPUT | TECHLINE_NO_TEXT | TECHLINE_BAND);
        // The mode tells whether a second colour was given. Mode and colours belong to the one
        // band line, so those of the latest bar with a background hold for all its bars.
        line.band.mode = !band.stopColor.empty();
        line.band.first = band.color.empty() ? DefaultColor(0) : ParseSpecialColour(band.color);
        line.band.second = ParseSpecialColour(band.stopColor);
        AddItem(line, bar, ITEM_BACKGROUND, INVALID_VALUE, "");
    }

    // A colour holds until the next one comes.
    void AddBarColor(size_t bar, const SignalRecord& signals) {
        CTechLineData* line = Find("Symbol_KColor");
        // A bar without a colour repeats that of the bar before. Until the first colour comes
        // there is no line and nothing to do.
        if (signals.kColors.empty()) {
            if (line && bar > 0) {
                line->values[bar].value = line->values[bar - 1].value;
                line->colors.push_back(line->colors.back());
            }
            return;
        }
        if (!line) {
            line = &FindOrMake("Symbol_KColor", TECHLINE_KLINE_COLORS);
            // The colours must have one entry per bar so far. If the first colour comes at bar 3,
            // zeros fill 0 to 2 and the push below lands at index 3; a bar left out or taken twice
            // would shift the rest.
            line->colors.assign(bar, 0);
        }
        const std::string& text = signals.kColors.back().color;
        const COLORREF color = text.empty() ? DefaultColor(0) : ParseSpecialColour(text);
        line->values[bar].value = color;
        line->colors.push_back(static_cast<int>(color));
    }

    const int m_traits;
    const IndicatorSeries& m_series;
    const std::vector<COLORREF>& m_colors;
    // SetValues and AddSignals test against it to spread the levels and to write their names once.
    ptrdiff_t m_newest;  // the last bar that has values: a push may bring none; -1: there is none
    TechLines m_lines;
    std::map<const CTechLineData*, int> m_latestPlaces;
    std::vector<std::string> m_names;  // whole; the lines' own are cut
};

}  // namespace

// An unknown name gives 0, which no row uses as its id.
int SpecialIndicatorId(const CString& name) {
    const SpecialRow* row = FindSpecial(name);
    return row ? row->id : 0;
}

int SpecialStrategyIndex(const CString& name) {
    const SpecialRow* row = FindSpecial(name);
    return row ? row->strategy : 0;
}

// The way back from SpecialIndicatorId: the name comes in simplified characters, and is empty for
// an unknown id.
CString SpecialIndicatorName(int id) {
    for (const SpecialRow& row : c_special) {
        if (row.id == id)
            return row.name;
    }
    return {};
}

// An unknown name gives an empty page.
CString SpecialHelpPage(const CString& name) {
    const SpecialRow* row = FindSpecial(name);
    return row ? row->helpPage : "";
}

// Zero means no special traits, and an unknown name gives the same.
int SpecialTraits(const CString& name) {
    const SpecialRow* row = FindSpecial(name);
    return row ? row->traits : 0;
}

// A name missing from the table is still drawn, with signals and without the special treatment of
// levels or the trend pair. The builder is a temporary, so its references to the arguments end
// with this statement.
TechLines ParseSpecialIndexStyle(const CString& name, const IndicatorSeries& series,
                                 const std::vector<COLORREF>& colors) {
    return LineBuilder(SpecialTraits(name), series, colors).Build();
}

/*
 * Gives each kind of drawing two names, one that the user reads and one that is kept in the
 * settings. Both stand in a single table indexed by ToolType, so its rows must keep the order of
 * that enumeration. ToolOfName searches the table the other way round, which is how a stored entry
 * finds its type again.
 */
#include "charts/drawtools/Drawing.h"

#include "charts/data/Texts.h"
#include "outside/sharedon/VersionDefine.h"

namespace {

// In the order of ToolType.
constexpr struct {
    // Zero marks a value that no stored figure has, and ToolOfName skips such rows.
    UINT text;
    const char* stored;
} c_names[TOOL_END] = {{0, ""},
                       {c_horizontalLineText, "水平线"},
                       {c_speedLinesText, "速阻线"},
                       {c_gannLinesText, "甘氏线"},
                       {c_segmentText, "线段"},
                       {c_straightLineText, "直线"},
                       {0, ""},
                       {c_goldenSectionText, "黄金分割线"},
                       {c_bandLinesText, "波段线"},
                       {c_percentLinesText, "百分比线"},
                       {c_regressionText, "线性回归"},
                       {c_regressionBandText, "线性回归带"},
                       {c_regressionChannelText, "回归通道"},
                       {c_cycleLinesText, "周期线"},
                       {c_fibonacciLinesText, "费波拉契线"},
                       {c_textToolText, "文字工具"},
                       {c_rectangleText, "矩形"},
                       {c_firstArcText, "圆弧一"},
                       {c_secondArcText, "圆弧二"},
                       {c_circleText, "圆形"},
                       {c_upArrowText, "上箭头"},
                       {c_downArrowText, "下箭头"},
                       {c_arrowText, "箭头"}};

}  // namespace

// A width equal to this one is not stored, so such a figure follows the colour style at the next
// load.
int DefaultPenWidth() {
    return IVersionDefine::instance()->GetColorStyle() == 1 ? 4 : 2;
}

CString ToolName(ToolType type) {
    return ChartText(c_names[type].text);
}

const char* StoredName(ToolType type) {
    return c_names[type].stored;
}

// Stored names of all types are tried before translated ones, so a stored name wins where both
// would match.
ToolType ToolOfName(const CString& name) {
    for (const bool translated : {false, true}) {
        for (int i = 0; i < TOOL_END; ++i) {
            const auto type = static_cast<ToolType>(i);
            if (c_names[i].text && name == (translated ? ToolName(type) : CString(StoredName(type))))
                return type;
        }
    }
    return TOOL_NONE;
}

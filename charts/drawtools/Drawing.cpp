#include "charts/drawtools/Drawing.h"

#include "charts/data/Texts.h"
#include "outside/sharedon/VersionDefine.h"

namespace {

// In the order of ToolType.
constexpr struct {
    UINT text;
    const char* stored;
} c_names[TOOL_END] = {{0, ""},
                       {4519, "水平线"},
                       {4520, "速阻线"},
                       {4521, "甘氏线"},
                       {4522, "线段"},
                       {4543, "直线"},
                       {0, ""},
                       {4525, "黄金分割线"},
                       {4526, "波段线"},
                       {4527, "百分比线"},
                       {4528, "线性回归"},
                       {4529, "线性回归带"},
                       {4530, "回归通道"},
                       {4531, "周期线"},
                       {4532, "费波拉契线"},
                       {4533, "文字工具"},
                       {4534, "矩形"},
                       {4539, "圆弧一"},
                       {4540, "圆弧二"},
                       {4015, "圆形"},
                       {4536, "上箭头"},
                       {4537, "下箭头"},
                       {4016, "箭头"}};

}  // namespace

int DefaultPenWidth() {
    return IVersionDefine::instance()->GetColorStyle() == 1 ? 4 : 2;
}

CString ToolName(ToolType type) {
    return ChartText(c_names[type].text);
}

const char* StoredName(ToolType type) {
    return c_names[type].stored;
}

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

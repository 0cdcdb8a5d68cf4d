/*
 * Sets up an indicator line and turns its values into text. An attached item's text wins even over
 * an invalid value.
 */
#include "diagram/foundation/TechLineData.h"

#include <cmath>

#include "helpers/text/WithoutNoise.h"
#include "outside/sharedon/VersionDefine.h"

CTechLineData::CTechLineData() : pen{-1, {}, 0xFFFFFF, 0, 0} {
    if (IVersionDefine::instance()->GetColorStyle() == 1)
        pen.color = 0;
}

void CTechLineData::AllocValues(int count) {
    // Cleared first, or a resize would keep the old values and their items.
    values.clear();
    values.resize(max(count, 0));
}

CString CTechLineData::FormatValue(const QXDrawData& value) const {
    if (value.item)
        return value.item->text;
    if (value.value == INVALID_VALUE)
        return CString();
    CString text;
    if (format.Find('%') < 0)
        text.Format("%.3f", WithoutNoise(value.value));
    else if (format.FindOneOf("DdIi") >= 0)
        text.Format(format.GetString(), static_cast<long long>(std::trunc(value.value)));
    else
        text.Format(format.GetString(), WithoutNoise(value.value));
    return text;
}

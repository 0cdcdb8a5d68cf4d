/*
 * Builds and titles the chart of one day's minutes: a price pane over a volume pane, with a minute
 * axis at the bottom. GetTitleItems reads the newest point from m_fenshi and the name, code and
 * previous close from m_codeProperty, so the title shows what the last TakeSnapshot left in both.
 * DrawTitle lets only the price pane through, and only once a security is set.
 */
#include "charts/light/DrawFenShi.h"

#include <numeric>

#include "charts/data/Texts.h"
#include "charts/panes/DrawTStockTrendVolume.h"
#include "diagram/foundation/QXCalculate.h"

namespace {

CString Trimmed(const char* text) {
    CString trimmed(text);
    trimmed.Trim();
    return trimmed;
}

}  // namespace

ChartColorId ColorOfChange(double change) {
    return change > 0 ? CHART_RISE : change < 0 ? CHART_FALL : CHART_FLAT;
}

void CDrawFenShi::CreatePanes(IDrawBaseParam*) {
    m_panes = {std::make_shared<CDrawTStockTrend>(this, m_pRegionNode),
               std::make_shared<CDrawTStockTrendVolume>(this, m_pRegionNode)};
    m_pBottom->SetPeriodLabel(CDrawBottom::noLabel);
}

void CDrawFenShi::DrawAxesAndMarks(CDC* dc) {
    if (m_pBottom->IsVisible())
        m_pBottom->DrawFenshiAxis(dc);
}

void CDrawFenShi::DrawTitle(CGraphics* graphics) {
    if (graphics->GetOwner()->IsPricePane() && HasCode())
        graphics->DrawTitleItems(GetTitleItems());
}

CToptextType CDrawFenShi::TitleItem(const CString& text, ChartColorId color) const {
    return MakeTitleTextItem(text, ChartColor(color).color, &Main());
}

TitleItems CDrawFenShi::GetTitleItems() {
    const common::CodeProperty& code = m_codeProperty;
    TitleItems items{TitleItem(CString(code.name) + " ", CHART_HEAD_NAME)};
    if (m_mode != single)
        items.push_back(TitleItem(CString(code.code.code.c_str()) + " ", CHART_HEAD_CODE));
    const int count = m_fenshi.GetPointCount();
    // Without points the title ends with the name, and the code where it is shown; the lines below
    // index count - 1 and rely on this return.
    if (count <= 0)
        return items;

    // A last price of zero or less is replaced by the previous close: with last 0 and a previous
    // close of 10.50, change and ratio are worked out from 10.50. The price text below does not
    // follow this; it comes from m_fenshi and becomes 0.00 when empty.
    const double last = m_fenshi.GetPrices()[count - 1].price, price = last > 0 ? last : double(code.preClose);
    char change[128] = "", ratio[128] = "", volume[128] = "";
    const double rise = CQXCalculate::GetZhangdie(price, code, change);
    CQXCalculate::GetFudu(price, code, ratio);
    const ChartColorId color = ColorOfChange(rise);
    CString priceText = Trimmed(m_fenshi.GetLastPriceText());
    if (priceText.IsEmpty())
        priceText = "0.00";

    if (m_mode == single) {
        CString arrowed = (rise > 0   ? ChartText(c_riseText)
                           : rise < 0 ? ChartText(c_fallText)
                                      : CString()) +
                          Trimmed(change);
        // The text in front already tells the direction, so a change of -0.35 is shown as the fall
        // text and 0.35.
        arrowed.Replace("-", "");
        for (const CString& text : {priceText, arrowed, Trimmed(ratio)})
            items.push_back(TitleItem(text + "  ", color));
        return items;
    }
    const std::vector<uint64_t>& volumes = m_fenshi.GetVolumes();
    // The start value sets the type of the sum: a plain 0 would add up in int and overflow on a
    // large volume.
    CQXCalculate::GetZongshou(std::accumulate(volumes.begin(), volumes.end(), uint64_t()), code, volume);
    items.push_back(TitleItem(ChartText(c_shortPriceText) + ":" + priceText, color));
    items.push_back(TitleItem(ChartText(c_shortVolumeText) + ":" + Trimmed(volume), CHART_VOLUME));
    items.push_back(TitleItem(ChartText(c_shortChangeText) + ":" + Trimmed(ratio), color));
    return items;
}

/*
 * Draws the volume of each minute and of the call auction as sticks on a scale that starts at
 * zero. Slots and layout come from the price pane's class; the range, the sections and the drawing
 * are its own. Draw also tells the host which stretch the cross cursor has to skip, with the
 * volume from GetCursorVolume.
 */
#include "charts/panes/DrawTStockTrendVolume.h"

#include <algorithm>

CDrawTStockTrendVolume::CDrawTStockTrendVolume(CManagerBase* host, IRegionNode* region)
    : CDrawTStockTrend(host, region) {
    ModifyStyle(0, ~0u);
    ModifyStyle(GS_THICK_TOP | GS_DAY_BAND | GS_LEFT_MARGIN | GS_RIGHT_MARGIN | GS_HOURS | GS_LEFT_TEXTS, 0);
}

int CDrawTStockTrendVolume::GetSectionCount(int height) const {
    // One section for every 30 pixels, from 1 to 14: a height of 100 gives 3, and 500 gives 14.
    return max(min(height / 30, 14), 1);
}

// The third argument is not written, so a caller has to give its base a value beforehand.
void CDrawTStockTrendVolume::GetValueRange(double* max, double* min, double*) {
    const CFenshiData* data = m_pManager->GetFenshiData();
    uint64_t most = 0;
    const VisibleBars points = GetPoints(data->GetVolumes().size());
    for (int i = points.first; i < points.first + points.count; ++i)
        most = std::max(most, data->GetVolumes()[i]);
    for (int i = 0; i < GetAuctionPoints().count; ++i)
        most = std::max(most, data->GetCallAuctionVolumes()[i]);
    *max = static_cast<double>(most);
    *min = 0;
}

uint64_t CDrawTStockTrendVolume::GetCursorVolume() const {
    const CFenshiData* data = m_pManager->GetFenshiData();
    const int auction = m_pManager->GetCursorIndex(), bar = m_pManager->GetCursorBar();
    // An auction index takes precedence over the bar. Outside the data the volume is 0, and Draw
    // then sets no cursor gap.
    if (auction >= 0)
        return auction < GetAuctionPoints().count ? data->GetCallAuctionVolumes()[auction] : 0;
    return bar >= 0 && bar < static_cast<int>(data->GetVolumes().size()) ? data->GetVolumes()[bar] : 0;
}

int CDrawTStockTrendVolume::Draw(CDC* dc) {
    if (!dc || m_slots.empty())
        return -1;
    if (!HasRoom())
        return 0;
    const CFenshiData* data = m_pManager->GetFenshiData();
    const int lot = m_pManager->GetCodeProperty()->lotSize;
    double most = 0, least = 0, base = 0;
    GetValueRange(&most, &least, &base);

    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({least, most, 0, lot > 0 ? lot : 100, 0});
    m_scale.DrawGrid(true);
    m_scale.DrawAxes();
    m_scale.DrawVolumeSticks(GetAuctionPoints(), data->GetCallAuctionPrices(), data->GetCallAuctionVolumes(), most);
    // Both calls get the same most, so auction and minute sticks can be compared by height.
    m_scale.DrawVolumeSticks(GetPoints(data->GetVolumes().size()), data->GetPrices(), data->GetVolumes(), most);
    // The cross cursor leaves out the column that it stands on.
    if (const uint64_t volume = GetCursorVolume(); volume > 0)
        m_pManager->SetCursorGap({m_scale.ValueToY(static_cast<double>(volume)), m_scale.ValueToY(0)});
    m_scale.EndDraw();
    return 0;
}

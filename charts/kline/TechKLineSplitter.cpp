/*
 * Keeps the line between the panes above and below it and moves their touching edges together. Its
 * place is a share of the area's height, from which GetY works out the pixel. AddPane and
 * RemovePane keep two lists of bare pointers, so a pane has to be removed before it is destroyed.
 * GetLimits tells how far the line may go, but MoveTo doesn't ask it: the caller has to keep to
 * the limits.
 */
#include <algorithm>

#include "charts/kline/TechKLineLayout.h"

CTechKLineSplitter::CTechKLineSplitter(float ratio, int areaTop, int areaHeight)
    : m_fRatio(ratio), m_nAreaTop(areaTop), m_nAreaHeight(areaHeight) {}

int CTechKLineSplitter::GetY() const {
    // The half rounds to the nearest pixel: 0.333 of 400 in an area that starts at 30 gives 163.7,
    // cut to 163.
    return static_cast<int>(m_nAreaHeight * m_fRatio + 0.5f + m_nAreaTop);
}

CRect CTechKLineSplitter::GetBand() const {
    constexpr int c_reach = 3;
    if (m_above.empty())
        return {};
    const CRect pane = m_above.front()->GetPaneRect();
    return {pane.left, GetY() - c_reach, pane.right, GetY() + c_reach};
}

bool CTechKLineSplitter::Has(const CTechKLineImp* pane, bool above) const {
    const auto& panes = above ? m_above : m_below;
    return std::find(panes.begin(), panes.end(), pane) != panes.end();
}

void CTechKLineSplitter::AddPane(CTechKLineImp* pane, bool above) {
    // A pane is listed once per side, however often it is added.
    if (!Has(pane, above))
        (above ? m_above : m_below).push_back(pane);
}

void CTechKLineSplitter::RemovePane(CTechKLineImp* pane) {
    std::erase(m_above, pane);
    std::erase(m_below, pane);
}

void CTechKLineSplitter::GetLimits(int& top, int& bottom) const {
    const auto needed = [](const CTechKLineImp* pane) {
        const int title = pane->GetTitleRect().Height();
        // Room for two titles and 5 pixels: a title of 20 needs 45. Without a title the top margin
        // stands in.
        return 2 * (title ? title : pane->GetDrawRect().top) + 5;
    };
    top = m_nAreaTop;
    bottom = m_nAreaTop + m_nAreaHeight;
    // The pane that needs most room on each side sets the limit. A bottom pane must also keep its
    // axis.
    for (const CTechKLineImp* pane : m_above)
        top = max<int>(top, pane->GetPaneRect().top + needed(pane));
    for (const CTechKLineImp* pane : m_below) {
        const int axis = pane->IsBottomPane() ? pane->GetDrawRect(GS_BOTTOM_MARGIN).Height() + 2 : 0;
        bottom = min<int>(bottom, pane->GetPaneRect().bottom - axis - needed(pane));
    }
}

bool CTechKLineSplitter::MoveTo(int y) {
    // Refusing an area without height also guards the division below.
    if (y == GetY() || m_nAreaHeight <= 0 || y - m_nAreaTop >= m_nAreaHeight)
        return false;
    m_fRatio = static_cast<float>(y - m_nAreaTop) / m_nAreaHeight;
    const auto move = [](CTechKLineImp* pane, LONG RECT::*side, int to) {
        CRect rect = pane->GetRect();
        rect.*side = to;
        pane->SetRect(rect);
    };
    for (CTechKLineImp* pane : m_above)
        move(pane, &RECT::bottom, y);
    for (CTechKLineImp* pane : m_below)
        move(pane, &RECT::top, y);
    return true;
}

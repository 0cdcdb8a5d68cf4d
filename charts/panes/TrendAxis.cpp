/*
 * Divides the plot's width into equal steps once, in the constructor, and computes every place
 * from that step.
 */
#include "charts/panes/TrendAxis.h"

CTrendAxis::CTrendAxis(int left, int width, int days, int pointsPerDay, int auctionPoints)
    : m_left(left + 1),  // the first and the last minute stand beside the lines of the plot, not under them
      m_days(max(days, 1)),
      m_pointsPerDay(max(pointsPerDay, 2)),
      m_auctionPoints(auctionPoints),
      m_gap(max(ChartColor(CHART_TREND_MIDDLE_H).penWidth, 0) + 1) {
    // Points stand at the ends of steps: 241 minutes make 240 steps, each 2 wide if the width is
    // 482.
    const int steps = m_days * (m_pointsPerDay - 1) + m_auctionPoints;
    m_width = static_cast<float>(width - 2 - (m_days - 1) * m_gap) / steps;
}

float CTrendAxis::XOf(int point) const {
    const int day = min(point / m_pointsPerDay, m_days - 1);
    // Each earlier day used one step fewer than it has points, and added a gap.
    const float x = m_left + (point - day) * m_width + day * m_gap;
    return day == m_days - 1 ? x + m_auctionPoints * m_width : x;
}

float CTrendAxis::LastDayLeft() const {
    return XOf((m_days - 1) * m_pointsPerDay) - m_auctionPoints * m_width;
}

std::vector<BarSlot> CTrendAxis::MakeSlots() const {
    std::vector<BarSlot> slots(GetPointCount());
    for (int i = 0; i < GetPointCount(); ++i)
        slots[i] = {XOf(i), i};
    return slots;
}

std::vector<BarSlot> CTrendAxis::MakeAuctionSlots() const {
    // One slot more than steps; the last falls on the newest day's first minute.
    std::vector<BarSlot> slots(m_auctionPoints > 0 ? m_auctionPoints + 1 : 0);
    for (size_t i = 0; i < slots.size(); ++i)
        slots[i] = {XOfAuction(static_cast<int>(i)), static_cast<int>(i)};
    return slots;
}

#pragma once

#include <vector>

#include "charts/panes/Linear.h"

// Where the minutes of an intraday chart stand: days side by side with a gap between them, and before the newest one
// the points of its call auction. Grid, labels and data all take their places from here.
class CTrendAxis {
public:
    CTrendAxis(int left, int width, int days, int pointsPerDay, int auctionPoints);

    int GetPointCount() const { return m_days * m_pointsPerDay; }
    float GetPointWidth() const { return m_width; }
    float XOf(int point) const;
    float XOfAuction(int point) const { return LastDayLeft() + point * m_width; }
    float LastDayLeft() const;  // with its call auction
    std::vector<BarSlot> MakeSlots() const;
    std::vector<BarSlot> MakeAuctionSlots() const;  // empty without call auction

private:
    int m_left;
    int m_days;
    int m_pointsPerDay;
    int m_auctionPoints;
    int m_gap;
    float m_width;
};

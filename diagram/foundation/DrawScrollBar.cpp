/*
 * Turns scroll positions into thumb pixels and back, and draws the bar and the column arrows.
 * Positions run from 0 up to and including the range; SetRange and SetPos keep the bar within
 * that. The arrows work differently: a press goes to the notify interface, and what they show
 * changes through ShowPos.
 */
#include "diagram/foundation/DrawScrollBar.h"

#include <algorithm>

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "platform/mfc/Dc.h"

namespace {
constexpr int c_leastThumb = 16;
constexpr COLORREF c_thumb = RGB(0x4A, 0x4E, 0x57);
}  // namespace

void CDrawScrollBar::ModifyStyle(DWORD add, DWORD remove) {
    // A bit in both arguments ends up removed.
    m_style = (m_style | add) & ~remove;
    m_followsEnd = (m_style & AT_END) != 0;
}

void CDrawScrollBar::ReaderWentTo(int position) {
    // With range 40, going to 39 drops AT_END and going to 40 restores it, if the owner wanted it.
    m_style &= ~AT_END;
    if (m_followsEnd && position == m_range)
        m_style |= AT_END;
}

void CDrawScrollBar::SetPos(int position) {
    m_position = std::clamp(position, 0, m_range);
}

void CDrawScrollBar::SetRange(int range, int page) {
    m_range = std::max(0, range);
    m_page = std::max(1, page);
    // A shorter range pulls the position back; a longer one leaves it, even with AT_END set.
    m_position = std::min(m_position, m_range);
}

CRect CDrawScrollBar::ThumbRect() const {
    // Everything fits, so there is no thumb; this also keeps the division by the range below from
    // meeting 0.
    if (m_range == 0 || m_rect.IsRectEmpty())
        return CRect();
    // Bar height 200, range 80, page 20: the thumb is 200 * 20 / 100 = 40 high and has 160 to
    // travel, so position 40 puts it 80 below the top. The products are 64-bit so that large
    // tables do not overflow.
    const int height = std::max<int>(c_leastThumb, static_cast<int64_t>(m_rect.Height()) * m_page / (m_range + m_page));
    const int top = m_rect.top + static_cast<int64_t>(m_rect.Height() - height) * m_position / m_range;
    return CRect(m_rect.left + 2, top, m_rect.right - 2, top + height);
}

int CDrawScrollBar::PositionAt(int thumbTop) const {
    const int room = m_rect.Height() - ThumbRect().Height();
    if (room <= 0)
        return 0;
    const int64_t way = std::clamp<int>(thumbTop - m_rect.top, 0, room);
    // Half the room is added to round to the nearest position: room 160, range 80, 81 pixels down
    // gives (6480 + 80) / 160 = 41.
    return static_cast<int>((way * m_range + room / 2) / room);
}

void CDrawScrollBar::Draw(CDC* dc) const {
    const CRect thumb = ThumbRect();
    if (!thumb.IsRectEmpty())
        dc->FillSolidRect(&thumb, c_thumb);
}

bool CDrawArrowScroll::OnPress(CPoint point) {
    if (!m_rect.PtInRect(point))
        return false;
    // Whatever lies right of the first button steps forward. The value is passed on unclamped, so
    // the receiver can get -1 or one more than the range.
    SetPos(point.x < m_rect.left + c_buttonWidth ? m_position - 1 : m_position + 1);
    return true;
}

void CDrawArrowScroll::Draw(CDC* dc) const {
    if (m_rect.IsRectEmpty() || m_range == 0)
        return;
    const COLORREF active = SettingsColor(27, RGB(220, 220, 220)), idle = c_thumb;
    const int middle = (m_rect.top + m_rect.bottom) / 2;
    const auto arrow = [&](int tip, int foot, bool usable) {
        CPen pen(PS_SOLID, 1, usable ? active : idle);
        CBrush brush(usable ? active : idle);
        CPen* oldPen = dc->SelectObject(&pen);
        CBrush* oldBrush = dc->SelectObject(&brush);
        const POINT points[] = {{tip, middle}, {foot, middle - 4}, {foot, middle + 4}};
        dc->Polygon(points, 3);
        dc->SelectObject(oldBrush);
        dc->SelectObject(oldPen);
    };
    // A tip left of its foot points left. The idle colour shows that this end is reached.
    arrow(m_rect.left + 5, m_rect.left + 9, m_position > 0);
    arrow(m_rect.right - 6, m_rect.right - 10, m_position < m_range);
}

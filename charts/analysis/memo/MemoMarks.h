#pragma once

#include <functional>
#include <optional>
#include <span>

#include "charts/analysis/memo/MemoStore.h"
#include "common/Kline.h"
#include "diagram/foundation/QXDrawTip.h"
#include "helpers/quotes/ChartPeriod.h"
#include "platform/mfc/GdiObjects.h"

inline constexpr int c_memoIconSize = 23;
void LoadMemoIcons(CImageList& icons);

uint64_t TimeToNumber(const CTime& time);  // as the times of bars

// The bar whose period holds the moment; -1 before the first, and when its own is still to come. Hours and days without
// trading count to the bar before them.
int BarOfMoment(std::span<const common::KlineBar> bars, short period, const CustomPeriod& custom, const CTime& moment);

// The icons of the memos on one chart, and their tip.
class CMemoMarks {
public:
    // Where the chart shows that moment and price (in yuan); nothing when it does not.
    using Placer = std::function<std::optional<CPoint>(const CTime& moment, double price)>;

    explicit CMemoMarks(IDrawTipNotify* chart) : m_tip(chart) {}

    void DrawMemoMarks(CDC* dc, const common::CodeID& code, const Placer& place);
    void MouseMove(UINT flags, CPoint point);
    void SetTipRoom(const CRect& room) { m_tip.SetMarginRect(room); }
    void DrawTip(CDC* dc) { m_tip.Draw(dc); }
    CDrawTipDataArray BuildMemoTip(CPoint point) const;  // no lines beside the marks

private:
    struct Mark {
        CRect place;
        CString text;
    };

    const Mark* MarkAt(CPoint point) const;

    CImageList m_icons;
    std::vector<Mark> m_marks;
    CQXDrawTip m_tip;
    CRect m_hovered;
};

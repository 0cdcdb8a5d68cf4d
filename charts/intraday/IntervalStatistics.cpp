/*
 * Formats large figures for display and decides where the statistics of an interval appear. Show
 * either runs a modal dialog or fills a window that is created on first use and then reused;
 * TakeBars and Hide act on that window and do nothing before it exists.
 */
#include "charts/intraday/IntervalStatistics.h"

#include <algorithm>
#include <cmath>

#include "charts/intraday/FenShiStatisticDlg.h"
#include "charts/intraday/TimeStatisticsWindow.h"
#include "charts/kline/TechKLineMgr.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/text/ValueFormat.h"

CString FormatBigNumber(double value) {
    const auto word = [](int id, const char* absent) { return GetStringTable().GetString(id, "system", absent); };
    CString unit, text;
    // 123456789000 is divided by 1e11 and reads 1.23千亿.
    if (value > 99999999999.0)
        unit = word(10012, "千") + word(10014, "亿"), value /= 1e11;
    else if (ReachesUnit(value, 1e8, 1e4, 2))
        unit = word(10014, "亿"), value /= 1e8;
    else if (value > 9999)
        unit = word(10013, "万"), value /= 1e4;
    text.Format("%.2f", value);
    // Two decimals are always present here, so this is the place of the point, and also the length
    // once .00 is cut off. Commas go in leftwards from it: 1234.50 has it at 4 and gets one at 1.
    // For a negative value the loop stops after the sign, so -123 does not become -,123.
    const int point = text.GetLength() - 3;
    if (text.Right(3) == ".00")
        text = text.Left(point);
    for (int at = point - 3; at > (value < 0 ? 1 : 0); at -= 3)
        text.Insert(at, ",");
    return text + unit;
}

// Rounds to whole lots, 1250 shares at 100 a lot being 13; a lot size of 0 counts as 1.
CString FormatLots(double shares, int lotSize) {
    return FormatBigNumber(std::round(shares / std::max(lotSize, 1)));
}

CDialogTimeStatistics::CDialogTimeStatistics(CTechKLineMgr* owner) : m_pOwner(owner) {}
CDialogTimeStatistics::~CDialogTimeStatistics() = default;

bool CDialogTimeStatistics::Show(const CTime& begin, const CTime& end, const IntervalStatistics& values) {
    if (!m_pOwner->GetHWnd())
        return false;
    CWnd* parent = CWnd::FromHandle(m_pOwner->GetHWnd());
    const common::CodeProperty& code = *m_pOwner->GetCodeProperty();
    const bool wholeDayOfIndex =
        code.code.type == common::TYPE_INDEX && m_pOwner->GetSelectedInterval() == m_pOwner->GetVisibleInterval();
    if (!m_pOwner->ShowsBars() && !wholeDayOfIndex) {
        // DoModal returns after the user has closed the dialog, so nothing is left open to report.
        CFenShiStatisticDlg(code, begin, end, values, parent).DoModal();
        return false;
    }
    if (!m_window)
        m_window = std::make_unique<CTimeStatisticsWindow>(*m_pOwner);
    // The object may outlive its window, so the handle is checked separately and created again
    // when missing.
    if (!m_window->GetSafeHwnd() && !m_window->Create(CTimeStatisticsWindow::IDD, parent))
        return false;
    m_window->SetTimeRange(begin, end);
    m_window->FillValues(values);
    m_window->ShowWindow(SW_SHOW);
    return true;
}

void CDialogTimeStatistics::TakeBars() {
    if (m_window && m_window->IsWindowVisible())
        m_window->TakeBars();
}

void CDialogTimeStatistics::Hide() {
    if (m_window && m_window->GetSafeHwnd())
        m_window->ShowWindow(SW_HIDE);
}

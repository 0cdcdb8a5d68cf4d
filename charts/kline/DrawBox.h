#pragma once

#include <vector>

#include "charts/data/ManagerBase.h"

class CDC;

// The narrow column of values that stands beside the prices while the cross cursor is shown: the bar or the minute
// under it. Drawn into the chart; the user can drag it about. The owner fills it at every step of the cursor.
class CDrawBox {
public:
    explicit CDrawBox(CManagerBase* owner) : m_pOwner(owner) {}

    void SetMode(int mode);                        // ChartType: which rows there are
    void SetPosition(CPoint topLeft, int lowest);  // to fit above `lowest`
    CRect GetRect() const { return m_rect; }
    void SetTitleTexts(const CString& date, const CString& time);
    // A minute: prices as in the data, the average is the leading index where the chart shows one.
    // Before the opening the volume is the declared one.
    void SetTrendData(const common::CodeProperty& code, double price, double average, uint64_t volume, double reference,
                      bool isDeclared = false);
    void SetKLineData(const common::KlineBar& bar, const common::CodeProperty& code, const common::KlineBar* before);
    int Draw(CDC* dc);  // -1 without a place
    // Runs the drag that a press inside begins; the box stays within `limit`.
    bool MouseDown(CPoint point, const CRect& limit, bool isSeen);
    // The second press of a double click. Where the first one was not inside, it has brought the box there.
    bool MouseDBDown(CPoint point, const CRect& limit, bool isSeen);
    void ForgetPress() { m_isPressed = false; }

    struct Row {
        int id;  // of its name in the language library
        CString name;
        CString value;
        COLORREF color;
    };
    const std::vector<Row>& GetRows() const { return m_rows; }

    bool m_bShown = false;

private:
    void Resize();
    void Set(int id, const CString& value, COLORREF color);
    CString GetDateText(uint64_t time) const;

    CManagerBase* m_pOwner;
    int m_nMode = 0;
    bool m_isPressed = false;  // by the last press
    int m_nRoom = 0, m_nAboveName = 0;
    CRect m_rect;
    CString m_strDate, m_strTime;
    std::vector<Row> m_rows;
};

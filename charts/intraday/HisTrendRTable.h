#pragma once

#include <vector>

#include "common/Kline.h"
#include "marketdata/CodeProperty.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

class CDC;

// The figures of one day, beside its minutes.
class CDrawHisTrendRTable {
public:
    struct Row {
        CString label, value;
    };

    // Without a bar only the labels and the date stand. Changes need a previous close, which a new security lacks.
    void SetDayData(const common::CodeProperty& code, const common::KlineBar* bar, double preClose, int date);
    const std::vector<Row>& GetRows() const { return m_rows; }
    void Draw(CDC* dc, const CRect& rect) const;

private:
    std::vector<Row> m_rows;
};

#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "formula/model/OperateNode.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

// What a formula draws at one bar besides a line. The bytes mean something else for each kind.
struct CalcDrawItem {
    enum Kind : BYTE {
        Icon = 1,
        Segment = 2,
        Text = 3,
        Vertex = 4,
        Stick = 5,
        KLine = 10,
        Background = 11,
    };
    BYTE kind = 0;
    BYTE byte1 = 0;
    BYTE byte2 = 0;
    BYTE byte3 = 0;
    std::vector<double> numbers;
    CString text;
};

// A number for each bar, NO_VALUE where there is none. Items exist only where something is drawn, so that the
// arithmetic runs over plain numbers.
class CCalcSeries {
public:
    CCalcSeries() = default;
    CCalcSeries(std::vector<double> values) : m_values(std::move(values)) {}

    void Reset(int count) { Fill(count, NO_VALUE); }
    void Fill(int count, double value) {
        m_items.clear();
        m_values.assign(count, value);
    }
    void Clear() { Reset(0); }

    int Count() const { return static_cast<int>(m_values.size()); }
    double operator[](int bar) const { return m_values[bar]; }
    double& operator[](int bar) { return m_values[bar]; }
    bool Has(int bar) const { return m_values[bar] != NO_VALUE; }
    const std::vector<double>& Values() const { return m_values; }
    std::vector<double> TakeValues() { return std::move(m_values); }

    const CalcDrawItem* GetItem(int bar) const { return m_items.empty() ? nullptr : m_items[bar].get(); }
    CalcDrawItem& AddItem(int bar, CalcDrawItem::Kind kind) {
        m_items.resize(m_values.size());
        auto item = std::make_shared<CalcDrawItem>();
        item->kind = kind;
        m_items[bar] = item;
        return *item;
    }

    // The value of another series' bar with what is drawn there.
    void CopyBar(int bar, const CCalcSeries& from, int fromBar) {
        m_values[bar] = from.m_values[fromBar];
        if (!from.m_items.empty() || !m_items.empty())
            CopyItem(bar, from, fromBar);
    }

private:
    void CopyItem(int bar, const CCalcSeries& from, int fromBar);

    std::vector<double> m_values;
    std::vector<std::shared_ptr<const CalcDrawItem>> m_items;  // none at all, or one place a bar
};

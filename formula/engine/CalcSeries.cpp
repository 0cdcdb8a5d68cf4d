/*
 * Copies a bar's drawn item, growing the item list on demand.
 */
#include "formula/engine/CalcSeries.h"

void CCalcSeries::CopyItem(int bar, const CCalcSeries& from, int fromBar) {
    m_items.resize(m_values.size());
    m_items[bar] = from.m_items.empty() ? nullptr : from.m_items[fromBar];
}

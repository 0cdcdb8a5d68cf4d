/*
 * Answers for one security at a time: SelectCode picks it, and both getters return 1 while no
 * listed one is selected.
 */
#pragma once

#include "config/UnitAdapter.h"
#include "config/core/ConfigBase.h"

class CQxUnitAdapter final : public IQxUnitAdapter {
public:
    CQxUnitAdapter();

    double GetMinPriceMargin() override { return m_minPriceMargin; }
    int GetPriceUnit() override { return m_priceUnit; }
    bool SelectCode(CodeInfo code) override;

private:
    CConfigBase m_file;
    int m_priceUnit = 1;
    double m_minPriceMargin = 1.0;
};

/*
 * Reads and replaces two lists of days and one of text parameters, all three together in one call,
 * with Save as a separate step.
 */
#pragma once

#include "platform/mfc/Containers.h"

// Days and parameters of the cost-distribution chart.
class IQXCostData {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetCostData(CArray<int>* huoYanShanDays, CArray<int>* huoYueDuDays, CStringArray* params) = 0;
    virtual int SetCostData(const CArray<int>* huoYanShanDays, const CArray<int>* huoYueDuDays,
                            const CStringArray* params) = 0;

protected:
    ~IQXCostData() = default;
};

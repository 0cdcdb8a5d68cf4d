#pragma once

#include "config/CostData.h"
#include "config/core/ConfigObject.h"

class CQXCostDataCtrl final : public CConfigObject<IQXCostData> {
public:
    using CConfigObject::CConfigObject;

    int GetCostData(CArray<int>* huoYanShanDays, CArray<int>* huoYueDuDays, CStringArray* params) override;
    int SetCostData(const CArray<int>* huoYanShanDays, const CArray<int>* huoYueDuDays,
                    const CStringArray* params) override;

private:
    void SetDays(TiXmlElement* cost, const char* name, const CArray<int>& days);
};

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "reports/table/SecurityTable.h"

struct MajorityShareholderRow {
    std::string id;
    std::string name;
    int type = 4;
    std::optional<uint64_t> shares;
    std::optional<double> ratio;  // in percent
    std::string category;
};

int MapHolderType(const std::string& type);  // 0 to 3; 4 for all others
std::vector<MajorityShareholderRow> ParseMajorityShareholderData(const CString& reply);

// The largest holders of the current security's freely traded shares.
class CDrawMajorityShareholder : public CSecurityTable {
public:
    ~CDrawMajorityShareholder() override;

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;

private:
    void ShowHolders(const std::vector<MajorityShareholderRow>& holders);

    std::shared_ptr<class MajorityShareholderDataTask> m_task;
};

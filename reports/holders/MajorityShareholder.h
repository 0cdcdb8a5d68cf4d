#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "reports/analysis/SecurityPage.h"
#include "reports/table/SecurityTable.h"

struct MajorityShareholderRow {
    std::string id;
    std::string name;
    int type = 4;
    std::optional<uint64_t> shares;
    std::optional<double> ratio;  // in percent
    std::string category;
};

using Holders = std::vector<MajorityShareholderRow>;

int MapHolderType(const std::string& type);                                 // 0 to 3; 4 for all others
std::optional<Holders> ParseMajorityShareholderData(const CString& reply);  // nothing: the service is ill

// The largest holders of the current security's freely traded shares.
class CDrawMajorityShareholder : public CSecurityPage<CSecurityTable> {
public:
    CDrawMajorityShareholder() : CSecurityPage(60000) {}

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override { CSecurityTable::OnLayoutNotify(id, param); }

private:
    CRefresher::Load MakeLoad() override;
    void Forget() override;
    void ShowHolders(const Holders& holders);

    bool m_isKnown = false;  // who holds a security changes a few times in a year
};

#pragma once

#include <optional>
#include <string>
#include <vector>

#include "diagram/foundation/DrawTableBase.h"
#include "reports/analysis/SecurityPage.h"

// The current stock's blocks, business, company name and address, each under its heading.
class CStockBlockInfo : public CSecurityPage<CDrawTableBase> {
public:
    using Paragraphs = std::vector<std::string>;  // headings and texts in turn

    CStockBlockInfo();

    static std::optional<Paragraphs> parseStockBlockInfo(const CString& reply);  // none: the service has failed
    BOOL SetRect(CRect rect) override;

private:
    CRefresher::Load MakeLoad() override;
    void Forget() override;
    void BuildLines();

    Paragraphs m_paragraphs;
};

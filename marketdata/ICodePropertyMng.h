#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/Result.h"
#include "marketdata/CodeProperty.h"
#include "marketdata/Quovault.h"

// The code tables and the figures of single securities. Every operation may be called from any thread; look-ups
// are quick, the last three ask a server and block.
class QUOVAULT_API ICodePropertyMng {
public:
    using List = std::vector<std::shared_ptr<common::CodeProperty>>;

    static ICodePropertyMng* instance();  // never null, owned by the library; fetch it at each use
    virtual ~ICodePropertyMng() = default;
    virtual common::Result init() = 0;
    virtual common::Result getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) = 0;
    // Takes 600000, 600000.SH and 600000.SH.stock.
    virtual common::Result getCodeIDByCode(const std::string& text, common::CodeID& out) = 0;
    virtual common::Result getStockCodeProperty(List& out) = 0;
    virtual common::Result getIndexCodeProperty(List& out) = 0;
    virtual common::Result getFundCodeProperty(List& out) = 0;
    virtual common::Result getBondCodeProperty(List& out) = 0;
    virtual common::Result getSysBlockCodeProperty(List& out) = 0;
    virtual common::Result getStockFinanceData(const common::CodeID& code,
                                               std::shared_ptr<common::FinanceData>& out) = 0;
    virtual common::Result getExitRightInfo(const common::CodeID& code,
                                            std::vector<common::ExcludeRightInfo>& out) = 0;  // oldest first
    virtual common::Result getDepthData(const common::CodeID& code, common::DepthData& out) = 0;
    // How often names or previous closes were renewed. Nobody is told: what shows them is painted when this changes.
    virtual int countRenewals() { return 0; }
};

// Null for an empty or unknown code.
inline std::shared_ptr<common::CodeProperty> PropertyOf(const common::CodeID& code) {
    std::shared_ptr<common::CodeProperty> found;
    if (code.code.empty() || !ICodePropertyMng::instance()->getCodeProperty(code, found).ok)
        return nullptr;
    return found;
}

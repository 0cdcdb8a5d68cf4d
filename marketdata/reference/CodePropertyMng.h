#pragma once

#include <set>
#include <vector>

#include "common/Server.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/reference/CodePropertyRecord.h"

// The code tables, as the rest of this library feeds them.
class CodePropertyMng : public ICodePropertyMng, public IMaintainTask {
public:
    static CodePropertyMng* instance();  // the same object as ICodePropertyMng::instance()

    common::Result init() override;
    common::Result getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) override;
    common::Result getCodeIDByCode(const std::string& text, common::CodeID& out) override;
    common::Result getStockCodeProperty(List& out) override;
    common::Result getIndexCodeProperty(List& out) override;
    common::Result getFundCodeProperty(List& out) override;
    common::Result getBondCodeProperty(List& out) override;
    common::Result getSysBlockCodeProperty(List& out) override;
    common::Result getStockFinanceData(const common::CodeID& code, std::shared_ptr<common::FinanceData>& out) override;
    common::Result getExitRightInfo(const common::CodeID& code, std::vector<common::ExcludeRightInfo>& out) override;
    common::Result getDepthData(const common::CodeID& code, common::DepthData& out) override;

    // The quote server's table, on a socket's reader thread.
    common::Result initProperty(const std::vector<CodePropertyRecord>& stocks,
                                const std::vector<CodePropertyRecord>& indices,
                                const std::vector<CodePropertyRecord>& funds,
                                const std::vector<CodePropertyRecord>& bonds,
                                const std::vector<CodePropertyRecord>& blocks);
    common::Result getServerTime();  // asks the reference service and sets the clock
    void LoadTradingDays();
    void initTradeDaysFromHolidays(const std::set<int>& holidays);
    void doMaintainTask() override;
};

/*
 * Serves questions about securities from two kinds of store: code tables that a shared
 * ReferenceData holds in memory, and three FigureCache members that ask for the figures of one
 * security on demand and keep the answer. The five table getters differ only in the type they pass
 * to getTable. Table work is handed on to ReferenceData, whose tasks on the thread pool share its
 * ownership.
 */
#pragma once

#include <atomic>
#include <set>
#include <vector>

#include "common/Server.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/reference/CodePropertyRecord.h"
#include "marketdata/reference/FigureCache.h"
#include "marketdata/reference/ReferenceData.h"

// The code tables and figures, as the rest of this library feeds them.
class CodePropertyMng : public ICodePropertyMng, public IMaintainTask {
public:
    static CodePropertyMng* instance();  // the same object as ICodePropertyMng::instance()
    CodePropertyMng();
    // Blocks until no refresh is running, so a slow reply from the service delays the destruction
    // by as long.
    ~CodePropertyMng() override { m_data->waitForRefresh(); }

    common::Result init() override;
    common::Result getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) override;
    common::Result getCodeIDByCode(const std::string& text, common::CodeID& out) override;
    common::Result getStockCodeProperty(List& out) override { return getTable(common::TYPE_STOCK, out); }
    common::Result getIndexCodeProperty(List& out) override { return getTable(common::TYPE_INDEX, out); }
    common::Result getFundCodeProperty(List& out) override { return getTable(common::TYPE_FUND, out); }
    common::Result getBondCodeProperty(List& out) override { return getTable(common::TYPE_BOND, out); }
    common::Result getSysBlockCodeProperty(List& out) override { return getTable(common::TYPE_BLOCK, out); }
    common::Result getStockFinanceData(const common::CodeID& code, std::shared_ptr<common::FinanceData>& out) override;
    common::Result getExitRightInfo(const common::CodeID& code, std::vector<common::ExcludeRightInfo>& out) override;
    common::Result getDepthData(const common::CodeID& code, common::DepthData& out) override;
    // The count rises when the tables are exchanged and when the quote server's records are taken
    // in, so comparing it with an earlier count shows whether anything may have changed.
    int countRenewals() override { return m_data->countRenewals(); }

    // Of use only before init: ReferenceData::init waits for this reading if it was begun, and
    // otherwise reads the files itself.
    void readAhead() { m_data->readAhead(); }

    // The quote server's table, on a socket's reader thread.
    common::Result initProperty(const std::vector<CodePropertyRecord>& stocks,
                                const std::vector<CodePropertyRecord>& indices,
                                const std::vector<CodePropertyRecord>& funds,
                                const std::vector<CodePropertyRecord>& bonds,
                                const std::vector<CodePropertyRecord>& blocks);
    common::Result getServerTime();  // asks the reference service and sets the clock
    void LoadTradingDays();          // those of the last start, until the service has told the present ones
    void initTradeDaysFromHolidays(const std::set<int>& holidays);
    void doMaintainTask() override;

private:
    common::Result getTable(common::SecurityType type, List& out) const;
    void AskTradingDays();
    void KeepTradingDays();

    // Must be made as a shared_ptr, since ReferenceData calls shared_from_this for its background
    // tasks.
    const std::shared_ptr<ReferenceData> m_data = std::make_shared<ReferenceData>();
    // What is kept is a pointer, so callers that ask within its lifetime share one FinanceData
    // object.
    FigureCache<std::shared_ptr<common::FinanceData>> m_finance;
    FigureCache<std::vector<common::ExcludeRightInfo>> m_exitRights;
    FigureCache<common::DepthData> m_depth;
    std::atomic<uint64_t> m_daysAskedAt{0}, m_daysDueAt{0};  // by SteadyClock
};

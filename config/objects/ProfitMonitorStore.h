/*
 * Holds one account's records as raw bytes, with a date and a last task id, between Load and Save.
 */
#pragma once

#include <string>

#include "config/ProfitMonitorStore.h"

// One file for each account: ProfitMonitor.dat in its folder.
class CQxProfitMonitorStore final : public IQxProfitMonitorStore {
public:
    void Load(IAccount* account) override;
    bool Save(IAccount* account) override;
    int GetRecords(void* records, int& count) override;
    void SetRecords(const void* records, int count) override;
    void SetLastTaskId(int id) override { m_lastTaskId = id; }
    int GetLastTaskId() override { return m_lastTaskId; }
    void SetDate(int date) override { m_date = date; }
    int GetDate() override { return m_date; }

private:
    int Count() const { return static_cast<int>(m_records.size() / c_recordSize); }

    // While this is 0, Load accepts a file of whichever date and takes that date over.
    int m_date = 0;
    int m_lastTaskId = 0;
    std::string m_records;
};

#pragma once

class IAccount;

// The stop-loss and take-profit tasks of one account and one day. It holds one set at a time: set the day, then load;
// or set all, then save. For the main window's thread.
class IQxProfitMonitorStore {
public:
    static constexpr int c_recordSize = 576;

    virtual void Load(IAccount* account) = 0;  // no records, and last id 0, of another day or from a damaged file
    virtual bool Save(IAccount* account) = 0;  // true: all of it is on the disk
    // Without a buffer `count` gets their number. Negative: the buffer, of `count` records, is too small.
    virtual int GetRecords(void* records, int& count) = 0;
    virtual void SetRecords(const void* records, int count) = 0;
    virtual void SetLastTaskId(int id) = 0;
    virtual int GetLastTaskId() = 0;
    virtual void SetDate(int date) = 0;  // YYYYMMDD; 0 before a load: of whatever day they are
    virtual int GetDate() = 0;

protected:
    ~IQxProfitMonitorStore() = default;
};

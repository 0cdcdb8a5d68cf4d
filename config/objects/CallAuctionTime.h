/*
 * Gives call auction times from a file that is read but not written, so Save and IsModified have
 * nothing to do.
 */
#pragma once

#include <memory>
#include <mutex>

#include "config/CallAuctionTime.h"
#include "config/core/ConfigBase.h"

// callauctiontime.xml; may be asked from any thread.
class CQxCallAuctionTime final : public IQxCallAuctionTimeCfg {
public:
    int Save() override { return 0; }
    int IsModified() override { return 0; }
    void Reset() override;
    QXTypeTime GetCallAuctionTime(int marketType, int index) override;

private:
    // Held while m_file is made, read or dropped.
    std::mutex m_mutex;
    std::unique_ptr<CConfigBase> m_file;
};

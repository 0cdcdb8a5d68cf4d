#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "common/Kline.h"

// Turns requests for periods that no server has into requests for shorter bars, and merges what comes. One object per
// quote wrapper, keyed by the caller's request id.
class CKLineSlice {
public:
    CKLineSlice();
    ~CKLineSlice();

    common::KlineRequest checkAndConvertKLineRequest(int id, const common::KlineRequest& wanted);
    std::vector<common::KlineBar> onHistoryKline(int id, const std::vector<common::KlineBar>& base);
    common::KlineBar onRealTimeKline(int id, const common::KlineBar& base);
    void stopSlice(int id);

    // The start of the period bar that holds the time; both have 17 digits.
    static uint64_t convert2KlineTime(uint64_t time17, const common::TermInfo& period, int = 0);

private:
    CKLineSlice(const CKLineSlice&) = delete;
    CKLineSlice& operator=(const CKLineSlice&) = delete;

    struct Slices;
    std::unique_ptr<Slices> m_slices;
};
